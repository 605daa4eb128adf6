/*
 * Checks how courses are sorted into routes, chosen for a learner and kept as a list. Most cases
 * build small courses with one shared helper and compare ids joined into a string, so both
 * membership and order are tested. The clock, the age and the storage are passed in as arguments,
 * so no case depends on the app's state. Tables of cases cover the limits, such as a level just
 * outside the range or the minute before a release.
 */
import { describe, expect, test } from 'vitest';
import type { Course } from '../../catalogue/course';
import { sourcePositionKey } from '../../core/learning/resume_positions';
import { routeCandidates, routeLevel } from './route_candidates';
import { selectRouteList } from './route_lists';
import { routeCatalogWithHistory } from './route_progress';
import { routeDefinition } from './route_tables';

/**
 * The defaults describe a course that the news route accepts, so each case names only the members
 * it is about.
 */
const course = (id: string, members: Partial<Course> = {}): Course => ({
  id,
  sourceId: id,
  sourceSystem: 'learn',
  status: 'published',
  level: 1,
  channel: '新闻英语精听',
  ...members,
});

/**
 * Looked up by its older id on purpose; the test of old path ids relies on that.
 */
const news = routeDefinition('scene', 'news-confidence')!;
const idsOf = (courses: Course[]) => courses.map(({ id }) => id).join(' ');

// The expected values show what outranks what: a title can override the level (5 becomes
// "progress"), and the programme "Frontline" overrides that title. An empty string means that the
// course belongs to no level.
test.for<[Partial<Course>, string]>([
  [{ level: 1.5 }, 'starter'],
  [{ level: 2 }, 'foundation'],
  [{ level: 3 }, 'progress'],
  [{ level: 4 }, 'summit'],
  [{ level: 4.5 }, 'challenge'],
  [{ level: 5, title: 'BTN High: Bees' }, 'progress'],
  [{ title: 'BTN High: Bees', catalogProgram: 'Frontline' }, 'challenge'],
  [{ level: 6 }, ''],
  [{ level: undefined }, ''],
  [{ sourceSystem: 'kids' }, ''],
])('%o belongs to the level "%s"', ([members, level]) => {
  expect(routeLevel(course('a', members))).toBe(level);
});

test('an old path id names a scene, and no level', () => {
  expect(news.id).toBe('global-news-ielts-bridge');
  expect(routeDefinition('level', 'news-confidence')).toBeUndefined();
  // 'constructor' is inherited by every plain object, so a lookup without an own-key test would
  // find a function instead of no route.
  expect(routeDefinition('scene', 'constructor')).toBeUndefined();
});

describe('the candidates of a route', () => {
  // Pairs that differ in one member show what decides: the same title is taken from one channel
  // and refused from another, and "Networks" does not count as "work".
  test.for<[string, Partial<Course>, boolean]>([
    ['everyday-listening-foundation', { channel: 'BBC Learning English', title: 'Classic Stories 3' }, true],
    ['everyday-listening-foundation', { channel: 'Other', title: 'Classic Stories 3' }, false],
    ['global-news-ielts-bridge', { level: 4.5 }, false],
    ['science-explainer-lab', { sourceProgramme: 'TED-Ed' }, true],
    ['science-explainer-lab', { sourceProgramme: '好奇心实验室' }, true],
    ['workplace-and-perspectives', { channel: 'BBC Ideas', title: 'How we work' }, true],
    ['workplace-and-perspectives', { channel: 'BBC Ideas', title: 'Networks' }, false],
  ])('%s takes %o: %s', ([id, members, taken]) => {
    expect(routeCandidates([course('a', members)], routeDefinition('scene', id)!).length > 0).toBe(taken);
  });

  test('come from the programmes in turn, the easier programme and the newer course first', () => {
    // The first letter of the id serves as the programme, so the expected string shows the turns
    // directly. The day must be a single digit, because the template supplies the zero.
    const episode = (id: string, level: number, day: number) =>
      course(id, { sourceProgramme: id[0], level, publishDate: `2020-01-0${day}` });
    const catalog = [episode('A3', 1, 1), episode('B2', 4, 2), episode('A1', 2, 9), episode('A2', 1, 8)];
    // Newest first, A gives A1 A2 A3 and B gives B1 B2. B leads, as B1 has level 1 and A1 level 2,
    // and it keeps its turn although B2 is harder than A2. A3 is left for the end.
    expect(idsOf(routeCandidates([...catalog, episode('B1', 1, 3)], news))).toBe('B1 A1 B2 A2 A3');
  });

  test('are out from midnight in China', () => {
    // A date in another notation does not hold a course back, even when it names the year 2099.
    const catalog = [course('dated', { publishDate: '2026-12-21' }), course('odd', { publishDate: '2099/1/1' })];
    const at = (time: string) => idsOf(routeCandidates(catalog, news, { now: Date.parse(time) }));
    // China is eight hours ahead of UTC, so 16:00Z on the 20th is midnight on the 21st there. The
    // two times lie one minute apart.
    expect([at('2026-12-20T15:59Z'), at('2026-12-20T16:00Z')]).toEqual(['odd', 'odd dated']);
  });

  test('leave out drafts, and what an approved review keeps from this age', () => {
    const catalog = [
      course('draft', { status: 'draft' }),
      course('reviewed', { v3Eligibility: { ageReview: 'approved', minAge: 6, maxAge: 12 } }),
      course('unreviewed', { v3Eligibility: { minAge: 6 } }),
    ];
    const forAge = (age?: number) => idsOf(routeCandidates(catalog, news, { age }));
    // Age 12 equals maxAge and is still let in. An unknown age excludes nobody, and minAge without
    // an approved review has no effect, so 'unreviewed' appears even at age 5.
    expect([5, 12, undefined].map(forAge)).toEqual(['unreviewed', 'reviewed unreviewed', 'reviewed unreviewed']);
  });
});

