// The page of the episodes that can be read along with, and the hand-over of a chosen one to the learn page.

import type { ClickRule } from '../../core/clicks';
import { findByAttribute, focusQuietly } from '../../core/elements';
import { joinMeta } from '../../core/values/labels';
import { html, type Markup } from '../../core/markup';
import { go } from '../../core/routing/router';
import { catButtonClass, catButtonContent } from '../../core/shell/control_icons';
import { appShell } from '../../core/shell/frame';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { knownCourseTitle } from '../cards/course_title';
import { isContinuousReadingPilot } from './pilots';
import type { Course } from '../course';
import { byPublishDate } from '../discovery/browse';
import { missingCourseList } from '../legacy/page';
import { renderLibraryModeSwitch } from '../mode_switch';

/** The channel carries several series, which only the titles tell apart. */
const MIXED_CHANNEL = 'BBC Learning English';

/**
 * The ids serve as filter values and as button attributes. A title pattern is consulted only for
 * the mixed channel, so a series without one can never claim an episode from there. The word
 * boundary keeps "16 Minute English" out of 'six'.
 */
const CONTINUOUS_SERIES = [
  { id: 'easy', label: 'Real Easy English', channel: '轻松日常英语', title: /\breal easy english\b/i },
  { id: 'six', label: '6 Minute English', channel: '六分钟话题英语', title: /\b6 minute english\b/i },
  { id: 'newsround', label: 'BBC Newsround', channel: 'BBC Newsround' },
  { id: 'cnn10', label: 'CNN10', channel: 'CNN10' },
];

/** Empty for all series. */
let continuousFilter = '';
/**
 * Id of the course chosen here, kept until the learn page takes it; empty when none is waiting.
 */
let pendingContinuousPreparation = '';

/**
 * Gives undefined when no series fits, which keeps the course off this page. On the mixed channel
 * the title alone decides; elsewhere the trimmed channel name must be equal to that of the series.
 */
const continuousSeries = ({ channel = '', title = '' }: Course) =>
  CONTINUOUS_SERIES.find((series) =>
    channel.trim() === MIXED_CHANNEL ? series.title?.test(title) : series.channel === channel.trim(),
  );

/**
 * Sorting is done on the new array that the filter returns, so the caller's list keeps its order.
 * Courses with equal dates fall back to their ids, which keeps the order stable between renders.
 */
export const continuousCatalog = (courses: readonly Course[], seriesId = ''): Course[] =>
  courses
    .filter((course) => {
      const series = continuousSeries(course);
      return series && (!seriesId || series.id === seriesId);
    })
    .sort((one, other) => byPublishDate(one, other) || one.id.localeCompare(other.id));

/**
 * The pressed state is read from the filter while the markup is built, so a change of filter shows
 * only after another render.
 */
const seriesButton = ({ id, label }: { id: string; label: string }): Markup => html`
  <button type="button" class="v3-chip" data-cr-series="${id}"
    aria-pressed="${String(id === continuousFilter)}">${label}</button>`;

/**
 * The button carries nothing but the course id, which the 'continuous-prepare' rule reads back on
 * a click.
 */
const readyCard = (course: Course): Markup => html`
  <article class="cr-library-card">
    <small>${joinMeta([continuousSeries(course)?.label, course.publishDate])}</small>
    <h2>${knownCourseTitle(course)}</h2>
    <p>先听原句，再录音；可以随时暂停或返回普通学习。</p>
    <button type="button" data-cr-prepare-course="${course.id}">进入连续跟读 →</button>
  </article>`;

/**
 * Looks at the whole course list and not at the filtered one. An empty list means that the courses
 * have not come, while a filled one means that this series has nothing ready.
 */
const whyNoneIsReady = (): Markup => {
  if (state.courses.length === 0) return missingCourseList();
  return html`
    <article class="v3-empty">
      <h2>本栏目暂未开放连续跟读</h2>
      <p>仍可在资源库播放视频、查看字幕和普通学习。</p>
      <button type="button" class="v3-secondary" data-route="library">返回资源库</button>
    </article>`;
};

/**
 * These buttons lack the prepare attribute, so opening a course from here leaves no pending
 * preparation behind.
 */
const pendingList = (courses: Course[]): Markup => html`
  <details class="v3-fold-line learner-disclosure cr-library-waiting">
    <summary>其他课程仍可普通学习（${courses.length}）</summary>
    <p>这些课程的连续跟读配套仍在准备，不影响视频与字幕学习。</p>
    ${courses.map(
      (course) =>
        html`<div><span>${knownCourseTitle(course)}</span><button type="button" data-route="learn" data-course="${course.id}">普通学习</button></div>`,
    )}
  </details>`;

/**
 * The same test splits the candidates both ways, so each one is either a ready card or in the
 * waiting list. The list is left out when nobody waits, even if there are no ready cards either.
 */
export const renderContinuousLibrary = (): Markup => {
  const candidates = continuousCatalog(state.courses, continuousFilter);
  const ready = candidates.filter((course) => isContinuousReadingPilot(course));
  const pending = candidates.filter((course) => !isContinuousReadingPilot(course));
  return appShell(
    html`
      <section class="cr-library">
        <header class="cr-library-head">
          <button type="button" class="${catButtonClass()}" data-route="library"
            aria-label="返回资源库">${catButtonContent('back', '', '‹')}</button>
          <h1>连续跟读</h1>
          <p>听一句 · 读一句 · <span>按自己的<wbr>节奏继续</span></p>
        </header>
        ${renderLibraryModeSwitch('continuous')}
        <nav class="cr-library-series" aria-label="连续跟读栏目">
          ${[{ id: '', label: '全部栏目' }, ...CONTINUOUS_SERIES].map(seriesButton)}
        </nav>
        <p class="cr-library-count">当前可连续跟读 ${ready.length} 集。进入准备页后，手动确认才会开启麦克风。</p>
        <div class="cr-library-list">${ready.length > 0 ? ready.map(readyCard) : whyNoneIsReady()}</div>
        ${pending.length > 0 && pendingList(pending)}
      </section>`,
  );
};

/** Whether the course was chosen on this page. True only once. */
export const takePendingPreparation = (courseId: string): boolean => {
  // A different id leaves the waiting one in place. With 'a' waiting, a call for 'b' gives false,
  // the next for 'a' gives true and clears it, and another for 'a' gives false.
  const isPending = courseId === pendingContinuousPreparation;
  if (isPending) pendingContinuousPreparation = '';
  return isPending;
};

export const continuousLibraryRules: ClickRule[] = [
  {
    name: 'continuous-series',
    selector: '[data-cr-series]',
    // The button for all series has an empty attribute, which clears the filter.
    act: ({ dataset }) => {
      continuousFilter = dataset.crSeries ?? '';
      render();
      // Looked up after rendering, since the clicked button may have been replaced and focus would
      // be lost with it.
      const chosen = findByAttribute(document, 'data-cr-series', continuousFilter);
      focusQuietly(chosen);
      chosen?.scrollIntoView({ block: 'nearest', inline: 'center' });
    },
  },
  {
    name: 'continuous-prepare',
    selector: '[data-cr-prepare-course]',
    // The id has to be stored before the route changes, so that it is there when the learn page
    // asks.
    act: ({ dataset }) => {
      pendingContinuousPreparation = dataset.crPrepareCourse ?? '';
      go('learn', pendingContinuousPreparation);
    },
  },
];
