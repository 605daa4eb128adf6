/*
 * Pins down which marked sentences come up for review and when an answered one returns. Both tests
 * pass a fixed time, so no result depends on the clock.
 */
import { expect, test } from 'vitest';
import { dueJournalSentences, nextSentenceReview } from './journal_reviews';
import { journalKey, type DifficultSentence } from './journal_rules';

const NOW = 1000;
const sentence: DifficultSentence = { status: 'hard', text: 'Hello.', start: 1.5, dueAt: NOW, interval: 0 };
const field = (value: object) => ({ value, revision: 1 });

test('hard sentences are due from their time on, the longest overdue first', () => {
  const marks = { b: {}, a: {}, old: { dueAt: 1 }, later: { dueAt: NOW + 1 }, known: { status: 'understood' } };
  const fields = Object.fromEntries(
    Object.entries(marks).map(([cue, mark]) => [journalKey('abc', 'difficult', cue), field({ ...sentence, ...mark })]),
  );
  // The word field holds the same hard, due sentence, so only its kind keeps it out.
  const due = dueJournalSentences({ ...fields, [journalKey('abc', 'word', 'w')]: field(sentence) }, NOW);
  // "a" and "b" are both due exactly at NOW, and their keys settle the order.
  expect(due.map(({ cueKey }) => cueKey)).toEqual(['old', 'a', 'b']);
  expect(due[1]).toEqual({ ...sentence, key: '["abc","difficult","a"]', courseId: 'abc', cueKey: 'a' });
});

// 40 days would double to 80 but stop at 60; 0 doubles to nothing and becomes 1.
test.for([
  [0, 'good', 1, 86_400_000],
  [40, 'good', 60, 60 * 86_400_000],
  [40, 'again', 0, 600_000],
] as const)('after %i days "%s" gives %i days', ([before, result, interval, delay]) => {
  const reviewed = nextSentenceReview({ ...sentence, status: 'understood', interval: before }, result, NOW);
  expect(reviewed).toEqual({ ...sentence, interval, dueAt: NOW + delay });
});
