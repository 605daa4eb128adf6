// The controls that narrow the legacy library: its categories, its programmes and the further filters.

import { selectOptions } from '../../core/controls';
import { compareChinese } from '../../core/values/lists';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { renderV4Icon } from '../../core/shell/icons';
import { state } from '../../core/state';
import type { Course } from '../course';
import { allTopicsLabel, categoryList } from '../legacy_library';
import {
  channelOf,
  coursesInTopic,
  durationBands,
  levelBands,
  libraryCategories,
  libraryChannels,
  libraryHasFilters,
  type libraryProgrammes,
} from './filtering';
import { LEARNING_SCENES, learningScene } from './learning_scenes';

/** The field of the state that each `data-library-filter` sets. */
export const filterFields = {
  level: 'levelFilter',
  duration: 'durationFilter',
  source: 'sourceFilter',
  sort: 'librarySort',
} as const;

/**
 * The value comes first and goes to the state; the label is what the learner reads.
 */
type Choice = readonly [value: string, label: string];

/**
 * The attribute names the click rule that answers the chip, and the value is what that rule reads
 * back. The same comparison sets the class and `aria-pressed`, so look and meaning agree. A count
 * of 0 is still shown, since only undefined leaves it out.
 */
const chip = (attribute: string, [value, label]: [string, MarkupValue], chosen: string, count?: number): Markup => html`
  <button type="button" class="${classes('v3-chip', value === chosen && 'active')}" ${attribute}="${value}"
    aria-pressed="${String(value === chosen)}">${label}${count !== undefined && html` <small>${count}</small>`}</button>`;

/**
 * The counts come from the courses of the topic alone, so a search or a level filter doesn't
 * change them. The first chip counts all of those courses, and the others divide them by channel.
 */
const channelMenu = (): Markup => {
  const courses = coursesInTopic();
  const channels = libraryChannels(courses);
  return html`
    <section class="v4-channels" aria-label="${state.topic}二级栏目">
      <p>栏目 <small>${channels.length} 个</small></p>
      ${chip('data-source-filter', ['all', '全部栏目'], state.sourceFilter, courses.length)}
      ${channels.map(({ name, count }) => chip('data-source-filter', [name, name], state.sourceFilter, count))}
    </section>`;
};

/**
 * The first entry counts the whole library and the rest come from `categoryList`. The channel menu
 * follows only once a single topic is chosen.
 */
export const renderCategoryMenu = (): Markup => {
  const topics = [{ name: allTopicsLabel, count: state.courses.length }, ...categoryList()];
  return html`
    <section class="v4-kinds" aria-label="学习内容分类">
      ${topics.map(({ name, count }) => chip('data-topic', [name, name], state.topic, count))}
    </section>
    ${state.topic !== allTopicsLabel && channelMenu()}`;
};

/**
 * An empty list gives false, and no fold is drawn. Whether the fold is open comes from the state,
 * which the toggle listener in `input.ts` keeps up to date, so a redraw leaves it as the learner
 * had it.
 */
export const renderLibraryProgrammes = (programmes: ReturnType<typeof libraryProgrammes>): MarkupValue =>
  programmes.length > 0 &&
  html`
    <details class="v4-programmes v3-fold-line" ${state.libraryProgrammesOpen && 'open'}>
      <summary>${renderV4Icon('programme')}按节目浏览 <small>${programmes.length} 档节目</small></summary>
      ${programmes.map(
        ({ name, count, publishDate }) => html`
          <button type="button" data-v4-program="${name}">
            <b>${name}</b><span>${count}期 · 最近更新 ${publishDate || '日期待补充'}</span>
          </button>`,
      )}
    </details>`;

/**
 * These chips have no counts. The label of each is a list of an icon and a text, which `chip`
 * accepts because its label may be any `MarkupValue`.
 */
const renderLibraryGroups = (): Markup => html`
  <nav aria-label="课程更新范围">
    ${chip('data-v4-library-group', ['all', [renderV4Icon('programme'), '全部日期']], state.libraryGroup)}
    ${chip('data-v4-library-group', ['today', [renderV4Icon('updates'), '今日更新']], state.libraryGroup)}
  </nav>`;

