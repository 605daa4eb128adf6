// Clearing the learner's own recordings, which lie in an indexed database of this device and nowhere else.

const DATABASE = 'bcn-private-works-v1';

/** Undefined on a device that has never kept a recording. */
const openExisting = (): Promise<IDBDatabase | undefined> =>
  new Promise((resolve, reject) => {
    const opening = indexedDB.open(DATABASE);
    // Without a version only a missing database asks for an upgrade, and none is to be made for a clearing.
    opening.onupgradeneeded = () => {
      resolve(undefined);
      opening.transaction?.abort();
    };
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () => reject(new Error('无法打开本机录音，请检查可用空间。'));
  });

/** A recording's id begins with its scope, the JSON of owner, learner and course; so no audio has to be read. */
const recordingsOf = (owner: string): IDBKeyRange => {
  const start = `[${JSON.stringify(owner)},`;
  return IDBKeyRange.bound(start, `${start}\uffff`);
};

const clearOwners = (database: IDBDatabase, owners: readonly string[]): Promise<void> =>
  new Promise((resolve, reject) => {
    // The takes and, except in a database of an early version, their sizes.
    const stores = Array.from(database.objectStoreNames);
    if (stores.length === 0) return resolve();
    const transaction = database.transaction(stores, 'readwrite');
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(new Error('录音操作未完成，原有作品没有删除。'));
    for (const store of stores) {
      for (const owner of owners) transaction.objectStore(store).delete(recordingsOf(owner));
    }
  });

/** `owners` are snapshot keys, as `accountStateKey` gives them. All recordings go, or none. */
export const clearPrivateWorksForOwners = async (owners: readonly string[]): Promise<void> => {
  const database = window.indexedDB && (await openExisting());
  if (!database) return;
  try {
    await clearOwners(database, owners);
  } finally {
    database.close();
  }
};
