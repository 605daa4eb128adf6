// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { Course } from '../../catalogue/course';
import { findAll, partOf } from '../../core/elements';
import { cleanLabel } from '../../core/values/labels';
import type { PersonalLearningPlan } from '../../core/learning/placement_records';
import { setMarkup } from '../../core/markup';
import { startAppState, state, type AppState } from '../../core/state';
import { LISTENING_PLACEMENT_STORAGE_KEY, PERSONAL_PLAN_STORAGE_KEY } from '../../core/storage/storage_keys';
import { clearedCourse } from '../../plans/test_plans';
import { placedAt, planOver } from '../../plans/personal/test_placement';
import { storedPlan } from '../../plans/stored_plan';
import { updatePersonalPlanFromFeedback } from './plan_feedback';
import { legacyLearningViews } from './views';

/**
 * Seven courses of 300 seconds each, a to g. Each is also its own channel, so a path can pick
 * courses by channel using the same letters.
 */
const courses: Course[] = 'abcdefg'
  .split('')
  .map((id) => ({ id, title: id, channel: id, level: 2, durationMinutes: 5 }));

/**
 * The duration equals the five minutes of the courses above, so a time of 30 is 10% and 250 is
 * about 83%.
 */
const leftAt = (time: number) => ({ time, duration: 300, updatedAt: '2020-01-01T08:00:00Z' });

/**
 * Changes are written into the shared state and stay there for later draws of the same test. A
 * second draw therefore needs to name only what differs.
 */
const draw = (view: keyof typeof legacyLearningViews, changes: Partial<AppState> = {}): void => {
  Object.assign(state, changes);
  setMarkup(document.body, legacyLearningViews[view]());
};

const textsOf = (selector: string) => findAll(document, selector).map(({ textContent }) => cleanLabel(textContent));

/**
 * Stores a placement together with a plan of a to f, which leaves g as the one course outside it.
 * Given members are spread last, so they override these defaults.
 */
const storePlan = (members: Partial<PersonalLearningPlan> = {}): void => {
  const plan = planOver([], { courseIds: 'abcdef'.split(''), pathId: 'news-confidence', ...members });
  localStorage.setItem(LISTENING_PLACEMENT_STORAGE_KEY, JSON.stringify(placedAt('B1')));
  localStorage.setItem(PERSONAL_PLAN_STORAGE_KEY, JSON.stringify(plan));
};

// Storage is emptied before the state starts, so that nothing stored by an earlier test is picked
// up. Courses and paths are set afterwards, because starting the state would otherwise come after
// them.
beforeEach(() => {
  history.replaceState(null, '', '/?v3=0');
  localStorage.clear();
  startAppState();
  state.courses = courses;
  // The first path claims six courses but lists two, one of them optional. The second has no
  // courses, and its tone contains a quotation mark followed by an attribute. The third finds f
  // and g by their channels.
  state.learningPaths = [
    { id: 'long', title: '长', recommendedMinutes: 30, courseCount: 6, courses: ['a', { id: 'b', optional: true }] },
    { id: 'empty', title: '空', tone: 'x" onclick="y' },
    { id: 'global-news-ielts-bridge', title: '短', recommendedMinutes: 20, channels: ['f', 'g'] },
  ];
});

// The mocked setItem must not outlive its test, because storePlan writes through the same method.
afterEach(() => void vi.restoreAllMocks());

