// The markup of the bedtime page: the night with the player, and under it the lists to choose from.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { missingCatalogue } from '../../catalogue/discovery/page';
import { bedtimeEligible } from '../../catalogue/edition_scope';
import { selectOptions } from '../../core/controls';
import { joinMeta, minutesLabel } from '../../core/values/labels';
import { isCatalogAwaited } from '../../core/learning/courses';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { catButtonClass, catButtonContent } from '../../core/shell/control_icons';
import { v3Frame } from '../../core/shell/frame';
import { state } from '../../core/state';
import { SLEEP_MINUTES, type BedtimeList } from './records';

/**
 * Shared by the search, which cuts its results here, and by `listNote`, which recognises a full
 * list by this number.
 */
export const SEARCH_LIMIT = 40;

/**
 * The keys are more than names. They travel in `data-bedtime-tab`, and `queue` and `saved` are
 * also the snapshot fields from which the page reads the ids, so renaming one means changing both.
 * Their order is the order of the buttons.
 */
export const bedtimeTabs = {
  queue: { label: '正在听单', empty: '听单还是空的，先选几期喜欢的节目。' },
  recommended: { label: '为你选的', empty: '暂时没有合适的内容。' },
  saved: { label: '我的收藏', empty: '喜欢的节目，轻点收藏就能留在这里。' },
};

/** What the lower half shows. A search covers the whole catalogue, whichever tab is chosen. */
export interface Shelf {
  tab: keyof typeof bedtimeTabs;
  /**
   * Empty when there is no search.
   */
  query: string;
}

/**
 * The first of each pair is handed unchanged to the player's `order`, and is compared with the
 * snapshot's order when the select is drawn.
 */
const orderChoices = [
  ['sequence', '顺序播放'],
  ['shuffle', '随机播放'],
] as const;

/**
 * Select values are strings, so the minutes are converted, and the page converts the snapshot's
 * minutes the same way to find the option. Zero minutes means no timer; `end` stands apart because
 * it has no length in minutes.
 */
const timerChoices = [
  ...SLEEP_MINUTES.map((minutes) => [String(minutes), minutes ? `${minutes} 分钟` : '不定时'] as const),
  ['end', '本集结束'] as const,
];

export const bedtimeIcon = (): Markup => html`<span class="bedtime-icon" aria-hidden="true"></span>`;

/**
 * A skeleton with starting texts. The `data-bedtime-*` attributes are the hooks by which page.ts
 * finds each control, so they must stay in step with the names it looks up. Titles, times and
 * disabled states come with the first draw.
 */
const playerView = (): Markup => html`
  <section class="bedtime-player" aria-label="睡前播放器">
    <div class="bedtime-now">
      <small>正在听</small>
      <h2 data-bedtime-title>选一份喜欢的听单</h2>
      <p data-bedtime-status role="status" aria-live="polite"></p>
    </div>
    <div class="bedtime-progress">
      <input type="range" data-bedtime-seek min="0" max="100" step="0.1" value="0" aria-label="播放进度">
      <span data-bedtime-time>0:00 / 0:00</span>
    </div>
    <div class="bedtime-transport">
      <button type="button" class="${catButtonClass()}" data-bedtime-action="back" aria-label="后退15秒">
        ${catButtonContent('rewind', '后退15秒', '↶ 后退15秒', { seconds: 15 })}
      </button>
      <button type="button" class="bedtime-primary ${catButtonClass()}"
        data-bedtime-action="toggle">${catButtonContent('play', '开始听')}</button>
      <button type="button" class="${catButtonClass()}" data-bedtime-action="next">
        ${catButtonContent('next', '下一集', '下一集 ›')}
      </button>
    </div>
    <div class="bedtime-settings">
      <label class="v4-select"><span>播放方式</span><select data-bedtime-order>${selectOptions(orderChoices)}</select></label>
      <label class="v4-select"><span>定时停止</span><select data-bedtime-timer>${selectOptions(timerChoices)}</select></label>
    </div>
    <div class="bedtime-end">
      <p data-bedtime-countdown></p>
      <label><input type="checkbox" data-bedtime-repeat>听单播完后循环</label>
    </div>
  </section>`;

