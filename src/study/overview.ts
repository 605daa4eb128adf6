// The study overview of an episode: its cover and facts, and a way into the player for each step.

import type { Course } from '../catalogue/course';
import { renderCourseGuidance } from '../catalogue/cards/course_guidance';
import { bothCourseTitles, courseCardTitle } from '../catalogue/cards/course_title';
import { playlistAddButton } from '../catalogue/cards/queue_buttons';
import { bedtimeEligible } from '../catalogue/edition_scope';
import { coverAddress } from '../catalogue/media_address';
import { catControlIcon, catControlsEnabled } from '../core/shell/control_icons';
import { chevron } from '../core/shell/icons';
import { joinMeta } from '../core/labels';
import type { OwnerMark } from '../core/late_answers';
import { classes, html, type Markup, type MarkupValue } from '../core/markup';
import { deviceStorage } from '../core/storage/storage';
import { isSlowLesson, stepsFor, STUDY_STEPS, type StudyMode, type StudyStep } from '../core/learning/study_steps';
import { bedtimeActions } from '../source_player/bedtime/page_view';
import { mascot } from './study_pieces';
import { visitedSteps } from './study_work';

const unavailableCard = (): Markup => html`
  <article class="v3-card v3-empty">
    <h3>内容暂不可用</h3>
    <button type="button" class="v3-secondary" data-route="library">返回资源库</button>
  </article>`;

const cover = (course: Course): Markup => {
  const address = coverAddress(course);
  return html`
    <div class="${classes('v3-cover', !address && 'is-unavailable')}">
      <span class="v3-cover-placeholder">${address ? '正在加载本期封面…' : '本期封面暂缺'}</span>
      ${address && html`<img data-v3-cover src="${address}" alt="${course.title}" decoding="async">`}
    </div>`;
};

const withoutSeparators = (text: string): string => text.toLowerCase().replace(/[\s\-–—:：·|]/g, '');

const heading = (course: Course): Markup => {
  const title = courseCardTitle(course);
  const fullTitle = bothCourseTitles(course) || title;
  const channel = course.channel?.trim() ?? '';
  const facts = joinMeta([
    !withoutSeparators(title).includes(withoutSeparators(channel)) && channel,
    course.durationMinutes && `${Math.max(1, Math.round(course.durationMinutes))} 分钟`,
  ]);
  return html`
    <h1 title="${fullTitle}" aria-label="${fullTitle}">${title}</h1>
    ${facts && html`<p class="v3-course-meta">${facts}</p>`}`;
};

const entry = (course: Course, { id, label, caption }: StudyStep, visited: boolean): Markup => html`
  <button type="button" data-study-entry="${id}" data-route="watch" data-course="${course.id}/${id}">
    ${mascot(id)}
    <strong>${label}</strong>
    <span>${caption}</span>
    ${visited && html`<small>继续</small>`}
    ${chevron()}
  </button>`;

/** The download service knows only the learn source. */
const downloadButton = ({ id, sourceSystem }: Course): MarkupValue =>
  sourceSystem === 'learn' &&
  html`
    <button type="button" class="v3-study-download" data-action="memberDownloads" data-course="${id}"
      aria-haspopup="dialog">下载学习资料</button>`;

/** The words around the entries promise no step that is not offered. */
const wordsFor = (course: Course, offered: readonly StudyStep[]) => {
  if (offered.length < STUDY_STEPS.length) {
    return { introduction: '跟着双语字幕，从看懂开始。', name: '学习环节', closing: '播放位置会自动保留。' };
  }
  const closing = '六个环节自由选择，练习记录自动保留。';
  return isSlowLesson(course)
    ? { introduction: '清晰原声，完整练习看、理、听、读、写、思。', name: '慢速英语学习方式', closing }
    : { introduction: '从看懂，到听清、说出与思考。', name: '六个学习环节', closing };
};

/** `modes` are the study modes for which the player has tools. */
export const studyOverview = (course: Course | undefined, owner: OwnerMark, modes: readonly StudyMode[]): Markup => {
  const offered = stepsFor(course).filter(({ id }) => modes.includes(id));
  if (!course || offered.length === 0) return unavailableCard();
  const visited = visitedSteps(deviceStorage(), owner, course.id);
  const { introduction, name, closing } = wordsFor(course, offered);
  return html`
    <section data-study-overview data-study-kind="standard">
      <header>
        <button type="button" class="v3-cat-control" data-route="library">
          ${catControlsEnabled() ? catControlIcon('back') : '‹'}<span>返回资源库</span>
        </button>
        <span>本期学习</span>
      </header>
      ${cover(course)}${heading(course)}${renderCourseGuidance(course)}
      <div class="v3-study-later">${bedtimeEligible(course) && bedtimeActions(course)}${playlistAddButton(course.id)}</div>
      <div class="v3-study-steps">
        <p>${introduction}</p>
        <nav aria-label="${name}">${offered.map((step) => entry(course, step, visited.includes(step.id)))}</nav>
        <p>${closing}</p>
        ${downloadButton(course)}
      </div>
    </section>`;
};
