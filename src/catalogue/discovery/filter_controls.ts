// The controls above the library's results: search, filter panel, group tiles, programme chips, filters in force.

import { catControlIcon, catControlsEnabled } from '../../core/shell/control_icons';
import { icon2, renderV4Icon } from '../../core/shell/icons';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { sum } from '../../core/values/numbers';
import { BROWSE_SORTS, type BrowseSort } from './browse';
import type { Course } from '../course';
import {
  discoveryGroups,
  discoveryProgramLabel,
  discoveryPrograms,
  type DiscoveryFilters,
  type DiscoveryTimeline,
  type GroupCount,
} from './discovery_rules';
import { summitSections } from '../edition_scope';

/**
 * Turns the filter and timeline records into markup and changes neither. The controls carry data
 * attributes that the page's listeners read to update the records, after which a redraw calls
 * these functions again. What is pressed, open or typed therefore has to be in the records to
 * survive a redraw. Tile and chip counts come from the discovery rules, so they follow the same
 * filters as the results. Optional parts are written as conditions inside the templates, which
 * count on a failed condition printing nothing.
 */
export type FilterKey = 'query' | 'level' | 'program';

/**
 * The record type demands a label for each sort, so a new entry in BROWSE_SORTS doesn't compile
 * until it has one here.
 */
const sortLabels: Record<BrowseSort, string> = { latest: '最新', balanced: '分类轮换', title: '标题排序' };

/** Slow English is a section, too, but is chosen by its tile. */
const levels = () => summitSections.filter(({ id }) => id !== 'all' && id !== 'slow');

/**
 * Undefined for "all", for "slow" and for an unset level, which callers take to mean that no
 * difficulty is chosen.
 */
const chosenLevel = ({ level }: DiscoveryFilters) => levels().find(({ id }) => id === level);

/**
 * Slow English is reached in two ways: its tile sets the group and puts the level back to "all",
 * while the slow English shortcut sets the level. Both have to be tested.
 */
export const showsSlowEnglish = ({ level, group }: DiscoveryFilters): boolean => level === 'slow' || group === 'slow';

const total = (entries: { count: number }[]): number => sum(entries.map(({ count }) => count));

/**
 * An empty value stands for no choice. The comparison is exact, so the caller must pass an empty
 * string for chosen, not undefined, if the "all" button is to appear pressed.
 */
const filterButton = (key: FilterKey, value: string, chosen: string, label: MarkupValue): Markup => html`
  <button type="button" data-v3-filter-key="${key}" data-v3-filter-value="${value}"
    aria-pressed="${String(value === chosen)}">${label}</button>`;

/**
 * The input listener copies each keystroke into the record, so a redraw for another reason puts
 * the unfinished text back into the field.
 */
export const searchForm = ({ query }: DiscoveryFilters): Markup => html`
  <form data-v3-search-form role="search">
    ${icon2('search')}
    <input type="search" name="query" aria-label="搜索节目、标题、分类或日期" placeholder="搜索栏目、标题、主题或日期"
      value="${query}">
    <button type="submit">搜索</button>
  </form>`;

const levelChoice = (filters: DiscoveryFilters): Markup => {
  // Its empty id doubles as the fallback for chosen, so the summary reads 全部 and exactly that
  // button is pressed when no difficulty applies.
  const all = { id: '', label: '全部' };
  const chosen = chosenLevel(filters) ?? all;
  return html`
    <details class="library112-choice">
      <summary>难度 <b>${chosen.label}</b> ▾</summary>
      <div role="group" aria-label="难度">
        ${[all, ...levels()].map(({ id, label }) => filterButton('level', id, chosen.id, label))}
      </div>
    </details>`;
};

const sortChoice = ({ sort = 'latest' }: DiscoveryFilters): Markup => html`
  <label>排列顺序
    <select aria-label="内容排序" data-v3-library-sort>
      ${BROWSE_SORTS.map((id) => html`<option value="${id}" ${id === sort && 'selected'}>${sortLabels[id]}</option>`)}
    </select>
  </label>`;

interface FilterPanelParts {
  /**
   * Built by the caller and inserted as it is.
   */
  calendar: Markup;
  /** False for the timeline, which has an order of its own. */
  sortable: boolean;
}