describe('the home page', () => {
  test('offers a newcomer the short experience, and folds nothing away', () => {
    draw('home');
    // The selector also asks for summary elements and the figures of the aside. Their absence from
    // the result is what proves that nothing is folded away or counted for a newcomer.
    expect(textsOf('h1, main > aside b, summary, .learning-upgrade-way')).toEqual([
      '今天，听懂一点新世界。',
      '先体验，再定级',
    ]);
    expect(partOf(document, '.learning-upgrade-poster').dataset.learningUpgradeResume).toBe('false');
  });

  test('leads a returning learner on with his course, and to his plan once he is placed', () => {
    // Course c stands third in the catalogue, so its appearance as the lead comes from its
    // progress and not from its position.
    draw('home', { authed: true, progress: { c: leftAt(30) } });
    expect(textsOf('h1, .learning-upgrade-lead h3, .learning-upgrade-way')).toEqual([
      '今天，继续听懂新世界。',
      'c',
      '想让推荐更合适？完成听力定级 ›',
    ]);
    expect(partOf(document, '.learning-upgrade-poster').dataset.learningUpgradeResume).toBe('true');
    // The signed-in state and the progress of c are still in place. Just the stored placement and
    // plan are new, and they turn the link from the placement test to the plan.
    storePlan();
    draw('home');
    expect(partOf(document, '.learning-upgrade-way').dataset.learningUpgradeAction).toBe('my-plan');
  });

  test('leads to the library when there is no course', () => {
    draw('home', { courses: [] });
    expect(textsOf('section.learning-upgrade-card [data-route="library"]')).toEqual(['打开精听库']);
  });
});

describe('the paths', () => {
  test('are counted, and begin with the one whose sessions are shortest', () => {
    draw('paths');
    // The 8 is the sum of the paths' counts: 6 declared by the first, none for the second and 2
    // matched by channel for the third. The suggested start is the path of 20 minutes, not the one
    // of 30.
    expect(textsOf('.learning-upgrade-hero aside span, .learning-upgrade-notice button')).toEqual([
      '8 门真实课程已按学习目标重新编排',
      '从「短」开始',
    ]);
    // The pattern is anchored at the end, so nothing may follow the name of the tone in the class.
    expect(findAll(document, '.learning-upgrade-path')[1]!.className).toMatch(/tone--blue$/);
  });

  test('an unknown id shows the first, whose progress leaves out the optional course', () => {
    draw('path', { currentId: 'gone', progress: { a: { time: 150 } } });
    // Course a was left at 150 of 300 seconds, which is 50%, or 180 of 360 degrees. If the
    // optional b counted too, the average would be 25% and the ring would stop at 90 degrees.
    expect(partOf(document, '.learning-upgrade-ring').getAttribute('style')).toContain(':180deg');
    expect(textsOf('.learning-upgrade-lead button, .learning-upgrade-row small, .learning-upgrade-row b')).toEqual([
      '继续学习',
      'a · 5 分钟',
      '上次看到 50%',
      'b · 5 分钟 · 选修挑战',
      '待学习',
    ]);
  });

  // An empty list of paths is an answer of its own: the model falls back to its built-in
  // definitions for null, not for an empty list.
  test.for<[Partial<AppState>, string]>([
    [{ currentId: 'empty' }, '这条路径暂时没有可学的课程'],
    [{ learningPaths: [] }, '学习路径暂时无法载入'],
  ])('%j says "%s"', ([changes, line]) => {
    draw('path', changes);
    expect(textsOf('.learning-upgrade-notice b, .learning-upgrade-ring')).toEqual([line]);
  });
});

describe('the personal plan', () => {
  test('asks for the three choices when it belongs to another placement, and gives way to the short experience', () => {
    // This completion time differs from that of the stored placement, so the plan does not count
    // as the result of it.
    storePlan({ placementCompletedAt: '2020-01-01' });
    draw('my-plan');
    expect(textsOf('main button')).toEqual(['完成 3 个选择']);
    draw('my-plan', { experienceOpen: true });
    expect(textsOf('h1')).toEqual(['先试一小段，再安排计划']);
  });

  test('leads to its first unfinished course, folds the sixth away, and names the successor of its path', () => {
    // The null stands for a damaged row in the stored assignments, which must not keep the page
    // from being drawn.
    storePlan({ courseAssignments: [null] });
    // Course a is complete and b merely awaits confirmation. That is why b leads and one of six
    // counts as done.
    draw('my-plan', { progress: { a: { masteryCompleted: true }, b: { ...leftAt(250), masteryReady: true } } });
    expect(textsOf('.learning-upgrade-done p')[0]).toBe('1 / 6 课已完成');
    expect(textsOf('.learning-upgrade-lead h3, .learning-upgrade-lead button')).toEqual(['b', '确认本课完成']);
    expect(textsOf('.learning-upgrade-queue .v3-secondary').slice(0, 3)).toEqual(['复习', '继续', '学习']);
    expect(textsOf('details .learning-upgrade-queue > span')).toEqual(['06']);
    // The stored path id, news-confidence, is not among the paths of this test. The page resolves
    // it to global-news-ielts-bridge, whose title here is 短.
    expect(textsOf('.learning-upgrade-notice b')).toEqual(['你的计划主要使用「短」专题课程']);
  });

  // JSON drops undefined members, so the first plan is stored without a policy and may show f and
  // g from its path. Under the verified-only policy they are left out, as neither carries an
  // eligibility record.
  test.for([
    { eligibilityPolicy: undefined, listed: ['f', 'g'] },
    { eligibilityPolicy: 'v3-verified-only', listed: [] },
  ])('lists $listed when its courses are gone (policy: $eligibilityPolicy)', ({ eligibilityPolicy, listed }) => {
    storePlan({ courseIds: ['gone'], eligibilityPolicy });
    draw('my-plan');
    expect(textsOf('.learning-upgrade-queue h3')).toEqual(listed);
  });
});

