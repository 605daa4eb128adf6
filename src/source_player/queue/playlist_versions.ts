// One play queue on several devices: its versions on the way to and from the server, and how they are merged.

import { preferenceChoices, type Preference } from '../../core/storage/preferences';
import { asIds, asNumber, asRecord, isOneOf } from '../../core/values/outside';

export type PlaylistMode = Preference<'playlistMode'>;

/** The parts of the queue that a learner changes. */
export interface Playlist {
  queue: string[];
  mode: PlaylistMode;
  panelOpen: boolean;
  profileOpen: boolean;
}

export interface PlaylistVersion extends Playlist {
  /** The index of the course that the device tracks. Moving it is no change of the list. */
  index: number;
  /** The id of this version and those of the versions before it, the latest first. Absent from an older server. */
  revisions?: string[];
}

/** What this device knows of the server's list. */
export interface SharedPlaylist {
  stored: PlaylistVersion;
  /** Versions that were sent since without an answer. The server may have one of them. */
  unanswered: PlaylistVersion[];
  /** The stored list with all changes that were made here since. */
  own: Playlist;
}

const REVISIONS_KEPT = 20;
const UNANSWERED_KEPT = 5;

export const readPlaylist = (value: unknown): PlaylistVersion => {
  const { queue, index, mode, panelOpen, profileOpen, revisions } = asRecord(value);
  return {
    queue: asIds(queue),
    index: asNumber(index, -1),
    mode: isOneOf(preferenceChoices.playlistMode, mode) ? mode : 'sequential',
    panelOpen: panelOpen !== false,
    profileOpen: profileOpen !== false,
    revisions: Array.isArray(revisions) ? asIds(revisions) : undefined,
  };
};

export const nextRevisions = (id: string, from: readonly string[]): string[] => [id, ...from].slice(0, REVISIONS_KEPT);

/** Whether a version was made from the stored one, so that replacing the stored one loses nothing. */
export const comesFrom = (revisions: readonly string[], stored: readonly string[]): boolean =>
  stored[0] === undefined || revisions.includes(stored[0]);

const sameOrder = (one: readonly string[], other: readonly string[]): boolean =>
  one.filter((id) => other.includes(id)).join() === other.filter((id) => one.includes(id)).join();

/** Adds to `queue` what only `other` has, each before the course that follows it there. */
const filledUp = (queue: string[], other: string[]): string[] =>
  other.reduceRight((filled, id, index) => {
    if (filled.includes(id)) return filled;
    const next = other[index + 1];
    const place = next === undefined ? filled.length : filled.indexOf(next);
    return [...filled.slice(0, place), id, ...filled.slice(place)];
  }, queue);

/** Leaves out what either side has removed, and has all that either side has added. */
const mergedQueue = (stored: string[], own: string[], known: string[][]): string[] => {
  const isGone = (id: string) =>
    stored.includes(id)
      ? !own.includes(id) && known.some((queue) => queue.includes(id))
      : known.every((queue) => queue.includes(id));
  const isInOldOrder = known.every((queue) => sameOrder(queue, own));
  // What was added before the list had come was added to its front.
  const hasPlaces = own.some((id) => stored.includes(id));
  return (isInOldOrder && hasPlaces ? filledUp(stored, own) : filledUp(own, stored)).filter((id) => !isGone(id));
};

/** Applies to `stored` the changes by which `own` differs from the `known` version that it was made from. */
export const mergePlaylists = (stored: Playlist, own: Playlist, known: Playlist[]): Playlist => {
  const latest = <Field extends keyof Playlist>(field: Field) =>
    (known.some((version) => version[field] !== own[field]) ? own : stored)[field];
  return {
    queue: mergedQueue(
      stored.queue,
      own.queue,
      known.map(({ queue }) => queue),
    ),
    mode: latest('mode'),
    panelOpen: latest('panelOpen'),
    profileOpen: latest('profileOpen'),
  };
};

export const isSamePlaylist = (one: Playlist, other: Playlist): boolean =>
  one.queue.join() === other.queue.join() &&
  one.mode === other.mode &&
  one.panelOpen === other.panelOpen &&
  one.profileOpen === other.profileOpen;

/** The new memory when the server has sent its version. `answered` is the version that it was an answer to. */
export const takeIn = (shared: SharedPlaylist, stored: PlaylistVersion, answered?: PlaylistVersion): SharedPlaylist => {
  const known = [shared.stored, ...shared.unanswered];
  const settle = (base: PlaylistVersion[], unanswered: PlaylistVersion[] = []) => ({
    stored,
    unanswered,
    own: mergePlaylists(stored, shared.own, base),
  });
  const { revisions } = stored;
  // An older server stores whatever it is sent.
  if (!revisions) return settle(answered ? [answered] : known);

  // Another tab knows a later version already.
  if (shared.stored.revisions?.slice(1).includes(revisions[0] ?? '')) return shared;
  const isPartOfStored = (version: PlaylistVersion) => revisions.includes(version.revisions?.[0] ?? '');
  const base = known.filter(isPartOfStored).slice(-1);
  const mayStillArrive = shared.unanswered.filter(
    (version) => !isPartOfStored(version) && comesFrom(version.revisions ?? [], revisions),
  );
  return settle(base.length > 0 ? base : known, mayStillArrive.slice(-UNANSWERED_KEPT));
};
