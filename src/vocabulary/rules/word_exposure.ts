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
  /** The latest last. */
  let times = new Map<string, number>();
  let failed = false;
  try {
    const stored = Object.entries(asRecord(JSON.parse(storage.getItem(key) ?? '{}'))).flatMap(([id, value]) => {
      const at = Number.isSafeInteger(value) ? asNumber(value) : 0;
      return id.length <= LONGEST_ID && at > 0 && at <= Date.now() ? [[id, at] as const] : [];
    });
    times = new Map(stored.sort(([, one], [, other]) => one - other));
  } catch {
    failed = true;
  }

  return {
    expose: (cardId) => {
      if (!owner || !cardId) return;
      times.delete(cardId);
      times.set(cardId, Date.now());
      for (const id of times.keys()) {
        if (times.size <= MOST_EXPOSURES) break;
        times.delete(id);
      }
      if (!tryStore(storage, key, JSON.stringify(Object.fromEntries(times)))) failed = true;
    },
    at: (cardId) => (failed ? Date.now() : (times.get(cardId) ?? 0)),
  };
};
