// JSON records of one kind that belong to a learner, each under a key. No call can reach another learner's.

import type { Store } from './store';

/** The owner of the records. The learner id is empty for the account's holder. */
export interface Owner {
  accountId: string;
  learnerId: string;
}

export const accountOwner = ({ accountId }: { accountId: string }): Owner => ({ accountId, learnerId: '' });

export interface Records<Value> {
  get(key: string): Value | undefined;
  /** In the order in which the keys were first written. */
  entries(): [string, Value][];
  put(key: string, value: Value): void;
  remove(key: string): void;
}

const ofKind = 'accountId = ? AND learnerId = ? AND kind = ?';

/** Declares a kind of record. The result opens the records that one owner has of this kind. */
export const recordsOfKind =
  <Value>(kind: string) =>
  (store: Store, { accountId, learnerId }: Owner): Records<Value> => {
    const scope = [accountId, learnerId, kind];
    return {
      get: (key) => {
        const row = store.one<{ value: string }>(
          `SELECT value FROM records WHERE ${ofKind} AND key = ?`,
          ...scope,
          key,
        );
        return row && (JSON.parse(row.value) as Value);
      },
      entries: () =>
        store
          .all<{ key: string; value: string }>(
            `SELECT key, value FROM records WHERE ${ofKind} ORDER BY rowid`,
            ...scope,
          )
          .map(({ key, value }) => [key, JSON.parse(value) as Value]),
      put: (key, value) => {
        store.run(
          'INSERT INTO records VALUES (?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET value = excluded.value',
          ...scope,
          key,
          JSON.stringify(value),
        );
      },
      remove: (key) => {
        store.run(`DELETE FROM records WHERE ${ofKind} AND key = ?`, ...scope, key);
      },
    };
  };
