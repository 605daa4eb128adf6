/*
 * Checks the way from a learner's choices to a finished plan, and the exchange of a course in it.
 * The early cases fix the defaults and one course score; the later ones run the recommender, the
 * replacement and the plan builder over small invented catalogues. Nearly all expectations compare
 * course ids, so a catalogue's levels, channels and name order decide the outcome. Most cases
 * share one fixed placement time as `now`, which keeps dates and scores independent of the day of
 * the run.
 */
import { describe, expect, test } from 'vitest';
import type { Course } from '../../catalogue/course';
import { DAY } from '../../core/values/beijing_days';
import { readPersonalPlan } from '../../core/learning/placement_records';
import { courseScore, weakestSkills } from './course_fit';
import { buildPersonalLearningPlan } from './plan_builder';
import { normalizePersonalPlanPreferences } from './preferences';
import { recommendPersonalCourses, replacePersonalPlanCourse, VERIFIED_ONLY_POLICY } from './recommender';
import { PLACED_AT as now, placedAt, planOver } from './test_placement';

/**
 * Each course gets its id as its channel, so the limit per channel has no effect unless a test
 * sets a channel itself.
 */
const course = (id: string, level: number, members: Partial<Course> = {}): Course => ({
  id,
  level,
  channel: id,
  ...members,
});
const several = (name: string, count: number, level: number, members?: Partial<Course>) =>
  Array.from({ length: count }, (_, place) => course(`${name}${place + 1}`, level, members));
/**
 * Joins the ids in the order of the picks, so a test checks the order along with the selection.
 * The empty choices leave the preferences to the level's defaults.
 */
const picked = (courses: Course[], options = {}, level = 'B1') =>
  recommendPersonalCourses(placedAt(level), {}, courses, { now, ...options })
    .map(({ courseId }) => courseId)
    .join(' ');

// The second row shows that the number 40 is accepted while the unknown goal falls back to 'news'.
// In the third, the lower-case 'b1' does not match the prefix 'B1' and gets the defaults of the
// higher levels.
test.for([
  ['A2+', {}, 'conversation 15 worklife'],
  ['', { goal: 'nothing', dailyTime: 40 }, 'news 40 news'],
  ['b1', { interest: 'culture' }, 'overall 25 culture'],
] as const)('the level "%s" fills in the choices %j', ([level, raw, choices]) => {
  expect(Object.values(normalizePersonalPlanPreferences(raw, { level })).join(' ')).toBe(choices);
});

// The rows differ in nothing but the duration, so the fall from 149 to 131.5 and 113 is due to it
// alone.
test.for([
  [8, 149],
  [14, 131.5],
  [60, 113],
] as const)('a fitting course of %d minutes scores %d', ([durationMinutes, score]) => {
  // The date is set relative to `now`, so the age of the course, and with it the score, stays the
  // same on any day.
  const publishDate = new Date(now - 48 * DAY).toISOString().slice(0, 10);
  const members = { title: '科普 ted-ed 观点 history', subtitleEnPath: 'en', subtitleZhPath: 'zh', studyGuide: {} };
  const preferences = { goal: 'exam', dailyTime: '25', interest: 'culture' } as const;
  const demand = { target: 2, preferences, weakSkills: weakestSkills(placedAt('B1').skills), now };
  expect(courseScore(course('c', 2, { ...members, publishDate, durationMinutes }), 2, demand)).toBe(score);
});

