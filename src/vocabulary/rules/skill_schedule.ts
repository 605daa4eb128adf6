// The schedule of one skill of a word: when it is due, what an answer proves, and when it is due again.

import { nextReviewTime } from '../../accounts/journal/journal_reviews';
import {
  LATELY,
  skillOfMode,
  type MemoryRecord,
  type Mode,
  type WordSkillRecord,
} from '../../accounts/journal/word_values';
import { DAY } from '../../core/values/beijing_days';

export interface SkillAnswer {
  correct: boolean;
  assisted: boolean;
  /** False for a wrong answer, and for a right one after a hint. */
  remembered: boolean;
  mode: Mode;
  /** When the word was last shown before the set of this answer began; 0 for never. */
  exposedAt: number;
  wordIsDue: boolean;
}

type Progress = Omit<WordSkillRecord, 'lastAt' | 'lastOutcome' | 'assisted' | 'lastMode'>;

/** The days until the next review. */
const LADDER = [1, 3, 7, 14, 30, 60];

const nextInterval = (interval = 0): number => LADDER.find((days) => days > interval) ?? interval;

/**
 * Skills that fall due within a few hours are asked together. Otherwise several sets in a row would have the same
 * words.
 */
const EARLY = DAY / 6;

/** In these modes the learner has to produce the word, not just recognise it. */
const RECALL_MODES: Mode[] = ['spelling', 'listening', 'usage'];

const MOST_COUNTED = 1_000_000;

export const countUp = (count: number, counts = true): number => Math.min(MOST_COUNTED, count + Number(counts));

/** For a skill or a whole word. A missed one has no interval, and falls due to the minute. */
export const isDue = ({ dueAt = 0, interval = 1 }: { dueAt?: number; interval?: number }, now: number): boolean =>
  dueAt > 0 && dueAt - (interval > 0 ? EARLY : 0) <= now;

/** A skill begins with its first right answer without help. */
export const isBegun = (skill: WordSkillRecord | undefined): skill is WordSkillRecord =>
  !!skill && skill.independent > 0;

export const hasClimbed = ({ delayed, recognitionDelayed = 0 }: WordSkillRecord): boolean =>
  delayed + recognitionDelayed > 0;

const isProof = ({ correct, assisted, exposedAt }: SkillAnswer, now: number): boolean =>
  correct && !assisted && now - exposedAt >= LATELY;

/** Whether the last answer was wrong or needed a hint. Letter tiles help, too, but leave the interval as it was. */
export const wasMissed = ({ lastOutcome, assisted, interval }: WordSkillRecord): boolean =>
  lastOutcome === 'again' || (assisted && interval === 0);

const neededHint = (skill: WordSkillRecord): boolean => skill.lastOutcome === 'correct' && wasMissed(skill);

/**
 * For a word's sound: whether it has needed one hint after another. Perhaps the phone is muted, so that it is only asked
 * again after a month.
 */
export const isUnheard = (skill: WordSkillRecord, now: number): boolean =>
  neededHint(skill) && skill.independent === 0 && skill.attempts - skill.failures > 1 && now - skill.lastAt < 30 * DAY;

/**
 * A due word is asked for one skill only, and a right answer counts for all that are due. But a skill that was missed
 * last has to be asked itself.
 */
export const isProvedAlong = (skill: WordSkillRecord, answer: SkillAnswer, now: number): boolean =>
  isProof(answer, now) && isBegun(skill) && isDue(skill, now) && !wasMissed(skill);

/**
 * For a skill or a whole word, when the learner has judged the word outside a set. That proves nothing, so only the time
 * until the next review changes.
 */
export const selfReviewed = <Due extends { dueAt?: number; interval?: number }>(
  due: Due,
  remembered: boolean,
  now: number,
): Due => {
  if (!isDue(due, now)) return due;
  const interval = remembered ? nextInterval(due.interval) : 0;
  return { ...due, interval, dueAt: nextReviewTime(interval, now) };
};

/**
 * A wrong answer goes back to the bottom of the ladder, and so does one that needed a hint. A right one climbs, but only
 * if the skill was due and the word was not shown lately. Any other right answer changes nothing, and the skill comes
 * back when it can be proved. A skill without a record is as due as its word. Otherwise it would always come back a day
 * after the others.
 */
export const advanceSkill = (skill: WordSkillRecord | undefined, answer: SkillAnswer, now: number): Progress => {
  const { correct, assisted, remembered, mode } = answer;
  const old = skill ?? { attempts: 0, independent: 0, failures: 0, delayed: 0, firstAt: now, interval: 0, dueAt: 0 };
  const { recognitionDelayed = 0, lastRecognitionAt = 0, lastQualifiedAt = 0 } = skill ?? {};
  const climbs = isProof(answer, now) && (skill ? isDue(skill, now) : answer.wordIsDue);
  const recalls = climbs && RECALL_MODES.includes(mode);
  // Producing a word also proves that it would be recognised.
  const successes = remembered
    ? { delayed: countUp(old.delayed, recalls), recognitionDelayed: countUp(recognitionDelayed, climbs) }
    : { delayed: 0, recognitionDelayed: 0 };
  // After two hints in a row, the sound of a word has to begin anew.
  const staysUnheard = skillOfMode[mode] === 'listening' && correct && !remembered && !!skill && neededHint(skill);
  const known = Math.max(old.interval, 1);
  const interval = climbs ? nextInterval(known) : remembered ? known : 0;
  return {
    attempts: countUp(old.attempts),
    independent: staysUnheard ? 0 : countUp(old.independent, correct && !assisted),
    failures: countUp(old.failures, !correct),
    ...successes,
    firstAt: old.firstAt,
    lastQualifiedAt: recalls ? now : lastQualifiedAt,
    lastRecognitionAt: climbs ? now : lastRecognitionAt,
    interval,
    dueAt: remembered ? Math.max(old.dueAt, nextReviewTime(climbs ? interval : 1, now)) : nextReviewTime(0, now),
  };
};

const holdsOverAWeek = (successes = 0, firstAt: number, latestAt = 0): boolean =>
  successes >= 3 && latestAt - firstAt >= 7 * DAY;

export const isRecalledForLong = ({ delayed, firstAt, lastQualifiedAt }: WordSkillRecord | MemoryRecord): boolean =>
  holdsOverAWeek(delayed, firstAt, lastQualifiedAt);

/** A settled skill stays settled while it is due again. */
export const isSettled = (skill: WordSkillRecord): boolean =>
  skill.lastOutcome === 'correct' &&
  (isRecalledForLong(skill) || holdsOverAWeek(skill.recognitionDelayed, skill.firstAt, skill.lastRecognitionAt));
