// Room on the device that only 同步 may use. It has to save before it starts, and makes room where there is none left.

import { v3Enabled } from '../shell/appearance';
import { state } from '../state';
import { STORAGE_FULL_MESSAGE, tryStore } from './storage';

/** In characters. */
const ROOM = 50_000;
/** With less, 同步 could not save a new film's place and take its lease. */
const LEAST = 1_500;

const KEY = 'bcnCloudRoomV1';

/**
 * Takes the room that was given up, or as much of it as is left. Of a nearly full device's last room it takes no more than
 * it leaves for new work.
 */
export const keepRoom = (storage: Storage): void => {
  const text = storage.getItem(KEY) ?? '';
  if (text.startsWith('x')) return;
  const before = Number(text);
  const take = (length: number) => tryStore(storage, KEY, 'x'.repeat(length));
  let kept = 0;
  // Room that was given up comes back to the last character, or it would shrink with each 同步 that fails.
  for (let more = ROOM; more >= (kept > 0 ? 1 : LEAST); more /= 2) {
    const length = Math.floor(kept + more);
    if (length <= before ? take(length) : more >= LEAST && length <= ROOM && take(2 * length)) kept = length;
  }
  if (kept > 0) take(kept);
};

/** Says whether there was any. Leaves the number of characters under the key, for the next `keepRoom`. */
export const giveUpRoom = (storage: Storage): boolean => {
  const text = storage.getItem(KEY) ?? '';
  return text.startsWith('x') && tryStore(storage, KEY, String(text.length));
};

/** The older interface has no 同步, and a guest can't use it. */
export const canMakeRoom = (): boolean => v3Enabled() && Boolean(state.account?.userId);

export const storageFullMessage = (): string =>
  canMakeRoom() ? '本机存储空间不足，请到「我的」同步。' : STORAGE_FULL_MESSAGE;
