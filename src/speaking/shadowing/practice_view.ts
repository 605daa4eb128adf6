// The practice view: the sentence, what is going on, and the controls of the current stage.

import { knownCourseTitle } from '../../catalogue/cards/course_title';
import { html, type Markup } from '../../core/markup';
import type { ContinuousReadingSession, ContinuousReadingStage } from './session';
import { wordingFor } from './wording';

/**
 * Stages may be left out, so a lookup needs a fallback wherever a missing entry would show.
 */
type ByStage<Value> = Partial<Record<ContinuousReadingStage, Value>>;

/**
 * A label given to `setStage` goes first. That is how saving, which has no entry here, gets its
 * text.
 */
const stageLabels: ByStage<string> = {
  preparing: '正在启用麦克风…',
  original: '正在播放原声 · 请听',
  gap: '原声已停止 · 准备跟读',
  waiting: '等待你开始 · 尚未录音',
  recording: '正在录音 · 请跟读',
  paused: '跟读已暂停',
  done: '本句录音已结束',
};

/**
 * The one pause button changes its meaning with the stage. In stages not listed it reads as a
 * plain pause.
 */
const pauseLabels: ByStage<string> = { paused: '继续跟读', done: '重录本句' };

/**
 * The gap already counts as recording, so the mark moves on as soon as the original stops. Stages
 * not listed mark no step.
 */
const stepOfStage: ByStage<string> = { original: 'listen', waiting: 'record', gap: 'record', recording: 'record' };

/**
 * With 5 cues, index 4 is the last and leads to the report.
 */
const nextLabel = ({ index, cues }: ContinuousReadingSession): string =>
  index === cues.length - 1 ? '查看报告' : '下一句';

/**
 * `completedIndex` is −1 from the start of a sentence until its take is kept. During a recording
 * it can't tell that a take is under way, so that stage is tested first. Afterwards the equal
 * index turns "skip" into "next".
 */
const skipLabel = (session: ContinuousReadingSession): string => {
  if (session.stage === 'recording') return `完成录音并${nextLabel(session)}`;
  return session.completedIndex === session.index ? nextLabel(session) : '跳过本句';
};

/**
 * Manual mode is tested first, since its instructions hold with or without scoring.
 */
const explainMode = ({ manual, canScore }: ContinuousReadingSession): string => {
  if (manual) return '原声结束后点击录音；读完可结束录音，再进入下一句。';
  return canScore ? '原声停止后自动录音 · 本轮结束后查看评分' : '原声结束后自动录音，完成后进入下一句；回听由你选择。';
};

const stepsView = ({ stage, replaying }: ContinuousReadingSession, replayStep: string): Markup => {
  // A replay of the take does not change the stage, so `replaying` has to win over it. `setStage`
  // resets the flag, which hands the mark back to the stage.
  const current = replaying ? 'replay' : stepOfStage[stage];
  const steps = Object.entries({ listen: '听原声', record: '跟读录音', replay: replayStep }).map(
    ([step, label]) => html`<li data-cr-phase="${step}" ${step === current && html`aria-current="step"`}>${label}</li>`,
  );
  return html`<ol class="cr-phases" aria-label="练习顺序">${steps}</ol>`;
};

/**
 * The button sends the same action whatever its face, so its handler has to decide by the stage.
 * The faces are built per call because the one for `done` depends on the sentence: after the last
 * it offers the report.
 */
const orbView = (session: ContinuousReadingSession, busy: boolean): Markup => {
  const faces: ByStage<[string, string]> = {
    waiting: ['●', '开始本句录音'],
    recording: ['■', '完成本句录音'],
    done: ['→', nextLabel(session)],
    paused: ['▶', '继续跟读'],
  };
  // Stages without a face offer a pause. The same name serves as the accessible label and the
  // visible hint, which keeps the two in step.
  const [symbol, name] = faces[session.stage] ?? ['Ⅱ', '暂停跟读'];
  return html`
    <button type="button" class="cr-orb" data-cr="primary" aria-label="${name}" ${busy && 'disabled'}>${symbol}</button>
    <p class="cr-orb-hint">点击${name}</p>`;
};

