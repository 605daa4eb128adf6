// The ways into a session on the learn page: the bar under the picture, the question at the first play, and the
// preparation of a course that was chosen for shadowing.

import { answerClicks } from '../../core/clicks';
import { partOf } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { elementFrom, html, type Markup } from '../../core/markup';
import { isCancelled } from '../../core/session/transport';
import { openShadowingDialog } from './dialog';
import { createMicrophone } from './sentence/microphone';

export const mountEntryBar = (host: Element, { start, disarm }: Record<'start' | 'disarm', () => void>) => {
  const lifetime = createLifetime();
  const bar = elementFrom(html`
    <div class="cr-entry">
      <div><span class="cr-eyebrow">支持连续跟读</span><button type="button" data-cr-status></button></div>
      <button type="button" class="cr-primary" data-cr-start>连续跟读 ↗</button>
    </div>`);
  const status = partOf<HTMLButtonElement>(bar, '[data-cr-status]');
  answerClicks(bar, lifetime, { '[data-cr-status]': disarm, '[data-cr-start]': start });
  lifetime.add(() => bar.remove());
  host.append(bar);
  return {
    /** Shows whether the session will start by itself when the episode ends. */
    showArmed: (armed: boolean) => {
      status.textContent = armed ? '本集结束后自动跟读 · 点击取消' : '听一句，读一句，全程自动';
      status.disabled = !armed;
    },
    dispose: lifetime.end,
  };
};

const firstPlayView = ({ asking = false, error = '' } = {}): Markup => html`
  <div class="cr-prompt">
    <p class="cr-eyebrow">连续跟读 · 本地试用</p>
    <h2>本集播放完成后<br>进入连续跟读？</h2>
    <p>先完整听一遍，再逐句播放原声、自动录音。练习期间不弹出评分。</p>
    <p class="cr-privacy">录音会提交现有发音评测服务，原始录音不长期保存；评分沿用账号现有权限。</p>
    <p class="cr-error" data-cr-error role="alert">${error}</p>
    <button type="button" class="v3-primary cr-primary" data-cr="arm" ${asking && 'disabled'}>播放后开始跟读</button>
    <button type="button" class="v3-secondary" data-cr="watch" ${asking && 'disabled'}>仅播放本集</button>
  </div>`;

/** `choosePlayback` is told whether the session is to start after the episode, and has to close the question. */
export const askAtFirstPlay = (permitted: () => boolean, choosePlayback: (arm: boolean) => void): Dispose => {
  const lifetime = createLifetime();
  const microphone = createMicrophone(permitted);
  const watch = () => choosePlayback(false);

  // Asks for the microphone now, because perhaps nobody is there when the episode ends.
  const arm = async () => {
    dialog.show(firstPlayView({ asking: true }));
    try {
      await microphone.take(lifetime.signal);
      if (!lifetime.ended) choosePlayback(true);
    } catch (failure) {
      const error = isCancelled(failure) ? '' : '无法启用麦克风，请允许权限后重试，或选择仅播放本集。';
      if (!lifetime.ended) dialog.show(firstPlayView({ error }));
    }
  };

  const dialog = openShadowingDialog({ actions: { arm: () => void arm(), watch }, onBack: watch });
  dialog.show(firstPlayView());
  lifetime.add(microphone.release);
  lifetime.add(dialog.dismiss);
  return lifetime.end;
};

export const askToBegin = (title: string, { begin, cancel }: Record<'begin' | 'cancel', () => void>): Dispose => {
  const dialog = openShadowingDialog({ actions: { begin, 'cancel-prepare': cancel }, onBack: cancel });
  dialog.show(html`
    <div class="cr-prompt">
      <p class="cr-eyebrow">连续跟读准备</p>
      <h2>${title}</h2>
      <p>听完一句原声，播放器暂停，再录下你的跟读；自动进入下一句，结束后统一查看报告。</p>
      <p>建议使用耳机。录音将提交现有评分服务，沿用账号权限与额度。</p>
      <button type="button" class="v3-primary cr-primary" data-cr="begin">确认开始跟读</button>
      <button type="button" class="v3-secondary" data-cr="cancel-prepare">返回学习页</button>
    </div>`);
  return dialog.dismiss;
};
