/*
 * Checks the pure functions that turn a list of attempts into a round's counts, means and advice,
 * with lists small enough to work out by hand.
 */
import { expect, test } from 'vitest';
import type { Scores } from '../../core/learning/pronunciation';
import { practiceRecommendations, summarizeAttempts, type AttemptStatus, type PracticeAttempt } from './attempts';

const attempt = (cueIndex: number, outcome: Scores | AttemptStatus): PracticeAttempt => ({
  ...{ cueIndex, start: 0, end: 1, en: `Sentence ${cueIndex}.` },
  ...(typeof outcome === 'string' ? { status: outcome } : { status: 'scored', result: { scores: outcome } }),
});

test('a summary counts the last attempt at each sentence, and averages only what was measured', () => {
  // Sentence 0 comes twice and its 79 replaces the 10, so seven sentences remain. The 101 is no
  // valid score and counts as unavailable beside the failed take. The overall mean is (80 + 79) /
  // 2 = 79.5, rounded to 80.
  const attempts = [
    attempt(0, { overall: 10, accuracy: 10 }),
    attempt(1, { overall: 80, accuracy: 71 }),
    attempt(2, { overall: 101 }),
    ...(['assessing', 'failed', 'silent', 'skipped'] as const).map((status, index) => attempt(3 + index, status)),
    attempt(0, { overall: 79 }),
  ];
  expect(summarizeAttempts(attempts, 9)).toEqual({
    ...{ total: 9, completed: 7, scored: 2, pending: 1, unavailable: 2, silent: 1, skipped: 1 },
    scores: { overall: 80, accuracy: 71, fluency: null, completeness: null },
    weak: [attempts[7]],
  });
});

test('the three weakest sentences are recommended, each with the advice for its weakest side', () => {
  // Sentences 2 and 4 tie at 60, so the lower index goes first. The 79.9 is weak too, but comes
  // fourth and is cut.
  const recommendations = practiceRecommendations([
    attempt(4, { overall: 60, accuracy: 70, fluency: 40, completeness: 40 }),
    attempt(3, { overall: 79.9 }),
    attempt(2, { overall: 60 }),
    attempt(1, { overall: 79.5, accuracy: 90, completeness: 50 }),
  ]);
  expect(recommendations.map(({ cueIndex, score, advice }) => [cueIndex, score, advice.slice(0, 7)])).toEqual([
    [2, 60, '先回听原声，再'],
    [4, 60, '先熟悉句子分组'],
    [1, 79.5, '对照原文检查是'],
  ]);
});
