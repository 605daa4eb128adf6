// The library's results: which courses are found, and their markup as a timeline of days, a list or a grid.

import { remembered } from '../../core/values/lazy';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import type { Preference } from '../../core/storage/preferences';
import type { AppState } from '../../core/state';
import { orderBrowseCourses } from './browse';
import type { Course } from '../course';
import { inPlaylist, v3CourseCard } from '../cards/course_card';
import { discoveryMatches, discoveryProgramLabel, discoveryScope, PAGE_SIZE } from './discovery_rules';
import { summitCourse } from '../edition_scope';
import { episodeGroups, libraryTimelineDates, type CoursesByDay, type TimelineDates } from './release_days';

/**
 * Also turns the limit, which counts cards, into a number of days on the timeline.
 */
const CARDS_PER_DAY = 2;

type Layout = Preference<'libraryLayout'>;

export interface Findings {
  /**
   * The courses that pass the filters, whatever day is selected, in the catalogue's order. They are not sorted, since
   * only a few are drawn.
   */
  found: readonly Course[];
  /**
   * The same courses as `found`, so the calendar counts only what the filters leave.
   */
  foundByDay: CoursesByDay;
  /** All courses that could be found without any filter. */
  items: readonly Course[];
  /**
   * Announced courses, recognised by object identity. A copy of such a course would be drawn as an
   * ordinary card.
   */
  pending: ReadonlySet<Course>;
  dates: TimelineDates;
}

/**
 * Gathers what the layouts need in one pass: it joins announced courses to the catalogue, filters,
 * and then groups by day. `now` decides which releases already count.
 */
export const findCourses = (state: AppState, now: number): Findings => {
  const { v3Catalog = [], v3Events = [], v3CatalogSync, v3Library, v3Timeline, libraryLayout, progress } = state;
  // Other layouts get an empty set, and so does a timeline without updates, since `new
  // Set(undefined)` is empty.
  const pending = new Set(libraryLayout === 'timeline' ? v3CatalogSync?.pendingUpdates?.filter(summitCourse) : []);
  const items = pending.size > 0 ? [...v3Catalog, ...pending] : v3Catalog;
  const matches = discoveryMatches(items, v3Library);
  // Any progress entry makes a course learned, however little of it was done.
  const found = v3Timeline?.unlearned ? matches.filter(({ id }) => !progress[id]) : matches;
  const dates = libraryTimelineDates(v3Events, now);
  // The scope is taken after the announced courses have joined, so a day's header counts them too.
  return { found, foundByDay: episodeGroups(found, dates), items: discoveryScope(items), pending, dates };
};

export const emptyCard = (heading: string, text: string, way: string): Markup => html`
  <article class="v3-card v3-empty">
    <h3>${heading}</h3>
    <p>${text}</p>
    <button type="button" class="v3-secondary" data-v3-clear-filters>${way}</button>
  </article>`;

const layouts: [Layout, string][] = [
  ['timeline', '时间线'],
  ['list', '单排'],
  ['grid', '双排'],
];

const toolbar = (current: Layout, unlearned = false): Markup => html`
  <div class="library112-toolbar" role="group" aria-label="节目排列及学习筛选">
    ${layouts.map(
      ([layout, label]) => html`
        <button type="button" data-library-layout="${layout}" aria-pressed="${String(layout === current)}">${label}</button>`,
    )}
    <button type="button" data-v3-unlearned-toggle aria-pressed="${String(unlearned)}">${unlearned && '✓ '}未学习</button>
  </div>`;

const moreButton = (): Markup =>
  html`<button type="button" class="v3-secondary library112-more" data-v3-more>查看更多节目</button>`;

const pendingCard = ({ sourceProgramme, channel = '', title }: Course): Markup => html`
  <article class="v3-card library112-pending">
    <span>${discoveryProgramLabel(sourceProgramme || channel)}</span>
    <h3>${title}</h3>
    <p>暂不可播放</p>
  </article>`;

/**
 * One small store for each course, from the form of a card to its markup.
 */
const drawnCards = remembered((_course: Course) => new Map<string, Markup>());

/** Each card is drawn once in each of its forms, and kept as long as its course. */
const courseCard = (course: Course, titlePreview: boolean): Markup => {
  const drawn = drawnCards(course);
  // The key must name whatever can change a card while its course object stays the same. If the
  // card came to depend on another such value, it would have to join the key, or an old drawing
  // would be shown.
  const form = `${titlePreview} ${inPlaylist(course)}`;
  if (!drawn.has(form)) drawn.set(form, v3CourseCard(course, { titlePreview }));
  return drawn.get(form)!;
};

/**
 * The timeline also uses the grid arrangement; only the list differs. The mark for a single course
 * is set only where titles open a preview.
 */
const cards = (courses: readonly Course[], { pending }: Findings, layout: Layout, titlePreview = false): Markup => html`
  <div class="library112-results" data-layout="${layout === 'list' ? 'list' : 'grid'}"
    ${titlePreview && courses.length === 1 && 'data-single-course'}>
    ${courses.map((course) => (pending.has(course) ? pendingCard(course) : courseCard(course, titlePreview)))}
  </div>`;

