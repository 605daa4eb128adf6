// The library of the legacy interface, and its two pieces that typing and paging write anew: the count and the list.

import { html, type Markup, type MarkupValue } from '../../core/markup';
import { forgetPlace } from '../../core/routing/places';
import { legacyShell } from '../../core/shell/legacy_frame';
import { state } from '../../core/state';
import type { Course } from '../course';
import { groupBy } from '../discovery/browse';
import { renderLibraryModeSwitch } from '../mode_switch';
import { renderCourseItem } from './course_item';
import { furtherFilters, renderCategoryMenu, renderLibraryProgrammes } from './filter_controls';
import {
  libraryDateKey,
  libraryHasFilters,
  libraryProgrammes,
  unfilteredLibrary,
  visibleLibraryCourses,
} from './filtering';

/**
 * Serves both as the starting length after a filter change and as the length while
 * state.libraryVisibleCount is still unset.
 */
export const LIBRARY_PAGE_SIZE = 24;

const resetButton = html`<button type="button" class="v3-link" data-product-reset-filters>清除筛选</button>`;

/** The legacy library has no timeline. A learner who comes from there sees a list. */
const isShownAs = (layout: string): boolean => (state.libraryLayout === 'grid') === (layout === 'grid');

const layoutButton = (layout: string, label: string): Markup => html`
  <button type="button" class="v3-tab" data-library-layout="${layout}" aria-label="${label}显示课程"
    aria-pressed="${String(isShownAs(layout))}">${label}</button>`;

/**
 * An empty list after a catalogue error is reported as not loaded, because "0 courses found" would
 * wrongly suggest that a search had been made.
 */
export const renderLibraryResultCount = (courses: readonly Course[]): Markup => {
  if (state.catalogError && courses.length === 0) return html`<p role="status">课程尚未加载</p>`;
  const programmeChip = html`
    <button type="button" class="v3-chip" data-v4-program="" aria-label="取消节目筛选">${state.sourceFilter} ×</button>`;
  return html`
    <p role="status">找到 ${courses.length} 节课程</p>
    ${state.sourceFilter !== 'all' && programmeChip}${libraryHasFilters() && resetButton}
    <div role="group" aria-label="课程排列方式">${layoutButton('list', '单排')}${layoutButton('grid', '双排')}</div>`;
};

/**
 * The action is a piece of attributes, not content. It lands inside the button's opening tag and
 * so decides which click handler answers it.
 */
const emptyCard = (title: string, text: string, action: Markup, label: string): Markup => html`
  <div class="v3-empty">
    <h3>${title}</h3>
    <p>${text}</p>
    <button type="button" class="v3-secondary" ${action}>${label}</button>
  </div>`;

/**
 * Stands in place of a missing list. A list that came empty counts as an error; without an error the list is on its
 * way.
 */
export const missingCourseList = (): Markup => {
  if (!state.catalogError) return html`<p class="v3-empty" role="status">正在加载课程…</p>`;
  const reload = html`data-action="reloadCatalog"`;
  return emptyCard('资源暂时未加载', '学习记录不会因此清空，请检查网络后重试。', reload, '重新加载');
};

/**
 * The order of the checks matters. A missing catalogue also leaves today's list empty, so it has
 * to be ruled out before the learner is told that nothing is new or that the filters are too
 * narrow.
 */
const whyNoCourses = (): Markup => {
  if (state.catalogError || state.courses.length === 0) return missingCourseList();
  // With no other filter set there is nothing to clear, so the card leads to all days instead.
  // Today combined with a filter falls through to the reset card.
  if (state.libraryGroup === 'today' && !libraryHasFilters()) {
    const allDays = html`data-v4-library-group="all"`;
    return emptyCard('今天暂无新增课程', '已发布的往期课程仍可继续学习和练习。', allDays, '浏览往期课程');
  }
  const reset = html`data-product-reset-filters`;
  return emptyCard('换个条件再找找', '试试更短的关键词，或清除筛选查看全部课程。', reset, '查看全部课程');
};

