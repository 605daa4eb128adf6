// Exchanges the play queue with the server. One exchange runs at a time, and each ends with the latest list.

import { createTurns } from '../../core/late_answers';
import { after, createSlot } from '../../core/lifetime';
import { timedApiJson, timedConfirmation } from '../../core/session/transport';
import { signals } from '../../core/signals';
import { state } from '../../core/state';
import { trySaveLocal } from '../../core/storage/persistence';
import type { PlaylistVersion } from './playlist_versions';
import { hasUnsentChange, mustReadFirst, offer, takeOver } from './shared_playlist';

const ADDRESS = '/api/learning/playlist';
/** Milliseconds, so that several edits in a row are sent together. */
const PUSH_DELAY = 250;

const turns = createTurns();
const pushTimer = createSlot();
let running: Promise<void> | undefined;

const hear = (playlist: unknown, sent?: PlaylistVersion): void => {
  if (!takeOver(playlist, sent)) return;
  trySaveLocal();
  signals.playlistReplaced.announce();
};

const exchange = async (): Promise<void> => {
  const sameTurn = turns.join();
  const stillCounts = () => state.authed && sameTurn();
  if (mustReadFirst()) {
    const { playlist } = await timedApiJson(ADDRESS);
    if (stillCounts()) hear(playlist);
  }
  if (!stillCounts() || !hasUnsentChange()) return;
  const version = offer();
  const { playlist } = await timedConfirmation(ADDRESS, version);
  if (stillCounts()) hear(playlist, version);
};

/** Joins an exchange that is under way. Fails when the server cannot be reached. */
const settle = (): Promise<void> => {
  pushTimer.clear();
  const isOver = () => {
    if (running === current) running = undefined;
  };
  const current = (running ??= exchange().finally(isOver));
  return current;
};

const trySettle = (): Promise<void> => settle().then(schedulePlaylistSync, () => undefined);

/** Called at every save on the device, most of which don't concern the queue. */
export const schedulePlaylistSync = (): void => {
  if (!running && state.authed && hasUnsentChange()) pushTimer.hold(after(PUSH_DELAY, () => void trySettle()));
};

/** Gets the changes of other devices. */
export const syncPlaylistState = async (): Promise<void> => {
  if (state.authed) await trySettle();
};

/** For a page that is being hidden and may never come back. */
export const pushPlaylistNow = (): void => {
  if (state.authed && hasUnsentChange()) void trySettle();
};

/** For a page that is about to be left. Fails when the server does not accept the queue. */
export const flushPlaylistSync = async (): Promise<void> => {
  // An exchange that was under way may lack the latest changes.
  await running;
  if (hasUnsentChange()) await settle();
};

export const resetPlaylistServerSync = (): void => {
  turns.cancel();
  pushTimer.clear();
  running = undefined;
};
