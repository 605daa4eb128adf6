// The play queue on the server: one pull after signing in, and from then on a push whenever a save has changed it.

import { createTurns } from '../../core/late_answers';
import { after, createSlot } from '../../core/lifetime';
import { asIds, asNumber, asRecord, isOneOf, parseJson, type JsonRecord } from '../../core/values/outside';
import { apiJson, requireJson, timedApiJson, type JsonApi } from '../../core/session/transport';
import { state } from '../../core/state';
import { preferenceChoices, type Preference } from '../../core/storage/preferences';
import { forgetEdit, noteEdit, queueBeforeEdit, withEdit } from './waiting_edit';

const ADDRESS = '/api/learning/playlist';
/** A burst of edits makes one push. */
const PUSH_DELAY = 250;

export type PlaylistMode = Preference<'playlistMode'>;

interface PlaylistPayload {
  queue: string[];
  index: number;
  mode: PlaylistMode;
  panelOpen: boolean;
  profileOpen: boolean;
}

const turns = createTurns();
const pushTimer = createSlot();
/** No push goes out before the pull has settled, or a new device would empty the learner's list. */
let serverReady = false;
/** The queue at the beginning of a pull that has not succeeded yet. */
let unsettled: PlaylistPayload | undefined;
let pushInFlight = false;
let storedSignature = '';

const readPayload = (value: unknown): PlaylistPayload => {
  const { queue, index, mode, panelOpen, profileOpen } = asRecord(value);
  return {
    queue: asIds(queue),
    index: asNumber(index, -1),
    mode: isOneOf(preferenceChoices.playlistMode, mode) ? mode : 'sequential',
    panelOpen: panelOpen !== false,
    profileOpen: profileOpen !== false,
  };
};

const playlistPayload = (): PlaylistPayload => ({
  queue: [...state.playlistQueue],
  index: state.playlistIndex,
  mode: state.playlistMode,
  panelOpen: state.playlistPanelOpen,
  profileOpen: state.profilePlaylistOpen,
});

const applyPlaylistPayload = ({ queue, index, mode, panelOpen, profileOpen }: PlaylistPayload): void => {
  state.playlistQueue = queue;
  state.playlistIndex = index;
  state.playlistMode = mode;
  state.playlistPanelOpen = panelOpen;
  state.profilePlaylistOpen = profileOpen;
};

const playlistSignature = (payload = playlistPayload()): string => JSON.stringify(payload);

/** Takes over the list that another tab of the same owner has saved. Says whether it differs. */
export const adoptSavedPlaylist = ({ playlistQueue, playlistIndex, playlistMode }: JsonRecord): boolean => {
  const before = playlistSignature();
  const saved = readPayload({ queue: playlistQueue, index: playlistIndex, mode: playlistMode });
  const { playlistPanelOpen: panelOpen, profilePlaylistOpen: profileOpen } = state;
  applyPlaylistPayload({ ...saved, panelOpen, profileOpen });
  return playlistSignature() !== before;
};

const hasUnsentChange = (): boolean => serverReady && state.authed && playlistSignature() !== storedSignature;

/** Undefined after a push that failed: when only the reply was lost, the server has the edit. */
const storedQueue = (): string[] | undefined =>
  storedSignature ? readPayload(parseJson(storedSignature)).queue : undefined;

/** Yields what the server has stored. */
const send = async (payload: PlaylistPayload, api: JsonApi = apiJson): Promise<PlaylistPayload> =>
  readPayload(requireJson(await api(ADDRESS, payload)).playlist ?? payload);

const push = async (): Promise<void> => {
  if (!hasUnsentChange()) return;
  const stillCounts = turns.join();
  const payload = playlistPayload();
  pushInFlight = true;
  // A push that failed waits for the next save.
  const stored = await send(payload).catch(() => undefined);
  if (!stillCounts()) return;
  pushInFlight = false;
  // When only the reply was lost, the server no longer holds the list that it confirmed last.
  storedSignature = stored ? playlistSignature(stored) : '';
  if (stored) forgetEdit();
  if (playlistSignature() !== playlistSignature(payload)) schedulePlaylistSync();
};

