// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { findAll } from '../../core/elements';
import { elementFrom } from '../../core/markup';
import { startAppState, state, type AppState } from '../../core/state';
import { learnCourse } from '../test_courses';
import { renderDiscoveryPage } from './page';

/**
 * The changes are spread last, so a test can replace even the timeline layout. The clock stands at
 * midnight UTC on 10 March 2026, which is 08:00 in China, so episodes dated 9 March are already
 * out.
 */
const draw = (changes: Partial<AppState>) =>
  elementFrom(renderDiscoveryPage({ ...state, libraryLayout: 'timeline', ...changes }, { now: Date.UTC(2026, 2, 10) }));

/**
 * The templates are indented over several lines. Runs of white space are therefore folded into one
 * space before texts are compared.
 */
const texts = (page: Element, selector: string) =>
  findAll(page, selector).map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim());

const course = (title: string, publishDate?: string) => learnCourse(title, { title, publishDate });

beforeEach(() => startAppState());

test('a day counts all its episodes but shows two, and the calendar counts what the filters leave', () => {
  // The catalogue runs backwards to show that a day sorts by id. Course a has progress and is
  // filtered out, which leaves b, c and d: two cards are drawn, the calendar says 3, and the
  // header still counts all 4.
  const v3Catalog = ['d', 'c', 'b', 'a'].map((title) => course(title, '2026-03-09'));
  const page = draw({ v3Catalog, v3Timeline: { unlearned: true }, progress: { a: { courseId: 'a' } } });
  expect(texts(page, '.library112-day h3')).toEqual(['b', 'c']);
  expect(texts(page, '.library112-day > header span')).toEqual(['4 期']);
  expect(page.querySelector('[data-v3-date="2026-03-09"]')?.getAttribute('aria-label')).toContain('3期上新');
});

test('an opened day comes in pages, like the list', () => {
  const v3Catalog = Array.from({ length: 20 }, (_, number) => course(`${10 + number}`, '2026-03-09'));
  const openedDay = (limit?: number) => {
    const page = draw({ v3Catalog, v3Timeline: { date: '2026-03-09', limit } });
    return [texts(page, 'h3').length, ...texts(page, '.library112-day > header span, [data-v3-more]')];
  };
  // Without a limit PAGE_SIZE applies, and 20 courses are more than the 12 drawn, so the button
  // follows.
  expect(openedDay()).toEqual([12, '20 期', '查看更多节目']);
  // A limit of 36 covers all 20 courses, so no button is left.
  expect(openedDay(36)).toEqual([20, '20 期']);
});

test('a day does not count drafts and withdrawn episodes, which opening it would not show', () => {
  const shown = course('a', '2026-03-09');
  // The copies keep the day of the shown course, so only `status` and `isPublished` can keep them
  // out of the count.
  const v3Catalog = [shown, { ...shown, id: 'b', status: 'draft' }, { ...shown, id: 'c', isPublished: false }];
  expect(texts(draw({ v3Catalog }), '.library112-day > header span')).toEqual(['1 期']);
});

test('courses without a day are missing from the timeline, unless no course has one', () => {
  // The undated course is grouped under the empty text, which is dropped from the list of days. If
  // no day remains, as in the next case, the page falls back to a grid.
  expect(texts(draw({ v3Catalog: [course('undated'), course('dated', '2026-03-09')] }), 'h3')).toEqual(['dated']);
  expect(texts(draw({ v3Catalog: [course('undated')] }), 'h3')).toEqual(['undated']);
});

test('an announced course stands last in its day, leads nowhere, and is only on the timeline', () => {
  // The announced course has the smaller id. Sorting by id alone would put it first, so the order
  // b, a proves that its pending state is compared before the id.
  const shown = {
    v3Catalog: [course('b', '2026-03-09')],
    v3CatalogSync: { pendingUpdates: [course('a', '2026-03-09')] },
  };
  const page = draw(shown);
  expect(texts(page, 'h3')).toEqual(['b', 'a']);
  expect(texts(page, '.library112-pending p, .library112-pending [data-route]')).toEqual(['暂不可播放']);
  expect(texts(draw({ ...shown, libraryLayout: 'list' }), 'h3')).toEqual(['b']);
});

test('a course without a public cover says so and asks for no picture', () => {
  const page = draw({ v3Catalog: [learnCourse('a', { poster: 'https://other.example/covers/a.jpg' })] });
  expect(texts(page, '.v3-cover')).toEqual(['封面暂缺']);
  expect(page.querySelector('.v3-cover img')).toBeNull();
});

test('the slow section presses its tile, hides the levels and can be reset', () => {
  // Here the level names the slow section, while the test of missing slow English below names it
  // by the group.
  const page = draw({ v3Library: { level: 'slow' } });
  expect(texts(page, '[data-v3-group][aria-pressed="true"] b')).toEqual(['慢速英语']);
  expect(page.querySelector('.library112-choice')).toBeNull();
  expect(texts(page, '.v3-discover-actions > button, .v3-browse-filters > summary')).toEqual(['重置', '筛选']);
});

// A sign-in state gives the warning with the number of courses only outside local mode. In local
// mode it falls through to the ordinary line with the refresh button.
test.for<[Partial<AppState>, string[]]>([
  [{ v3CatalogSync: { status: 'current' } }, []],
  [{}, ['节目目录 · 等待联网核对 刷新节目']],
  [{ v3CatalogSync: { status: 'sign-in' } }, ['目录暂未完整同步 · 当前显示 1 期 恢复课程访问']],
  [{ v3CatalogSync: { status: 'sign-in' }, liveLocalMode: true }, ['节目目录 · 登录后检查更新 刷新节目']],
])('the status line for %j', ([changes, lines]) => {
  expect(texts(draw({ v3Catalog: [course('a')], ...changes }), '.library112-catalog')).toEqual(lines);
});

// The last case meets two conditions at once: the local catalogue has no slow lesson and loading
// failed. The failure is checked first and wins.
test.for<[Partial<AppState>, string]>([
  [{}, '没有找到匹配内容'],
  [{ liveLocalMode: true }, '本地课程库暂无慢速英语'],
  [{ liveLocalMode: true, v3Error: true }, '内容暂时无法加载'],
])('missing slow English is explained for %j', ([changes, heading]) => {
  // The heading is an h3 in an empty card but an h2 in the loading failure, so it is selected by
  // its place.
  expect(
    texts(draw({ v3Catalog: [course('a')], v3Library: { group: 'slow' }, ...changes }), '.v3-empty > :first-child'),
  ).toEqual([heading]);
});
