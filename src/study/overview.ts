// The study overview of an episode: its cover and facts, and a way into the player for each step.

import type { Course } from '../catalogue/course';
import { renderCourseGuidance } from '../catalogue/cards/course_guidance';
import { bothCourseTitles, courseCardTitle, fullCourseTitle } from '../catalogue/cards/course_title';
import { playlistAddButton } from '../catalogue/cards/queue_buttons';
import { bedtimeEligible } from '../catalogue/edition_scope';
import { coverAddress } from '../catalogue/media_address';
import { catControlIcon, catControlsEnabled } from '../core/shell/control_icons';
import { chevron } from '../core/shell/icons';
import { joinMeta } from '../core/values/labels';
import { unlessAwaited } from '../core/learning/courses';
import type { OwnerMark } from '../core/late_answers';
import { classes, html, type Markup, type MarkupValue } from '../core/markup';
import { deviceStorage } from '../core/storage/storage';
import { bedtimeActions } from '../source_player/bedtime/page_view';
import { completionNote } from '../source_player/screen/completion_note';
import { isSlowLesson, stepsFor, type StudyStep } from '../core/learning/study_steps';
import { readStudyWork, studyStorageKey } from './model/study_work';
import { mascot } from './study_pieces';

/**
 * Stands in both for a course that was not found and for one that has no study steps.
 */
const unavailableCard = (): Markup => html`
  <article class="v3-card v3-empty">
    <h1>${unlessAwaited('内容暂不可用')}</h1>
    <button type="button" class="v3-secondary" data-route="library">返回资源库</button>
  </article>`;

/**
 * The placeholder is drawn in either case, and its words depend on the address: loading if there
 * is one, missing if there is none. Only with an address is there an image.
 */
const cover = (course: Course): Markup => {
  const address = coverAddress(course);
  return html`
    <div class="${classes('v3-cover', !address && 'is-unavailable')}">
      <span class="v3-cover-placeholder">${address ? '正在加载本期封面…' : '本期封面暂缺'}</span>
      ${address && html`<img data-v3-cover src="${address}" alt="${fullCourseTitle(course)}" decoding="async">`}
    </div>`;
};

/**
 * Makes names comparable despite case, spaces, hyphens, dashes, colons, middle dots and bars:
 * "Tech-talk: robots" becomes "techtalkrobots", which contains "techtalk". The result is for
 * comparing, not for display.
 */
const withoutSeparators = (text: string): string => text.toLowerCase().replace(/[\s\-–—:：·|]/g, '');

const heading = (course: Course): Markup => {
  // The page has room for the whole title.
  const title = courseCardTitle(course, Infinity);
  // Goes into the tooltip and the accessible name, while the heading itself shows `title`. The two
  // are the same when `bothCourseTitles` gives nothing.
  const fullTitle = bothCourseTitles(course) || title;
  const channel = course.channel?.trim() ?? '';
  // An absent channel is an empty text, which every title includes, so it is dropped by the same
  // test as a repeated one. A length of zero or none is left out too; any other is rounded to
  // whole minutes but never below 1, so 0.4 reads as 1 and 12.4 as 12.
  const facts = joinMeta([
    !withoutSeparators(title).includes(withoutSeparators(channel)) && channel,
    course.durationMinutes && `${Math.max(1, Math.round(course.durationMinutes))} 分钟`,
  ]);
  return html`
    <h1 title="${fullTitle}" aria-label="${fullTitle}">${title}</h1>
    ${facts && html`<p class="v3-course-meta">${facts}</p>`}`;
};

/**
 * `data-course` carries the course and the step together, as in "a/listen", because the button
 * leads straight to that step. "继续" is added only for a visited step.
 */
const entry = (course: Course, { id, label, caption }: StudyStep, visited: boolean): Markup => html`
  <button type="button" data-study-entry="${id}" data-route="watch" data-course="${course.id}/${id}">
    ${mascot(id)}
    <strong>${label}</strong>
    <span>${caption}</span>
    ${visited && html`<small>继续</small>`}
    ${chevron()}
  </button>`;

/** The download service only knows the learn source. */
const downloadButton = ({ id, sourceSystem }: Course): MarkupValue =>
  sourceSystem === 'learn' &&
  html`
    <button type="button" class="v3-study-download" data-action="memberDownloads" data-course="${id}"
      aria-haspopup="dialog">下载学习资料</button>`;

/**
 * Returns the sentence above the steps and the accessible name of their list, which differ for
 * slow lessons.
 */
const wordsFor = (course: Course) =>
  isSlowLesson(course)
    ? { introduction: '清晰原声，完整练习看、理、听、读、写、思。', name: '慢速英语学习方式' }
    : { introduction: '从看懂，到听清、说出与思考。', name: '六个学习环节' };

/**
 * Draws the whole page from the course and the stored work. It only reads that work; no visit is
 * recorded here.
 */
export const studyOverview = (course: Course | undefined, owner: OwnerMark): Markup => {
  const steps = stepsFor(course);
  // `stepsFor` accepts a missing course, but the lines below need its id, so this has to come
  // before the storage is read.
  if (!course || steps.length === 0) return unavailableCard();
  // Owner, learner and course all go into the key, so the entries marked "继续" are those of this
  // learner. Unreadable work gives an empty `visited`, and then no entry is marked.
  const { visited } = readStudyWork(deviceStorage(), studyStorageKey(owner, course.id));
  const { introduction, name } = wordsFor(course);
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
        <nav aria-label="${name}">${steps.map((step) => entry(course, step, visited[step.id] === true))}</nav>
        ${completionNote(course)}
        <p>六个环节自由选择，练习记录自动保留。</p>
        ${downloadButton(course)}
      </div>
    </section>`;
};
