// How well a word is known, skill by skill, and when it comes back: the step that one answer makes in its schedule.

import * as v from 'valibot';
import { doubledSchedule, nextReviewTime } from '../../accounts/journal/journal_reviews';
import { text } from '../../accounts/journal/value_shapes';
import {
  MODES,
  moment,
  skillOfMode,
  time,
  wordMemory,
  type MemoryRecord,
  type MemorySkill,
  type Mode,
  type WordSkillRecord,
} from '../../accounts/journal/word_values';
import { advanceSkill, countUp, isBegun, isDue, isRecalledForLong, isSettled } from './skill_schedule';

/** The journal's value for one card. It is empty for a word that was never answered. */
export interface WordMemory {
  /** Days. */
  interval?: number;
  dueAt?: number;
  memory?: MemoryRecord;
}

export interface AnswerEvidence {
  correct: boolean;
  assisted?: boolean;
  /** The learner judged the answer. */
  selfChecked?: boolean;
  mode?: Mode;
  /** An answer whose id was applied before changes nothing. */
  attemptId?: string;
  /** When the word was last shown before the set of this answer began; 0 for never. */
  exposedAt?: number;
}

type Skills = Partial<Record<MemorySkill, WordSkillRecord>>;

const REMEMBERED_ATTEMPTS = 64;

/** Records of the first version remember only their last answer. */
export const knownAttempts = (record: { attemptId?: string; attemptIds?: string[] } | undefined): string[] =>
  record?.attemptIds ?? (record?.attemptId ? [record.attemptId] : []);

export const withAttempt = (known: string[], attemptId: string): string[] =>
  attemptId ? [...known, attemptId].slice(-REMEMBERED_ATTEMPTS) : known;

export const memorySkill = (mode: Mode): MemorySkill | undefined => skillOfMode[mode];

const validMemory = (record: unknown): record is MemoryRecord => v.is(wordMemory, record);

export const memorySkills = ({ memory, interval = 0, dueAt = 0 }: WordMemory): Skills => {
  if (memory?.version !== 1) return memory?.skills ?? {};
  // Of the first version's answers only the last can be put down to a skill.
  const { lastAt, lastOutcome, lastMode, assisted } = memory;
  if (lastMode === 'self') return {};
  const counts = {
    attempts: 1,
    independent: Number(lastOutcome === 'correct' && !assisted),
    failures: Number(lastOutcome === 'again'),
    delayed: 0,
  };
  const times = { firstAt: lastAt, lastAt, lastQualifiedAt: 0, interval, dueAt };
  return { [lastMode]: { ...counts, ...times, lastOutcome, assisted, lastMode } };
};

const blankTally = (now: number) => ({
  attempts: 0,
  failures: 0,
  delayed: 0,
  firstAt: now,
  lastAt: 0,
  lastQualifiedAt: 0,
});

/**
 * A missed word comes back within minutes, any other with its soonest skill. What else is due waits until tomorrow: the
 * answer has shown the word, and a skill that nothing can ask for must not keep new words away.
 */
const scheduleOf = (value: WordMemory, skills: Skills, correct: boolean, now: number) => {
  if (!correct) return { interval: 0, dueAt: nextReviewTime(0, now) };
  const tomorrow = nextReviewTime(1, now);
  const [soonest] = Object.values(skills)
    .filter(isBegun)
    .map((skill) => ({ interval: skill.interval, dueAt: isDue(skill, now) ? tomorrow : skill.dueAt }))
    .sort((one, other) => one.dueAt - other.dueAt);
  return soonest ?? { interval: value.interval || 1, dueAt: Math.max(value.dueAt ?? 0, tomorrow) };
};

const evidenceShape = v.object({
  correct: v.boolean(),
  assisted: v.optional(v.boolean(), false),
  selfChecked: v.optional(v.boolean(), false),
  mode: v.optional(v.picklist(MODES), 'spelling'),
  attemptId: v.optional(text(200), ''),
  exposedAt: v.optional(time, 0),
});

