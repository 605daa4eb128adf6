// The main page's side of a cloud synchronisation: it saves, uploads, falls still, and leaves for the workspace page.

import { sourceAccountId } from '../../core/session/account_session';
import { accountHeaders } from '../../core/session/device';
import { browserLearnerId } from '../../core/session/learner_scope';
import { rememberOwner } from '../../core/late_answers';
import type { Dispose } from '../../core/lifetime';
import { showToast } from '../../core/shell/toast';
import { giveUpRoom, keepRoom } from '../../core/storage/kept_room';
import { saveLocal } from '../../core/storage/persistence';
import { cloudWorkspaceUrl, installedCloudGuard } from '../../core/storage/restore_guard';
import { signals } from '../../core/signals';
import { state } from '../../core/state';
import { deviceStorage, tabStorage, writeStored } from '../../core/storage/storage';
import { timedApiJson } from '../../core/session/transport';
import { bindLearningJournal, learningJournal, unbindLearningJournal } from '../journal/journal';
import { leaveWordsOut } from '../journal/journal_store';
import { WORKSPACE_HEADERS_KEY } from '../page_requests';
import { currentProgressSync, pushProgressToServer } from '../progress/progress_sync';
import { mountCloudSync } from './cloud_panel';

let handingOff = false;

/** What the folders above have to do for a hand-off, in this order. A step that fails ends it. */
export interface HandOffSteps {
  silence?: () => Promise<unknown>;
  upload?: () => Promise<unknown>;
  stopSending?: () => void;
  /** Called when the hand-off has failed and the page goes on. */
  resume?: () => void;
}

const handOff = async (steps: HandOffSteps): Promise<void> => {
  // Without a connection a plain browser would show its own error page in place of the next one.
  await timedApiJson('/api/v3/cloud/status');
  // On a full device nothing below could be saved, nor could the next page take its lease. If it was full before
  // it could keep any room, words have to make some.
  if (!giveUpRoom(deviceStorage())) leaveWordsOut(deviceStorage(), learningJournal.owner);
  await steps.silence?.();
  signals.leavingPage.announce('cloud');
  saveLocal();
  await Promise.all([steps.upload?.(), pushProgressToServer()]);
  await currentProgressSync()?.uploaded();
  // Taken before the freeze, since a device without an id would store one now.
  const headers = JSON.stringify(accountHeaders());
  installedCloudGuard()?.freeze();
  await installedCloudGuard()?.settle();
  writeStored(tabStorage(), WORKSPACE_HEADERS_KEY, headers);
  steps.stopSending?.();
  unbindLearningJournal();
  location.replace(cloudWorkspaceUrl(location.href));
};

/** Never fails: when the hand-off does, the page says so and goes on working. */
export const openCloudWorkspace = async (steps: HandOffSteps = {}): Promise<void> => {
  if (handingOff) return;
  handingOff = true;
  try {
    await handOff(steps);
  } catch {
    installedCloudGuard()?.resume();
    keepRoom(deviceStorage());
    handingOff = false;
    bindLearningJournal();
    steps.resume?.();
    showToast('暂时无法打开同步，本机记录已保留。');
  }
};

/** Brings the `cloudSyncView({ compact: true })` inside `root` to life for the signed-in account. */
export const mountCompactCloudSync = (root: ParentNode, steps: HandOffSteps): Dispose | undefined => {
  const panel = root.querySelector<HTMLElement>('[data-cloud-panel]');
  if (!panel) return undefined;
  return mountCloudSync(panel, {
    account: sourceAccountId(state.account),
    learners: state.v3Profile?.learners.map(({ id }) => id),
    openLearner: browserLearnerId(),
    api: timedApiJson,
    isCurrent: rememberOwner(),
    openWorkspace: () => openCloudWorkspace(steps),
  });
};
