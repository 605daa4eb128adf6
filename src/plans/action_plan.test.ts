// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { storedKeys } from '../core/storage/storage';
import {
  assignmentOf,
  emptyActionPlan,
  isBlocked,
  nextPlanTask,
  openCourseIds,
  planCourses,
  planProgress,
  recordWork,
  removePlanCourse,
  replaceRecommendedCourse,
  seedRecommendedPlan,
  selectPlanCourse,
  succeedActionPlan,
  workOn,
  type ActionPlan,
} from './action_plan';
import { readActionPlan, writeActionPlan } from './plan_storage';
import { TASK_IDS } from './stage_tasks';
import { clearedCourse, resultAt } from './test_plans';

/**
 * The key under which the plan of `owner` and `completed` is stored. The tests of damaged plans
 * write to it directly, so it must stay equal to the key that `writeActionPlan` makes.
 */
const KEY = 'bcnActionPlanV1:%5B%22u1%22%2C%22self%22%5D:attempt-42';
const owner = { account: 'u1' };
const completed = { id: '42', completedAt: '2026-01-01T00:00:00Z' };
/**
 * Thirteen letters, one more than a plan has places for, and two names that a plain object already
 * inherits.
 */
const courses = [...'abcdefghijklm'.split(''), '__proto__', 'constructor'].map((id) => clearedCourse(id));
/**
 * Four courses, of which a seeded plan takes `a`, `b` and `c`. That leaves `d` as the one spare
 * for a replacement.
 */
const basis = { courses: courses.slice(0, 4), result: resultAt(1), profile: { age: 30 } };

const empty = emptyActionPlan(basis.result, completed);
const seeded = seedRecommendedPlan(empty, basis);
/**
 * Falls back to the empty plan when storage yields none.
 */
const read = () => readActionPlan(localStorage, owner, basis.result, completed) ?? empty;
const everything = { ...basis, courses };
/**
 * Selects the courses in turn, which leaves the last one active.
 */
const planOf = (ids: string[]) => ids.reduce((plan, id) => selectPlanCourse(plan, id, everything), empty);

beforeEach(() => localStorage.clear());

test('no plan is made of courses without media', () => {
  const [course] = courses;
  expect(planCourses([clearedCourse('transcript', { hasMedia: false }), course!])).toEqual([course]);
});

test('a course that is taken out and put back keeps its work and its recommendation', () => {
  // `recordWork` takes no course id: the work goes to the active course, here `a`.
  const noted = recordWork(seeded, 'notes', 'watch-1', 'my note');
  const without = removePlanCourse(noted, 'a');
  expect(without).toMatchObject({ courseIds: ['b', 'c'], activeCourse: 'b' });
  // Selecting the course again takes its entry out of the archive, so the work is not kept twice.
  const again = selectPlanCourse(without, 'a', basis);
  expect(workOn(again, 'a').notes).toEqual({ 'watch-1': 'my note' });
  expect(assignmentOf(again, 'a')).toEqual(assignmentOf(seeded, 'a'));
  expect(again.archived).toEqual([]);

  // A new content version neither costs the learner the notes nor blocks the course.
  const renewed = { ...basis, courses: [clearedCourse('a', { contentVersion: 'v2' })] };
  const chosen = selectPlanCourse(without, 'a', renewed);
  expect(workOn(chosen, 'a').notes).toEqual({ 'watch-1': 'my note' });
  expect(isBlocked(chosen, 'a', renewed)).toBe(false);
});

test('what was done stays with its course through a new assessment, and a result without courses leaves the plan', () => {
  const worked = recordWork(recordWork(seeded, 'notes', 'watch-1', 'my note'), 'done', 'watch-1', true);
  const other = emptyActionPlan(resultAt(2), { id: '43', completedAt: '2026-02-01T00:00:00Z' });
  // The three courses still suit the new result, so they stay with their work and nothing is
  // archived.
  const again = succeedActionPlan(other, worked, { ...basis, result: resultAt(2) });
  expect(again).toMatchObject({ resultId: 'attempt-43', courseIds: ['a', 'b', 'c'], archived: [] });
  expect(workOn(again, 'a')).toMatchObject({ notes: { 'watch-1': 'my note' }, done: { 'watch-1': true } });

  // Now none of the old courses is on offer, so all three move to the archive.
  const elsewhere = succeedActionPlan(other, worked, { ...basis, courses: [clearedCourse('new')] });
  expect(elsewhere.courseIds).toEqual(['new']);
  expect(elsewhere.archived.map(({ courseId, feedback }) => [courseId, feedback])).toEqual([
    ['a', 'replaced'],
    ['b', 'replaced'],
    ['c', 'replaced'],
  ]);
  // The way back: `a` is recommended again, and its notes return from the archive.
  const back = succeedActionPlan(empty, elsewhere, basis);
  expect(workOn(back, 'a').notes).toEqual({ 'watch-1': 'my note' });

  // A result too thin for recommendations still gives the plan its new id, but courses and work
  // stay as they were.
  const thin = succeedActionPlan(other, worked, { ...basis, result: resultAt(2, { valid: 7 }) });
  expect(thin).toMatchObject({ resultId: 'attempt-43', courseIds: ['a', 'b', 'c'], work: worked.work });
});