const pageOfCards = (shown: readonly Course[], findings: Findings, state: AppState): Markup => {
  const limit = state.v3Timeline?.limit ?? PAGE_SIZE;
  // Sorting comes before cutting. The other way round, the first page would hold the first courses
  // of the catalogue and not the first of the chosen order.
  const page = orderBrowseCourses(shown, state.v3Library?.sort).slice(0, limit);
  return html`${cards(page, findings, state.libraryLayout)}${shown.length > limit && moreButton()}`;
};

/**
 * The size of the whole library is added only if it differs from the number shown. It is taken
 * from the catalogue alone, without announced courses.
 */
const countLine = (shown: number, { v3Catalog = [], v3Timeline }: AppState): Markup => {
  const published = discoveryScope(v3Catalog).length;
  return html`
    <p class="library112-count" role="status">
      当前筛选结果${v3Timeline?.unlearned && ' · 仅未学习'}<b>${shown} 期</b>
      ${shown !== published && html`<small> · 全库 ${published} 期</small>`}
    </p>`;
};

/** The header counts the whole day, whatever the filters hide. So opening the day clears them. */
const dayHeader = (
  day: string,
  everything: readonly Course[],
  { isUpdate }: TimelineDates,
  opened: boolean,
): Markup => {
  const openButton = html`<button type="button" data-v3-day-open="${day}"
    aria-label="查看全部 ${everything.length} 期：${day}">查看全部 →</button>`;
  return html`
    <header>
      <time datetime="${day}">${day.replace(/-/g, '.')}</time>
      <span>${everything.every(isUpdate) && '当日更新 '}${everything.length} 期</span>
      ${!opened && openButton}
    </header>`;
};

/**
 * Draws either one opened day with a page of its cards, or the newest days with a few cards each.
 * The same limit serves both: it counts cards in an opened day, and is converted to days
 * otherwise.
 */
const timeline = (days: string[], findings: Findings, state: AppState, titlePreview: boolean): Markup => {
  const { found, foundByDay, items, pending, dates } = findings;
  const { date, limit = PAGE_SIZE } = state.v3Timeline ?? {};
  // Equal lengths mean that the filters left nothing out, so the grouping at hand is used again
  // instead of grouping the whole library a second time.
  const itemsByDay = found.length === items.length ? foundByDay : episodeGroups(items, dates);

  const daySection = (day: string): Markup => {
    // The group is copied because `sort` works in place and the calendar reads the same groups. A
    // pending course counts as 1 and any other as 0, so pending ones go last; a difference of 0
    // passes on to the id.
    const courses = [...(foundByDay.get(day) ?? [])].sort(
      (one, other) => Number(pending.has(one)) - Number(pending.has(other)) || one.id.localeCompare(other.id),
    );
    return html`
      <section class="library112-day">
        ${dayHeader(day, itemsByDay.get(day) ?? [], dates, Boolean(date))}
        ${cards(courses.slice(0, date ? limit : CARDS_PER_DAY), findings, 'timeline', titlePreview)}
      </section>`;
  };

  if (date) {
    const isLong = (foundByDay.get(date)?.length ?? 0) > limit;
    return html`
      <button type="button" data-v3-day-back>‹ 返回时间线</button>${daySection(date)}${isLong && moreButton()}`;
  }
  // A limit of 12 gives 6 days, and 36 gives 18. An odd limit is rounded up, so its last card
  // still gets a day.
  const shownDays = Math.ceil(limit / CARDS_PER_DAY);
  // Dates written as year, month and day sort correctly as text, and reversing puts the newest
  // first. `days` was made afresh by the caller, so sorting it in place changes nothing shared.
  return html`${days.sort().reverse().slice(0, shownDays).map(daySection)}${days.length > shownDays && moreButton()}`;
};

const resultsBody = (findings: Findings, state: AppState, titlePreview: boolean): MarkupValue => {
  const date = state.v3Timeline?.date;
  // A selected day narrows the list and the grid as well, not just the timeline.
  const shown = date ? (findings.foundByDay.get(date) ?? []) : findings.found;
  const count = state.libraryLayout !== 'timeline' && countLine(shown.length, state);
  if (shown.length === 0)
    return [count, emptyCard('没有找到匹配内容', '可以换一个栏目，或清除日期与学习筛选。', '清除筛选')];

  // Courses without any day make no timeline, and are shown as a grid.
  const days = Array.from(findings.foundByDay.keys()).filter(Boolean);
  // The timeline has no count line, as each day's header has its own number.
  if (state.libraryLayout === 'timeline' && days.length > 0) return timeline(days, findings, state, titlePreview);
  return [count, pageOfCards(shown, findings, state)];
};

/**
 * The toolbar stands above an empty result too, so the layout and the filter for unlearned courses
 * can still be changed there.
 */
export const results = (findings: Findings, state: AppState, titlePreview: boolean): Markup =>
  html`${toolbar(state.libraryLayout, state.v3Timeline?.unlearned)}${resultsBody(findings, state, titlePreview)}`;
