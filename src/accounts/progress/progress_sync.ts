// The progress synchronisation of whoever is signed in, and the moments at which it asks the server again.

import { v3Enabled } from '../../core/shell/appearance';
import type { ClickRule } from '../../core/clicks';
import { deviceHeaders } from '../../core/session/device';
import { accountStateKey } from '../../core/session/learner_scope';
import { every, listen } from '../../core/lifetime';
import { asRecord, parseJson } from '../../core/values/outside';
import { shows } from '../../core/routing/routes';
import { trySaveLocal } from '../../core/storage/persistence';
import {
  laterUnsentProgress,
  mergeLaterProgress,
  mergeRevisionProgress,
  progressTimestamp,
  readProgressMap,
  type ProgressMap,
} from '../../core/learning/progress_merge';
import { pageMayWork } from '../../core/storage/restore_guard';
import { signals } from '../../core/signals';
import { state } from '../../core/state';
import { fetchJsonPayload, uncachedRequest } from '../../core/session/transport';
import { createProgressSync, type PlaybackSyncStatus, type ProgressSyncContext } from './progress_exchange';

const REQUEST_TIMEOUT = 7000;
const REFRESH_INTERVAL = 30_000;
const HEARD_INTERVAL = 60_000;

let held: { owner: string; context: ProgressSyncContext } | undefined;

/** The last position is sent while the page is closing, so the request has to outlive it. */
const requestPlaybackProgress = (body?: object) =>
  fetchJsonPayload(
    '/api/learning/progress',
    { ...uncachedRequest(deviceHeaders(), body), keepalive: body !== undefined },
    REQUEST_TIMEOUT,
  );

/** Empty while nobody is signed in or the page has to keep still. */
const workingOwner = (): string => (state.authed && pageMayWork() ? accountStateKey() : '');

const createContext = (owner: string): ProgressSyncContext => {
  const userId = state.account?.userId ?? '';
  const context: ProgressSyncContext = createProgressSync({
    records: state,
    userId,
    request: requestPlaybackProgress,
    revisioned: v3Enabled,
    isCurrent: () => held?.context === context && workingOwner() === owner,
    isOnline: () => navigator.onLine,
    isVisible: () => !document.hidden,
    save: trySaveLocal,
    onAsked: signals.progressAsked.announce,
    onRead: signals.progressRead.announce,
    onStatusChange: signals.progressSyncChanged.announce,
  });
  return context;
};

export const resetProgressSync = (): void => {
  held?.context.cancelRetry();
  held = undefined;
};

export const currentProgressSync = (): ProgressSyncContext | undefined => {
  const owner = workingOwner();
  if (!owner) return undefined;
  if (held?.owner !== owner) {
    resetProgressSync();
    held = { owner, context: createContext(owner) };
  }
  return held.context;
};

/** For the progress that comes with a sign-in. */
export const mergeProgress = (progress: unknown): void => {
  const merge = v3Enabled() ? mergeRevisionProgress : mergeLaterProgress;
  state.progress = merge(state.progress, readProgressMap(progress));
};

/** Saves on the device, and notes for the status line whether that worked. */
export const persistPlaybackProgress = (): void => currentProgressSync()?.persist();

export const syncProgressFromServer = async (): Promise<boolean> => currentProgressSync()?.read() ?? false;

/** The current interface sends all pending entries, the legacy one the given ones. */
export const pushProgressToServer = async (entries?: ProgressMap): Promise<boolean> =>
  currentProgressSync()?.upload(entries) ?? false;

/** For playing that does not move the place to continue. The learner has still studied the course today. */
export const noteCourseHeard = (courseId: string, now = Date.now()): void => {
  const entry = state.progress[courseId];
  if (now - progressTimestamp(entry?.heardAt) < HEARD_INTERVAL) return;
  const heard = { ...entry, courseId, heardAt: new Date(now).toISOString() };
  state.progress = { ...state.progress, [courseId]: heard };
  persistPlaybackProgress();
  void pushProgressToServer({ [courseId]: heard });
};

export const playbackSyncStatus = (): PlaybackSyncStatus => currentProgressSync()?.status() ?? 'loading';

/** Reads now instead of waiting for a retry. */
export const refreshAccountPlayback = (): void => {
  const context = v3Enabled() ? currentProgressSync() : undefined;
  context?.cancelRetry();
  void context?.read();
};

/** Reads again on the pages where the learner would notice that another device has played on. */
export const refreshShownPlayback = (): void => {
  if (shows(state.view, 'progress')) refreshAccountPlayback();
};

/** Each tab saves its whole progress. Without the other tab's changes, the next save here would erase them. */
const keepOtherTabsProgress = ({ key, newValue }: StorageEvent): void => {
  if (key !== workingOwner()) return;
  const saved = readProgressMap(asRecord(parseJson(newValue)).progress);
  Object.assign(state.progress, laterUnsentProgress(state.progress, saved));
};

export const installPlaybackRefresh = (): void => {
  listen(window, 'storage', keepOtherTabsProgress);
  listen(window, 'online qlw:native-resume', refreshAccountPlayback);
  listen(document, 'visibilitychange', () => {
    if (!document.hidden) refreshAccountPlayback();
  });
  every(REFRESH_INTERVAL, () => {
    if (!document.hidden) refreshShownPlayback();
  });
};

export const progressRetryRule: ClickRule = {
  name: 'progress-retry',
  selector: '[data-v3-progress-retry]',
  act: refreshAccountPlayback,
};
