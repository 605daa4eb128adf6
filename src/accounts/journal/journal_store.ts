// One owner's journal in the device's storage, which may be full, damaged, or written by another tab.

import { narrowJson } from '../../core/storage/narrow_json';
import { setAside, STORAGE_FULL_MESSAGE, tryStore, writeStored } from '../../core/storage/storage';
import type { StorageKey } from '../../core/storage/storage_keys';
import { asRecord, hasKey, parseJson } from '../../core/values/outside';
import {
  emptyCache,
  isLargeJournal,
  journalCacheKey,
  journalCacheText,
  journalEditsKey,
  mostUrgentFields,
  readJournalCache,
  sameSize,
  WORDS_OF_SET,
  type JournalCache,
  type StoredJournal,
} from './journal_cache';
import type { JournalFields } from './journal_rules';

export const storedJournal = (storage: Storage, owner: string): StoredJournal => ({
  whole: storage.getItem(journalCacheKey(owner)),
  edits: storage.getItem(journalEditsKey(owner)),
});

/** A storage that refuses to be read counts as damaged too. */
const loadJournalCache = (storage: Storage, owner: string) => {
  try {
    const texts = storedJournal(storage, owner);
    return { texts, ...readJournalCache(texts) };
  } catch {
    return { texts: { whole: null, edits: null }, cache: emptyCache(), damaged: true };
  }
};

/**
 * Makes room on a full device, where the practice of most words is left to the server. The owner's tabs take this for
 * another tab's write.
 */
export const leaveWordsOut = (storage: Storage, owner: string): void => {
  const { cache, damaged } = loadJournalCache(storage, owner);
  const fields = mostUrgentFields(cache.fields, WORDS_OF_SET);
  if (damaged || sameSize(fields, cache.fields)) return;
  const isStored = tryStore(storage, journalCacheKey(owner), narrowJson(journalCacheText({ ...cache, fields })));
  if (isStored) storage.removeItem(journalEditsKey(owner));
};

/** All tabs of an owner write the same key. What another tab has stored since `before` must outlive this write. */
const withEditsOfOtherTabs = (next: JournalCache, before: JournalCache, stored: JournalCache): JournalCache => {
  // An exchange also renews the base of edits that were not made here.
  const editedHere = (key: string) => next.pending[key] && next.pending[key].id !== before.pending[key]?.id;
  const foreign = Object.entries(stored.pending).filter(
    ([key, { id }]) => id !== before.pending[key]?.id && !editedHere(key),
  );
  return { ...next, pending: { ...next.pending, ...Object.fromEntries(foreign) } };
};

/**
 * For a device without room for all fields: those that it had, and the latest of its own edits that were answered. Without
 * these the next edit would be made on an old revision.
 */
const keptFields = (stored: JournalCache, { fields, pending, conflicts }: JournalCache): JournalFields => {
  const answered = Object.keys(stored.pending).filter((key) => !hasKey(pending, key) || conflicts.includes(key));
  const renewed = answered.filter((key) => hasKey(fields, key) && fields[key] !== stored.fields[key]);
  if (renewed.length === 0) return stored.fields;
  return { ...stored.fields, ...Object.fromEntries(renewed.map((key) => [key, fields[key]!])) };
};

/** The text of the edits beside a journal without those that no longer wait. */
const editsStillWaiting = (edits: string, { pending }: JournalCache): string =>
  JSON.stringify(
    Object.fromEntries(Object.entries(asRecord(parseJson(edits))).filter(([key]) => hasKey(pending, key))),
  );

/** Says whether `store` found room. */
const findsRoom = (store: () => void): boolean => {
  try {
    store();
    return true;
  } catch {
    return false;
  }
};

interface JournalStore {
  readonly owner: string;
  /** The journal as this page knows it. On a full device less of it is stored. */
  readonly cache: JournalCache;
  /** Says whether all that is stored could be read. */
  open: (owner: string) => boolean;
  /** Throws when the storage is full, and leaves `cache` as it was. With `onlyEdits`, nothing but new edits has changed. */
  write: (next: JournalCache, onlyEdits?: boolean) => void;
  /** Says whether the answer was stored. It counts in either case. */
  writeAnswer: (next: JournalCache) => boolean;
}