/** Undefined when the answer or its time could not be stored. */
export const readEvidence = (evidence: AnswerEvidence, now: number): Required<AnswerEvidence> | undefined => {
  const { success, output } = v.safeParse(evidenceShape, evidence);
  return success && v.is(moment, now) ? output : undefined;
};

/** Returns the very `value` when the answer changes nothing. Throws when the clock stands before the last answer. */
export const advanceWord = (value: WordMemory, answer: AnswerEvidence, now = Date.now()): WordMemory => {
  const evidence = readEvidence(answer, now);
  if (!evidence) throw new Error('无效单词训练记录');
  const { correct, mode, attemptId } = evidence;
  const memory = validMemory(value.memory) ? value.memory : undefined;
  const known = knownAttempts(memory);
  if ((memory && mode === 'recall' && correct) || known.includes(attemptId)) return value;
  const old = memory ?? blankTally(now);
  if (now < old.lastAt) throw new Error('单词记录时间早于已有记录');

  const skills = { ...memorySkills({ ...value, memory }) };
  const skill = memorySkill(mode);
  const selfChecked = evidence.selfChecked || !skill;
  const assisted = evidence.assisted || selfChecked || mode === 'tiles';
  const lastOutcome: MemoryRecord['lastOutcome'] = selfChecked ? 'self' : correct ? 'correct' : 'again';
  const last = { lastAt: now, lastOutcome, assisted, lastMode: mode };
  if (skill) skills[skill] = { ...advanceSkill(skills[skill], { ...evidence, assisted }, now), ...last };
  const legacy = memory?.version === 1 ? memory : memory?.legacy;
  return {
    ...scheduleOf(value, skills, correct, now),
    memory: {
      version: 2,
      attempts: countUp(old.attempts),
      failures: countUp(old.failures, !correct),
      delayed: ((skill && skills[skill]) ?? old).delayed,
      firstAt: old.firstAt,
      lastQualifiedAt: Math.max(...[old, ...Object.values(skills)].map(({ lastQualifiedAt }) => lastQualifiedAt)),
      ...last,
      attemptId,
      attemptIds: withAttempt(known, attemptId),
      skills,
      ...(legacy && { legacy }),
    },
  };
};

/** How far the clocks of two devices may lie apart. */
const CLOCK_DRIFT = 3_600_000;

/** For an answer that is refused because the device's clock stands still further back. */
export const CLOCK_IS_BEHIND = '手机时间早于这个词上次的练习，本次未能保存。请核对时间后重试。';

/** When an answer given now is to be recorded: not before the last one, which came from a device that is ahead. */
export const answerTime = (...records: ({ lastAt: number } | undefined)[]): number => {
  const now = Date.now();
  const last = Math.max(...records.map((record) => record?.lastAt ?? 0));
  return last > now && last - now < CLOCK_DRIFT ? last : now;
};

/** A self-review outside any set. A word that has no skills yet keeps the older schedule, which only doubles. */
export const nextWordReview = (
  value: WordMemory,
  result: 'again' | 'good',
  now = answerTime(value.memory),
): WordMemory => {
  const correct = result === 'good';
  const memory = validMemory(value.memory) ? value.memory : undefined;
  if (memory?.version === 2) return advanceWord(value, { correct, mode: 'self', selfChecked: true }, now);
  const schedule = doubledSchedule(value.interval ?? 0, result, now);
  if (!memory) return schedule;
  const verdict = correct ? { lastOutcome: 'self' as const } : { lastOutcome: 'again' as const, delayed: 0 };
  return { ...schedule, memory: { ...memory, ...verdict, lastAt: now, lastMode: 'self', assisted: true } };
};

/**
 * Every skill that the learner has begun holds, among them one of recall. Whoever is spared spelling has none, and
 * settles a word by its meaning and its sound.
 */
export const hasSettled = (value: WordMemory): boolean => {
  if (value.memory?.version === 1) return value.memory.lastOutcome === 'correct' && isRecalledForLong(value.memory);
  const skills = memorySkills(value);
  const begun = Object.values(skills).filter(isBegun);
  const isKnownBothWays = isBegun(skills.meaning) && isBegun(skills.listening);
  return begun.every(isSettled) && (isKnownBothWays || begun.some(isRecalledForLong));
};
