// Clearing the learner's own recordings, which lie in an indexed database of this device and nowhere else.

import { sum } from '../values/numbers';

export const PRIVATE_WORKS_DATABASE = 'bcn-private-works-v1';
export const CANNOT_OPEN = '无法打开本机录音，请检查可用空间。';
export const LEFT_UNCHANGED = '录音操作未完成，原有作品没有删除。';

/** Undefined on a device that has never kept a recording. */
const openExisting = (): Promise<IDBDatabase | undefined> =>
  new Promise((resolve, reject) => {
    const opening = indexedDB.open(PRIVATE_WORKS_DATABASE);
    // Without a version only a missing database asks for an upgrade, and none is to be made for a clearing.
    opening.onupgradeneeded = () => {
      resolve(undefined);
      opening.transaction?.abort();
    };
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () => reject(new Error(CANNOT_OPEN));
  });

/** A recording's id begins with its scope, the JSON of owner, learner and course; so no audio has to be read. */
const recordingsOf = (owner: string): IDBKeyRange => {
  const start = `[${JSON.stringify(owner)},`;
  return IDBKeyRange.bound(start, `${start}\uffff`);
};

const clearOwners = (database: IDBDatabase, owners: readonly string[]): Promise<number> =>
  new Promise((resolve, reject) => {
    // The takes and, except in a database of an early version, their sizes.
    const stores = Array.from(database.objectStoreNames);
    if (!stores.includes('takes')) return resolve(0);
    const transaction = database.transaction(stores, 'readwrite');
    const counts = owners.map((owner) => transaction.objectStore('takes').count(recordingsOf(owner)));
    transaction.oncomplete = () => resolve(sum(counts.map(({ result }) => result)));
    transaction.onabort = () => reject(new Error(LEFT_UNCHANGED));
    for (const store of stores) {
      for (const owner of owners) transaction.objectStore(store).delete(recordingsOf(owner));
    }
  });

/** `owners` are snapshot keys, as `accountStateKey` gives them. All recordings go, or none; the result says how many. */
export const clearPrivateWorksForOwners = async (owners: readonly string[]): Promise<number> => {
  const database = window.indexedDB && (await openExisting());
  if (!database) return 0;
  try {
    return await clearOwners(database, [...new Set(owners)]);
  } finally {
    database.close();
  }
};
