// What this device knows of the server's play queue. Stored, so that it outlives the page, and shared by all tabs.

import { accountOwner } from '../../core/session/learner_scope';
import { state } from '../../core/state';
import { deviceStorage, readStored, tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';
import { createLooseId } from '../../core/values/ids';
import { asList, asRecord, isRecord } from '../../core/values/outside';
import {
  isSamePlaylist,
  mergePlaylists,
  nextRevisions,
  readPlaylist,
  takeIn,
  type Playlist,
  type PlaylistVersion,
  type SharedPlaylist,
} from './playlist_versions';

/** By key, the records for which a full device had no room. */
const unstored = new Map<string, SharedPlaylist>();

const key = () => recordKey('bcnEditedPlaylistV1', accountOwner());

export const shownPlaylist = (): Playlist => ({
  queue: state.playlistQueue,
  mode: state.playlistMode,
  panelOpen: state.playlistPanelOpen,
  profileOpen: state.profilePlaylistOpen,
});

const readShared = (record: unknown): SharedPlaylist | undefined => {
  // Earlier versions of the app stored only the queue to which the unsent changes were made.
  const { stored, unanswered, own } = Array.isArray(record)
    ? { stored: { ...shownPlaylist(), queue: record }, unanswered: [], own: shownPlaylist() }
    : asRecord(record);
  if (!isRecord(stored) || !isRecord(own)) return undefined;
  return { stored: readPlaylist(stored), unanswered: asList(unanswered).map(readPlaylist), own: readPlaylist(own) };
};

/** Undefined until the server has answered or something was changed. */
const sharedPlaylist = (): SharedPlaylist | undefined =>
  unstored.get(key()) ?? readStored(deviceStorage(), key(), readShared);

const remember = (shared: SharedPlaylist): void => {
  if (tryStore(deviceStorage(), key(), JSON.stringify(shared))) unstored.delete(key());
  else unstored.set(key(), shared);
};

/** Notes the changes between `before` and what is shown now. A moved index is none. */
export const noteChange = (before: Playlist): void => {
  const shown = shownPlaylist();
  if (!state.authed || isSamePlaylist(before, shown)) return;
  const shared = sharedPlaylist() ?? { stored: { ...before, index: -1 }, unanswered: [], own: before };
  remember({ ...shared, own: mergePlaylists(shared.own, shown, [before]) });
};

/** Says whether the shown list has changed. */
const show = (playlist: Playlist, trackedElsewhere = ''): boolean => {
  const isNew = !isSamePlaylist(playlist, shownPlaylist());
  const { queue, mode, panelOpen, profileOpen } = playlist;
  const tracked = state.playlistQueue[state.playlistIndex] ?? trackedElsewhere;
  state.playlistQueue = queue;
  state.playlistIndex = queue.indexOf(tracked);
  state.playlistMode = mode;
  state.playlistPanelOpen = panelOpen;
  state.profilePlaylistOpen = profileOpen;
  return isNew;
};

/**
 * Takes over what another tab has stored under the key, if that is the playlist. Says whether the shown list has
 * changed.
 */
export const followStored = (changedKey: string | null): boolean => {
  const shared = changedKey === key() && sharedPlaylist();
  return shared ? show(shared.own) : false;
};

/**
 * Takes over the changes of other devices, and says whether the shown list has changed. `sent` is the version that
 * `reply` answers. A server without a list gets this device's list, and so does, the first time, a server with an empty
 * one.
 */
export const takeOver = (reply: unknown, sent?: PlaylistVersion): boolean => {
  const before = shownPlaylist();
  const stored = readPlaylist(reply ?? sent);
  const shared = isRecord(reply ?? sent) ? sharedPlaylist() : undefined;
  const own = stored.queue.length > 0 ? stored : before;
  const next = shared ? takeIn(shared, stored, sent) : { stored, unanswered: [], own };
  remember(next);
  return show(next.own, stored.queue[stored.index]);
};

export const hasUnsentChange = (): boolean => {
  const shared = sharedPlaylist();
  return shared !== undefined && (shared.unanswered.length > 0 || !isSamePlaylist(shared.stored, shared.own));
};

/**
 * Whether to read the server's list before changes are sent. A server that compares revisions needs no reading: it
 * refuses an outdated list, and answers with its own.
 */
export const mustReadFirst = (): boolean => {
  const shared = sharedPlaylist();
  return !shared?.stored.revisions || shared.unanswered.length > 0 || !hasUnsentChange();
};

/** The version to send. If nothing has changed, it is the same as last time, which may still be on its way. */
export const offer = (): PlaylistVersion => {
  const shared = sharedPlaylist()!;
  const { stored, unanswered, own } = shared;
  const last = unanswered[unanswered.length - 1];
  if (last && isSamePlaylist(last, own)) return last;
  const version = {
    ...own,
    index: own.queue.indexOf(state.playlistQueue[state.playlistIndex] ?? ''),
    revisions: stored.revisions && nextRevisions(createLooseId(), stored.revisions),
  };
  remember({ ...shared, unanswered: [...unanswered, version] });
  return version;
};
