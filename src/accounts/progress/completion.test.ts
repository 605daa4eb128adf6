// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import type { Course } from '../../catalogue/course';
import { kidsCourse } from '../../catalogue/test_courses';
import { METHOD_STEP_IDS } from '../../core/learning/method_steps';
import type { ProgressEntry } from '../../core/learning/progress_merge';
import { startAppState, state } from '../../core/state';
import { completeCourse, confirmStep, countStudyStep, courseCompletion, courseMethod } from './completion';

/**
 * Ten minutes are 600 seconds, so a time of 480 amounts to 80 percent.
 */
const course: Course = { id: 'c1', durationMinutes: 10 };

/**
 * Replaces the progress and the steps of the course together, with the given number of steps taken
 * from the start of the list.
 */
const reach = (entry: ProgressEntry, steps: number) =>
  Object.assign(state, {
    progress: { c1: entry },
    learningMethods: { c1: { completedStepIds: METHOD_STEP_IDS.slice(0, steps) } },
  });

beforeEach(() => startAppState());

// The time counts even where the stored percentage is 0. A share of 79.6 is shown as 80 but is not
// ready, so the limit applies to the unrounded figure. An entry with completed alone is complete,
// but not once it carries version 2.
test.each<[ProgressEntry, number, object]>([
  [{ watchPercent: 0, time: 480 }, 4, { watchPercent: 80, isReady: true }],
  [{ watchPercent: 79.6 }, 4, { watchPercent: 80, isReady: false }],
  [{ watchPercent: 100 }, 3, { missingSteps: 1, isReady: false }],
  [{ completed: true }, 0, { isComplete: true, isReady: false }],
  [{ completed: true, completionVersion: 2 }, 0, { isComplete: false }],
])('%j with %i steps', (entry, steps, completion) => {
  reach(entry, steps);
  expect(courseCompletion(course)).toMatchObject(completion);
});

// Being ready is lost when a step is reopened, but a completion is kept, whether it was stored in
// the old way or as version 2.
test.each<[ProgressEntry, boolean]>([
  [{ masteryReady: true, watchPercent: 90 }, false],
  [{ masteryCompleted: true, completionVersion: 2 }, true],
  [{ completed: true }, true],
])('reopening a step of %j', (entry, done) => {
  reach(entry, 4);
  // The false takes the step back, which leaves three of the four.
  confirmStep(course, 'goal-preview', false);
  expect(state.progress.c1).toMatchObject({
    methodSteps: 3,
    masteryReady: done,
    completed: done,
    masteryCompleted: done,
  });
});

// The figures rise from 30 percent and no steps to the 80 and 4 that a completion stands for,
// without a new date.
test('confirming an old completion keeps its day and raises its figures', () => {
  reach({ completed: true, completedAt: '2020-01-01T00:00:00.000Z', watchPercent: 30 }, 0);
  completeCourse(course);
  expect(state.progress.c1).toMatchObject({
    watchPercent: 80,
    methodSteps: 4,
    completedAt: '2020-01-01T00:00:00.000Z',
  });
});

test('the steps that were taken in the player count, and watching does once most of the film was watched', () => {
  state.authed = true;
  reach({ watchPercent: 20 }, 0);
  // At 20 percent the mode "watch" adds no step, so only listening and reading leave one.
  for (const mode of ['watch', 'listen', 'read'] as const) countStudyStep(course, mode);
  expect(courseMethod(course).completedStepIds).toEqual(['sentence-listen', 'shadowing-score']);
  // Only the progress is replaced; the two steps from before remain. With 95 percent watched, this
  // one call brings the count from two to four.
  state.progress = { c1: { watchPercent: 95 } };
  countStudyStep(course, 'think');
  expect(courseCompletion(course)).toMatchObject({ methodSteps: 4, isReady: true });
});

test('a song has no steps, and is complete once the learner who has watched it says so', () => {
  const song = kidsCourse('song', 'music');
  // Nothing has been watched yet, so the completion is refused.
  expect(completeCourse(song)).toBe(false);
  state.progress = { [song.id]: { watchPercent: 100 } };
  expect(completeCourse(song)).toBe(true);
  expect(courseCompletion(song).isComplete).toBe(true);
});
