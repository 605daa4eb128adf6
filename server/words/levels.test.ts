/*
 * Checks the estimate that gradeOf makes for words without an author's grade, and that such a
 * grade replaces it.
 */
import { expect, test } from 'vitest';
import { gradeOf } from './levels';

test.for([
  ['hello', 0],
  ['pigs', 0],
  ["didn't", 0],
  ["won't", 0],
  ["o'clock", 0],
  ['twenty-eight', 0],
  ['government', 1],
  ['attract', 2],
  ['vanish', 3],
  ['locksmith', 4],
  ['zzxq', 4],
] as const)('the level of %s is estimated as %i', ([term, level]) => {
  expect(gradeOf(term).wordLevel).toBe(level);
});

test('the grade of an author goes before the estimate, and says its reason', () => {
  const { wordLevel, levelReason } = gradeOf('compromise');
  // Only the default reason contains 估计, so false means the reason came with the grade.
  expect([wordLevel, levelReason?.includes('估计')]).toEqual([4, false]);
});