/**
 * The tools, the note and the list start empty and are filled by the page's first draw. The queue
 * is marked as pressed here because the page also begins on that shelf. The tabs must stay inside
 * `nav`, which is how the page tells them from other buttons with the same attribute.
 */
const libraryView = (): Markup => html`
  <section class="bedtime-library v3-sheet">
    <nav class="bedtime-tabs" aria-label="听单来源">
      ${Object.entries(bedtimeTabs).map(
        ([tab, { label }]) => html`<button type="button" class="v3-tab" data-bedtime-tab="${tab}"
          aria-pressed="${String(tab === 'queue')}">${label}</button>`,
      )}
    </nav>
    <div class="bedtime-tools" data-bedtime-list-tools></div>
    <form class="v4-search" data-bedtime-search role="search">
      <input type="search" aria-label="搜索节目或系列" placeholder="搜索节目或系列">
      <button type="submit">搜索</button>
    </form>
    <p class="bedtime-note" data-bedtime-list-note></p>
    <div class="bedtime-list" data-bedtime-list></div>
  </section>`;

/**
 * This has to be in the document before `mountBedtimeView` is called on it, since that looks up
 * its parts straight away.
 */
export const bedtimeView = (): Markup =>
  v3Frame(
    '睡前听',
    html`
      <section class="bedtime-page" data-bedtime-page>
        <div class="bedtime-night">
          <header class="bedtime-intro">${bedtimeIcon()}<h1>随身听 · 睡前听</h1><p>听完一集，自动接着下一集。</p></header>
          ${playerView()}
        </div>
        ${libraryView()}
      </section>`,
  );

/**
 * A search made from the queue tab does not count as the queue: its rows get the add button
 * instead of the move buttons, and its results can be started as a list.
 */
const showsQueue = ({ tab, query }: Shelf): boolean => tab === 'queue' && !query;

export const listTools = (shelf: Shelf): MarkupValue => {
  // The queue needs no start button because the player's main button already plays it, and an
  // awaited catalogue has nothing to start.
  if (showsQueue(shelf) || isCatalogAwaited()) return '';
  const { tab, query } = shelf;
  // The query is tested first, since the tab stays chosen during a search. On the favourites with
  // a query, the button therefore offers to play the search results.
  const name = query ? '搜索结果' : tab === 'saved' ? '收藏听单' : '推荐听单';
  // Another selection only changes the recommendations, which a search hides.
  const mayRefresh = tab === 'recommended' && !query;
  return [
    html`<button type="button" class="v3-secondary" data-bedtime-action="start-list">播放${name}</button>`,
    mayRefresh && html`<button type="button" class="v3-link" data-bedtime-action="refresh">换一批</button>`,
  ];
};

export const listNote = ({ tab, query }: Shelf, rows: number): string => {
  if (isCatalogAwaited()) return '';
  // With 40 rows the note adds that no more are shown; with 39 it gives only the number. `rows` is
  // counted after the search has made its cut.
  if (query) return `找到 ${rows} 期${rows === SEARCH_LIMIT ? `（最多展示${SEARCH_LIMIT}期，请缩小搜索）` : ''}`;
  if (tab === 'recommended') return '优先推荐你听过的系列与难度；可换一批或自选听单。';
  if (tab === 'saved') return '收藏保存在当前学习者下；可在「我的」云同步中同步。';
  return `${rows} 期 · 可调整顺序；正在播放的内容不会因切换主题而中断。`;
};

/**
 * The ends of the queue cannot move outwards. In a queue of a and b, a has no way up and b no way
 * down; a single episode has both buttons disabled. The title goes into each label so that a
 * screen reader can tell the rows apart.
 */
const orderButtons = (id: string, title: string, { queue }: BedtimeList): Markup => html`
  <button type="button" class="${catButtonClass()}" data-bedtime-up="${id}" aria-label="上移 ${title}"
    ${id === queue[0] && 'disabled'}>${catButtonContent('up', '', '↑')}</button>
  <button type="button" class="${catButtonClass()}" data-bedtime-down="${id}" aria-label="下移 ${title}"
    ${id === queue[queue.length - 1] && 'disabled'}>${catButtonContent('down', '', '↓')}</button>
  <button type="button" data-bedtime-remove="${id}" aria-label="移出听单 ${title}">移出</button>`;

