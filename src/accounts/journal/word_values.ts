// The records that word practice keeps in the journal: their members, and how those have to fit together.

import * as v from 'valibot';
import { DAY } from '../../core/values/beijing_days';
import { isRecord } from '../../core/values/outside';
import { text, whole } from './value_shapes';

/** The last that a date can hold. */
const LATEST_TIME = 8_640_000_000_000_000;

/**
 * These are also the only names allowed as keys of `skills` in a version 2 memory.
 */
const SKILLS = ['meaning', 'listening', 'spelling', 'usage'] as const;
export const QUESTION_MODES = [
  'meaning',
  'audio',
  'context',
  'tiles',
  'spelling',
  'listening',
  'usage',
  'recall',
] as const;
/**
 * 'self' is valid as the last mode of a memory but not as the mode of a practice record, which
 * marks such an answer with `selfChecked`.
 */
export const MODES = [...QUESTION_MODES, 'self'] as const;

/** A word that was shown within this time is still fresh in mind. The device keeps no earlier looks at words. */
export const LATELY = DAY / 24;

/** New words a day. */
export const DAILY_AMOUNTS = [3, 5, 10, 15, 20] as const;
export const DIFFICULTIES = ['easy', 'comfortable', 'hard'] as const;

export type MemorySkill = (typeof SKILLS)[number];
export type QuestionMode = (typeof QUESTION_MODES)[number];
export type Mode = (typeof MODES)[number];

/** In the modes that are missing here the learner judges the answer, which proves no skill. */
export const skillOfMode: Partial<Record<Mode, MemorySkill>> = {
  meaning: 'meaning',
  context: 'meaning',
  audio: 'listening',
  listening: 'listening',
  tiles: 'spelling',
  spelling: 'spelling',
  usage: 'usage',
};

/**
 * A set drops repeats: ['a', 'a'] leaves one of two and fails, while an empty list passes.
 */
export const isDistinct = <Item>(items: Item[]): boolean => new Set(items).size === items.length;

const flag = v.boolean();
const counter = whole(0, 1_000_000);
/** 0 stands for never. */
export const time = whole(0, LATEST_TIME);
/**
 * Unlike `time`, it refuses 0, so a record with a moment always says when.
 */
export const moment = whole(1, LATEST_TIME);
const outcomes = v.picklist(['correct', 'again', 'self']);
/**
 * May be empty, whereas the members of `attemptIds` need at least one character.
 */
const attemptId = text(200);
const attemptIds = v.pipe(v.array(text(200, 1)), v.maxLength(64), v.check(isDistinct<string>));

/** A self-judged answer and one put together from letter tiles both count as helped. */
const admitsHelp = (mode: Mode, assisted: boolean, outcome: string): boolean =>
  skillOfMode[mode] ? assisted || mode !== 'tiles' : assisted && outcome === 'self';

/**
 * Its entries are spread into three larger records. Only the members travel that way and no rule
 * between them, so each of those records has to call `addsUp` itself.
 */
const tally = v.strictObject({
  attempts: counter,
  failures: counter,
  delayed: counter,
  firstAt: time,
  lastAt: time,
  lastQualifiedAt: time,
  lastOutcome: outcomes,
  assisted: flag,
});

/**
 * Failures and delayed answers are each held against the attempts, not their sum: 3 attempts with
 * 2 failures and 2 delayed pass, 4 delayed do not. Equal times pass, as after a single attempt.
 */
const addsUp = ({ attempts, failures, delayed, firstAt, lastAt, lastQualifiedAt }: v.InferOutput<typeof tally>) =>
  Math.max(failures, delayed) <= attempts && Math.max(firstAt, lastQualifiedAt) <= lastAt;

const legacyMemory = v.pipe(
  v.strictObject({
    ...tally.entries,
    version: v.literal(1),
    lastMode: v.picklist(['spelling', 'listening', 'self']),
    attemptId: v.optional(attemptId),
  }),
  v.check((memory) => addsUp(memory)),
);

/**
 * The counters are nested: delayed ≤ independent ≤ attempts. With 5 attempts and 3 independent
 * ones, `delayed` may be 3 but not 4. The two optional members count as 0 when absent, so a record
 * without them still passes.
 */