describe('the shown list', () => {
  const candidates = Array.from('abcdef', (id) => course(id));
  // Each letter is a course id. Of six candidates four are shown, which leaves two to exchange; a
  // started course is one with a time of 1.
  const select = (saved: string, started = '', replace = false) => {
    const progress = Object.fromEntries(Array.from(started, (id) => [id, { time: 1 }]));
    const { ids, changed, canReplace } = selectRouteList(candidates, {
      saved: Array.from(saved),
      progress,
      replace,
      limit: 4,
    });
    return [ids.join(''), changed, canReplace];
  };

  test('keeps its saved order, and is topped up where a course has gone', () => {
    expect(select('')).toEqual(['abcd', true, true]);
    expect(select('fedc')).toEqual(['fedc', false, true]);
    // The second f is a duplicate and x is not a candidate, so f and d remain and a and b fill up.
    // The list counts as changed because places 3 and 4 were empty before.
    expect(select('fxfd')).toEqual(['fdab', true, true]);
  });

  test('is exchanged to started courses, then fresh ones, then old ones as filler', () => {
    // The started c comes first, then e and f, which were not shown, then a from the old list. A
    // further exchange is possible, since b and d are now unstarted and not shown.
    expect(select('abcd', 'c', true)).toEqual(['cefa', true, true]);
  });

  // The two cases block it from opposite sides: with abcd started no shown course may give way,
  // and with ef started nothing fresh is left to come in.
  test.for(['abcd', 'ef'])('cannot be exchanged once %s are started', (started) => {
    expect(select('abcd', started)).toEqual(['abcd', false, false]);
  });
});

// A finished course without a time is marked at 0, which differs from undefined, where the course
// stays unmarked. A time of 0 without an end, and a date in the future, both leave it unmarked.
test.for([
  [{ time: 12, updatedAt: '2020-01-01T00:00:00Z' }, 12],
  [{ ended: true, updatedAt: '2020-01-01T00:00:00Z' }, 0],
  [{ time: 0, updatedAt: '2020-01-01T00:00:00Z' }, undefined],
  [{ time: 12, updatedAt: '2999-01-01T00:00:00Z' }, undefined],
] as const)('the device position %o marks a course at %s', ([position, time]) => {
  const learn = 'f'.repeat(64);
  // Answers only to the exact key for this course, account and learner, so the first two cases
  // also fail if the position is looked up under another key.
  const getItem = (key: string) =>
    key === sourcePositionKey(course('a'), learn, 'kid') ? JSON.stringify(position) : null;
  const [marked] = routeCatalogWithHistory([course('a')], { getItem }, { sourceAccounts: { learn }, learner: 'kid' });
  expect(marked?.routeResumeTime).toBe(time);
});
