// The five panels of the tour's overlay, of which one is shown at a time, and what the card says about a step.

import { showText } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { appleInstallManual } from './addresses';
import { androidDownloadLink, androidInstallMarkup, NEW_WINDOW } from './install_guide';
import type { TourStep } from './steps';

declare global {
  interface Window {
    /** The install guide's pictures by file name, when the page carries them. */
    BcnAndroidInstallImages?: Readonly<Record<string, string>>;
  }
}

export type TourClient = 'web' | 'app';

/** The selector of each mode's panel. */
export const panels = {
  intro: '[aria-labelledby="first-login-intro-title"]',
  step: '.first-login-card',
  directory: '.first-login-directory',
  android: '.first-login-android',
  practice: '.first-login-practice',
};

/**
 * The type follows the keys of `panels`, so a mode added there joins it by itself. The intro is
 * found by its label and not by its class, because the directory and the Android panel carry
 * `first-login-intro` as well.
 */
export type GuideMode = keyof typeof panels;

/**
 * These attributes go inside a section's opening tag. `hidden` is among them, so the dialogs start
 * closed and must be opened by whoever changes the mode. `titleId` has to be the id of the panel's
 * heading, or the dialog has no name for a screen reader.
 */
const modalDialog = (titleId: string): Markup =>
  html`role="dialog" aria-modal="true" aria-labelledby="${titleId}" hidden`;

const introPanel = (): Markup => html`
  <section class="first-login-intro" ${modalDialog('first-login-intro-title')}
    aria-describedby="first-login-intro-status">
    <h2 id="first-login-intro-title">欢迎来到青梧学堂</h2>
    <video playsinline disablepictureinpicture disableremoteplayback preload="metadata"
      aria-label="青梧学堂 App 安装介绍"></video>
    <p id="first-login-intro-status" role="status" hidden></p>
    <button type="button" data-guide-play>播放介绍</button>
    <button type="button" data-guide-skip>跳过视频</button>
  </section>`;

/**
 * The card is built without a step's words, which `showStep` fills in later. Title, text and hint
 * share one atomic live region, so a screen reader reads them as a whole when the step changes.
 * The count stands outside that region and is not announced with them.
 */
const stepCard = (external: MarkupValue): Markup => html`
  <section class="first-login-card" ${modalDialog('first-login-title')} aria-describedby="first-login-copy">
    <header class="first-login-head">
      <button type="button" data-guide-audio>听讲解</button>
      <button type="button" data-guide-menu>目录</button>
      <button type="button" data-guide-exit>退出引导</button>
    </header>
    <p data-guide-count></p>
    <div aria-live="polite" aria-atomic="true">
      <h2 id="first-login-title"></h2>
      <p id="first-login-copy"></p>
      <p class="first-login-hint" data-guide-hint hidden></p>
    </div>
    <div class="first-login-install" hidden>
      ${androidDownloadLink(external)}
      <button type="button" data-guide-android>安卓安装图文与风险提示</button>
      <a href="${appleInstallManual}" ${external}>iPhone／iPad 安装手册 · PDF</a>
    </div>
    <footer class="first-login-actions">
      <button type="button" data-guide-back>上一步</button>
      <button type="button" data-guide-try>我来操作</button>
      <button type="button" data-guide-next>下一步</button>
    </footer>
  </section>`;

/**
 * A topic gets its button from its first step, which also supplies the title and the length. Three
 * steps of one topic and two of another therefore give two buttons. The install card has no
 * `topicStep` and gives none, which is why it has an entry of its own in the footer.
 */
const directoryPanel = (steps: readonly TourStep[]): Markup => html`
  <section class="first-login-intro first-login-directory" ${modalDialog('first-login-directory-title')}>
    <h2 id="first-login-directory-title">功能操作引导</h2>
    <div class="first-login-topic-list">
      ${steps.map(
        ({ topic, topicTitle, topicStep, topicLength }) =>
          topicStep === 1 &&
          html`<button type="button" data-guide-topic="${topic}">${topicTitle}<small>${topicLength} 步</small></button>`,
      )}
    </div>
    <footer>
      <button type="button" data-guide-install-entry>安装说明</button>
      <button type="button" data-guide-menu-close>返回讲解</button>
      <button type="button" data-guide-exit>退出引导</button>
    </footer>
  </section>`;

/**
 * The practice bar is a plain region and no modal dialog, because the learner works on the page
 * while it is shown.
 */
export const overlayMarkup = (client: TourClient, steps: readonly TourStep[]): Markup => {
  // For 'web' this is the link attribute, and for 'app' it is `false`, which adds nothing to the
  // links.
  const external = client === 'web' && NEW_WINDOW;
  return html`
    <div class="first-login-tour">
      <div class="first-login-spotlight" aria-hidden="true" hidden></div>
      <div class="first-login-arrow" aria-hidden="true" data-side="below" hidden></div>
      ${introPanel()}${stepCard(external)}${directoryPanel(steps)}
      <section class="first-login-intro first-login-android" ${modalDialog('android-install-title')}>
        <header><button type="button" data-guide-android-back>‹ 返回安装入口</button></header>
        ${androidInstallMarkup({ images: window.BcnAndroidInstallImages, external, standalone: client === 'app' })}
      </section>
      <section class="first-login-practice" role="region" aria-label="正在练习当前步骤" hidden>
        <strong data-guide-practice-label></strong>
        <button type="button" data-guide-resume>返回讲解</button>
        <button type="button" data-guide-practice-next>下一步</button>
      </section>
    </div>`;
};

/**
 * The first index is tested before the last, so a tour of a single step would still say that it
 * starts. With five steps, index 0 starts, 1 to 3 go on and 4 finishes.
 */
const nextLabel = (index: number, last: number): string => {
  if (index === 0) return '开始功能引导';
  return index === last ? '完成引导' : '下一步';
};

/**
 * `index` must lie within `steps`, since the lookup is not checked. Calling this again with
 * another index is enough to change the step, as the words and the hidden parts are set anew.
 */
export const showStep = (overlay: HTMLElement, steps: readonly TourStep[], index: number): void => {
  const { title, text, hint, unavailable, topic, topicTitle, topicStep, topicLength } = steps[index]!;
  // A step that carries `unavailable` shows it instead of `text`. The practice label gets the
  // title here too, so the bar is already right when the learner starts to practise.
  const texts = {
    '[data-guide-count]': topic ? `${topicTitle} · ${topicStep}/${topicLength}` : '',
    '#first-login-title': title,
    '#first-login-copy': unavailable ?? text,
    '[data-guide-hint]': hint,
    '[data-guide-next]': nextLabel(index, steps.length - 1),
    '[data-guide-practice-label]': title,
  };
  for (const [selector, words] of Object.entries(texts)) showText(partOf(overlay, selector), words);
  partOf(overlay, '[data-guide-hint]').hidden = !hint;
  // The first step is the install card: it alone offers the downloads, and it has no step before
  // it and nothing to practise.
  partOf(overlay, '.first-login-install').hidden = index > 0;
  for (const button of findAll(overlay, '[data-guide-back], [data-guide-try]')) button.hidden = index === 0;
};
