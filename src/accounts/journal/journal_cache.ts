// One owner's journal as a record: the server's fields and the edits that wait, their texts, and the view that joins them.

import { asList, asNumber, asRecord, asTexts, hasKey, isRecord, isText, parseJson } from '../../core/values/outside';
import { recordKey, type StorageKey } from '../../core/storage/storage_keys';
import {
  isJournalField,
  isJournalOperation,
  OPERATIONS_PER_EXCHANGE,
  type JournalFields,
  type JournalOp,
  type JournalSyncReply,
} from './journal_rules';

interface PendingEdit extends JournalOp {
  /** An earlier edit of this key that was sent, but not answered yet. It is sent again until an answer settles it. */
  after?: JournalOp;
}

export interface JournalCache {
  /** The fields as the server last sent them. */
  fields: JournalFields;
  /** At most one edit for each key. */
  pending: Record<string, PendingEdit>;
  /** The keys of the pending edits that the server refused. */
  conflicts: string[];
}

export const emptyCache = (): JournalCache => ({ fields: {}, pending: {}, conflicts: [] });

export const journalCacheKey = (owner: string): StorageKey => recordKey('qlwLearningJournalV1', owner);

/** For the edits that were made beside a large journal since that was stored: an old phone takes long to write it whole. */
export const journalEditsKey = (owner: string): StorageKey => recordKey('qlwLearningJournalV1', owner, 'edits');

const LARGE_JOURNAL = 200_000;

/** After a year of practice, a learner's words would fill most of what a browser stores. */
const MOST_STORED_WORDS = 100;

/** More than a set has. */
const LATEST_WORDS = 20;

/** Enough for an open set: the latest words are those that it has asked, the longest due those that it still will. */
export const WORDS_OF_SET = 2 * LATEST_WORDS;

/** Practice writes a note for each word, which without a text only says whether the word is hard. */
export const hasText = (note: unknown): boolean => Boolean(asRecord(note).note || asRecord(note).meaning);