const skillRecord = v.pipe(
  v.strictObject({
    ...tally.entries,
    independent: counter,
    recognitionDelayed: v.optional(counter),
    lastRecognitionAt: v.optional(time),
    dueAt: time,
    interval: whole(0, 60),
    lastMode: v.picklist(MODES),
  }),
  v.check((skill) => addsUp(skill) && skill.independent <= skill.attempts),
  v.check(({ delayed, recognitionDelayed = 0, independent }) => Math.max(delayed, recognitionDelayed) <= independent),
  v.check(({ lastRecognitionAt = 0, lastAt }) => lastRecognitionAt <= lastAt),
);

/**
 * A skill may be absent, but one that is there must have been practised last in a mode that proves
 * it: 'tiles' fits under 'spelling', 'audio' does not. 'self' fits under none, since `skillOfMode`
 * lacks it. The times of each skill lie within those of the whole memory.
 */
const memoryBySkill = v.pipe(
  v.strictObject({
    ...tally.entries,
    version: v.literal(2),
    lastMode: v.picklist(MODES),
    attemptId,
    attemptIds,
    skills: v.pipe(v.custom(isRecord), v.record(v.picklist(SKILLS), skillRecord)),
    legacy: v.optional(legacyMemory),
  }),
  v.check((memory) => addsUp(memory) && admitsHelp(memory.lastMode, memory.assisted, memory.lastOutcome)),
  v.check(({ skills, firstAt, lastAt }) =>
    Object.entries(skills).every(
      ([name, skill]) => skillOfMode[skill.lastMode] === name && skill.firstAt >= firstAt && skill.lastAt <= lastAt,
    ),
  ),
);

/**
 * The literal `version` tells the two apart, so a record can match only one of them.
 */
export const wordMemory = v.union([legacyMemory, memoryBySkill]);

const practiceTally = {
  firstAt: time,
  lastAt: time,
  attempts: counter,
  correct: counter,
  mode: v.picklist(QUESTION_MODES),
  assisted: flag,
  attemptId,
};

const legacyPractice = v.strictObject({
  ...practiceTally,
  version: v.literal(1),
  outcome: v.picklist(['correct', 'again']),
});

/**
 * A self-checked answer is tested as mode 'self', whatever `mode` says, and so needs `assisted`
 * true and the outcome 'self'. An answer in 'tiles' that was not self-checked needs `assisted`
 * true as well. `selfCorrect` may appear only beside `selfChecked`.
 */
const checkedPractice = v.pipe(
  v.strictObject({
    ...practiceTally,
    version: v.literal(2),
    outcome: outcomes,
    attemptIds,
    selfChecked: flag,
    selfCorrect: v.optional(flag),
    needsReview: v.optional(flag),
  }),
  v.check(({ selfChecked, mode, assisted, outcome }) => admitsHelp(selfChecked ? 'self' : mode, assisted, outcome)),
  v.check(({ selfChecked, selfCorrect }) => selfChecked || selfCorrect === undefined),
);

/**
 * The check stands outside the union and so holds for both versions.
 */
export const wordPractice = v.pipe(
  v.union([legacyPractice, checkedPractice]),
  v.check(({ firstAt, lastAt, correct, attempts }) => firstAt <= lastAt && correct <= attempts),
);

export const studyDay = v.strictObject({ version: v.literal(1), at: moment });

/**
 * `correct` has no upper limit of its own that would fit, so the check compares it with `total`: 5
 * of 5 passes, 6 of 5 does not.
 */
export const challengeResult = v.pipe(
  v.strictObject({
    version: v.literal(1),
    book: text(200),
    ids: v.pipe(v.array(text(300)), v.minLength(1), v.maxLength(5), v.check(isDistinct<string>)),
    total: whole(1, 15),
    correct: whole(0),
    at: moment,
  }),
  v.check(({ total, correct }) => correct <= total),
);

export const wordPlan = v.strictObject({
  version: v.literal(1),
  dailyNew: v.picklist(DAILY_AMOUNTS),
  book: text(200),
});

export const wordFit = v.strictObject({
  version: v.literal(1),
  difficulty: v.picklist(DIFFICULTIES),
  level: whole(0, 4),
  at: moment,
});

/**
 * The types are derived from the schemas, so a changed member reaches the code that uses them
 * without a second edit.
 */
export type MemoryRecord = v.InferOutput<typeof wordMemory>;
export type WordSkillRecord = v.InferOutput<typeof skillRecord>;
export type WordPracticeRecord = v.InferOutput<typeof wordPractice>;
export type WordChallengeResult = v.InferOutput<typeof challengeResult>;
export type WordPlan = v.InferOutput<typeof wordPlan>;
export type WordFit = v.InferOutput<typeof wordFit>;
