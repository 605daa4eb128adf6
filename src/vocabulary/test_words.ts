// For tests: cards, rows and schedules in one line each.

import { wordReviewKey } from '../accounts/journal/journal_reviews';
import type { JournalFields } from '../accounts/journal/journal_rules';
import type { WordCard } from '../words/word_card';
import type { AnswerEvidence } from './rules/answer_evidence';
import { advanceWord, type WordMemory } from './rules/word_memory';
import { wordRows, type SavedCard, type WordRow } from './rules/word_rows';

export { DAY } from '../core/values/beijing_days';

/** Noon, in the time zone of whoever runs the tests. */
export const NOW = new Date(2026, 2, 20, 12).getTime();

const meanings = { keeper: '看守人', tide: '潮汐', dough: '面团', hive: '蜂箱', drizzle: '毛毛雨', shelter: '遮蔽处' };

export const cardOf = (term: string, more: WordCard = {}): SavedCard => ({
  basicMeaning: meanings[term as keyof typeof meanings],
  senseId: `test-${term}`,
  wordLevel: 0,
  gradeStatus: 'reviewed',
  levelReason: '估计',
  ...more,
  id: more.id ?? term,
  term,
});

/** Up to six, whose meanings all differ. */
export const someCards = (count: number): SavedCard[] =>
  Object.keys(meanings)
    .slice(0, count)
    .map((term) => cardOf(term));

export const fieldsOf = (values: Record<string, unknown>): JournalFields =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, { value, revision: 1 }]));

export const rowOf = (card: WordCard, value: WordMemory = {}): WordRow =>
  wordRows([card], fieldsOf({ [wordReviewKey(card)]: value }), NOW)[0]!;

/** The schedule after answers at the given times, which are right and spelt unless they say otherwise. */
export const answered = (...answers: (Partial<AnswerEvidence> & { at: number })[]): WordMemory =>
  answers.reduce<WordMemory>((value, { at, ...answer }) => advanceWord(value, { correct: true, ...answer }, at), {});