describe('the picks', () => {
  // The groups stand in neither zone nor rank order, so the expected order has to come from the
  // recommender.
  const catalogue = [
    ...several('far', 2, 5),
    ...several('hard', 3, 3),
    ...several('fit', 6, 2),
    ...several('easy', 4, 1),
  ];

  // The zones first take 3 easy, 5 fitting and 2 hard courses. A count of 2 is raised to 6, which
  // cuts this list after fit3. A count of 20 is lowered to 14: the rest of the band, fit6, easy4
  // and hard3, comes next, and far1 from outside the band takes the last place.
  test.for([
    [10, 'easy1 easy2 easy3 fit1 fit2 fit3 fit4 fit5 hard1 hard2'],
    [2, 'easy1 easy2 easy3 fit1 fit2 fit3'],
    [20, 'easy1 easy2 easy3 fit1 fit2 fit3 fit4 fit5 hard1 hard2 fit6 easy4 hard3 far1'],
  ] as const)('for a count of %d go zone by zone, then by rank', ([count, ids]) => {
    expect(picked(catalogue, { count })).toBe(ids);
  });

  test('take a fourth course of a channel only when nothing else is left', () => {
    // 'Daily Talk' and 'daily-talk' both become the key 'dailytalk', so a4 is the fourth of its
    // channel. It has to wait until even the course far from the target is in.
    const oneChannel = [...several('a', 3, 2, { channel: 'Daily Talk' }), course('a4', 2, { channel: 'daily-talk' })];
    expect(picked([...oneChannel, course('far', 5)])).toBe('a1 a2 a3 far a4');
  });

  test('leave out what is unwanted, withdrawn or, when strict, unreviewed', () => {
    const courses = [
      ...several('c', 4, 2),
      course('d', 2, { status: 'draft' }),
      course('e', 2, { isPublished: false }),
    ];
    // c1 falls to the exclusion, c2 to completion and c3 to its channel, whose case does not
    // matter; d is a draft and e unpublished.
    expect(picked(courses, { excludedCourseIds: ['c1'], completedCourseIds: ['c2'], excludedChannels: ['C3'] })).toBe(
      'c4',
    );
    // None of these courses carries a review, so strict picking leaves nothing even though an age
    // is given.
    expect(picked(courses, { strictEligibility: true, age: 30 })).toBe('');
  });

  test('say why, and how long they take', () => {
    // With an estimate of 20 minutes and 15 minutes a day, the course takes two days, as 20 / 15
    // is rounded up.
    const courses = [course('c', 2, { title: '科学观点', durationMinutes: 9 })];
    expect(recommendPersonalCourses(placedAt('B1'), { interest: 'science', dailyTime: '15' }, courses)).toMatchObject([
      {
        index: 1,
        zone: 'training',
        estimatedMinutes: 20,
        splitDays: 2,
        reason: '主训练 · 科学与自然 · 补齐观点与关系',
      },
    ]);
  });
});

describe('a replacement', () => {
  const planned = several('p', 2, 2);
  // 'easy' has the channel 'P2', which matches that of the rejected p2 apart from case. This is
  // what tells 'not-interested' from a plain 'replace'.
  const catalogue = [...planned, course('easy', 1, { channel: 'P2' }), course('fit', 2), course('hard', 3)];

  // 'easy' comes first by zone, so a plain replacement takes it. 'too-easy' bars it as easier than
  // p2, and 'not-interested' bars it by channel.
  test.for([
    ['replace', 'easy'],
    ['too-hard', 'easy'],
    ['too-easy', 'fit'],
    ['not-interested', 'fit'],
  ] as const)('after "%s" is the course "%s", at the same place', ([feedback, id]) => {
    expect(replacePersonalPlanCourse(planOver(planned), catalogue, 'p2', feedback, { now })).toMatchObject({
      courseIds: ['p1', id],
      courseAssignments: [{ courseId: 'p1' }, { courseId: id, index: 2 }],
      excludedCourseIds: ['p2'],
      feedbackHistory: [{ courseId: 'p2', feedback, replacementCourseId: id }],
    });
  });

  // The rows stand for a course outside the plan, one begun and one completed. toBe demands the
  // very same object, not an equal copy.
  test.for([
    ['fit', {}],
    ['p1', { startedCourseIds: ['p1'] }],
    ['p1', { completedCourseIds: ['p1'] }],
  ] as const)('of %s with %j changes nothing', ([id, options]) => {
    const plan = planOver(planned);
    expect(replacePersonalPlanCourse(plan, catalogue, id, 'replace', options)).toBe(plan);
  });

  // The course left over lies in the wrong direction, so it is filtered out and p1 stays. The
  // feedback is still recorded, with an empty replacement id.
  test.for([
    ['too-hard', 3],
    ['too-easy', 1],
  ] as const)('after "%s" keeps the course when only one of level %d is left', ([feedback, level]) => {
    const courses = [course('p1', 2), course('left', level)];
    expect(replacePersonalPlanCourse(planOver(planned), courses, 'p1', feedback, { now })).toMatchObject({
      courseIds: ['p1', 'p2'],
      feedbackHistory: [{ feedback, replacementCourseId: '' }],
    });
  });

  test('keeps a plan of reviewed courses as it is until another one is found', () => {
    // These members let the course pass the strict gate for a learner of 30.
    const v3Eligibility = {
      ageReview: 'approved',
      minAge: 12,
      maxAge: 99,
      rights: 'approved',
      rightsEvidence: 'own',
      contentVersion: '1',
      readyTasks: ['listen'],
    };
    const reviewed = course('reviewed', 2, { status: 'published', contentVersion: '1', v3Eligibility });
    const plan = planOver(planned, { eligibilityPolicy: VERIFIED_ONLY_POLICY });
    // The options do not ask for strictness; the policy stored in the plan does. No course of the
    // catalogue is reviewed, so p1 stays and is not excluded, yet the revision goes from an
    // implied 1 to 2.
    const short = replacePersonalPlanCourse(plan, catalogue, 'p1', 'replace', { age: 30 });
    expect(short).toMatchObject({ courseIds: ['p1', 'p2'], excludedCourseIds: [], revision: 2 });
    // p1 is absent from this catalogue and can be replaced all the same, because it is looked up
    // in the plan.
    const mended = replacePersonalPlanCourse(short, [reviewed], 'p1', 'replace', { age: 30 });
    expect(mended).toMatchObject({ courseIds: ['reviewed', 'p2'], excludedCourseIds: ['p1'], revision: 3 });
  });

  test('keeps what an older plan holds, and the places of its assignments', () => {
    const stored = { schemaVersion: '1', planVersion: 'personal-learning-plan-v1.0.0', level: 'B1', pathId: 'x' };
    const plan = readPersonalPlan({
      ...stored,
      courseIds: ['p1', 'p2'],
      excludedCourseIds: [7, '7', 'p1'],
      note: 'kept',
    })!;
    // Of the three stored exclusions a single '7' is left; p1, which is still planned, is gone.
    // The plan holds no assignments, so the first place is filled with null to keep 'easy' at the
    // second.
    expect(replacePersonalPlanCourse(plan, catalogue, 'p2')).toMatchObject({
      note: 'kept',
      excludedCourseIds: ['7', 'p2'],
      courseAssignments: [null, { courseId: 'easy' }],
    });
  });
});

