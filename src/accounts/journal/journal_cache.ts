// One owner's journal on this device: the server's fields, the edits that wait, and how a reply changes both.

import { DAY } from '../../core/values/beijing_days';
import { createOperationId } from '../../core/values/ids';
import { asNumber, asRecord, hasKey, isOneOf, isRecord, isText, parseJson } from '../../core/values/outside';
import { recordKey, type StorageKey } from '../../core/storage/storage_keys';
import {
  isJournalField,
  isJournalOperation,
  OPERATIONS_PER_EXCHANGE,
  readJournalKey,
  type JournalField,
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

/** Each practised word has three fields, and two thousand words would fill all that a browser stores. */
const MOST_STORED_FIELDS = 2000;
const MOST_STORED_WORDS = 500;

/**
 * Leaves out the words that the next sets will not ask: those that are neither just practised nor longest due.
 */
const mostUrgentFields = (fields: JournalFields): JournalFields => {
  const lately = Date.now() - DAY;
  const records = Object.entries(fields).map(([key, field]) => ({
    ...readJournalKey(key),
    entry: [key, field] as const,
  }));
  const words = records
    .filter(({ kind }) => kind === 'word')
    .map(({ id, entry: [, { value }] }) => {
      const { dueAt, memory } = asRecord(value);
      return { id, dueAt: asNumber(asRecord(memory).lastAt) > lately ? 0 : asNumber(dueAt) };
    })
    .sort((one, other) => one.dueAt - other.dueAt);
  const urgent = new Set(words.slice(0, MOST_STORED_WORDS).map(({ id }) => id));
  const kept = records.filter(({ kind, id }) => !isOneOf(['word', 'word-practice'], kind) || urgent.has(id));
  return Object.fromEntries(kept.map(({ entry }) => entry));
};

/** After a reload the server brings back what was left out. */
const fieldsText = (fields: JournalFields): string =>
  JSON.stringify(Object.keys(fields).length > MOST_STORED_FIELDS ? mostUrgentFields(fields) : fields);

const fieldTexts = new WeakMap<JournalFields, string>();

/** The fields of a large word book are megabytes of text, and an edit changes none of them. */
export const journalCacheText = ({ fields, ...edits }: JournalCache): string => {
  if (!fieldTexts.has(fields)) fieldTexts.set(fields, fieldsText(fields));
  return `{"fields":${fieldTexts.get(fields)},${JSON.stringify(edits).slice(1)}`;
};

/** Looks only at the end, since reading the journals of a whole family holds up an old phone. */
export const hasNoEdits = (cacheText: string): boolean => cacheText.endsWith('"pending":{},"conflicts":[]}');

/** Takes known revisions as they are, since checking a whole word book with each answer would stop the page. */
const validFields = (stored: object, known: JournalFields = {}): JournalFields =>
  Object.fromEntries(
    Object.entries(stored).flatMap(([key, field]) => {
      const before = hasKey(known, key) && known[key];
      if (before && before.revision === asRecord(field).revision) return [[key, before]];
      return isJournalField(key, field) ? [[key, field]] : [];
    }),
  );

const isPendingEdit = (edit: unknown, key: string): boolean => {
  const { after } = asRecord(edit);
  return isJournalOperation(edit) && edit.key === key && (after === undefined || isPendingEdit(after, key));
};

const validOperations = (stored: object): JournalCache['pending'] =>
  Object.fromEntries(Object.entries(stored).filter(([key, edit]) => isPendingEdit(edit, key)));

const sameSize = (one: object, other: object): boolean => Object.keys(one).length === Object.keys(other).length;

const keysAmong = (pending: JournalCache['pending'], keys: unknown[]): string[] =>
  [...new Set(keys)].filter(isText).filter((key) => hasKey(pending, key));

/** Drops invalid entries and keeps the others. */
const readJournalCache = (text: string | null): { cache: JournalCache; damaged: boolean } => {
  const stored = parseJson(text);
  if (!isRecord(stored) || !isRecord(stored.fields) || !isRecord(stored.pending) || !Array.isArray(stored.conflicts)) {
    return { cache: emptyCache(), damaged: Boolean(text) };
  }
  const fields = validFields(stored.fields);
  const pending = validOperations(stored.pending);
  return {
    cache: { fields, pending, conflicts: keysAmong(pending, stored.conflicts) },
    damaged: !sameSize(fields, stored.fields) || !sameSize(pending, stored.pending),
  };
};

/** A storage that refuses to be read counts as damaged too. */
export const loadJournalCache = (storage: Storage, owner: string) => {
  try {
    const text = storage.getItem(journalCacheKey(owner));
    return { text, ...readJournalCache(text) };
  } catch {
    return { text: null, cache: emptyCache(), damaged: true };
  }
};

/** All tabs of an owner write the same key. What another tab has stored since `before` must outlive this write. */
export const withEditsOfOtherTabs = (next: JournalCache, before: JournalCache, stored: JournalCache): JournalCache => {
  const editedHere = (key: string) => next.pending[key] && next.pending[key] !== before.pending[key];
  const foreign = Object.entries(stored.pending).filter(
    ([key, { id }]) => id !== before.pending[key]?.id && !editedHere(key),
  );
  return { ...next, pending: { ...next.pending, ...Object.fromEntries(foreign) } };
};

/** Undefined for a reply with a single bad field, because its fields would replace all of the cache's. */
export const readJournalReply = (reply: unknown, known: JournalFields): JournalSyncReply | undefined => {
  if (!isRecord(reply) || !isRecord(reply.fields)) return undefined;
  const { accepted, conflicts } = reply;
  const fields = validFields(reply.fields, known);
  const whole = Array.isArray(accepted) && Array.isArray(conflicts) && sameSize(fields, reply.fields);
  return whole ? { fields, accepted, conflicts } : undefined;
};

/** The fields with the pending edits laid over them. */
export const mergedView = ({ fields, pending }: JournalCache): JournalFields => {
  const edited = Object.values(pending).map(({ key, value, base }) => [key, { value, revision: base }] as const);
  return edited.length > 0 ? { ...fields, ...Object.fromEntries(edited) } : fields;
};

/** The operations for the next exchange. A refused edit waits for the learner's choice. */
export const dueOperations = ({ pending, conflicts }: JournalCache): JournalOp[] =>
  Object.values(pending)
    .filter(({ key }) => !conflicts.includes(key))
    .slice(0, OPERATIONS_PER_EXCHANGE)
    .map((edit) => edit.after ?? edit);

const agree = (op: JournalOp, field: JournalField): boolean => JSON.stringify(field.value) === JSON.stringify(op.value);

const isNext = (op: JournalOp, field: JournalField): boolean => field.revision === op.base + 1;

/** A repeated edit is refused if the server has it already. Its field shows that. */
const wasTaken = (op: JournalOp, { fields, accepted }: JournalSyncReply): boolean => {
  const field = fields[op.key];
  return accepted.includes(op.id) || (!!field && isNext(op, field) && agree(op, field));
};

/** What the learner wrote or chose, without what practice notes by itself: when, how well, and when next. */
const choiceIn = (value: unknown): string =>
  JSON.stringify(value, (name, member: unknown) =>
    /^(at|attemptIds?|.+At|interval|memory|unfamiliar)$/.test(name) ? undefined : member,
  );

/** Nobody can choose between two schedules, and whoever practises on two devices would be asked about each word. */
const leavesNoChoice = (op: JournalOp, field: JournalField): boolean =>
  readJournalKey(op.key)?.kind === 'word-practice' || choiceIn(op.value) === choiceIn(field.value);

const practisedAt = (value: unknown): number => {
  const { memory, lastAt, dueAt, interval } = asRecord(value);
  return asNumber(asRecord(memory).lastAt ?? lastAt, asNumber(dueAt) - asNumber(interval) * DAY);
};

/** Undefined when the reply accepts an edit without showing its field, since the edit would then just vanish. */
export const applyReply = (
  cache: JournalCache,
  sent: JournalOp[],
  reply: JournalSyncReply,
): JournalCache | undefined => {
  const { fields } = reply;
  const pending = { ...cache.pending };
  const taken = sent.filter((op) => wasTaken(op, reply));
  for (const op of taken) {
    const field = fields[op.key];
    if (!field) return undefined;
    const latest = pending[op.key];
    if (!latest || latest.id === op.id) delete pending[op.key];
    else {
      // A later edit continues the accepted one, and collides only with what another device has written since.
      const base = isNext(op, field) || agree(op, field) ? field.revision : latest.base;
      pending[op.key] = { ...latest, base, after: undefined };
    }
  }
  const refused = reply.conflicts.filter((key) => !taken.some((op) => op.key === key));
  const contested = keysAmong(pending, [...cache.conflicts, ...refused]).filter((key) => {
    const [op, field] = [pending[key]!, fields[key]];
    if (!field || !leavesNoChoice(op, field)) return true;
    // What was practised later stands.
    if (practisedAt(op.value) > practisedAt(field.value))
      pending[key] = { ...op, base: field.revision, id: createOperationId(), after: undefined };
    else delete pending[key];
    return false;
  });
  return { fields, pending, conflicts: contested };
};