/**
 * `practise` clears `help` when a sentence begins, so an answer does not linger under the next
 * one. One request at a time: `helpBusy` disables both questions.
 */
const helpView = ({ help, helpBusy }: ContinuousReadingSession): Markup => html`
  <section class="cr-sentence-help" aria-label="本句帮助">
    <h3>本句帮助</h3>
    <p>点击后暂停录音，仅将本句文字发送给 AI；沿用账号额度。</p>
    <button type="button" class="v3-secondary" data-cr="help-linking" ${helpBusy && 'disabled'}>解释连读</button>
    <button type="button" class="v3-secondary" data-cr="help-practice" ${helpBusy && 'disabled'}>如何跟读</button>
    <p data-cr-help-answer role="status">${help?.answer}</p>
  </section>`;

/**
 * Draws everything from the session and keeps no state of its own, so it can be called after any
 * change. `inPlayer` adds the way back to the player and leaves out the AI help.
 */
export const practiceView = (session: ContinuousReadingSession, inPlayer: boolean): Markup => {
  const { course, cues, index, stage, manual, slow, showChinese } = session;
  // Undefined once `index` has passed the last sentence, hence the optional access below.
  const cue = cues[index];
  const wording = wordingFor(inPlayer);
  // While a take is being saved, the main button, the skip and the change of mode are disabled.
  // Repeat, slow and pause stay usable.
  const busy = stage === 'saving' || stage === 'advancing';
  return html`
    <div class="cr-practice">
      <header>
        ${inPlayer && html`<button type="button" data-v3-cr-exit data-cr="exit">‹ 返回播放器</button>`}
        <span class="cr-eyebrow">连续跟读</span><span>${index + 1} / ${cues.length} 句</span>
      </header>
      <p class="cr-course">${knownCourseTitle(course)}</p>
      <progress max="${cues.length}" value="${index}" aria-label="跟读进度"></progress>
      ${stepsView(session, wording.replayStep)}
      <p class="cr-stage" role="status" aria-live="polite">${session.label ?? stageLabels[stage]}</p>
      ${orbView(session, busy)}
      <p class="cr-en" lang="en">${cue?.en}</p>
      <p class="cr-zh" lang="zh-Hans" ${!showChinese && 'hidden'}>${cue?.zh || '本句暂无中文译文'}</p>
      <button type="button" class="cr-translation" data-cr="translation"
        aria-pressed="${String(showChinese)}">${showChinese ? '隐藏中文' : '显示中文'}</button>
      <p class="cr-notice">${session.notice || explainMode(session)}</p>
      <button type="button" class="v3-primary cr-primary" data-cr="record-now"
        ${stage !== 'waiting' && 'hidden'}>开始本句录音</button>
      <button type="button" class="v3-primary cr-primary" data-cr="record-stop"
        ${stage !== 'recording' && 'hidden'} ${busy && 'disabled'}>完成本句录音</button>
      <div class="cr-controls">
        <button type="button" data-cr="repeat">重听并跟读本句</button>
        <button type="button" data-cr="slow" aria-pressed="${String(slow)}">${slow ? '恢复原速' : '慢速播放'}</button>
        <button type="button" class="cr-primary" data-cr="pause">${pauseLabels[stage] ?? '暂停'}</button>
        <button type="button" data-cr="skip" ${busy && 'disabled'}>${skipLabel(session)}</button>
      </div>
      <button type="button" data-cr="mode" aria-pressed="${String(manual)}"
        ${busy && 'disabled'}>跟读方式：${manual ? '手动开始录音' : '自动衔接'} · 切换</button>
      <button type="button" data-cr="replay" ${!session.replayAddress && 'hidden'}>回听最近一次录音</button>
      ${!inPlayer && helpView(session)}
      <button type="button" class="cr-finish" data-cr="finish">${wording.finish}</button>
      <p class="cr-privacy">${wording.practicePrivacy}</p>
    </div>`;
};
