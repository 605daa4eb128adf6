// How well each skill of a word is known, and how one answer changes the word's schedule.

import * as v from 'valibot';
import { nextReviewTime } from '../../accounts/journal/journal_reviews';
import {
  skillOfMode,
  wordMemory,
  type MemoryRecord,
  type MemorySkill,
  type Mode,
  type WordSkillRecord,
} from '../../accounts/journal/word_values';
import { judgeEvidence, readEvidence, type AnswerEvidence } from './answer_evidence';
import {
  advanceSkill,
  countUp,
  isBegun,
  isDue,
  isProvedAlong,
  isRecalledForLong,
  isSettled,
  selfReviewed,
} from './skill_schedule';

/** The journal's value for a card. Empty for a word that was never answered. */
export interface WordMemory {
  /** Days. */
  interval?: number;
  dueAt?: number;
  memory?: MemoryRecord;
}

type Skills = Partial<Record<MemorySkill, WordSkillRecord>>;

const REMEMBERED_ATTEMPTS = 64;

/** Records of the first version only have the id of their last answer. */
export const knownAttempts = (record: { attemptId?: string; attemptIds?: string[] } | undefined): string[] =>
  record?.attemptIds ?? (record?.attemptId ? [record.attemptId] : []);

export const withAttempt = (known: string[], attemptId: string): string[] =>
  attemptId ? [...known, attemptId].slice(-REMEMBERED_ATTEMPTS) : known;

export const memorySkill = (mode: Mode): MemorySkill | undefined => skillOfMode[mode];

const validMemory = (record: unknown): record is MemoryRecord => v.is(wordMemory, record);

export const memorySkills = ({ memory, interval = 0, dueAt = 0 }: WordMemory): Skills => {
  if (memory?.version !== 1) return memory?.skills ?? {};
  // Records of the first version only say for their last answer which skill it was.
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
 * A missed word comes back within minutes, any other with the skill that is due soonest. Skills that are due now wait
 * until tomorrow, because the answer has just shown the word. Otherwise a skill without a question could keep new words
 * away for ever.
 */
const scheduleOf = (value: WordMemory, skills: Skills, remembered: boolean, now: number) => {
  if (!remembered) return { interval: 0, dueAt: nextReviewTime(0, now) };
  const tomorrow = nextReviewTime(1, now);
  const [soonest] = Object.values(skills)
    .filter(isBegun)
    .map((skill) => ({ interval: skill.interval, dueAt: isDue(skill, now) ? tomorrow : skill.dueAt }))
    .sort((one, other) => one.dueAt - other.dueAt);
  return soonest ?? { interval: value.interval || 1, dueAt: Math.max(value.dueAt ?? 0, tomorrow) };
};

/** Returns `value` itself if the answer changes nothing. Throws when the clock is behind the last answer. */
export const advanceWord = (value: WordMemory, answer: AnswerEvidence, now = Date.now()): WordMemory => {
  const evidence = readEvidence(answer, now);
  if (!evidence) throw new Error('无效单词训练记录');
  const { correct, mode, attemptId } = evidence;
  const memory = validMemory(value.memory) ? value.memory : undefined;
  const known = knownAttempts(memory);
  if ((memory && mode === 'recall' && correct) || known.includes(attemptId)) return value;
  const old = memory ?? blankTally(now);
  if (now < old.lastAt) throw new Error('单词记录时间早于已有记录');

  const skill = memorySkill(mode);
  const { assisted, remembered, outcome } = judgeEvidence(evidence);
  const last = { lastAt: now, lastOutcome: outcome, assisted, lastMode: mode };
  const given = { ...evidence, assisted, remembered, wordIsDue: isDue(value, now) };

  const afterAnswer = (other: WordSkillRecord): WordSkillRecord => {
    if (mode === 'self') return selfReviewed(other, correct, now);
    if (!isProvedAlong(other, given, now)) return other;
    const { lastMode } = other;
    return { ...advanceSkill(other, { ...given, mode: lastMode }, now), ...last, lastMode };
  };
  const oldSkills = memorySkills({ ...value, memory });
  const skills: Skills = Object.fromEntries(
    Object.entries(oldSkills).map(([name, other]) => [name, afterAnswer(other)]),
  );
  if (skill) skills[skill] = { ...advanceSkill(oldSkills[skill], given, now), ...last };
  const legacy = memory?.version === 1 ? memory : memory?.legacy;
  return {
    ...scheduleOf(mode === 'self' ? selfReviewed(value, correct, now) : value, skills, remembered, now),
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

/** The greatest difference allowed between the clocks of two devices. */
const CLOCK_DRIFT = 3_600_000;

/** The message for an answer that is refused because the clock is even further behind. */
export const CLOCK_IS_BEHIND = '手机时间早于这个词上次的练习，本次未能保存。请核对时间后重试。';

/**
 * The time to record for an answer given now. It is never before the last answer, which may come from a device whose
 * clock is ahead.
 */
export const answerTime = (...records: ({ lastAt: number } | undefined)[]): number => {
  const now = Date.now();
  const last = Math.max(...records.map((record) => record?.lastAt ?? 0));
  return last > now && last - now < CLOCK_DRIFT ? last : now;
};

/** For a word that the learner reviews and judges outside a set. */
export const nextWordReview = (
  value: WordMemory,
  result: 'again' | 'good',
  now = answerTime(value.memory),
): WordMemory => advanceWord(value, { correct: result === 'good', mode: 'self', selfChecked: true }, now);

/**
 * Whether all skills that were begun have settled, including one that produces the word. Learners who need not spell
 * settle a word by its meaning and its sound.
 */
export const hasSettled = (value: WordMemory): boolean => {
  if (value.memory?.version === 1) return value.memory.lastOutcome === 'correct' && isRecalledForLong(value.memory);
  const skills = memorySkills(value);
  const begun = Object.values(skills).filter(isBegun);
  const isKnownBothWays = isBegun(skills.meaning) && isBegun(skills.listening);
  return begun.every(isSettled) && (isKnownBothWays || begun.some(isRecalledForLong));
};
