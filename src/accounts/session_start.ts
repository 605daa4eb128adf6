// What follows a sign-in: the reply becomes the session, and the owner's records are fetched in the background.

import { readAccountSession } from '../core/session/account_session';
import { rememberOwner } from '../core/late_answers';
import { browserLearnerId } from '../core/session/learner_scope';
import type { JsonRecord } from '../core/values/outside';
import { renderWhenIdle } from '../core/shell/idle_redraw';
import { showToast } from '../core/shell/toast';
import { switchAccount, trySaveLocal } from '../core/storage/persistence';
import { signals } from '../core/signals';
import { state } from '../core/state';
import { STORAGE_FULL_MESSAGE } from '../core/storage/storage';
import { syncAiStatus, syncPersonalLearningProfile, syncPronunciationHistory, syncWordCards } from './account_syncs';
import { bindLearningJournal } from './journal/journal';
import { syncV3Profile } from './profile/profile_sync';
import { mergeProgress, syncProgressFromServer } from './progress/progress_sync';

/** All run side by side, and none waits for `loadMore`. */
export const startAccountSyncs = (loadMore?: () => Promise<unknown>): void => {
  const sameOwner = rememberOwner();
  const refreshForOwner = () => {
    if (state.authed && sameOwner()) renderWhenIdle('account');
  };
  void syncProgressFromServer();
  signals.accountSyncsStarted.announce();
  void syncPersonalLearningProfile().then(refreshForOwner);
  void Promise.all([syncAiStatus(), loadMore?.()]).then(refreshForOwner);
};

/** For the legacy interface, which signs in without a reload. */
export const setAuthenticated = async (reply: JsonRecord): Promise<void> => {
  state.authed = true;
  state.catalogLoaded = false;
  switchAccount(readAccountSession(reply.user) ?? state.account);
  state.v3Profile = undefined;
  await syncV3Profile();
  bindLearningJournal();
  // The reply to a sign-in has the progress of the account's holder, not that of another learner.
  if (!browserLearnerId()) mergeProgress(reply.progress);
  state.authError = '';
  state.startupError = '';
  if (!trySaveLocal()) showToast(STORAGE_FULL_MESSAGE);
  startAccountSyncs(() => Promise.all([syncWordCards(), syncPronunciationHistory()]));
};
