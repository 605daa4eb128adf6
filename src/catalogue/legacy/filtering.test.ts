/*
 * Runs the library's selection over five small courses and compares the ids that come out. Before
 * each test the clock is stopped and the state begun anew, because the selection reads both.
 * `shownWith` then writes filters into that shared state and reads the visible courses back. The
 * later tests check the counts in the menus, the order of the programmes and the daily change of
 * order, for which the last one moves the clock itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startAppState, state, type AppState } from '../../core/state';
import { idsOf } from '../test_courses';
import { libraryChannels, libraryProgrammes, visibleLibraryCourses } from './filtering';

/**
 * The changes stay in the state after the call, so a second call within one test adds to the
 * first.
 */
const shownWith = (changes: Partial<AppState>): string => {
  Object.assign(state, changes);
  return idsOf(visibleLibraryCourses()).join(' ');
};

beforeEach(() => {
  // The month counts from 0, so this is 3 March, half past midnight on the device. The course
  // `new` is dated 00:05 of the same local day and thus counts as today's in any time zone, even
  // where its UTC date is still 2 March.
  vi.useFakeTimers({ now: new Date(2026, 2, 3, 0, 30) });
  startAppState();
  // The values sit at the edges of the bands: 5 and 10 minutes still belong to the lower band and
  // 11 to the long one, while level 1.5 falls between beginner and intermediate and is in neither.
  // `bare` has nothing but an id and exercises the defaults.
  state.courses = [
    {
      id: 'story',
      channel: ' 英语故事 ',
      category: '生活口语 ',
      level: 1.5,
      durationMinutes: 5,
      publishDate: '2026-03-01',
    },
    { id: 'old', channel: 'CNN10', topic: 'World Issues', level: 2, durationMinutes: 10, publishDate: '2026-01-01' },
    {
      id: 'lab',
      channel: 'SciShow',
      title: 'Why Whales Sing',
      level: 4,
      durationMinutes: 11,
      publishDate: '2026-02-14',
    },
    {
      id: 'new',
      channel: 'CNN10',
      level: 3,
      durationMinutes: 6,
      publishDate: new Date(2026, 2, 3, 0, 5).toISOString(),
    },
    { id: 'bare' },
  ];
});

afterEach(() => void vi.useRealTimers());

// Without filters the categories take turns: `new`, `lab` and `story` come in the first round,
// `old` and `bare` in the second. The row for long news is empty because `old` lasts 10 minutes
// and `new` 6.
test.for<[Partial<AppState>, string]>([
  [{}, 'new lab story old bare'],
  [{ librarySort: 'latest' }, 'new story lab old bare'],
  [{ query: ' WHALES ' }, 'lab'],
  [{ query: '02-14' }, 'lab'],
  [{ query: '国际议题' }, 'old'],
  [{ query: '新闻与世界' }, 'new old'],
  [{ topic: '人物与文化' }, 'bare story'],
  [{ libraryCategory: '生活口语' }, 'story'],
  [{ levelFilter: 'beginner' }, 'bare'],
  [{ levelFilter: 'intermediate' }, 'new old'],
  [{ levelFilter: 'summit' }, 'lab'],
  [{ durationFilter: 'short' }, 'bare story'],
  [{ durationFilter: 'medium' }, 'new old'],
  [{ durationFilter: 'long', topic: '新闻与世界' }, ''],
  [{ libraryGroup: 'today' }, 'new'],
])('the filters %j show "%s"', ([filters, ids]) => {
  expect(shownWith(filters)).toBe(ids);
});

// `bare` has no channel, so one menu counts it as 其他栏目 and the other as 未分类节目. Either name must
// find it again as a filter.
test('every entry of the two menus leads to as many courses as it counts, also one without a name of its own', () => {
  const entries = [...libraryChannels(state.courses), ...libraryProgrammes(state.courses)];
  expect(entries.map(({ name }) => name)).toEqual(expect.arrayContaining(['其他栏目', '未分类节目', '英语故事']));
  for (const { name, count } of entries) {
    state.sourceFilter = name;
    expect(visibleLibraryCourses(), name).toHaveLength(count);
  }
});

// CNN10 leads through `new`, although its other course is the oldest of all.
test('programmes are listed by their newest day, those without one last', () => {
  expect(libraryProgrammes(state.courses).map(({ name, publishDate }) => `${name} ${publishDate}`)).toEqual([
    'CNN10 2026-03-03',
    '英语故事 2026-03-01',
    'SciShow 2026-02-14',
    '未分类节目 ',
  ]);
});

// The courses share date, channel and category, so the shuffle key made from the day and the id
// decides.
test('courses of one day keep their order through a UTC day, and change it with the next', () => {
  const courses = 'abcdefgh'.split('').map((id) => ({ id, publishDate: '2026-03-01' }));
  const orderAt = (time: string) => {
    vi.setSystemTime(time);
    return shownWith({ courses });
  };
  expect(orderAt('2026-03-03T23:59:00Z')).toBe(orderAt('2026-03-03T00:00:00Z'));
  expect(orderAt('2026-03-04T00:00:00Z')).not.toBe(orderAt('2026-03-03T23:59:00Z'));
});
