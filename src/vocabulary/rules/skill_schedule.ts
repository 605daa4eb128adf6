// The schedule of one skill of a word: when it is due, what an answer proves, and when it is due again.

import { nextReviewTime } from '../../accounts/journal/journal_reviews';
import type { MemoryRecord, Mode, WordSkillRecord } from '../../accounts/journal/word_values';
import { DAY } from '../../core/values/beijing_days';

export interface SkillAnswer {
  correct: boolean;
  assisted: boolean;
  mode: Mode;
  /** When the word was last shown before the set of this answer began; 0 for never. */
  exposedAt: number;
}

type Progress = Omit<WordSkillRecord, 'lastAt' | 'lastOutcome' | 'assisted' | 'lastMode'>;

/** The days until the next review. Each success that counts leads to the next number. */
const LADDER = [1, 3, 7, 14, 30, 60];

/**
 * Skills that fall due within a few hours are asked together. Otherwise several sets in a row would have the same
 * words.
 */
const EARLY = DAY / 6;

/** A word that was shown within this time is still fresh in mind. */
const LATELY = DAY / 2;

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

/**
 * A wrong answer goes back to the bottom of the ladder. A right one climbs, but only if the skill was due and the word
 * was not shown lately. Any other right answer changes nothing, and the skill comes back when it can be proved.
 */
export const advanceSkill = (skill: WordSkillRecord | undefined, answer: SkillAnswer, now: number): Progress => {
  const { correct, assisted, mode, exposedAt } = answer;
  const old = skill ?? { attempts: 0, independent: 0, failures: 0, delayed: 0, firstAt: now, interval: 0, dueAt: 0 };
  const { recognitionDelayed = 0, lastRecognitionAt = 0, lastQualifiedAt = 0 } = skill ?? {};
  const independent = correct && !assisted;
  const climbs = independent && isBegun(skill) && isDue(old, now) && now - exposedAt >= LATELY;
  const recalls = climbs && RECALL_MODES.includes(mode);
  // Producing a word also proves that it would be recognised.
  const successes = correct
    ? { delayed: countUp(old.delayed, recalls), recognitionDelayed: countUp(recognitionDelayed, climbs) }
    : { delayed: 0, recognitionDelayed: 0 };
  const rung = climbs ? Math.max(successes.delayed, successes.recognitionDelayed) : 0;
  const interval = correct ? Math.max(old.interval, LADDER[Math.min(rung, LADDER.length - 1)]!) : 0;
  return {
    attempts: countUp(old.attempts),
    independent: countUp(old.independent, independent),
    failures: countUp(old.failures, !correct),
    ...successes,
    firstAt: old.firstAt,
    lastQualifiedAt: recalls ? now : lastQualifiedAt,
    lastRecognitionAt: climbs ? now : lastRecognitionAt,
    interval,
    dueAt: correct ? Math.max(old.dueAt, nextReviewTime(climbs ? interval : 1, now)) : nextReviewTime(0, now),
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