describe('feedback on a course of the plan', () => {
  // The plan is read back from storage, so the result shows what was kept and not just what was
  // computed. Toasts are spread into the list, which makes a missing or an additional message fail
  // the comparison.
  const outcomeOf = async (courseId: string, feedback: string) => {
    await updatePersonalPlanFromFeedback(courseId, feedback);
    const { courseIds, feedbackHistory } = storedPlan().personalPlan!;
    return [courseIds.join(''), feedbackHistory.length, ...textsOf('.toast')];
  };

  beforeEach(() => {
    storePlan();
    Object.assign(state, { v3Profile: { profile: { age: 30 } } });
  });

  test('replaces it in its place, for as long as other courses are left', async () => {
    // Only g is outside the plan, so it takes the second place, where b stood. The next request
    // finds nothing: b does not return, the order stays, and the history still grows to 2.
    expect(await outcomeOf('b', 'too-hard')).toEqual(['agcdef', 1, '已换成更合适难度的课程']);
    expect(await outcomeOf('c', 'too-easy')).toEqual(['agcdef', 2, expect.stringContaining('暂时没有更多')]);
  });

  test("keeps to what was reviewed for the learner's age, once the plan does", async () => {
    // At nine years the learner is too young for h and old enough for i. Course g, which stands
    // earlier in the catalogue, is passed over because it has no review.
    const reviewed = (id: string, minAge: number) => clearedCourse(id, { v3Eligibility: { minAge } });
    state.courses = [...courses, reviewed('h', 18), reviewed('i', 7)];
    Object.assign(state, { v3Profile: { profile: { age: 9 } } });
    storePlan({ eligibilityPolicy: 'v3-verified-only' });
    expect((await outcomeOf('b', 'not-interested'))[0]).toBe('aicdef');
  });

  test('changes nothing while the age is unknown that the plan depends on', async () => {
    storePlan({ eligibilityPolicy: 'v3-verified-only' });
    // The profile is there but has no age, which leads to the request to fill it in and not to the
    // message about a failed connection.
    Object.assign(state, { v3Profile: { profile: {} } });
    expect(await outcomeOf('b', 'too-hard')).toEqual([
      'abcdef',
      0,
      expect.stringContaining('请先在学习者资料里填写年龄'),
    ]);
  });

  test('changes nothing for a course that was opened, or that is not in the plan', async () => {
    // An entry in the progress is enough to count as started, even at second 0, because the ids
    // are taken from the keys of the record.
    state.progress = { b: { time: 0 } };
    expect(await outcomeOf('b', 'too-hard')).toEqual(['abcdef', 0, expect.stringContaining('已经开始或完成')]);
    expect(await outcomeOf('g', 'too-hard')).toEqual(['abcdef', 0, expect.stringContaining('不在当前计划中')]);
  });

  test('says so when the device cannot keep the change', async () => {
    // The plan was stored by beforeEach before writing starts to fail, so the expected result is
    // that earlier plan with an empty history.
    vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new Error('full');
    });
    expect(await outcomeOf('b', 'too-hard')).toEqual(['abcdef', 0, expect.stringContaining('本机未能保存')]);
  });
});
