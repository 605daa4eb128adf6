/*
 * Checks which progress entries and scores enter the learner's summary, and which next step wins
 * when several could apply.
 */
import { expect, test } from 'vitest';
import { learningProgressSummary } from './learning_summary';

test('only what was begun, completed or really scored is counted', () => {
  const progress = {
    opened: { time: 0 },
    begun: { time: 3 },
    watched: { watchPercent: 90, completed: true, completionVersion: 2 },
    mastered: { masteryCompleted: true },
  };
  // Only 0 and 100 count: 101 is out of range, and null and the string are no numbers. The word's
  // 99 is left out for its kind.
  const sentences = [0, 100, 101, null, '80'].map((latestScore) => ({ kind: 'sentence' as const, latestScore }));
  const word = { kind: 'word' as const, latestScore: 99 };
  expect(learningProgressSummary(progress, [...sentences, word])).toMatchObject({
    started: 3,
    completed: 1,
    scoredSentences: 2,
  });
});

test('reviews come before going on, and going on before a first try', () => {
  const begun = { a: { time: 3 } };
  // Words are passed first, yet the sentences are named first.
  expect(learningProgressSummary(begun, [], 3, 2).next).toBe('先复习 2 个难句和 3 个词卡。');
  expect(learningProgressSummary(begun).next).toContain('继续上次内容');
  expect(learningProgressSummary().next).toContain('短体验');
});
