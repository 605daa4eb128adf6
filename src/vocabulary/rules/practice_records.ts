// What the journal keeps for a word besides its schedule: the tally of its practice. Also the learner's plan, feedback
// and days.

import * as v from 'valibot';
import { wordReviewKey } from '../../accounts/journal/journal_reviews';
import { journalKey, VOCABULARY_COURSE, type JournalFields } from '../../accounts/journal/journal_rules';
import {
  wordFit,
  wordPlan,
  wordPractice,
  type QuestionMode,
  type WordFit,
  type WordPlan,
  type WordPracticeRecord,
} from '../../accounts/journal/word_values';
import type { IconName } from '../../core/shell/icons';
import { deviceDay } from '../../core/values/device_days';
import type { WordCard } from '../../words/word_card';
import { judgeEvidence, readEvidence, type AnswerEvidence } from './answer_evidence';
import { countUp } from './skill_schedule';
import { knownAttempts, withAttempt } from './word_memory';

/** In the order in which they are offered. */
export const MODES2: Record<QuestionMode, { label: string; hint: string; icon: IconName }> = {
  meaning: { label: '看词选义', hint: '看到英文，认出意思', icon: 'letters' },
  audio: { label: '听音选义', hint: '只听声音，辨认词义', icon: 'headphones' },
  context: { label: '原句理解', hint: '结合句子，理解用法', icon: 'quote' },
  tiles: { label: '字母拼词', hint: '点选字母，组成单词', icon: 'tiles' },
  spelling: { label: '看义拼写', hint: '遮住英文，独立回忆', icon: 'pencil' },
  listening: { label: '听音拼写', hint: '听清发音，写出英文', icon: 'volume' },
  recall: { label: '主动回忆', hint: '先想一想，再揭晓答案', icon: 'question' },
  usage: { label: '情境填词', hint: '换个句子，试着用一用', icon: 'blank' },
};

export const PLAN_KEY = journalKey(VOCABULARY_COURSE, 'word-plan', 'v1');
export const FIT_KEY = journalKey(VOCABULARY_COURSE, 'word-fit', 'v1');

export const practiceKey = (card: WordCard): string => wordReviewKey(card, 'word-practice');

/**
 * The key stands for a day rather than a moment: all times that deviceDay puts on one day share
 * one key. The streak in daily_practice.ts only asks whether that key is present, whatever its
 * value.
 */
export const dayKey = (at: number): string => journalKey(VOCABULARY_COURSE, 'word-day', deviceDay(at));

export const challengeKey = (sessionId: string): string => journalKey(VOCABULARY_COURSE, 'word-challenge', sessionId);

/**
 * A stored plan that is missing or does not fit the schema gives the default of five and an empty
 * book. Nothing is written back.
 */
export const readPlan = (fields: JournalFields): WordPlan => {
  const plan = fields[PLAN_KEY]?.value;
  return v.is(wordPlan, plan) ? plan : { version: 1, dailyNew: 5, book: '' };
};

/**
 * Unlike the plan, this has no default, so callers must handle undefined.
 */
export const readFit = (fields: JournalFields): WordFit | undefined => {
  const fit = fields[FIT_KEY]?.value;
  return v.is(wordFit, fit) ? fit : undefined;
};

/**
 * Version 1 records are judged by outcome and help alone. For later ones the stored flag decides.
 * Without it, a right self-check made with help needs no review, while other assisted answers do.
 */
export const needsReview = (record: WordPracticeRecord): boolean => {
  if (record.version === 1) return record.outcome === 'again' || record.assisted;
  // The ?? lets a stored false stand. With || it would be worked out again from the outcome.
  return record.needsReview ?? (record.outcome === 'again' || (record.assisted && !record.selfCorrect));
};

/** Returns `old` itself if it includes the answer already. Throws when the clock is behind the last answer. */
export const nextPractice = (old: unknown, answer: AnswerEvidence, now = Date.now()): WordPracticeRecord => {
  const evidence = readEvidence(answer, now);
  if (!evidence?.attemptId || evidence.mode === 'self') throw new Error('无效专项练习');
  const { correct, mode, attemptId } = evidence;
  // An old value that does not fit the schema counts as no record: the tally starts from zero and
  // firstAt becomes now.
  const base = v.is(wordPractice, old) ? old : undefined;
  const known = knownAttempts(base);
  // This comes before the clock check, so an answer that is handed in twice returns the same
  // record even if the clock has gone back since.
  if (base && known.includes(attemptId)) return base;
  if (base && now < base.lastAt) throw new Error('无效专项练习');

  const { selfChecked, assisted, remembered, outcome } = judgeEvidence(evidence);
  // An assisted right answer adds to attempts but not to correct. It cannot clear an earlier need
  // for review either: after a miss, a right answer with a hint leaves needsReview true, and only
  // one remembered without help sets it to false.
  return {
    version: 2,
    firstAt: base?.firstAt ?? now,
    lastAt: now,
    attempts: countUp(base?.attempts ?? 0),
    correct: countUp(base?.correct ?? 0, correct && !assisted),
    mode,
    assisted,
    selfChecked,
    ...(selfChecked && { selfCorrect: correct }),
    needsReview: !remembered || (assisted && !!base && needsReview(base)),
    attemptId,
    attemptIds: withAttempt(known, attemptId),
    outcome,
  };
};
