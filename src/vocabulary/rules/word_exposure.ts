// When each word was last shown with its meaning. An answer soon afterwards does not prove that the word is remembered.

import { MOST_EXPOSURES } from '../../accounts/cloud/document_rules';
import { asNumber, asRecord } from '../../core/values/outside';
import { tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';

const LONGEST_ID = 300;

export interface WordExposureStore {
  expose: (cardId: string) => void;
  /** 0 for never. If the storage has failed, every word counts as just seen. */
  at: (cardId: string) => number;
}

export const createWordExposure = (storage: Storage, owner: string): WordExposureStore => {
  const key = recordKey('bcnWordExposureV1', owner);
  let times = new Map<string, number>();
  let failed = false;
  try {
    for (const [id, stored] of Object.entries(asRecord(JSON.parse(storage.getItem(key) ?? '{}')))) {
      const at = Number.isSafeInteger(stored) ? asNumber(stored) : 0;
      if (id.length <= LONGEST_ID && at > 0 && at <= Date.now()) times.set(id, at);
    }
  } catch {
    failed = true;
  }

  return {
    expose: (cardId) => {
      if (!owner || !cardId) return;
      const latestFirst = [...times.set(cardId, Date.now())].sort(([, one], [, other]) => other - one);
      times = new Map(latestFirst.slice(0, MOST_EXPOSURES));
      if (!tryStore(storage, key, JSON.stringify(Object.fromEntries(times)))) failed = true;
    },
    at: (cardId) => (failed ? Date.now() : (times.get(cardId) ?? 0)),
  };
};
