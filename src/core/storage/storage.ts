// The device's key-value storage, which may be full or forbidden, and the setting aside of damaged texts.

import { createOperationId } from '../values/ids';
import { asRecord, hasKey, parseJson, type JsonRecord } from '../values/outside';
import type { Reader } from '../values/readers';
import { signals } from '../signals';
import { copyKey, type StorageKey } from './storage_keys';

export const STORAGE_FULL_MESSAGE = '本机存储空间不足，学习记录可能无法保存到此设备。';

// A forbidden storage throws as soon as it is named. This one stands in and behaves like a full, empty one.
const forbiddenStorage: Storage = {
  length: 0,
  key: () => null,
  getItem: () => null,
  setItem: () => {
    throw new Error(STORAGE_FULL_MESSAGE);
  },
  removeItem: () => {},
  clear: () => {},
};

const reach = (name: 'localStorage' | 'sessionStorage'): Storage => {
  try {
    return window[name] ?? forbiddenStorage;
  } catch {
    return forbiddenStorage;
  }
};

/** Local storage. Reading never fails; writing throws when it is full, forbidden or guarded. */
export const deviceStorage = (): Storage => reach('localStorage');

/** Session storage, on the same terms. */
export const tabStorage = (): Storage => reach('sessionStorage');

/** Throws when the storage is full, forbidden or guarded. */
export const writeStored = (storage: Storage, key: StorageKey, text: string): void => storage.setItem(key, text);

/** Writes a text, or removes the key for null, and says whether that worked. */
export const tryStore = (storage: Storage, key: StorageKey, text: string | null): boolean => {
  try {
    if (text === null) storage.removeItem(key);
    else writeStored(storage, key, text);
    return true;
  } catch {
    return false;
  }
};

/** A copy of the key list, so that removals do not disturb a walk over it. */
export const storedKeys = (storage: Storage): StorageKey[] =>
  Array.from({ length: storage.length }, (_, index) => storage.key(index) as StorageKey);

/** Keeps a damaged text under a recovery key before its own key is written again. False when there was no room. */
export const setAside = (storage: Storage, key: StorageKey, text: string): boolean => {
  const prefix = copyKey(key, 'recovery', '');
  if (storedKeys(storage).some((other) => other.startsWith(prefix) && storage.getItem(other) === text)) return true;
  const kept = tryStore(storage, copyKey(key, 'recovery', createOperationId()), text);
  if (kept) signals.recordsSetAside.announce();
  return kept;
};

const kindOf = (value: unknown): string => (Array.isArray(value) ? 'list' : typeof value);

/** The members for which the reader had to put another kind of value, such as an empty list for a text. */
export const replacedMembers = (stored: JsonRecord, read: object): string[] =>
  Object.entries(read).flatMap(([name, member]) => {
    const told = hasKey(stored, name) ? (stored[name] ?? member) : member;
    return kindOf(told) === kindOf(member) ? [] : name;
  });

/**
 * The stored value, or nothing. A text that `read` refuses, or of which it replaces a member, is set aside, since the
 * next save will write over it.
 */
export const readStored = <Value>(storage: Storage, key: StorageKey, read: Reader<Value>): Value | undefined => {
  const text = storage.getItem(key);
  const parsed = parseJson(text);
  if (!text || parsed === null) return undefined;
  const value = parsed === undefined ? undefined : read(parsed);
  const isWhole = value !== undefined && replacedMembers(asRecord(parsed), asRecord(value)).length === 0;
  if (!isWhole) setAside(storage, key, text);
  return value;
};