const wordRecordKey = /^(\["[\w-]+","word)(?:-practice|-note)?(",.*)/s;

/** The key of the schedule to which a word's record belongs. Parsing thousands of keys would take longer. */
const scheduleKeyOf = (key: string): string | undefined => {
  const parts = wordRecordKey.exec(key);
  return parts ? `${parts[1]}${parts[2]}` : undefined;
};

/**
 * Leaves out the practice of all words but those that were practised last or are longest due. A set that is open goes on
 * with these after a reload, and before a new one begins, the server has brought back the others.
 */
export const mostUrgentFields = (fields: JournalFields, mostWords = MOST_STORED_WORDS): JournalFields => {
  const keys = Object.keys(fields);
  const schedules = keys
    .filter((key) => scheduleKeyOf(key) === key)
    .map((key) => {
      const { dueAt, memory } = asRecord(fields[key]!.value);
      return { key, dueAt: asNumber(dueAt), lastAt: asNumber(asRecord(memory).lastAt) };
    });
  const latest = [...schedules].sort((one, other) => other.lastAt - one.lastAt).slice(0, LATEST_WORDS);
  const longestDue = schedules.sort((one, other) => one.dueAt - other.dueAt);
  const urgent = new Set([...latest, ...longestDue].slice(0, mostWords).map(({ key }) => key));
  const isKept = (key: string) => {
    const schedule = scheduleKeyOf(key);
    return !schedule || urgent.has(schedule) || hasText(fields[key]!.value);
  };
  return Object.fromEntries(keys.filter(isKept).map((key) => [key, fields[key]!]));
};

const fieldTexts = new WeakMap<JournalFields, string>();

/** The fields of a large word book are megabytes of text, and an edit changes none of them. */
const fieldsText = (fields: JournalFields): string => {
  const text = fieldTexts.get(fields) ?? JSON.stringify(mostUrgentFields(fields));
  fieldTexts.set(fields, text);
  return text;
};

export const isLargeJournal = ({ fields }: JournalCache): boolean => fieldsText(fields).length > LARGE_JOURNAL;

export const journalCacheText = ({ fields, ...edits }: JournalCache): string =>
  `{"fields":${fieldsText(fields)},${JSON.stringify(edits).slice(1)}`;

/** Looks only at the end, since reading the journals of a whole family holds up an old phone. */
const hasNoEdits = (cacheText: string): boolean => cacheText.endsWith('"pending":{},"conflicts":[]}');

/**
 * Removes invalid fields, and says whether there were none. Known revisions are taken as they are, and nothing is copied:
 * to do either for a whole word book with each answer would stop the page.
 */
const dropInvalidFields = (fields: JournalFields, known: JournalFields = {}): boolean => {
  let areValid = true;
  for (const key of Object.keys(fields)) {
    const before = hasKey(known, key) && known[key];
    if (before && before.revision === asRecord(fields[key]).revision) fields[key] = before;
    else if (!isJournalField(key, fields[key])) {
      delete fields[key];
      areValid = false;
    }
  }
  return areValid;
};

const isPendingEdit = (edit: unknown, key: string): boolean => {
  const { after } = asRecord(edit);
  return isJournalOperation(edit) && edit.key === key && (after === undefined || isPendingEdit(after, key));
};

const validOperations = (stored: object): JournalCache['pending'] =>
  Object.fromEntries(Object.entries(stored).filter(([key, edit]) => isPendingEdit(edit, key)));

export const sameSize = (one: object, other: object): boolean => Object.keys(one).length === Object.keys(other).length;

export const keysAmong = (pending: JournalCache['pending'], keys: unknown[]): string[] =>
  [...new Set(keys)].filter(isText).filter((key) => hasKey(pending, key));

/** The texts under a journal's two keys. */
export interface StoredJournal {
  whole: string | null;
  edits: string | null;
}

/** All edits that wait, unchecked, and the keys of those that were refused. */
export const storedEdits = ({ whole, edits }: StoredJournal) => {
  const { pending, conflicts } = asRecord(hasNoEdits(whole ?? '') ? undefined : parseJson(whole));
  return { pending: { ...asRecord(pending), ...asRecord(parseJson(edits)) }, conflicts: asTexts(conflicts) };
};

/** Drops invalid entries and keeps the others. */
export const readJournalCache = (texts: StoredJournal): { cache: JournalCache; damaged: boolean } => {
  const stored = asRecord(parseJson(texts.whole));
  const isWhole = isRecord(stored.fields) && isRecord(stored.pending) && Array.isArray(stored.conflicts);
  const fields = (isWhole ? stored.fields : {}) as JournalFields;
  const areValid = dropInvalidFields(fields);
  const laterEdits = parseJson(texts.edits);
  const areWhole = !texts.edits || isRecord(laterEdits);
  const edits = { ...(isWhole && asRecord(stored.pending)), ...asRecord(laterEdits) };
  const pending = validOperations(edits);
  return {
    cache: { fields, pending, conflicts: keysAmong(pending, asList(stored.conflicts)) },
    damaged: (!isWhole && Boolean(texts.whole)) || !areWhole || !areValid || !sameSize(pending, edits),
  };
};

/** Undefined for a reply with a single bad field, because its fields would replace all of the cache's. */
export const readJournalReply = (reply: unknown, known: JournalFields): JournalSyncReply | undefined => {
  if (!isRecord(reply) || !isRecord(reply.fields)) return undefined;
  const { accepted, conflicts } = reply;
  const fields = reply.fields as JournalFields;
  const whole = Array.isArray(accepted) && Array.isArray(conflicts) && dropInvalidFields(fields, known);
  return whole ? { fields, accepted, conflicts } : undefined;
};

const mergedViews = new WeakMap<JournalCache, JournalFields>();

/** The fields with the pending edits laid over them. Made once for each cache, since a word book has thousands. */
export const mergedView = (cache: JournalCache): JournalFields => {
  const known = mergedViews.get(cache);
  if (known) return known;
  const edited = Object.values(cache.pending).map(({ key, value, base }) => [key, { value, revision: base }] as const);
  const view = edited.length > 0 ? { ...cache.fields, ...Object.fromEntries(edited) } : cache.fields;
  mergedViews.set(cache, view);
  return view;
};

/** The operations for the next exchange. A refused edit waits for the learner's choice. */
export const dueOperations = ({ pending, conflicts }: JournalCache): JournalOp[] =>
  Object.values(pending)
    .filter(({ key }) => !conflicts.includes(key))
    .slice(0, OPERATIONS_PER_EXCHANGE)
    .map((edit) => edit.after ?? edit);