test('a finished course takes none of the twelve places, and a thirteenth outlasts a reload', () => {
  // `planOf` leaves `l` active, so `a` is made active before its tasks are marked as done.
  const twelve = { ...planOf('abcdefghijkl'.split('')), activeCourse: 'a' };
  const finished = TASK_IDS.reduce((plan, taskId) => recordWork(plan, 'done', taskId, true), twelve);
  // With `a` finished, twelve open courses and one finished make thirteen. Reading must not cut
  // the list back to twelve.
  writeActionPlan(localStorage, owner, selectPlanCourse(finished, 'm', everything));
  expect(read().courseIds).toHaveLength(13);
});

test('a plan that the learner has emptied is not filled again', () => {
  // `empty` has no courses either, yet seeding fills it. The plan must therefore tell a learner's
  // removals from a fresh start.
  const emptied = seeded.courseIds.reduce((plan, id) => removePlanCourse(plan, id), seeded);
  expect(seedRecommendedPlan(emptied, basis).courseIds).toEqual([]);
});

test('when no course suits a learner who has grown older, new ones join the plan, and the notes on the old stay', () => {
  const storyFor = (id: string, maxAge: number) =>
    clearedCourse(id, { v3Eligibility: { ...clearedCourse(id).v3Eligibility, minAge: 4, maxAge } });
  // At 12 both stories suit, and the limit of 1 below takes `a` alone. At 13 `a` is past its
  // highest age and `b` is left.
  const at = (age: number) => ({ ...basis, courses: [storyFor('a', 12), storyFor('b', 120)], profile: { age } });
  const noted = recordWork(seedRecommendedPlan(empty, at(12), { limit: 1 }), 'notes', 'watch-1', 'my note');
  // With a suitable course in the plan nothing changes, and the very same object comes back.
  expect(seedRecommendedPlan(noted, at(12))).toBe(noted);
  const older = seedRecommendedPlan(noted, at(13));
  // `a` stays in the plan for its notes, but it is no longer open and gives no next task.
  expect(older).toMatchObject({ courseIds: ['a', 'b'], activeCourse: 'b', work: noted.work });
  expect(nextPlanTask(older, at(13))?.courseId).toBe('b');
  expect(openCourseIds(older, at(13))).toEqual(['b']);
});

test('a replacement takes the same place one step lower, and no course comes back from the archive', () => {
  const replaced = replaceRecommendedCourse(seeded, 'b', 'hard', basis);
  expect(replaced).toMatchObject({ courseIds: ['a', 'd', 'c'], activeCourse: 'd', uiPage: 'tasks' });
  expect(assignmentOf(replaced, 'd')?.target).toBe(0);
  // Of the four courses `a` and `c` are in the plan, `b` is archived and `d` is the one to be
  // replaced, so none is left.
  expect(() => replaceRecommendedCourse(replaced, 'd', 'easy', basis)).toThrow('暂时没有符合条件的替换节目');
});

test('the thirteenth course and the hundred and first archive entry are refused', () => {
  expect(() => planOf('abcdefghijklm'.split(''))).toThrow('最多 12 期');
  // One entry repeated a hundred times is enough, because the limit counts entries and the plan is
  // not read from storage here, where entries of one course would be merged.
  const full = { ...seeded, archived: Array(100).fill(removePlanCourse(seeded, 'a').archived[0]) };
  expect(() => removePlanCourse(full, 'b')).toThrow('本轮保留的记录较多');
  expect(() => replaceRecommendedCourse(full, 'b', 'easy', basis)).toThrow('本轮已保存较多学习记录');
});

test('every course is prepared before any is watched', () => {
  let plan: ActionPlan = planOf(['a', 'b']);
  const order: string[] = [];
  // Each turn makes the task's course active first, since the work is recorded there. The loop
  // ends when no task is left, so it relies on a recorded task not being offered again.
  for (let task = nextPlanTask(plan, basis); task; task = nextPlanTask(plan, basis)) {
    order.push(`${task.courseId} ${task.taskId}`);
    plan = recordWork({ ...plan, activeCourse: task.courseId }, 'done', task.taskId, true);
  }
  expect(order.slice(0, 5)).toEqual(['a prepare-1', 'a prepare-2', 'b prepare-1', 'b prepare-2', 'a watch-1']);
  // Two courses of eight tasks each make 16.
  expect(planProgress(plan, basis)).toMatchObject({ completed: 16, total: 16, nextStage: 'express' });
});

