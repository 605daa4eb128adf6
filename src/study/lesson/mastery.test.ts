// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { METHOD_STEP_IDS } from '../../core/learning/method_steps';
import type { ProgressEntry } from '../../core/learning/progress_merge';
import { state } from '../../core/state';
import { courseMasteryModel, entryWithSteps, masteredEntry } from './mastery';

/**
 * At ten minutes, or 600 seconds, a saved `time` of 480 is exactly 80% of the course.
 */
const course = { id: 'c1', durationMinutes: 10 };

/**
 * Replaces both records whole, so no case inherits progress from the one before. The confirmed
 * steps are the first ones in method order.
 */
const reach = (entry: ProgressEntry, steps: number) =>
  Object.assign(state, {
    progress: { c1: entry },
    learningMethods: { c1: { completedStepIds: METHOD_STEP_IDS.slice(0, steps) } },
  });

// The second case shows 79.6 as 80 yet isn't ready, so the rounded figure must not decide. A bare
// `completed` counts as mastery, but with `completionVersion: 2` it doesn't.
test.each<[ProgressEntry, number, object]>([
  [{ watchPercent: 0, time: 480 }, 4, { watchPercent: 80, masteryReady: true }],
  [{ watchPercent: 79.6 }, 4, { watchPercent: 80, masteryReady: false }],
  [{ watchPercent: 100 }, 3, { masteryReady: false }],
  [{ completed: true }, 0, { masteryCompleted: true, masteryReady: false }],
  [{ completed: true, completionVersion: 2 }, 0, { masteryCompleted: false }],
])('%j with %i steps', (entry, steps, model) => {
  reach(entry, steps);
  expect(courseMasteryModel(course)).toMatchObject(model);
});

// Three steps remain here, one short of the four needed. Mere readiness is lost despite 90%
// watched, while a completion once confirmed survives, in the old form as well.
test.each<[ProgressEntry, boolean]>([
  [{ masteryReady: true, watchPercent: 90 }, false],
  [{ masteryCompleted: true, completionVersion: 2 }, true],
  [{ completed: true }, true],
])('reopening a step of %j', (entry, done) => {
  reach(entry, 3);
  expect(entryWithSteps(course)).toMatchObject({
    methodSteps: 3,
    masteryReady: done,
    completed: done,
    masteryCompleted: done,
  });
});

test('confirming an old completion keeps its day and raises its figures', () => {
  reach({ completed: true, completedAt: '2020-01-01T00:00:00.000Z', watchPercent: 30 }, 0);
  expect(masteredEntry(course)).toMatchObject({
    watchPercent: 80,
    methodSteps: 4,
    completedAt: '2020-01-01T00:00:00.000Z',
  });
});
