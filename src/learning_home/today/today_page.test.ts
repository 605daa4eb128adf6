// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { bindLearningJournal, journalSet, unbindLearningJournal } from '../../accounts/journal/journal';
import { wordReviewKey } from '../../accounts/journal/journal_reviews';
import { answerWith } from '../../accounts/test_replies';
import type { Course } from '../../catalogue/course';
import { findAll, partOf } from '../../core/elements';
import { cleanLabel } from '../../core/values/labels';
import { sourcePositionKey } from '../../core/learning/resume_positions';
import { elementFrom } from '../../core/markup';
import { startAppState, state, type AppState } from '../../core/state';
import { LISTENING_PLACEMENT_STORAGE_KEY, PERSONAL_PLAN_STORAGE_KEY } from '../../core/storage/storage_keys';
import { answered, cardOf, DAY } from '../../vocabulary/test_words';
import { learningUpgradeOptions } from '../model/home_options';
import { storedPlan } from '../../plans/stored_plan';
import { v3Plan } from '../plan_page';
import { v3Home } from './today_page';

/**
 * Used both as the account of the source `learn` in the state and as part of the storage key of a
 * position. The two must agree, or a stored position is not found.
 */
const identity = 'a'.repeat(64);
/**
 * The title repeats the id, so a test can tell from the drawn text which course was picked.
 */
const episode = (id: string): Course => ({ id, sourceId: id, sourceSystem: 'learn', title: id, channel: '栏目' });
const [first, second, third] = [episode('first'), episode('second'), episode('third')];

const store = (key: string, record: object) => localStorage.setItem(key, JSON.stringify(record));
/**
 * A later `day` makes a newer position. With the default `time` of 20 out of 60 the episode is
 * unfinished, and 60 puts it at its end. `day` must be a single digit because the zero before it
 * is fixed.
 */
const position = (day: number, time = 20) => ({ time, duration: 60, updatedAt: `2020-01-0${day}T08:00:00Z` });
const textsOf = (page: HTMLElement, selector: string) =>
  findAll(page, selector).map((element) => cleanLabel(element.textContent ?? ''));

/**
 * The options are worked out at the moment of the call, so whatever a test puts in localStorage
 * must be there before it. `changes` go into the shared state, which `beforeEach` starts anew.
 */
const drawHome = (changes: Partial<AppState> = {}) => {
  Object.assign(state, changes);
  return elementFrom(v3Home(state, learningUpgradeOptions()));
};

/**
 * The texts of the card's direct children in page order: the label is at index 0 and the course
 * title at index 1, which the tests below rely on.
 */
const courseBlock = (page: HTMLElement) => textsOf(page, '.home112-course > *');

/**
 * The stored placement is dated 2026-10-01T08:00:00Z whatever is passed. `placementCompletedAt`
 * goes into the plan alone, so a test can make a plan that belongs to this placement or to an
 * older one.
 */
const storePlan = (placementCompletedAt: string, plan: object) => {
  store(LISTENING_PLACEMENT_STORAGE_KEY, { level: 'B1', completedAt: '2026-10-01T08:00:00Z' });
  const marks = { schemaVersion: 2, planVersion: 'personal-learning-plan-v2.0.0', level: 'B1', pathId: 'news' };
  store(PERSONAL_PLAN_STORAGE_KEY, { ...marks, placementCompletedAt, ...plan });
};

// Storage is emptied before the state starts, so nothing that an earlier test stored can reach it.
beforeEach(() => {
  localStorage.clear();
  startAppState();
  Object.assign(state, { authed: true, v3Catalog: [first, second, third], v3SourceAccounts: { learn: identity } });
});

// The fixtures have no duration, and the exact list of four texts would fail if the card added
// one.
test('a new learner starts with the first course, of which no length is made up', () => {
  expect(courseBlock(drawHome())).toEqual(['▷ 从这一期开始', 'first', '栏目', '▷ 开始学习 →']);
});

// The device holds `second` at day 2. Progress on `third` from day 1 is older and loses, and from
// day 3 it wins. At 60 of 60 seconds it is finished, so the older but unfinished `second` comes
// back.
test.for([
  { what: 'this device', progress: { third: position(1) }, expected: 'second' },
  { what: 'another device', progress: { third: position(3) }, expected: 'third' },
  { what: 'this device, as the other came to the end', progress: { third: position(3, 60) }, expected: 'second' },
])('the episode to go on with was left on $what', ({ progress, expected }) => {
  store(sourcePositionKey(second, identity, ''), position(2));
  const { dataset } = partOf(drawHome({ progress }), '.home112-primary');
  expect([dataset.learningUpgradeCourseId, dataset.learningUpgradeResume]).toEqual([expected, 'true']);
});