/**
 * The number is part of the option's label only, while the value stays the bare name that the
 * filter compares. When no course has a category of its own, the whole select is left out.
 */
const fineCategorySelect = (courses: readonly Course[]): MarkupValue => {
  const choices = libraryCategories(courses).map(({ name, count }): Choice => [name, `${name} · ${count}`]);
  return (
    choices.length > 0 &&
    html`
      <label class="v4-select">
        <span>细分分类</span>
        <select id="libraryCategory">${selectOptions([['all', '全部细分分类'], ...choices], state.libraryCategory)}</select>
      </label>`
  );
};

/**
 * The chips set how a course is practised and filter nothing: `libraryScene` isn't among the
 * fields that choose the courses. The status line gives the detail of the chosen scene.
 */
const scenePicker = (): Markup => html`
  <section aria-label="按学习场景选择">
    <h3>学习方式</h3>
    ${LEARNING_SCENES.map(({ id, label }) => chip('data-product-scene', [id, label], state.libraryScene))}
    <p role="status">${learningScene(state.libraryScene).detail}。选好课程后开始，不会自动播放或录音。</p>
  </section>`;

/**
 * `kind` is used twice: as the attribute that `followSelect` reads and as the key to the field of
 * the state that holds the choice. A new select therefore needs an entry in `filterFields` first.
 */
const filterSelect = (label: string, kind: keyof typeof filterFields, choices: Choice[]): Markup => html`
  <label class="v4-select">
    <span>${label}</span>
    <select data-library-filter="${kind}">${selectOptions(choices, state[filterFields[kind]])}</select>
  </label>`;

/**
 * The options keep the order in which the bands are written. `all` must not become the name of a
 * band, because `inBand` lets every course through when the chosen value isn't one.
 */
const bandChoices = (bands: typeof levelBands): Choice[] => [
  ['all', '全部'],
  ...Object.entries(bands).map(([id, { label }]): Choice => [id, label]),
];

/**
 * `recommended` is also the value in `unfilteredLibrary`, so choosing `latest` counts as a filter
 * and choosing `recommended` takes that back.
 */
const orders: Choice[] = [
  ['recommended', '推荐顺序'],
  ['latest', '最新发布'],
];

/**
 * The names are trimmed by `channelOf` before the set removes repeats, so ` CNN10 ` and `CNN10`
 * make one option. Blank names are dropped. `filter` has already made a new array, so sorting in
 * place touches nothing shared.
 */
const renderLibraryFilters = (courses: readonly Course[]): Markup => {
  const channels = [...new Set(courses.map(channelOf))].filter(Boolean).sort(compareChinese);
  return html`
    <section class="v4-filter-selects" aria-label="课程筛选">
      ${filterSelect('难度', 'level', bandChoices(levelBands))}
      ${filterSelect('时长', 'duration', bandChoices(durationBands))}
      ${filterSelect('栏目', 'source', [['all', '全部栏目'], ...channels.map((name): Choice => [name, name])])}
      ${filterSelect('排序', 'sort', orders)}
    </section>`;
};

/**
 * Both selects are built from the courses of the topic, before the other filters apply, so a
 * choice in one doesn't remove options from another. `libraryHasFilters` leaves out the choice of
 * today's courses, which is why the mark asks for it separately. Without either, the mark stays
 * empty.
 */
export const furtherFilters = (): Markup => {
  const courses = coursesInTopic();
  return html`
    <details class="zerin-library-filter v3-fold-line" ${state.libraryToolsOpen && 'open'}>
      <summary>${renderV4Icon('filter')}更多筛选 <mark>${(libraryHasFilters() || state.libraryGroup === 'today') && '已筛选'}</mark></summary>
      ${renderLibraryGroups()}${fineCategorySelect(courses)}${scenePicker()}${renderLibraryFilters(courses)}
    </details>`;
};
