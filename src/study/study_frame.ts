// The study tools' places on the player's screen: the strip of study modes, and the panels, which are still empty.

import type { Course } from '../catalogue/course';
import { bedtimeEligible } from '../catalogue/edition_scope';
import { catControlIcon, catControlsEnabled } from '../core/shell/control_icons';
import { html, type Markup } from '../core/markup';
import { stepsFor, validStudyMode, type StudyStep } from '../core/learning/study_steps';
import { studyModeIcon } from './study_pieces';

/** Drawn once with the player. A later change of mode only moves `aria-current`. */
export const studyNavigation = (course: Course, mode = 'watch'): Markup => {
  // A mode that the course does not offer is replaced, as "audio" is by "watch", so that the strip
  // has a button to mark as current.
  const current = validStudyMode(course, mode);
  // `aria-current` is written on the other buttons too, as "false", so a later change of mode
  // finds the attribute in place and only has to change its value.
  const stepButton = ({ id, label }: StudyStep) => html`
    <button type="button" data-source-mode="${id}" aria-current="${id === current ? 'page' : 'false'}">
      ${studyModeIcon(id)}<span>${label}</span>
    </button>`;
  // Built on every call but placed in the strip only if the mode at drawing is "watch" and the
  // course is eligible for bedtime listening. It has no `data-source-mode`, so it does not count
  // as a step.
  const lockScreenButton = html`
    <button type="button" data-route="bedtime" data-course="${course.id}">
      ${studyModeIcon('listen')}<span>锁屏收听</span>
    </button>`;
  // The way back leads to the overview of the same course and stands outside the strip, apart from
  // the steps.
  return html`
    <nav class="bcn-study-navigation" aria-label="学习环节">
      <button type="button" data-route="content" data-course="${course.id}" aria-label="返回本期学习总览">
        ${catControlsEnabled() ? catControlIcon('back') : '‹'}
      </button>
      <div class="bcn-mode-strip">
        ${stepsFor(course).map(stepButton)}${current === 'watch' && bedtimeEligible(course) && lockScreenButton}
      </div>
    </nav>`;
};

/**
 * The elements for the count, the hint and the text are left empty and are found by their
 * `data-study-` attributes, so those names must stay in step with the code that fills them. "连续听"
 * begins as pressed, which agrees with `studyListeningMode`, where anything but "sentence" is
 * continuous.
 */
const listenPanel = (): Markup => html`
  <section data-source-panel="listen" hidden>
    <h2>原声精听</h2>
    <div role="group" aria-label="听力播放方式">
      <button type="button" class="v3-tab" data-study-listening-mode="continuous" aria-pressed="true">连续听</button>
      <button type="button" class="v3-tab" data-study-listening-mode="sentence" aria-pressed="false">单句精听</button>
    </div>
    <p data-study-listen-count></p>
    <p data-study-listen-hint></p>
    <div class="v3-listen-actions">
      <button type="button" class="v3-chip" data-study-reveal aria-pressed="true">隐藏原文与译文</button>
    </div>
    <div data-study-listen-text></div>
  </section>`;

/** Watching and reading aloud have panels of the player itself. */
export const studyPanels = (): Markup => html`
  <section data-source-panel="understand" hidden><div data-study-understand></div></section>
  ${listenPanel()}
  <section data-source-panel="write" hidden><div data-study-dictation></div></section>
  <section data-source-panel="think" hidden><div data-study-think></div></section>
  <p data-study-save-status role="status"></p>`;
