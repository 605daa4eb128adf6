// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import type { ProgressMap } from '../../core/learning/progress_merge';
import { state } from '../../core/state';
import { keepStudyDays, studyStreak } from './study_days';

const october = (day: number, hour = 12) => new Date(2026, 9, day, hour).getTime();
/**
 * The time of 9 makes the entry count as played; without it the date would be ignored.
 */
const playedOn = (day: number, hour?: number) => ({ time: 9, updatedAt: new Date(october(day, hour)).toISOString() });
const done = { completed: true };

// Now is noon on the 10th in each case. A streak may end yesterday, so the 9th and 8th still count
// as 2, while the 8th alone gives 0.
test.for<[string, ProgressMap, number]>([
  ['counts days, not courses', { a: playedOn(10, 1), b: playedOn(10, 9), c: playedOn(9, 23) }, 2],
  ['stands while today is still open', { a: playedOn(9), b: playedOn(8), c: playedOn(6) }, 2],
  ['ends with a day off', { a: playedOn(8) }, 0],
  ['takes in the day of a completion', { a: { ...playedOn(10), ...done, completedAt: playedOn(9).updatedAt } }, 2],
  ['counts a day on which only a passage was heard', { a: { heardAt: playedOn(10).updatedAt }, b: playedOn(9) }, 2],
  ['leaves out a course that was only opened', { a: { ...playedOn(10), time: 0 } }, 0],
])('the streak %s', ([, progress, days]) => {
  expect(studyStreak(progress, october(10))).toBe(days);
});

// The films leave a gap on the 9th, which the journal fills. Its key alone names the day, so an
// `at` of 1 does no harm.
test.for([
  ['of words', '["vocabulary","word-day","2026-10-09"]', october(9)],
  ['on another device', '["vocabulary","word-challenge","study-days:2026-10-09"]', 1],
] as const)('a day %s joins two days of films', ([, key, at]) => {
  expect(studyStreak({ a: playedOn(10), b: playedOn(8) }, october(10), { [key]: { value: { at }, revision: 1 } })).toBe(
    3,
  );
});

test("playing yesterday's episode again lengthens its owner's streak, and nobody else's", () => {
  state.account = { userId: 'A', phone: '' };
  state.progress = { a: playedOn(7), b: playedOn(8), c: playedOn(9) };
  keepStudyDays();
  // The replay moves c from the 9th to the 10th. Only the list kept before it still knows the 9th,
  // which joins the 7th, 8th and 10th.
  const replayed = { ...state.progress, c: playedOn(10) };
  expect(studyStreak(replayed, october(10))).toBe(4);
  state.account = { userId: 'B', phone: '' };
  // B has no kept list, so the gap on the 9th stays and only the 10th counts.
  expect(studyStreak(replayed, october(10))).toBe(1);
});
