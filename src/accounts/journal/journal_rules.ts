// What the learning journal may hold: its keys, the value of each kind, and the records that travel to the server.
// Every edit, every stored entry and every field of a reply passes here, on the device and on the server alike.
//
// Some phones run an older script for long. It takes a field of a new kind as it is. But a new member, question mode or
// other choice in a kind that it knows makes it refuse the whole reply, and it never synchronises again.

import * as v from 'valibot';
import { LONGEST_NOTE } from '../../core/learning/lesson_work';
import { METHOD_STEP_IDS } from '../../core/learning/method_steps';
import { asList, hasKey, isText, parseJson } from '../../core/values/outside';
import { amount, pattern, text, whole } from './value_shapes';
import { challengeResult, studyDay, wordFit, wordMemory, wordPlan, wordPractice } from './word_values';

export const OPERATIONS_PER_EXCHANGE = 100;

/** Stands for the course in the keys of records that belong to none. */
export const VOCABULARY_COURSE = 'vocabulary';

/** One edit that the server has not confirmed yet. */
export interface JournalOp {
  key: string;
  value: unknown;
  /** The revision on which the edit was made; 0 when there was no such field. */
  base: number;
  id: string;
}

export interface JournalField {
  value: unknown;
  revision: number;
}

/** By journal key. */
export type JournalFields = Record<string, JournalField>;

export interface JournalSyncReply {
  /** All fields of the owner, not only the changed ones. */
  fields: JournalFields;
  /** Operation ids. */
  accepted: string[];
  /** Journal keys. */
  conflicts: string[];
}

const cardId = text(300, 1);
const schedule = { dueAt: amount, interval: whole(0, 60) };

const difficultSentence = v.object({
  status: v.picklist(['hard', 'understood', 'clear']),
  text: text(1000),
  start: amount,
  ...schedule,
});

export type DifficultSentence = v.InferOutput<typeof difficultSentence>;

interface KindRule {
  /** For a kind that only one course may have. */
  course?: string;
  id: v.GenericSchema;
  value: v.GenericSchema;
}

const kindRules = {
  note: { id: pattern(/^\d{1,2}$/), value: text(LONGEST_NOTE) },
  step: { id: v.picklist(METHOD_STEP_IDS), value: v.boolean() },
  difficult: { id: text(1500), value: difficultSentence },
  experience: {
    id: v.literal('v1'),
    value: v.strictObject({
      goal: v.picklist(['real', 'study', 'daily']),
      minutes: v.picklist([5, 10, 20]),
      feeling: v.picklist(['hard', 'fit', 'easy']),
      at: whole(1),
    }),
  },
  word: { id: cardId, value: v.object({ ...schedule, memory: v.optional(wordMemory) }) },
  'word-note': { id: cardId, value: v.strictObject({ unfamiliar: v.boolean(), note: text(800), meaning: text(240) }) },
  'word-practice': { id: cardId, value: wordPractice },
  'word-day': { course: VOCABULARY_COURSE, id: pattern(/^\d{4}-\d{2}-\d{2}$/), value: studyDay },
  'word-challenge': { course: VOCABULARY_COURSE, id: text(100, 1), value: challengeResult },
  'word-plan': { course: VOCABULARY_COURSE, id: v.literal('v1'), value: wordPlan },
  'word-fit': { course: VOCABULARY_COURSE, id: v.literal('v1'), value: wordFit },
} satisfies Record<string, KindRule>;

export type JournalKind = keyof typeof kindRules;

export const journalKey = (courseId: string, kind: JournalKind, id: string | number): string =>
  JSON.stringify([courseId, kind, String(id)]);

export const isJournalCourse = (courseId: unknown): courseId is string =>
  isText(courseId) && /^[\w-]{1,180}$/.test(courseId);

/** Undefined unless the key names a valid course and an id. The kind may be unknown. */
export const readJournalKey = (key: string): { courseId: string; kind: unknown; id: string } | undefined => {
  const [courseId, kind, id, ...surplus] = asList(parseJson(key));
  return isJournalCourse(courseId) && isText(id) && surplus.length === 0 ? { courseId, kind, id } : undefined;
};

export const isJournalKind = (kind: unknown): kind is JournalKind => isText(kind) && hasKey(kindRules, kind);

const operationShape = v.object({ key: text(1800), id: text(100), base: whole(0), value: v.optional(v.unknown()) });

/** Why the journal refuses the operation; empty when it does not. */
const operationFault = (op: unknown): string => {
  if (!v.is(operationShape, op)) return '无效学习记录';
  const key = readJournalKey(op.key);
  if (!key) return '无效课程';
  const rule: KindRule | undefined = isJournalKind(key.kind) ? kindRules[key.kind] : undefined;
  const fits =
    rule && (rule.course ?? key.courseId) === key.courseId && v.is(rule.id, key.id) && v.is(rule.value, op.value);
  return fits ? '' : '学习记录格式不正确';
};

export const isJournalOperation = (op: unknown): op is JournalOp => !operationFault(op);

export class RefusedOperation extends Error {}

export const validateJournalOperation = (op: unknown): void => {
  const fault = operationFault(op);
  if (fault) throw new RefusedOperation(fault);
};

const fieldShape = v.object({ value: v.unknown(), revision: whole(1) });

/** A field is valid if the edit that made it would be. What a newer script keeps in a kind of its own is not judged. */
export const isJournalField = (key: string, field: unknown): field is JournalField => {
  if (!v.is(fieldShape, field)) return false;
  const kind = readJournalKey(key)?.kind;
  const isNewer = isText(kind) && !isJournalKind(kind);
  return isNewer || isJournalOperation({ key, value: field.value, base: field.revision - 1, id: '' });
};
