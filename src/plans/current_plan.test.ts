// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { signals } from '../core/signals';
import { startAppState, state } from '../core/state';
import { openPlanCourse } from './current_plan';
import { stageTasks } from './stage_tasks';
import { clearedCourse } from './test_plans';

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