test('an older plan no longer asks to catch up on a skill without a mistake', () => {
  // A score of 100 leaves nothing to catch up on, so reading the plan drops that skill and keeps
  // the one at 50.
  const focusSkills = [50, 100].map((score) => ({ id: 'mainIdea', label: '主旨理解', score }));
  expect(readPersonalPlan(planOver([], { focusSkills }))!.focusSkills).toEqual([focusSkills[0]]);
});

describe('a new plan', () => {
  // The rows follow the branches of the path choice, with 63 and 62.9 on either side of the IELTS
  // limit.
  test.for([
    ['exam', 'culture', 90, 'news-confidence'],
    ['conversation', 'culture', 0, 'people-culture'],
    ['conversation', 'science', 0, 'bbc-listening-habit'],
    ['ielts', 'news', 63, 'science-ideas'],
    ['ielts', 'science', 62.9, 'news-confidence'],
    ['overall', 'documentary', 0, 'science-ideas'],
    ['overall', 'worklife', 0, 'bbc-listening-habit'],
    ['overall', 'news', 0, 'news-confidence'],
  ] as const)('for %s and %s at a score of %d follows %s', ([goal, interest, score, pathId]) => {
    expect(buildPersonalLearningPlan(placedAt('B1', { score }), { goal, interest }, now, []).pathId).toBe(pathId);
  });

  test.for([
    [15, 8],
    [25, 6],
    [40, 4],
  ] as const)('fills %d minutes a day for %d weeks', ([dailyTime, weeks]) => {
    // Adding up the routine guards the rule that its steps fill the daily time exactly.
    const { routine, durationWeeks } = buildPersonalLearningPlan(placedAt('B1'), { dailyTime }, now, []);
    expect([routine.reduce((total, { minutes }) => total + minutes, 0), durationWeeks]).toEqual([dailyTime, weeks]);
  });

  test('begins with the weakest skill, and needs a result with skills', () => {
    // Speech recognition has the lowest score of the test placement, 30, and so names the second
    // phase.
    expect(planOver([]).phases[1]?.title).toBe('补齐语音辨识');
    expect(() => buildPersonalLearningPlan(placedAt('B1', { skills: undefined }), {}, now, [])).toThrow('缺少有效的');
  });
});