export const createJournalStore = (storage: () => Storage): JournalStore => {
  let owner = '';
  let cache = emptyCache();
  /** What this page last found or left in the storage. */
  let stored: StoredJournal = { whole: null, edits: null };
  /** What was last stored whole, and the edits since. On a full device it lacks fields of `cache`. */
  let storedCache = cache;
  /** The edits in `stored.whole`. Repeated beside it, they would hide what a tab with an older script writes there. */
  let storedWithFields: JournalCache['pending'] = {};
  /** `stored` is damaged, and still has to be set aside. */
  let damaged = false;

  const setStoredAside = (): boolean =>
    [[journalCacheKey(owner), stored.whole] as const, [journalEditsKey(owner), stored.edits] as const].every(
      ([key, text]) => !text || setAside(storage(), key, text),
    );

  /** Returns what the storage now says. */
  const put = (key: StorageKey, json: string): string => {
    const text = narrowJson(json);
    writeStored(storage(), key, text);
    return text;
  };

  const storeEdits = (next: JournalCache) => {
    const later = Object.entries(next.pending).filter(([key, edit]) => edit !== storedWithFields[key]);
    stored = { ...stored, edits: put(journalEditsKey(owner), JSON.stringify(Object.fromEntries(later))) };
    storedCache = { ...storedCache, pending: { ...storedCache.pending, ...next.pending } };
  };

  const storeWhole = (next: JournalCache) => {
    stored = { whole: put(journalCacheKey(owner), journalCacheText(next)), edits: null };
    storage().removeItem(journalEditsKey(owner));
    storedWithFields = next.pending;
    storedCache = next;
  };

  /** On a full device fields give way to edits, last of all the practice of words. The server has what is left out. */
  const storeLess = (next: JournalCache, before: JournalCache, edits: string | null) => {
    if (edits) {
      // Edits that were accepted leave before their fields come.
      const left = put(journalEditsKey(owner), editsStillWaiting(edits, next));
      if (edits === stored.edits) stored = { ...stored, edits: left };
    }
    const fields = keptFields(before, next);
    const storeWith = (kept: JournalFields) => storeWhole({ ...next, fields: kept });
    if (findsRoom(() => storeWith(fields))) return;
    if (findsRoom(() => storeWith(mostUrgentFields(fields, WORDS_OF_SET)))) return;
    storeWith(mostUrgentFields(fields, 0));
  };

  const write = (own: JournalCache, onlyEdits = false) => {
    if (damaged && !setStoredAside()) throw new Error(STORAGE_FULL_MESSAGE);
    const { whole, edits } = storedJournal(storage(), owner);
    const untouched = whole === stored.whole && edits === stored.edits;
    const before = untouched ? storedCache : loadJournalCache(storage(), owner).cache;
    const next = untouched ? own : withEditsOfOtherTabs(own, cache, before);
    const store = onlyEdits && untouched && !damaged && isLargeJournal(next) ? storeEdits : storeWhole;
    if (!findsRoom(() => store(next))) storeLess(next, before, edits);
    damaged = false;
    cache = next;
  };

  const writeAnswer = (next: JournalCache): boolean => {
    const isStored = findsRoom(() => write(next));
    // On a full device the answer counts until the page is closed, or no word could be practised there.
    if (!isStored) cache = next;
    return isStored;
  };

  const open = (nextOwner: string): boolean => {
    owner = nextOwner;
    ({ cache, damaged, texts: stored } = loadJournalCache(storage(), owner));
    storedCache = cache;
    storedWithFields = stored.edits ? {} : cache.pending;
    return !damaged;
  };

  return {
    get owner() {
      return owner;
    },
    get cache() {
      return cache;
    },
    open,
    write,
    writeAnswer,
  };
};
