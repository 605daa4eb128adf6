// Bringing journal, saved words and shadowing scores up to date whenever a view shows them, but not at every redraw.

import { syncPronunciationHistory, syncWordCards } from '../../accounts/account_syncs';
import { bindLearningJournal, learningJournal } from '../../accounts/journal/journal';
import { shows } from '../../core/routing/routes';
import { accountStateKey } from '../../core/session/learner_scope';
import { v3Enabled } from '../../core/shell/appearance';
import { renderWhenIdle } from '../../core/shell/idle_redraw';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { updateDueCounts } from '../today/today_page';
import { isLearningCenterView } from './centre_state';

const REFRESH_EVERY = 30_000;

interface Refresh {
  owner: string;
  startedAt: number;
  running?: Promise<void>;
}

let latest: Refresh | undefined;

export const forgetReviewRefresh = (): void => {
  latest = undefined;
};

export const reviewIsRefreshing = (): boolean => latest?.running !== undefined;

export const someRecordsAreUnavailable = (): boolean =>
  [state.wordCardsLoadState, state.pronunciationLoadState].includes('unavailable');

/** Before the journal's answer, a new device would count every saved word as due. */
const syncJournal = async (): Promise<void> => {
  bindLearningJournal();
  await learningJournal.sync();
};

const loadReviewData = async (refresh: Refresh): Promise<void> => {
  await Promise.allSettled([syncJournal(), syncWordCards(), syncPronunciationHistory()]);
  refresh.running = undefined;
  if (refresh !== latest || !state.authed || refresh.owner !== accountStateKey()) return;
  state.reviewSyncMessage = someRecordsAreUnavailable()
    ? '部分内容暂未刷新，已有记录仍保留；请稍后重试。'
    : '词卡与跟读记录已刷新。';
  // A redraw of the whole page would make its pictures flicker.
  if (state.view === 'home' && v3Enabled()) updateDueCounts();
  else renderWhenIdle('reviews');
};

/** Never fails. A call during a refresh joins it, even a forced one. */
export const refreshReviewData = async (force = false): Promise<void> => {
  if (!state.authed) return;
  const owner = accountStateKey();
  if (latest?.owner !== owner) state.reviewSessionCompleted = 0;
  else if (latest.running || (!force && Date.now() - latest.startedAt < REFRESH_EVERY)) return latest.running;

  const refresh: Refresh = (latest = { owner, startedAt: Date.now() });
  state.reviewSyncMessage = '正在刷新复习内容…';
  refresh.running = loadReviewData(refresh);
  if (force && isLearningCenterView()) render();
  await refresh.running;
};

/** Called when the learner comes back to the window, since another device may have been used. */
export const refreshReviewsOnReturn = (): void => {
  if (shows(state.view, 'reviews')) void refreshReviewData();
};

/**
 * Called after every redraw. One that ends a refresh starts no other. Today's page, which is opened most, only counts what
 * is due, and needs to ask no more often than at the start and when the learner comes back.
 */
export const refreshShownReviewData = (): void => {
  if (state.view !== 'home') refreshReviewsOnReturn();
};
