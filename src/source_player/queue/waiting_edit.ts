// An edit of the play queue that the server does not have yet. It outlives the page, which may be closed while there is
// no connection, and costs nothing of what another device has changed meanwhile.

import { texts } from '../../core/values/readers';
import { accountOwner } from '../../core/session/learner_scope';
import { deviceStorage, readStored, tryStore } from '../../core/storage/storage';
import { EDITED_PLAYLIST_FAMILY } from '../../core/storage/storage_keys';

type Queue = readonly string[];

const key = (): string => EDITED_PLAYLIST_FAMILY + encodeURIComponent(accountOwner());

const isSame = (one: Queue, other: Queue): boolean => one.join() === other.join();

/** The queue on which the waiting edit was made. */
export const queueBeforeEdit = (): string[] | undefined => readStored(deviceStorage(), key(), texts);

export const noteEdit = (before: Queue, now: Queue): void => {
  if (!isSame(before, now) && !queueBeforeEdit()) tryStore(deviceStorage(), key(), JSON.stringify(before));
};

export const forgetEdit = (): void => void tryStore(deviceStorage(), key(), null);

/** The server's queue with what this device has added, removed and moved. */
export const withEdit = (stored: string[], before: Queue, now: Queue): string[] => {
  if (isSame(before, now)) return stored;
  const addedElsewhere = stored.filter((id) => !before.includes(id) && !now.includes(id));
  return [...addedElsewhere, ...now.filter((id) => stored.includes(id) || !before.includes(id))];
};
