// Adds journal records for a practised word of the sample account, as real answers would.

import { wordReviewKey } from '../../src/accounts/journal/journal_reviews';
import type { QuestionMode } from '../../src/accounts/journal/word_values';
import { dayKey, nextPractice, practiceKey } from '../../src/vocabulary/rules/practice_records';
import { advanceWord, type WordMemory } from '../../src/vocabulary/rules/word_memory';
import type { WordCard } from '../../src/words/word_card';
import { journalFields } from '../accounts/journal';
import type { Owner } from '../core/records';
import type { Services } from '../core/services';

export interface SampleAnswer {
  hoursAgo: number;
  mode: QuestionMode;
  correct: boolean;
}

export const right = (mode: QuestionMode, hoursAgo: number): SampleAnswer => ({ hoursAgo, mode, correct: true });

export const missed = (mode: QuestionMode, hoursAgo: number): SampleAnswer => ({ hoursAgo, mode, correct: false });

/** `answers` are given oldest first. */
export const addSampleAnswers = ({ store, now }: Services, owner: Owner, card: WordCard, answers: SampleAnswer[]) => {
  // The new schedule does not start from anything the journal already holds. It is built up from
  // an empty one, so each answer must come after those before it.
  const fields = journalFields(store, owner);
  const put = (key: string, value: unknown) => fields.put(key, { value, revision: 1 });
  let schedule: WordMemory = {};
  for (const { hoursAgo, mode, correct } of answers) {
    // An answer with `hoursAgo` 48 is dated 172,800,000 ms, or two days, before `now()`.
    const at = now() - hoursAgo * 3_600_000;
    // The attempt id comes from the hours alone, so two answers for a word need different
    // `hoursAgo` to count as separate attempts.
    const evidence = { correct, mode, attemptId: `sample:${hoursAgo}` };
    schedule = advanceWord(schedule, evidence, at);
    put(wordReviewKey(card), schedule);
    // Reads back what the round before has put, so the practice record grows answer by answer,
    // while the review key just takes the latest schedule.
    put(practiceKey(card), nextPractice(fields.get(practiceKey(card))?.value, evidence, at));
    put(dayKey(at), { version: 1, at });
  }
};
