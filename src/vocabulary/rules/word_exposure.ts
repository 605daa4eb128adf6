// When each word was last shown with its meaning. An answer soon afterwards does not prove that the word is remembered.

import { LATELY } from '../../accounts/journal/word_values';
import { asNumber, asRecord } from '../../core/values/outside';
import { tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';

const LONGEST_ID = 300;

export interface WordExposureStore {
  expose: (cardId: string) => void;
  /** 0 for never, or long ago. If the storage has failed, every word counts as just seen. */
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
      const now = Date.now();
      times.delete(cardId);
      times.set(cardId, now);
      // Older ones no longer count, and all are written again for each word that is drawn.
      for (const [id, at] of times) {
        if (now - at < LATELY) break;
        times.delete(id);
      }
      if (!tryStore(storage, key, JSON.stringify(Object.fromEntries(times)))) failed = true;
    },
    at: (cardId) => (failed ? Date.now() : (times.get(cardId) ?? 0)),
  };
};