// The stored position is the one that wins in the first case above. Only `authed` differs, and the
// card falls back to the first course.
test('a visitor is not offered what the last learner left on the device', () => {
  store(sourcePositionKey(second, identity, ''), position(2));
  expect(courseBlock(drawHome({ authed: false }))[1]).toBe('first');
});

// The plan lists `third` alone, so `second` gets the label without figures even though the reason
// is still `plan`. The 9 and 24 come from `completed` and `total`, not from counting the ids.
test.for([
  { course: third, label: '▷ 计划中的下一期 计划 9 / 24 项' },
  { course: second, label: '▷ 计划中的下一期' },
])('only for an episode of the plan the card says how far that is: $label', ({ course, label }) => {
  const plan = { completed: 9, total: 24, courseIds: ['third'], doneIds: [] };
  const options = { ...learningUpgradeOptions(), next: { course, reason: 'plan' as const } };
  const page = elementFrom(v3Home(state, options, { actionPlan: plan }));
  expect(courseBlock(page).slice(0, 2)).toEqual([label, course.title]);
});

// A plan counts only if its `placementCompletedAt` equals that of the stored placement. The one
// from September is passed over, and the first course is shown. In both cases the placement itself
// still counts, so the prompt to take the test stays away.
test.for([
  { madeFrom: '2026-10-01T08:00:00Z', expected: 'third' },
  { madeFrom: '2026-09-01T08:00:00Z', expected: 'first' },
])('only a plan of the stored placement picks the course: $expected', ({ madeFrom, expected }) => {
  storePlan(madeFrom, { courseIds: ['third'] });
  const page = drawHome();
  expect(courseBlock(page)[1]).toBe(expected);
  expect(textsOf(page, '.home112-level > span, .home112-placement')).toEqual(['测评记录已保存']);
});

// One word was answered two days ago and is due, one was answered just now and is not, and one has
// no answer at all. Only the first is counted.
test('the reviews count the words that were practised and are due', ({ onTestFinished }) => {
  const [due, later, fresh] = [cardOf('tide'), cardOf('hive'), cardOf('dough')];
  answerWith({});
  Object.assign(state, { account: { userId: 'a' } });
  bindLearningJournal();
  // Registered before the assertions, so the journal is unbound even when one of them fails and
  // does not stay bound for the next test.
  onTestFinished(unbindLearningJournal);
  journalSet(wordReviewKey(due), answered({ at: Date.now() - 2 * DAY }));
  journalSet(wordReviewKey(later), answered({ at: Date.now() }));
  const page = drawHome({ wordCards: [due, later, fresh] });
  expect(textsOf(page, '.home112-reviews small')).toEqual(['收藏难句，随时回听', '1 个词待复习']);
});

// `elsewhere` is the newest but not in the catalogue, so it takes up no place, and `first` is the
// third newest and drops out. An empty series gives way to the channel, and a page count of 0 is
// left out. The tags in the series must come out as text, not as markup.
test('the two newest transcripts of catalogue courses are shown', () => {
  const transcriptIndex = [
    { courseId: 'first', publishDate: '2026-10-01' },
    { courseId: 'elsewhere', publishDate: '2026-10-04' },
    { courseId: 'second', publishDate: '2026-10-03', series: '<b>系列</b>', pageCount: 6 },
    { courseId: 'third', publishDate: '2026-10-02' },
  ].map((entry) => ({ series: '', programme: '', pageCount: 0, ...entry }));
  expect(textsOf(drawHome({ transcriptIndex }), '.home112-document > :nth-child(2)')).toEqual([
    '<b>系列</b> 2026-10-03 · 双语文稿 · 6 页',
    '栏目 2026-10-02 · 双语文稿',
  ]);
});

// A course that has left the catalogue is replaced by a message, while the rest of the plan stays.
// Without a catalogue the page says that it is loading, unless `v3Error` is set.
test.for([
  { courseIds: [], expected: ['暂时没有更多合适素材', '我的偏好'] },
  { courseIds: ['second', 'gone'], expected: ['second', '原计划内容暂不可用', '我的偏好'] },
  { courseIds: ['second'], v3Catalog: undefined, expected: ['正在载入节目…'] },
  { courseIds: ['second'], v3Catalog: undefined, v3Error: true, expected: ['内容暂时无法加载'] },
])('the plan behind "我的计划" with the courses $courseIds', ({ courseIds, expected, ...changes }) => {
  // A case that names `v3Catalog: undefined` overwrites the catalogue from `beforeEach`, while a
  // case without that key keeps it.
  Object.assign(state, changes);
  storePlan('2026-10-01T08:00:00Z', { courseAssignments: courseIds.map((courseId) => ({ courseId })) });
  expect(textsOf(elementFrom(v3Plan(state, storedPlan(), (_result, journey) => journey)), 'main h2, main h3')).toEqual(
    expected,
  );
});