test('the next task is none of a course that has gone', () => {
  // The plan keeps both courses while the catalogue shrinks. A course that is missing from it is
  // passed over, and with none left there is no task.
  const next = (left: string[]) => nextPlanTask(planOf(['a', 'b']), { courses: left.map((id) => clearedCourse(id)) });
  expect([next(['a', 'b']), next(['b']), next([])].map((task) => task?.courseId)).toEqual(['a', 'b', undefined]);
});

test('ids that name parts of every object are saved like any other', () => {
  const plan = recordWork(planOf(['constructor', '__proto__']), 'notes', 'listen-1', 'kept');
  writeActionPlan(localStorage, owner, plan);
  // A single key shows that the plan was taken as sound, with no copy set aside.
  expect(storedKeys(localStorage)).toEqual([KEY]);
  expect(workOn(read(), '__proto__').notes).toEqual({ 'listen-1': 'kept' });
  // A bare lookup by this name would find the inherited constructor instead of nothing.
  expect(assignmentOf(read(), 'constructor')).toBeUndefined();
});

test('of a damaged plan all that is sound is kept', () => {
  // The repeated `a`, the number and the id of 241 characters are to go. So are the text 'true',
  // the unknown task `other`, the assignment without a clip and the date that is none.
  const stored = {
    ...empty,
    courseIds: ['a', 'a', 7, 'x'.repeat(241), 'b'],
    activeCourse: 'gone',
    uiPage: 'tasks',
    work: { a: { done: { 'watch-1': 'true', 'watch-2': true, other: true }, notes: { 'watch-1': 'n'.repeat(2000) } } },
    recommendations: { assignments: { a: { reviewId: 'r', clipId: 'c', target: 5 }, b: { reviewId: 'r' } } },
    archived: [null, { courseId: 'c', at: 'then', work: { opened: { 'watch-1': 'never' } } }],
  };
  localStorage.setItem(KEY, JSON.stringify(stored));
  const plan = read();
  // The active course is not in the list, so it is cleared, and the page goes back from `tasks` to
  // `stage`.
  expect(plan).toMatchObject({ courseIds: ['a', 'b'], activeCourse: '', uiPage: 'stage' });
  expect(workOn(plan, 'a')).toEqual({ done: { 'watch-2': true }, notes: { 'watch-1': 'n'.repeat(2000) }, opened: {} });
  // The target of 5 is lowered to 3 and the absent support is filled in, while the incomplete
  // assignment of `b` is dropped.
  expect(Object.values(plan.recommendations.assignments)).toMatchObject([{ target: 3, support: 'guided' }]);
  expect(plan.archived.map(({ work }) => work.opened)).toEqual([{}]);
});

test('an archive in which devices have left several entries of a course is read as one, with the work of all', () => {
  const entry = (at: string, work: object) => ({ courseId: 'c', at, feedback: 'replaced', assignment: null, work });
  // The entries are out of order on purpose, and the latest has no work: it gives the date, while
  // the older ones give the notes and the finished task.
  const entries = [
    entry('2026-01-03T00:00:00Z', { notes: { 'watch-1': 'one\ntwo' } }),
    entry('2026-01-02T00:00:00Z', { notes: { 'watch-1': 'two\nthree' }, done: { 'watch-2': true } }),
    entry('2026-01-04T00:00:00Z', {}),
  ];
  localStorage.setItem(KEY, JSON.stringify({ ...empty, archived: entries }));
  // The line `two` is in both notes and appears once after merging.
  const work = { notes: { 'watch-1': 'one\ntwo\nthree' }, done: { 'watch-2': true }, opened: {} };
  expect(read().archived).toEqual([{ ...entry('2026-01-04T00:00:00Z', work) }]);
  expect(workOn(selectPlanCourse(read(), 'c', basis), 'c').notes).toEqual(work.notes);
});

test('an unreadable plan is set aside before a new one takes its key', () => {
  localStorage.setItem(KEY, '{"version":1,"courseIds":["a"');
  writeActionPlan(localStorage, owner, read());
  // The test looks for the damaged text among the stored values, as the name of the key that keeps
  // it does not matter.
  expect(storedKeys(localStorage).map((key) => localStorage.getItem(key))).toContain('{"version":1,"courseIds":["a"');
});

test('a completed course brings along all that the plan asks for it, and is not recommended anew', () => {
  const complete = { ...basis, isComplete: (id: string) => id === 'a' };
  // No work was recorded for `a`, yet its eight tasks count among the 24 of three courses.
  expect(planProgress(seeded, complete)).toMatchObject({ completed: 8, total: 24 });
  expect(nextPlanTask(seeded, complete)?.courseId).toBe('b');
  expect(seedRecommendedPlan(empty, complete).courseIds).toEqual(['b', 'c', 'd']);
});
