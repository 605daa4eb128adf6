// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { signals } from '../core/signals';
import { startAppState, state } from '../core/state';
import { PERSONAL_PLAN_STORAGE_KEY, LISTENING_PLACEMENT_STORAGE_KEY } from '../core/storage/storage_keys';
import { recordWork } from './action_plan';
import { currentNextEpisode, openPlanCourse, planOwner, startActionPlan } from './current_plan';
import { placedAt, planOver } from './personal/test_placement';
import { readActionPlan, writeActionPlan } from './plan_storage';
import { stageTasks, TASK_IDS } from './stage_tasks';
import { clearedCourse, resultAt } from './test_plans';

test('a task whose course has changed or gone since it was drawn opens nothing, and the plan is drawn anew', () => {
  startAppState();
  const redraw = vi.fn();
  onTestFinished(signals.redrawWanted.listen(redraw));
  const [task] = stageTasks('prepare', clearedCourse('a'), null);
  state.v3Catalog = [clearedCourse('a', { contentVersion: 'v2' })];
  openPlanCourse('a', 'watch', { ...task!, contentVersion: 'v1' });
  openPlanCourse('b', 'watch', task!);
  expect(redraw).toHaveBeenCalledTimes(2);
  expect(state.v3PlanPlayback).toBeUndefined();
});

const nextId = () => currentNextEpisode()?.course.id;

test('next comes the first planned episode on which anything is left, and then one beyond the plan', () => {
  startAppState();
  localStorage.clear();
  const latestResult = resultAt(1);
  const v3Catalog = 'abcde'.split('').map((id) => clearedCourse(id));
  Object.assign(state, {
    authed: true,
    account: { userId: 'u1' },
    v3Catalog,
    v3Profile: { latestResult, profile: { age: 30 } },
  });
  startActionPlan();
  expect(nextId()).toBe('a');
  for (const activeCourse of ['a', 'b', 'c']) {
    const plan = { ...readActionPlan(localStorage, planOwner(), latestResult)!, activeCourse };
    writeActionPlan(
      localStorage,
      planOwner(),
      TASK_IDS.reduce((done, id) => recordWork(done, 'done', id, true), plan),
    );
  }
  expect(nextId()).toBe('d');
});

test('without an action plan the one of the listening placement counts, in the older interface, too', () => {
  startAppState();
  localStorage.clear();
  localStorage.setItem(LISTENING_PLACEMENT_STORAGE_KEY, JSON.stringify(placedAt('B1')));
  localStorage.setItem(PERSONAL_PLAN_STORAGE_KEY, JSON.stringify(planOver([], { courseIds: ['b', 'c'] })));
  state.courses = 'abc'.split('').map((id) => ({ id }));
  state.v3Catalog = state.courses;
  state.progress = { b: { time: 60, duration: 60 } };
  expect(nextId()).toBe('c');
  history.replaceState(null, '', '/?v3=0');
  onTestFinished(() => history.replaceState(null, '', '/'));
  state.v3Catalog = undefined;
  expect(nextId()).toBe('c');
});
