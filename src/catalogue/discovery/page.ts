// The discovery page "资源库", put together from its controls, the catalogue's status line and the results.

import { beijingDay } from '../../core/values/beijing_days';
import { v3Frame } from '../../core/shell/frame';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import type { AppState } from '../../core/state';
import { isSlowLesson } from '../../core/learning/study_steps';
import { catalogSyncLabel } from '../catalog_refresh';
import { discoveryScope } from './discovery_rules';
import { summitFilters } from '../edition_scope';
import {
  categoryTiles,
  filterActions,
  filtersInForce,
  programTiles,
  searchForm,
  showsSlowEnglish,
} from './filter_controls';
import { emptyCard, findCourses, results } from './results';
import { calendar } from './update_calendar';

/**
 * Gives an empty text when the catalogue is current, so that no line is drawn. Otherwise the line
 * offers one of two ways on: restoring access or refreshing.
 */
const catalogStatus = ({ v3Catalog = [], v3CatalogSync: sync = {}, liveLocalMode, authed }: AppState): MarkupValue => {
  if (sync.status === 'current') return '';
  const label = catalogSyncLabel(sync, authed);
  // Local mode does not treat a missing sign-in as a limited catalogue, and goes on to the refresh
  // line. Outside it, a retained catalogue keeps the general label, and any other states how many
  // courses can be shown now.
  if (sync.status === 'sign-in' && !liveLocalMode) {
    return html`
      <div class="v3-notice library112-catalog library112-catalog-limited" role="status">
        <span>${sync.retained ? label : `目录暂未完整同步 · 当前显示 ${discoveryScope(v3Catalog).length} 期`}</span>
        <button type="button" data-account-connect="learn" data-account-return="library">恢复课程访问</button>
      </div>`;
  }
  return html`
    <div class="v3-notice library112-catalog" role="status">
      <span>${label}</span>
      <button type="button" data-v3-catalog-refresh>刷新节目</button>
    </div>`;
};

/** Stands in place of the programmes. A slow catalogue comes after the first view, and is then drawn. */
export const missingCatalogue = ({ v3Error, v3Catalog }: AppState): Markup =>
  v3Error || v3Catalog
    ? html`
        <article class="v3-card v3-empty is-away" role="alert">
          <h2>内容暂时无法加载</h2>
          <p>请检查网络，再重新加载。</p>
          <button type="button" class="v3-secondary" data-v3-browse-retry>重新加载</button>
        </article>`
    : html`<article class="v3-card v3-empty" role="status"><h2>正在载入节目…</h2></article>`;

/** The reason why there are no results at all, if there is one. */
const obstacle = (state: AppState): Markup | undefined => {
  const { v3Error, v3Catalog, v3Library = {}, liveLocalMode } = state;
  // An error comes first, even if a catalogue is there. An empty catalogue is not a missing one:
  // `[]` passes this check and may end as an empty result instead of the loading card.
  if (v3Error || !v3Catalog) return missingCatalogue(state);
  // `undefined` lets the caller's `??` go on to the results. The slow section is explained only in
  // local mode, and only if not a single slow lesson exists; one that other filters hide is no
  // obstacle.
  if (!liveLocalMode || !showsSlowEnglish(v3Library) || v3Catalog.some(isSlowLesson)) return undefined;
  return emptyCard('本地课程库暂无慢速英语', '本栏需要配套的本地视频和课程清单。', '浏览其他课程');
};

/**
 * The findings are made once and serve both the calendar and the results, so the two agree on the
 * filters and on the day. Tests pass `now` to fix the clock.
 */
export const renderDiscoveryPage = (
  state: AppState,
  { timelineTitlePreview = false, now = Date.now() } = {},
): Markup => {
  const { v3Catalog = [], v3Timeline = {} } = state;
  const filters = summitFilters(state.v3Library);
  // This runs even if an obstacle will replace the results, because the calendar needs the courses
  // by day.
  const findings = findCourses(state, now);
  // The timeline has its own order, by day and then by id, so sorting is offered only for the
  // other layouts.
  const actions = filterActions(filters, v3Timeline, {
    calendar: calendar(v3Timeline, findings.foundByDay, beijingDay(now)),
    sortable: state.libraryLayout !== 'timeline',
  });
  // `writeDiscoveryPage` looks for the class `v3-discovery-panel` to decide whether it may update
  // in place. Without that class every redraw would replace the whole page. The results are not
  // drawn at all when there is an obstacle.
  const panel = html`
    <section class="v3-discovery-panel" aria-label="发现内容">
      ${searchForm(filters)}
      <div class="library112-heading">
        <h2>内容分类</h2>
        <button type="button" data-route="transcripts">文稿精读 →</button>
        ${actions}
      </div>
      ${catalogStatus(state)}
      ${categoryTiles(v3Catalog, filters)}
      ${programTiles(v3Catalog, filters)}
      ${filtersInForce(filters)}
      <div data-discovery-view="timeline">${obstacle(state) ?? results(findings, state, timelineTitlePreview)}</div>
    </section>`;
  return v3Frame('资源库', panel, { discovery: true });
};

/** In the Android app, a title on the timeline opens the preview before it leads on. */
export const v3Library = (state: AppState): Markup =>
  renderDiscoveryPage(state, { timelineTitlePreview: document.documentElement.dataset.qlwAndroid === 'true' });