const addButton = (course: Course, { queue }: BedtimeList): Markup => {
  // Only membership of the queue changes the wording. An episode that is unsuitable for bedtime
  // but not queued keeps the ordinary label and is merely disabled.
  const active = queue.includes(course.id);
  return html`
    <button type="button" class="${catButtonClass()}" data-bedtime-add="${course.id}"
      ${(active || !bedtimeEligible(course)) && 'disabled'}>
      ${active ? catButtonContent('add', '已加入', '已加入', { active }) : catButtonContent('add', '听单', '＋ 听单')}
    </button>`;
};

/** A heart, and words that say whether the course is a favourite. */
const favouriteContent = (saved: boolean, where = ''): Markup => {
  // `where` lengthens both wordings, so the same function serves the short button in a row and the
  // longer one in an episode's overview.
  const label = `${saved ? '已收藏' : '收藏'}${where}`;
  return catButtonContent('favorite', label, `${saved ? '♥' : '♡'} ${label}`, { active: saved });
};

/**
 * Page.ts relies on this shape. The buttons are direct children of the article, and the articles
 * direct children of the list, because the focus is restored through a button's parent and the
 * row's place among the list's children. Only playing and adding depend on whether the course
 * suits bedtime; saving, moving and removing stay possible.
 */
const row = (course: Course, list: BedtimeList, shelf: Shelf): Markup => {
  const { id, channel, durationMinutes } = course;
  const title = fullCourseTitle(course);
  const isCurrent = id === list.current;
  const saved = list.saved.includes(id);
  return html`
    <article class="bedtime-row" data-course-id="${id}" data-current="${String(isCurrent)}">
      <button type="button" data-bedtime-play="${id}" ${!bedtimeEligible(course) && 'disabled'}>
        <strong>${title}</strong>
        <small>${joinMeta([isCurrent && '当前', channel, durationMinutes && minutesLabel(durationMinutes)])}</small>
      </button>
      <button type="button" class="${catButtonClass()}" data-bedtime-save="${id}" aria-pressed="${String(saved)}"
        aria-label="${saved ? '取消收藏' : '收藏'} ${title}">${favouriteContent(saved)}</button>
      ${showsQueue(shelf) ? orderButtons(id, title, list) : addButton(course, list)}
    </article>`;
};

/**
 * The first button uses the tabs' attribute, so the same click handler opens the recommendations.
 */
const emptyList = ({ tab }: Shelf): Markup => html`
  <div class="v3-empty">
    <p>${bedtimeTabs[tab].empty}</p>
    <button type="button" class="v3-secondary" data-bedtime-tab="recommended">看看推荐</button>
    <button type="button" class="v3-link" data-route="library">去资源库选节目 ›</button>
  </div>`;

export const listRows = (courses: readonly Course[], list: BedtimeList, shelf: Shelf): MarkupValue => {
  // Asked before the rows are counted, because a catalogue still on its way would otherwise look
  // like an empty list.
  if (isCatalogAwaited()) return missingCatalogue(state);
  return courses.length > 0 ? courses.map((course) => row(course, list, shelf)) : emptyList(shelf);
};

/**
 * Exported so that a button outside the list can be redrawn with the same wording when the
 * favourite changes. `bedtimeActions` starts with the unsaved form, and its `aria-pressed` has to
 * change along with this content.
 */
export const saveButtonContent = (saved: boolean): Markup => favouriteContent(saved, '到睡前听单');

/** The buttons in an episode's overview. */
export const bedtimeActions = ({ id }: Course): Markup => html`
  <div class="v3-study-bedtime" role="group" aria-label="本期睡前听">
    <button type="button" data-route="bedtime" data-course="${id}"><span aria-hidden="true">☾</span>睡前听</button>
    <button type="button" class="${catButtonClass()}" data-bedtime-save="${id}"
      aria-pressed="false">${saveButtonContent(false)}</button>
  </div>`;