/** After a change of the filters the list begins at its first page. */
const shownCount = (): number => {
  const filters = Object.keys(unfilteredLibrary) as (keyof typeof unfilteredLibrary)[];
  // The key holds the value of each filter named in unfilteredLibrary, so a filter added there
  // restarts the paging without a change here.
  const pageKey = JSON.stringify(filters.map((name) => state[name]));
  // Rendering writes to the state here. With 72 courses shown, a new search word changes the key
  // and the count falls back to 24, while a render with the same filters keeps the 72.
  if (pageKey !== state.libraryPageKey) {
    state.libraryPageKey = pageKey;
    state.libraryVisibleCount = LIBRARY_PAGE_SIZE;
    forgetPlace('#library');
  }
  return state.libraryVisibleCount ?? LIBRARY_PAGE_SIZE;
};

/**
 * Only the courses already cut to the shown length arrive here. A day may therefore be incomplete
 * at the end of the list, and its other cards join it under the same heading once more are loaded.
 */
const cardsByDay = (courses: Course[]): MarkupValue =>
  [...groupBy(courses, libraryDateKey)].map(([day, members]) => [
    html`<h2 class="v4-library-day">${day || '发布日期待补充'}</h2>`,
    members.map(renderCourseItem),
  ]);

export const renderLibraryCourseList = (courses: readonly Course[]): MarkupValue => {
  // This returns before shownCount runs, so a search without results leaves the stored key and
  // count alone. Going back to the previous filters then shows as many cards as before.
  if (courses.length === 0) return whyNoCourses();
  const shown = courses.slice(0, shownCount());
  // Day headings appear for today's courses and for a single programme. Other lists run on without
  // them.
  const byDay = state.libraryGroup === 'today' || state.sourceFilter !== 'all';
  const more = html`
    <div class="v4-more">
      <span>已显示 ${shown.length} / ${courses.length} 节</span>
      <button type="button" class="v3-secondary" data-library-more>加载更多课程</button>
    </div>`;
  // The button stays only while courses are held back: 30 courses show "24 / 30" with the button,
  // exactly 24 show none.
  return [byDay ? cardsByDay(shown) : shown.map(renderCourseItem), shown.length < courses.length && more];
};

const failureCard = (): Markup => html`
  <div class="v4-library-failure" role="alert">
    <div><b>${state.catalogError}</b><p>当前仍可查看已加载的课程。</p></div>
    <button type="button" class="v3-secondary" data-action="reloadCatalog">点击重试</button>
  </div>`;

/**
 * Gives false when neither today nor a category is chosen, and then no line is drawn. Today alone
 * is completed with the label for all categories.
 */
const contextLine = (): MarkupValue => {
  const today = state.libraryGroup === 'today';
  const category = state.libraryCategory !== 'all' && state.libraryCategory;
  return (
    (today || category) &&
    html`<p class="v4-library-context">${today && '今日更新 · '}${category || '全部细分分类'}${resetButton}</p>`
  );
};

export const renderLegacyLibrary = (): Markup => {
  const { catalogError, courses: all } = state;
  // Two lists are in play: the header and the programmes count the whole catalogue, while the
  // result count and the cards use the filtered courses.
  const courses = visibleLibraryCourses();
  const programmes = libraryProgrammes(all);
  const counts = `${all.length}节课程 · ${programmes.length}档节目`;
  return legacyShell(
    html`
      <header class="v4-library-head">
        <h1>资源库</h1>
        <p>${catalogError && all.length === 0 ? '课程加载失败，学习记录仍保留' : counts}</p>
      </header>
      ${renderLibraryModeSwitch('video')}
      ${catalogError && courses.length > 0 && failureCard()}
      <label class="v4-search">
        <span>搜索课程、节目或分类</span>
        <input id="searchInput" type="search" placeholder="课程、节目、分类或日期" value="${state.query}">
      </label>
      ${all.length > 0 && html`<section class="v4-library-kinds"><h2>课程分类</h2>${renderCategoryMenu()}</section>`}
      <div class="v4-library-tools">${renderLibraryProgrammes(programmes)}${furtherFilters()}</div>
      ${contextLine()}
      <div class="product-results">${renderLibraryResultCount(courses)}</div>
      <section class="library-course-list" data-layout="${state.libraryLayout}" aria-label="课程列表">
        ${renderLibraryCourseList(courses)}
      </section>`,
  );
};
