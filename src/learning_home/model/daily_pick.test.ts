/*
 * Checks the choice of the day's course and the weekly figures against small progress records. The
 * table feeds one catalogue through selectDailyLearning and compares reason and course as a single
 * string, which pins down the precedence of continuing, plan, discovery and revisiting. The later
 * tests pass a fixed present moment or an age, so their results do not depend on the day on which
 * they run.
 */
import { expect, test } from 'vitest';
import type { Course } from '../../catalogue/course';
import type { ProgressMap } from '../../core/learning/progress_merge';
import { dashboardLearningStats, selectDailyLearning } from './daily_pick';

const courses: Course[] = [
  { id: 'withdrawn', isPublished: false },
  { id: 'a' },
  { id: 'draft', status: 'draft' },
  { id: 'b' },
  { id: 'c' },
];

/** A moment of October 2026 on the device's clock. The 5th is a Monday. */
const october = (day: number, hour = 12, minute = 0) => new Date(2026, 9, day, hour, minute).getTime();
/**
 * There is no duration here, so such an entry counts as played but cannot count as ended.
 */
const playedOn = (day: number, hour?: number) => ({ time: 9, updatedAt: new Date(october(day, hour)).toISOString() });
/**
 * With bedtimeAt equal to updatedAt, the last listening was at bedtime. A later updatedAt turns
 * the entry back into a lesson.
 */
const heardInBed = (day: number) => ({ ...playedOn(day), bedtimeAt: playedOn(day).updatedAt });
const done = { completed: true };

// Each row holds a title, the progress, the course ids of the plan and the expected outcome. For
// equal times the progress names c before b, yet b wins, because candidates are collected in
// catalogue order and the sort is stable.
test.for<[string, ProgressMap, string[], string]>([
  ['the first offered course is discovered', {}, [], 'discover a'],
  ['the course played last goes on, before any plan', { a: playedOn(1), c: playedOn(2) }, ['b'], 'continue c'],
  ['equal times keep the order of the catalogue', { c: playedOn(1), b: playedOn(1) }, [], 'continue b'],
  ['a withdrawn course does not go on', { withdrawn: playedOn(1) }, [], 'discover a'],
  ['a plan skips what is complete or a draft', { a: done }, ['a', 'draft', 'gone', 'c', 'b'], 'plan c'],
  ['watching completes nothing by the newer rule', { b: { ...done, completionVersion: 2, time: 5 } }, [], 'continue b'],
  ['an episode played to its end gives way to the plan', { a: { time: 30, duration: 30 } }, ['c'], 'plan c'],
  ['or to the next one', { a: { time: 29.9, duration: 30 } }, [], 'discover b'],
  ['a bedtime story gives way to the plan', { c: heardInBed(2) }, ['b'], 'plan b'],
  ['and to the lesson that was left before it', { c: heardInBed(2), a: playedOn(1) }, ['b'], 'continue a'],
  ['without both it goes on', { c: heardInBed(2) }, [], 'continue c'],
  ['and so it does as the next of the plan', { c: heardInBed(2) }, ['c', 'b'], 'continue c'],
  [
    'a lesson that was heard on in bed goes on, even before another',
    { c: { ...heardInBed(3), lessonAt: playedOn(2).updatedAt }, a: playedOn(1) },
    ['c', 'a'],
    'continue c',
  ],
  ['studied since, it is a lesson', { c: { ...heardInBed(2), ...playedOn(3) } }, ['b'], 'continue c'],
  ['with everything complete the first comes again', { a: done, b: done, c: done }, [], 'revisit a'],
])('%s', ([, progress, courseIds, expected]) => {
  const { reason, course } = selectDailyLearning(courses, progress, { courseIds });
  expect(`${reason} ${course?.id}`).toBe(expected);
});

test('a week runs from Monday at midnight until now', () => {
  const completedAt = (time: number) => ({ ...done, completedAt: new Date(time).toISOString() });
  const progress = {
    monday: completedAt(october(5, 0)),
    digits: { ...done, completedAt: String(october(7)) },
    lastWeek: completedAt(october(4, 23, 59)),
    future: completedAt(october(11, 23, 30)),
    unconfirmed: { ...completedAt(october(6)), completionVersion: 2, watchPercent: 100 },
    untouched: { time: 0 },
  };
  // Now is Sunday the 11th at 23:00. Monday at 0:00 and the completion written as digits count for
  // the week; Sunday the 4th and 23:30 today fall outside. The unconfirmed entry was watched but
  // is not complete, so it is just started, and the untouched one is neither: 5 and 2.
  expect(dashboardLearningStats(progress, october(11, 23))).toEqual({ startedCourses: 5, learnedThisWeek: 2 });
});

test('nobody discovers a course that was reviewed for another age', () => {
  const grown = { id: 'grown', v3Eligibility: { ageReview: 'approved', minAge: 7, maxAge: 120 } };
  expect(selectDailyLearning([grown, { id: 'small' }], {}, null, { age: 6 }).course?.id).toBe('small');
  // Revisiting respects the age too, so the result is no course at all and not an unsuitable one.
  expect(selectDailyLearning([grown], {}, null, { age: 6 }).course).toBeNull();
});
