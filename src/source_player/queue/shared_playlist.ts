// The memory of the play queue that this device shares with the server. It outlives the page, and all tabs have one.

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

/** What a full device could not take, by its key. */
const unstored = new Map<string, SharedPlaylist>();

const key = () => recordKey('bcnEditedPlaylistV1', accountOwner());

export const shownPlaylist = (): Playlist => ({
  queue: state.playlistQueue,
  mode: state.playlistMode,
  panelOpen: state.playlistPanelOpen,
  profileOpen: state.profilePlaylistOpen,
});

const readShared = (record: unknown): SharedPlaylist | undefined => {
  // Earlier versions of the app kept only the queue on which a waiting edit was made.
  const { stored, unanswered, own } = Array.isArray(record)
    ? { stored: { ...shownPlaylist(), queue: record }, unanswered: [], own: shownPlaylist() }
    : asRecord(record);
  if (!isRecord(stored) || !isRecord(own)) return undefined;
  return { stored: readPlaylist(stored), unanswered: asList(unanswered).map(readPlaylist), own: readPlaylist(own) };
};

/** Undefined until the server was heard or something was changed. */
const sharedPlaylist = (): SharedPlaylist | undefined =>
  unstored.get(key()) ?? readStored(deviceStorage(), key(), readShared);

const remember = (shared: SharedPlaylist): void => {
  if (tryStore(deviceStorage(), key(), JSON.stringify(shared))) unstored.delete(key());
  else unstored.set(key(), shared);
};

/** The changes that led from `before` to what is shown now. A moved index is none. */
export const noteChange = (before: Playlist): void => {
  const shown = shownPlaylist();
  if (!state.authed || isSamePlaylist(before, shown)) return;
  const shared = sharedPlaylist() ?? { stored: { ...before, index: -1 }, unanswered: [], own: before };
  remember({ ...shared, own: mergePlaylists(shared.own, shown, [before]) });
};

/** Says whether that changes anything. */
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

/** What another tab has stored under the key, if it is the playlist. Says whether that shows. */
export const followStored = (changedKey: string | null): boolean => {
  const shared = changedKey === key() && sharedPlaylist();
  return shared ? show(shared.own) : false;
};

/**
 * Takes over what other devices have changed, and says whether that shows. `sent` is the version that `reply` answers.
 * A server that has no list gets this device's. So does, the first time, one whose list is empty.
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

/** Not before a change is sent to a server that compares revisions: it refuses an outdated list and answers with its own. */
export const mustReadFirst = (): boolean => {
  const shared = sharedPlaylist();
  return !shared?.stored.revisions || shared.unanswered.length > 0 || !hasUnsentChange();
};

/** What the server should store. The same once more while nothing was changed, in case it is still on its way. */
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
