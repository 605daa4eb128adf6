// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { signals } from '../core/signals';
import { startAppState, state } from '../core/state';
import { PERSONAL_PLAN_STORAGE_KEY, LISTENING_PLACEMENT_STORAGE_KEY } from '../core/storage/storage_keys';
import { recordWork, replaceRecommendedCourse, type ActionPlan } from './action_plan';
import { currentNextEpisode, openPlanCourse, planOwner, startActionPlan } from './current_plan';
import { placedAt, planOver } from './personal/test_placement';
import { readActionPlan, writeActionPlan } from './plan_storage';
import { stageTasks, TASK_IDS } from './stage_tasks';
import { clearedCourse, resultAt } from './test_plans';

test('a task whose course has changed or gone since it was drawn opens nothing, and the plan is drawn anew', () => {
  startAppState();
  const redraw = vi.fn();
  // What listen returns runs when the test ends, so the spy does not stay subscribed for the tests
  // after it.
  onTestFinished(signals.redrawWanted.listen(redraw));
  const [task] = stageTasks('prepare', clearedCourse('a'), null);
  state.v3Catalog = [clearedCourse('a', { contentVersion: 'v2' })];
  // The course is still in the catalogue, but as v2 while the task was cut from v1, so the call
  // returns before it sets any playback. The next call fails earlier: no course b is found at all.
  openPlanCourse('a', 'watch', { ...task!, contentVersion: 'v1' });
  openPlanCourse('b', 'watch', task!);
  expect(redraw).toHaveBeenCalledTimes(2);
  expect(state.v3PlanPlayback).toBeUndefined();
});

const nextId = () => currentNextEpisode()?.course.id;

test('next comes the first planned episode on which anything is left, then one beyond the plan, but none that was declined', () => {
  startAppState();
  localStorage.clear();
  const latestResult = resultAt(1);
  const v3Profile = { latestResult, profile: { age: 30 } };
  const v3Catalog = 'abcdef'.split('').map((id) => clearedCourse(id));
  Object.assign(state, { authed: true, account: { userId: 'u1' }, v3Catalog, v3Profile });
  startActionPlan();
  // The plan is read anew each time, so changes add up in storage. recordWork writes to the active
  // course only, hence activeCourse is set first.
  const change = (courseId: string, work: (plan: ActionPlan) => ActionPlan) => {
    const plan = readActionPlan(localStorage, planOwner(), latestResult)!;
    writeActionPlan(localStorage, planOwner(), work({ ...plan, activeCourse: courseId }));
  };
  const tickAll = (plan: ActionPlan) => TASK_IDS.reduce((done, id) => recordWork(done, 'done', id, true), plan);

  // One second in the past, so that this play is older than the archive time that the exchange
  // below gives to a.
  state.progress = { a: { time: 20, duration: 60, updatedAt: new Date(Date.now() - 1000).toISOString() } };
  expect(nextId()).toBe('a');
  change('a', (plan) =>
    replaceRecommendedCourse(plan, 'a', 'hard', { ...v3Profile, courses: v3Catalog, result: latestResult }),
  );
  // The successor takes the place of a in the order, so d comes before b and c.
  expect(nextId()).toBe('d');
  for (const id of ['d', 'b', 'c']) change(id, tickAll);
  expect(nextId()).toBe('e');
  // Now the play is later than the archive time, so a no longer counts as declined and can be
  // offered again.
  state.progress = { a: { time: 30, duration: 60, updatedAt: new Date(Date.now() + 1000).toISOString() } };
  expect(nextId()).toBe('a');
});

test('without an action plan the one of the listening placement counts, in the older interface, too', () => {
  startAppState();
  localStorage.clear();
  localStorage.setItem(LISTENING_PLACEMENT_STORAGE_KEY, JSON.stringify(placedAt('B1')));
  localStorage.setItem(PERSONAL_PLAN_STORAGE_KEY, JSON.stringify(planOver([], { courseIds: ['b', 'c'] })));
  state.courses = 'abc'.split('').map((id) => ({ id }));
  state.v3Catalog = state.courses;
  // b is played to its end, 60 of 60, which leaves c as the next planned course.
  state.progress = { b: { time: 60, duration: 60 } };
  expect(nextId()).toBe('c');
  history.replaceState(null, '', '/?v3=0');
  onTestFinished(() => history.replaceState(null, '', '/'));
  // With the catalogue gone, c can only come from state.courses, the list that the older interface
  // reads.
  state.v3Catalog = undefined;
  expect(nextId()).toBe('c');
});
