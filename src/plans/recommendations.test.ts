/*
 * Checks how an assessment result, the learner's age and goal, and feedback on an earlier clip
 * turn into the courses of a plan, and when such a pick stops holding. Several tests share one
 * catalogue; the others build small courses in which a single property has to decide. Rows from
 * recommendPlanCourses are passed on to resolvePlanRecommendation and stageTasks, so those tests
 * depend on the ranking order as well. The last test pins ids that stored plans are found by.
 */
import { expect, test, vi } from 'vitest';
import type { AssessmentResult } from '../core/learning/assessment_result';
import { genericReviewId } from './plan_content';
import {
  planRecommendationAvailability,
  recommendPlanCourses,
  resolvePlanRecommendation,
  resultPlanId,
  type PlanAssignment,
  type RecommendationOptions,
} from './recommendations';
import { PLAN_CONTENT_REVIEWS } from './reviewed_clips';
import { stageTasks } from './stage_tasks';
import { practiceStartingPoint } from './starting_point';
import { clearedCourse, confirmedAt, resultAt, reviewedCourses } from './test_plans';

/**
 * The cleared courses have no authored clips, so they show up as openings in the expected lists.
 * Course b stands before a, so that nothing leans on a catalogue sorted by id.
 */
const catalogue = [clearedCourse('b'), clearedCourse('a'), ...reviewedCourses()];
const clipsOf = (rows: PlanAssignment[]) => rows.map(({ clipId }) => clipId);
const courseOf = ({ courseId }: PlanAssignment) => catalogue.find(({ id }) => id === courseId)!;

/**
 * The earlier result is of band 1, so a target of 1 shows that it was used. Its default time,
 * 17:00 in UTC, is already 01:00 of the next day in Shanghai.
 */
const retaining = (result: AssessmentResult, completedAt = '2020-09-30T17:00:00Z'): AssessmentResult => ({
  ...result,
  retainedRecommendation: { id: 'old', completedAt, result: resultAt(1) },
});
const short = { coverageStatus: 'incomplete-band-coverage' };

// Null means that no target can be given. A short bank falls back on the earlier result (1 instead
// of 3), but one dated in the future is passed over, and a complete result with conflicting
// answers gives null rather than falling back.
test.for<[string, AssessmentResult | undefined, number | null]>([
  ['no result', undefined, null],
  ['the top band', resultAt(4), 3],
  ['the weaker domain', { domains: { listening: confirmedAt(2), reading: confirmedAt(0) } }, 0],
  ['seven valid answers', resultAt(2, { valid: 7 }), null],
  ['three right answers among harder questions', resultAt(2, { correct: 3 }), 2],
  ['fewer answers than valid ones', resultAt(2, { answered: 7 }), null],
  ['a short bank and an earlier result', retaining(resultAt(3, short)), 1],
  ['an earlier result from the future', retaining(resultAt(3, short), '2999-01-01T00:00:00Z'), 3],
  ['a complete but weak result', retaining(resultAt(3, { evidenceStatus: 'conflicting-evidence' })), null],
  ['answers below the range', retaining(resultAt(3, { evidenceStatus: 'below-task-range', correct: 0 })), 0],
  ['few answers below the range', resultAt(3, { evidenceStatus: 'below-task-range', valid: 7 }), null],
])('the target for %s', ([, result, target]) => {
  expect(practiceStartingPoint(result).target).toBe(target);
});

test("a plan from an earlier result names the learner's day of it, once in every reason", () => {
  vi.stubEnv('TZ', 'Asia/Shanghai');
  const rows = recommendPlanCourses(catalogue, retaining(resultAt(3, short)), { age: 5 }, { limit: 9 });
  // The time zone is restored before the assertion, so that a failed expectation can't leave it
  // set for later tests.
  vi.unstubAllEnvs();
  // The limit of 9 is above the six rows that exist, so every reason is checked. A count of 2
  // would mean that the starting point's sentence was joined to itself.
  expect(rows.map(({ reason }) => reason.match(/2020-10-01/g)?.length)).toEqual(Array(6).fill(1));
});

// At 13 only the two openings are left, so the list stays shorter than the default limit of 3.
// Without a known age nothing is offered at all.
test.for<[number | undefined, string, number, string[]]>([
  [3, '', 0, ['myt011-soap-and-water', 'myt014-two-balls', 'opening-sample-0']],
  [8, 'school', 2, ['n04-planting', 'myt005-packing', 'myt006-school-day']],
  [8, 'daily', 3, ['n15-why-wait', 's2n021-a-fair-share', 'opening-sample-3']],
  [6, 'daily', 3, ['s2n021-a-fair-share', 'opening-sample-3', 'opening-sample-3']],
  [13, 'daily', 1, ['opening-sample-1', 'opening-sample-1']],
  [undefined, '', 1, []],
])('at the age of %s with the goal "%s" and band %d', ([age, goal, band, clips]) => {
  expect(clipsOf(recommendPlanCourses(catalogue, resultAt(band), { age, goal }))).toEqual(clips);
});

test('a film that is also good for beginners offers them its reviewed clips, and leaves the top band to others', () => {
  const films = reviewedCourses().map((film) => ({ ...film, v3Eligibility: { practiceBands: [0, 2] } }));
  const others = [[0], [3, 4]].map((bands) => clearedCourse(bands.join(), { v3Eligibility: { practiceBands: bands } }));
  // In band 0 the films' top band of 2 is two steps off, but counts as one because a clip was
  // written for band 0. In band 4 they stay two steps off, so the opening of the course for bands
  // 3 and 4 wins.
  const firstAt = (band: number) => clipsOf(recommendPlanCourses([...others, ...films], resultAt(band), { age: 9 }))[0];
  expect([firstAt(0), firstAt(4)]).toEqual(['n03-pond-animals', 'opening-sample-3']);
});

