/*
 * Checks the dashboard's two figures against completions at the edges of a week.
 */
import { expect, test } from 'vitest';
import { dashboardLearningStats } from './study_figures';

/** A moment of October 2026 on the device's clock. The 5th is a Monday. */
const october = (day: number, hour = 12, minute = 0) => new Date(2026, 9, day, hour, minute).getTime();
const done = { completed: true };

test('a week runs from Monday at midnight until now', () => {
  const completedAt = (time: number) => ({ ...done, completedAt: new Date(time).toISOString() });
  // Only `monday` and `digits` were learned this week: `lastWeek` misses it by a minute and
  // `future` lies half an hour ahead. `unconfirmed` counts as started, not as learned.
  const progress = {
    monday: completedAt(october(5, 0)),
    digits: { ...done, completedAt: String(october(7)) },
    lastWeek: completedAt(october(4, 23, 59)),
    future: completedAt(october(11, 23, 30)),
    unconfirmed: { ...completedAt(october(6)), completionVersion: 2, watchPercent: 100 },
    untouched: { time: 0 },
  };
  expect(dashboardLearningStats(progress, october(11, 23))).toEqual({ startedCourses: 5, learnedThisWeek: 2 });
});