export const filterActions = (
  filters: DiscoveryFilters,
  { date, unlearned, calendarExpanded }: DiscoveryTimeline,
  { calendar, sortable }: FilterPanelParts,
): Markup => {
  // The sort order is not counted as a filter, so changing it alone doesn't bring up the reset
  // button. The selected day and the unlearned switch come from the timeline record but do count.
  const filtered = filters.query || filters.group || filters.program || filters.level !== 'all' || date || unlearned;
  return html`
    <div class="v3-discover-actions">
      ${filtered && html`<button type="button" data-v3-clear-filters aria-label="重置全部筛选">重置</button>`}
      <details class="v3-browse-filters" ${filters.toolsOpen && 'open'}>
        <summary>筛选${(chosenLevel(filters) || date) && ' · 已选'}</summary>
        <div class="library112-tools">
          ${!showsSlowEnglish(filters) && levelChoice(filters)}
          ${sortable && sortChoice(filters)}
          <details ${(date || calendarExpanded) && 'open'}>
            <summary>更新日历${date && ` · ${date}`}</summary>
            ${calendar}
          </details>
          <details>
            <summary>适学说明</summary>
            <p>难度与适学人群仅供选课参考；雅思区间表示训练素材适用范围，不是考试成绩或提分承诺。</p>
          </details>
        </div>
      </details>
    </div>`;
};

/**
 * An empty id is the tile for everything and takes the picture named "all". The group "other"
 * shows the first character of its label instead of a picture, and magazines show an icon.
 */
const libraryCategoryArtwork = (id: string, fallback: string): MarkupValue => {
  if (id === 'magazine') return renderV4Icon('document');
  if (id === 'other') return fallback;
  return html`<img data-category-cover src="./assets/v3/library-frames/${id || 'all'}.webp" alt="" width="32"
    height="32" decoding="async">`;
};

export const categoryTiles = (catalog: readonly Course[], filters: DiscoveryFilters): Markup => {
  const groups = discoveryGroups(catalog, filters);
  // The slow level wins over a group still in the record, so with level "slow" and group "news"
  // the slow tile is the pressed one.
  const chosen = filters.level === 'slow' ? 'slow' : (filters.group ?? '');
  const tile = ({ id, label, count }: GroupCount) => html`
    <button type="button" data-v3-group="${id}" aria-label="${label}，${count} 期" aria-pressed="${String(id === chosen)}">
      <span class="library112-art" data-fallback="${label.charAt(0)}" aria-hidden="true">
        ${libraryCategoryArtwork(id, label.charAt(0))}
      </span>
      <b>${label}</b><small>${count}</small>
    </button>`;
  // A course belongs to one group and the tiles left out have a count of zero, so the sum equals
  // the number of courses in scope.
  const tiles = [{ id: '', label: '全部', count: total(groups) }, ...groups].map(tile);
  return html`<nav class="library112-groups" aria-label="内容分类">${tiles}</nav>`;
};

const programsToggle = (expanded: boolean): Markup => {
  const sign = catControlsEnabled()
    ? catControlIcon(expanded ? 'collapse' : 'expand')
    : html`<span aria-hidden="true">${expanded ? '⌃' : '⌄'}</span>`;
  return html`
    <button type="button" data-v3-programs-more aria-expanded="${String(expanded)}">
      ${expanded ? '收起栏目' : '展开栏目'}${sign}
    </button>`;
};

export const programTiles = (catalog: readonly Course[], filters: DiscoveryFilters): Markup => {
  const { program: chosen = '', programsExpanded = false } = filters;
  // The counts disregard the chosen programme. Otherwise choosing one would remove the other chips
  // and leave no direct way to switch.
  const programs = discoveryPrograms(catalog, filters);
  // The news list is shown expanded whatever the record says, so it gets no toggle. Other groups
  // get one from three programmes up.
  const alwaysInFull = filters.group === 'news';
  const chip = (value: string, label: string, count: number) =>
    filterButton('program', value, chosen, html`${label} <small>${count}</small>`);
  return html`
    <section class="library112-programs" aria-label="栏目">
      <h2>栏目 <small>${programs.length}</small></h2>
      ${!alwaysInFull && programs.length > 2 && programsToggle(programsExpanded)}
      <nav aria-label="栏目选择" data-expanded="${String(alwaysInFull || programsExpanded)}">
        ${chip('', '全部栏目', total(programs))}
        ${programs.map(({ name, count }) => chip(name, discoveryProgramLabel(name), count))}
      </nav>
    </section>`;
};

/**
 * The chip reuses the filter key with an empty value, so the click that sets a filter also clears
 * it.
 */
const removalChip = (key: FilterKey, value: string): Markup => html`
  <button type="button" class="v3-chip" data-v3-filter-key="${key}" data-v3-filter-value=""
    aria-label="移除筛选：${value}">${value} ×</button>`;

/**
 * Group and programme are left out here, as their pressed tiles already show them. A query of
 * spaces matches every course and so gets no chip.
 */
export const filtersInForce = (filters: DiscoveryFilters): MarkupValue => {
  const query = filters.query?.trim();
  const level = chosenLevel(filters);
  if (!query && !level) return '';
  return html`
    <div class="library112-active" aria-label="生效筛选">
      ${query && removalChip('query', query)}${level && removalChip('level', level.label)}
    </div>`;
};
