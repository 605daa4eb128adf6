// The server counts a document as delivered once it has sent it, and never hears whether the device took it over.
// So the device notes which ones it has not: its own copy of those must not win over the cloud's without asking.

import { asList, parseJson } from '../../core/values/outside';

const ALL = true;

/** What conflicts leave on the device. These keys never travel, and go when the account is deleted. */
export const conflictRecordKey = (account: string, name: string): string =>
  `bcnCloudConflictV1:${encodeURIComponent(account)}:${encodeURIComponent(name)}`;

export const unsettledDocuments = (storage: Storage, account: string) => {
  const key = conflictRecordKey(account, 'unsettled');
  const read = () => parseJson(storage.getItem(key));
  const narrowTo = (ids: unknown[]) =>
    ids.length > 0 ? storage.setItem(key, JSON.stringify(ids)) : storage.removeItem(key);

  return {
    includes: (id: string): boolean => read() === ALL || asList(read()).includes(id),
    /** Before a read that is to be restored, since its answer may never arrive. */
    includeAll: () => storage.setItem(key, JSON.stringify(ALL)),
    narrowTo,
    remove: (id: string) => {
      if (read() !== ALL) narrowTo(asList(read()).filter((other) => other !== id));
    },
  };
};