test('a film that is far too hard comes last where only its opening is offered', () => {
  const films = [
    clearedCourse('far', { publishDate: '2026-10-09', v3Eligibility: { practiceBands: [0, 4] } }),
    clearedCourse('near', { v3Eligibility: { practiceBands: [0, 1] } }),
  ];
  // Listing band 0 doesn't help the far course: without an authored clip its top band of 4 counts,
  // four steps away against one for the near course.
  expect(recommendPlanCourses(films, resultAt(0), { age: 30 }).map(({ courseId }) => courseId)).toEqual([
    'near',
    'far',
  ]);
});

// In the second row both clips have a lower load than the reference, but the one longer than 27
// comes last. In the last row 1.5 is no integer, so the target of the result, 2, is used, and the
// reference's duration plays no part.
test.for<[RecommendationOptions, string[]]>([
  [{ target: -1, feedback: 'hard', reference: { load: 0, duration: 30 } }, ['brief']],
  [{ target: 1, feedback: 'hard', reference: { load: 2, duration: 27 } }, ['brief', 'long']],
  [{ target: 5, feedback: 'easy', reference: { load: 3, duration: 30 } }, ['long']],
  [{ target: 1.5, feedback: 'uninterested', reference: { load: 2, duration: 1 }, exclude: ['brief'] }, ['long']],
])('feedback narrows the choice: %o', ([options, ids]) => {
  // The brief course lasts 25 seconds, less than the opening that the long one gives.
  const courses = [clearedCourse('long'), clearedCourse('brief', { durationMinutes: 25 / 60 })];
  expect(recommendPlanCourses(courses, resultAt(2), { age: 30 }, options).map((row) => row.courseId)).toEqual(ids);
});

test('a shortage is told apart from thin evidence, with what the courses lack', () => {
  const courses = [
    clearedCourse('stale', { contentVersion: 'v2' }),
    clearedCourse('unbanded', { v3Eligibility: { practiceBands: undefined } }),
  ];
  expect(planRecommendationAvailability(courses, resultAt(1), { age: 30 })).toMatchObject({
    status: 'needs-content-review',
    counts: { stale_review: 1, language_unverified: 1, age_unverified: 0 },
  });
  // The full catalogue is used here, so an empty choice can only come from the result.
  const statusOf = (result?: AssessmentResult) => planRecommendationAvailability(catalogue, result, { age: 30 }).status;
  expect([statusOf(), statusOf(resultAt(1, { valid: 7 }))]).toEqual(['not-assessed', 'needs-evidence']);
});

test('an assignment lapses with the version of its course, and with the age of the learner', () => {
  const rows = recommendPlanCourses(catalogue, resultAt(0), { age: 3 });
  const holding = (age: number, change = {}) =>
    rows.map((row) => resolvePlanRecommendation({ ...courseOf(row), ...change }, row, { age }) !== null);
  // The first two rows are authored clips for small children and the third is an opening, which is
  // why only the third outlives the change of age.
  expect(holding(3)).toEqual([true, true, true]);
  expect(holding(7)).toEqual([false, false, true]);
  // Only the course's version changes here and its eligibility still names the old one, so even
  // the opening lapses.
  expect(holding(3, { contentVersion: 'new' })).toEqual([false, false, false]);
  // The opening of a course has no authored times, so it goes on with a version that was reviewed anew.
  const { v3Eligibility } = clearedCourse('a');
  const renewed = { contentVersion: 'new', v3Eligibility: { ...v3Eligibility, contentVersion: 'new' } };
  expect(holding(3, renewed)).toEqual([false, false, true]);
});

test('each kind of recommendation has its own tasks, and the sentence to repeat its own stretch', () => {
  const firstTask = (age: number, place: number, withAssignment = true) => {
    const row = recommendPlanCourses(catalogue, resultAt(0), { age })[place]!;
    return stageTasks('listen', courseOf(row), undefined, { age }, withAssignment ? row : undefined)[0];
  };
  // The times are read from the review, so an edited clip doesn't break the test as long as the
  // same clip ranks first.
  const { start: startAt, end: endAt } = PLAN_CONTENT_REVIEWS[0]!.clips[0]!.echo;
  expect(firstTask(8, 0)).toMatchObject({ name: '听清这一句', startAt, endAt });
  expect(firstTask(3, 0)).toMatchObject({ name: '一起听一句', minutes: 1, completionLabel: '亲子练习已完成' });
  expect(firstTask(3, 2)).toMatchObject({ name: '先听清一个短句', startAt: 0, endAt: 30, contentVersion: 'v1' });
  // Without an assignment there is no stretch to stop at. The matcher accepts a missing endAt as
  // well as an undefined one.
  expect(firstTask(8, 0, false)).toEqual(expect.not.objectContaining({ endAt: expect.anything() }));
  expect(firstTask(8, 0, false)?.mode).toBe('listen');
});

test('the ids under which plans are stored stay what they are', () => {
  expect(genericReviewId({ id: 'c1', contentVersion: 'v1' })).toBe('generic-self-study-v1:buujso');
  expect(resultPlanId(undefined)).toBe('result-181dip5');
  expect(resultPlanId(resultAt(1), { id: '42', completedAt: '2026-01-01' })).toBe('attempt-42');
  // A completion time that can't be parsed makes the attempt count for nothing, and the id is
  // hashed from the result instead.
  expect(resultPlanId(resultAt(1), { id: '42', completedAt: 'soon' })).toBe(resultPlanId(resultAt(1)));
  expect(resultPlanId(resultAt(1))).not.toBe(resultPlanId(resultAt(2)));
});
