// The page "学习记录" with its search, filters and sync badge, and what keeps every view of the playback up to date.

import { currentProgressSync, playbackSyncStatus } from '../accounts/progress/progress_sync';
import type { ClickRule } from '../core/clicks';
import { closestTo, findAll } from '../core/elements';
import { html, type Markup, type MarkupValue } from '../core/markup';
import { updateMarkup } from '../core/markup_update';
import { v3Enabled } from '../core/shell/appearance';
import { v3Frame } from '../core/shell/frame';
import { state } from '../core/state';
import { accountPlaybackHistory, nextEpisodeCard, recentPlaybackCard } from './playback_history';
import { renderPlaybackHistoryList, type HistoryChoice } from './playback_history_list';

/**
 * Both the rows shown at first and the step by which the list grows: 16, 32, 48.
 */
const PAGE_SIZE = 16;

/**
 * The keys are the filter values that the list understands, the values the labels on the chips.
 */
const filterNames = { all: '全部', active: '进行中', done: '已播完' };

/**
 * Never changed in place: choose builds a new object each time, so a reset can simply point back
 * to this one.
 */
const startChoice: HistoryChoice = { query: '', filter: 'all', limit: PAGE_SIZE };

/** The choices outlast the page, but not the account. */
let playbackHistoryUI = startChoice;

/**
 * Only replaces the choice and draws nothing; the new values show at the next render or update.
 */
export const resetPlaybackHistoryPage = (): void => {
  playbackHistoryUI = startChoice;
};

/**
 * Carries the same attribute as the retry button in the empty list, so one click rule can serve
 * both.
 */
const retryButton = (label: string) => html`<button type="button" data-v3-progress-retry>${label} · 重试</button>`;

/**
 * Any status besides synced, loading and error counts as waiting to be sent. The note that the
 * data is on this device appears only if the current sync reports savedLocally.
 */
const syncBadge = (): MarkupValue => {
  const status = playbackSyncStatus();
  if (status === 'synced') return '✓ 已同步';
  if (status === 'loading') return '同步中…';
  if (status === 'error') return retryButton('暂未同步');
  return [
    retryButton('待同步'),
    currentProgressSync()?.savedLocally && html`<small>本机已保存，联网后自动同步。</small>`,
  ];
};

const filterChip = ([filter, name]: [string, string]) => html`
  <button type="button" class="v3-chip" data-playback-history-filter="${filter}"
    aria-pressed="${String(filter === playbackHistoryUI.filter)}">${name}</button>`;

const filterChips = () => Object.entries(filterNames).map(filterChip);

/**
 * Reads history, choice and status afresh at each call, so the first render and later updates
 * share one source.
 */
const historyList = () => renderPlaybackHistoryList(accountPlaybackHistory(), playbackHistoryUI, playbackSyncStatus());

/** The contents by the selector of the element that holds them. */
type LiveParts = Record<string, () => MarkupValue>;

/**
 * Holds functions, not finished markup, so each update draws from the state of that moment. The
 * selectors must match the attributes on the holders. One without a holder in the document, such
 * as "recent" on this page, is simply passed over.
 */
const liveParts: LiveParts = {
  '[data-playback-resume="recent"]': () => recentPlaybackCard(),
  '[data-playback-resume="next"]': () => nextEpisodeCard(),
  '[data-playback-sync]': syncBadge,
  '[data-playback-filters]': filterChips,
  '[data-playback-history-list]': historyList,
};

/**
 * Fills the holders with the same functions that later update them. The search field stands
 * outside every holder, so redrawing list and chips while someone types leaves it alone.
 */
export const renderPlaybackHistory = (): Markup => {
  // The route also chooses the tab and the label of the back button; profile is the default.
  const backRoute = state.playbackHistoryBack ?? 'profile';
  const body = html`
    <div class="lr-history">
      <aside class="lr-side">
        <section>
          <h2>继续学习</h2>
          <div data-playback-resume="next">${nextEpisodeCard()}</div>
        </section>
        <nav aria-label="课程学习">
          <button type="button" data-route="my-plan">学习计划</button>
          <button type="button" data-route="course-records">课程进度</button>
        </nav>
      </aside>
      <div class="lr-records">
        <header>
          <button type="button" class="lr-back" data-route="${backRoute}"
            aria-label="${backRoute === 'learning' ? '返回学习' : '返回我的'}">‹</button>
          <h1>学习记录</h1>
          <div role="status" data-playback-sync>${syncBadge()}</div>
        </header>
        <div class="lr-tools">
          <label class="v4-search">
            <input id="playbackHistorySearch" type="search" aria-label="搜索学习记录" placeholder="搜索课程标题或栏目"
              value="${playbackHistoryUI.query}" data-playback-history-search>
          </label>
          <div role="group" aria-label="播放状态" data-playback-filters>${filterChips()}</div>
        </div>
        <div data-playback-history-list>${historyList()}</div>
      </div>
    </div>`;
  // The body brings its own h1 and back button, hence no page header from the frame.
  return v3Frame('学习记录', body, { tab: backRoute, showPageHeader: false });
};

/** Updates without a redraw, so that an open sheet and a field in use stay as they are. */
const updateParts = (parts: LiveParts): void => {
  // Signed out or with the v3 interface off, nothing in the document is touched.
  if (!v3Enabled() || !state.authed) return;
  for (const [selector, draw] of Object.entries(parts)) {
    for (const holder of findAll(document, selector)) updateMarkup(holder, draw());
  }
};

export const updatePlaybackViews = (): void => updateParts(liveParts);

/**
 * For a change of sync status alone: the badge is redrawn every time, rows that are already there
 * are not.
 */
export const updatePlaybackStatus = (): void => {
  updateParts({ '[data-playback-sync]': syncBadge });
  // The list only shows the status while it has no rows.
  if (!document.querySelector('[data-playback-record]')) updateParts({ '[data-playback-history-list]': historyList });
};

/** A new choice begins at the first page again. */
const choose = (change: Partial<HistoryChoice>): void => {
  // The order of the spreads matters. The limit goes back to 16 first, and a change that names a
  // limit then overrides it. A new filter thus starts at 16 rows, while "more" moves from 16 to
  // 32.
  playbackHistoryUI = { ...playbackHistoryUI, limit: PAGE_SIZE, ...change };
  updatePlaybackViews();
};

/** For "input" and "compositionend". Letters from which a Chinese word is still being composed are no query. */
export const handleHistorySearch = (event: InputEvent): void => {
  const field = closestTo<HTMLInputElement>(event, '[data-playback-history-search]');
  // A compositionend event has no isComposing, so the finished word passes this test and is
  // searched. Input from any other field finds no match and is ignored.
  if (field && !event.isComposing) choose({ query: field.value });
};

/**
 * Clicks on the chips and on the button for more. Both go through choose, which stores the choice
 * and redraws the live parts.
 */
export const playbackHistoryRules: ClickRule[] = [
  {
    name: 'history-filter',
    selector: '[data-playback-history-filter]',
    act: (chip) => choose({ filter: chip.dataset.playbackHistoryFilter ?? 'all' }),
  },
  {
    name: 'history-more',
    selector: '[data-playback-history-more]',
    act: () => choose({ limit: playbackHistoryUI.limit + PAGE_SIZE }),
  },
];