/** Every save on the device calls it, mostly for reasons that have nothing to do with the queue. */
export const schedulePlaylistSync = (): void => {
  const known = unsettled ? unsettled.queue : hasUnsentChange() && storedQueue();
  if (known) noteEdit(known, state.playlistQueue);
  pushTimer.hold(!pushInFlight && hasUnsentChange() ? after(PUSH_DELAY, () => void push()) : undefined);
};

/** For a page that is put away: it may never come back, and the next start takes the server's list. */
export const pushPlaylistNow = (): void => {
  pushTimer.clear();
  if (!pushInFlight) void push();
};

export const resetPlaylistServerSync = (): void => {
  turns.cancel();
  pushTimer.clear();
  serverReady = false;
  unsettled = undefined;
  pushInFlight = false;
  storedSignature = '';
};

/** The server's list wins, but for what was edited on this device. So does a mode or fold. */
const settle = (before: PlaylistPayload, now: PlaylistPayload, stored: PlaylistPayload): PlaylistPayload => {
  const queue = withEdit(stored.queue, queueBeforeEdit() ?? before.queue, now.queue);
  const index = queue === stored.queue ? stored.index : queue.indexOf(now.queue[now.index] ?? '');
  const latest = <Field extends keyof PlaylistPayload>(field: Field) =>
    (now[field] === before[field] ? stored : now)[field];
  return { queue, index, mode: latest('mode'), panelOpen: latest('panelOpen'), profileOpen: latest('profileOpen') };
};

/** Says whether the queue in the state has changed. What differs from `before` is sent. */
const takeOver = (before: PlaylistPayload, stored: PlaylistPayload): boolean => {
  const now = playlistPayload();
  applyPlaylistPayload(settle(before, now, stored));
  forgetEdit();
  storedSignature = playlistSignature(stored);
  schedulePlaylistSync();
  return playlistSignature() !== playlistSignature(now);
};

/** Says whether the queue in the state has changed; the caller saves. What differs from `before` was edited meanwhile. */
export const syncPlaylistState = async (before = playlistPayload()): Promise<boolean> => {
  if (!state.authed) return false;
  resetPlaylistServerSync();
  unsettled = before;
  const sameTurn = turns.join();
  const stillCounts = () => state.authed && sameTurn();

  let stored = readPayload(requireJson(await apiJson(ADDRESS)).playlist);
  if (stillCounts() && stored.queue.length === 0 && before.queue.length > 0) stored = await send(playlistPayload());
  if (!stillCounts()) return false;

  serverReady = true;
  unsettled = undefined;
  return takeOver(before, stored);
};

/**
 * For a page that was left open or without a connection: its next edit would replace what another device has changed
 * since. Own edits outlast the answer, and what has failed is tried again. Says whether the queue has changed.
 */
export const refreshPlaylistState = async (): Promise<boolean> => {
  const pushHasFailed = serverReady && !pushInFlight && !storedSignature;
  if (unsettled || pushHasFailed) return syncPlaylistState(unsettled);
  schedulePlaylistSync();
  const before = playlistPayload();
  const known = storedSignature;
  const noPushCame = () => serverReady && !pushInFlight && storedSignature === known;
  if (!noPushCame() || hasUnsentChange()) return false;
  const stillCounts = turns.join();
  const stored = readPayload(requireJson(await apiJson(ADDRESS)).playlist);
  return stillCounts() && noPushCame() && takeOver(before, stored);
};

/** For a page that is about to be left. Fails when the server does not take the queue. */
export const flushPlaylistSync = async (): Promise<void> => {
  if (!hasUnsentChange()) return;
  const stillCounts = turns.join();
  pushTimer.clear();
  const stored = await send(playlistPayload(), timedApiJson);
  if (!stillCounts()) return;
  storedSignature = playlistSignature(stored);
  forgetEdit();
};
