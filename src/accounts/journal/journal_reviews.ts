// Which difficult sentences are due for review, and when a reviewed one comes back.

import { DAY } from '../../core/values/beijing_days';
import type { WordCard } from '../../words/word_card';
import {
  isJournalCourse,
  journalKey,
  readJournalKey,
  VOCABULARY_COURSE,
  type DifficultSentence,
  type JournalFields,
} from './journal_rules';

const RETRY_DELAY = 600_000;
const LONGEST_INTERVAL_DAYS = 60;

export type DueSentence = DifficultSentence & { key: string; courseId: string; cueKey: string };

export const dueJournalSentences = (fields: JournalFields, now = Date.now()): DueSentence[] =>
  Object.entries(fields)
    .flatMap(([key, { value }]) => {
      const { courseId = '', kind, id = '' } = readJournalKey(key) ?? {};
      // The journal admits no other value under this kind.
      return kind === 'difficult' ? [{ ...(value as DifficultSentence), key, courseId, cueKey: id }] : [];
    })
    .filter(({ status, dueAt }) => status === 'hard' && dueAt <= now)
    .sort((one, other) => one.dueAt - other.dueAt || one.key.localeCompare(other.key));

export const wordReviewKey = (card: WordCard, kind: 'word' | 'word-note' | 'word-practice' = 'word'): string =>
  journalKey(isJournalCourse(card.courseId) ? card.courseId : VOCABULARY_COURSE, kind, card.id ?? '');

/** Without an interval the sentence comes back within the same sitting. */
export const nextReviewTime = (days: number, now: number): number => now + (days * DAY || RETRY_DELAY);

const doubledSchedule = (days: number, result: 'again' | 'good', now: number) => {
  const interval = result === 'again' ? 0 : Math.min(LONGEST_INTERVAL_DAYS, days * 2 || 1);
  return { interval, dueAt: nextReviewTime(interval, now) };
};

/** The sentence stays "hard" and keeps coming back, ever more rarely, until the learner marks it otherwise. */
export const nextSentenceReview = (
  sentence: DifficultSentence,
  result: 'again' | 'good',
  now = Date.now(),
): DifficultSentence => ({ ...sentence, status: 'hard', ...doubledSchedule(sentence.interval, result, now) });
