// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { fragmentFrom } from '../../core/markup';
import { state } from '../../core/state';
import { continuousCatalog, renderContinuousLibrary } from './library';
import type { Course } from '../course';
import { learnCourse } from '../test_courses';

/**
 * Three entries are traps for the series match. The channel ' CNN10 ' matches only once trimmed,
 * "16 Minute English" fails because no word boundary stands between 1 and 6, and 'other' has a
 * fitting title on a channel whose titles are not consulted.
 */
const courses: Course[] = [
  { id: 'undated', channel: ' CNN10 ' },
  { id: 'b', channel: 'BBC Learning English', title: 'Sleep: 6 minute ENGLISH', publishDate: '2026-01-02' },
  { id: 'a', channel: '六分钟话题英语', publishDate: '2026-01-02', continuousReadingReview: { status: 'ready' } },
  { id: 'near-miss', channel: 'BBC Learning English', title: '16 Minute English' },
  { id: 'newest', channel: '轻松日常英语', publishDate: '2026-02-01' },
  { id: 'other', channel: '新闻', title: '6 Minute English', continuousReadingReview: { status: 'ready' } },
];

// 'a' and 'b' share a date, so the id decides between them, and the undated course comes last. A
// known series without courses gives an empty list.
test.each([
  ['', ['newest', 'a', 'b', 'undated']],
  ['six', ['a', 'b']],
  ['newsround', []],
])('the series %j', (series, ids) => {
  expect(continuousCatalog(courses, series).map(({ id }) => id)).toEqual(ids);
});

// The series filter is still empty here, so every matching course appears, in catalogue order
// within its group.
test('a course whose material is not ready is offered for ordinary study only', () => {
  state.courses = courses;
  const page = fragmentFrom(renderContinuousLibrary());
  const named = (attribute: string) =>
    Array.from(page.querySelectorAll(`[${attribute}]`), (one) => one.getAttribute(attribute));
  expect([named('data-cr-prepare-course'), named('data-course')]).toEqual([['a'], ['newest', 'b', 'undated']]);
});

// Both rows hold no courses; only the error text decides which message is shown.
test.for([
  ['课程目录暂时无法加载', '重新加载'],
  ['', '正在加载课程…'],
])('a course list that has not come is not taken for an empty one: "%s"', ([catalogError, told]) => {
  Object.assign(state, { courses: [], catalogError });
  const page = fragmentFrom(renderContinuousLibrary()).textContent;
  expect(page).toContain(told);
  expect(page).not.toContain('暂未开放');
});

// The draft 'b' is left out of the count, hence 1.
test('the way to the library counts the courses that it lists', () => {
  state.v3Catalog = [learnCourse('a'), learnCourse('b', { status: 'draft' })];
  const page = fragmentFrom(renderContinuousLibrary());
  expect(page.querySelector('nav [data-route="library"] small')?.textContent).toBe('1');
});

// Both courses carry a ready review, because only ready cards have an h2 inside an article.
test('an episode bears the Chinese title that the catalogue knows, and without one its own', () => {
  const lists = (ids: string[], titles: object) => ids.map((id) => ({ id, channel: 'CNN10', ...titles }));
  state.courses = lists(['known', 'unknown'], { title: 'Bees', continuousReadingReview: { status: 'ready' } });
  state.v3Catalog = lists(['known'], { title: 'Bees', titleZh: '蜜蜂' });
  const page = fragmentFrom(renderContinuousLibrary());
  expect(Array.from(page.querySelectorAll('article h2'), (title) => title.textContent)).toEqual(['蜜蜂', 'Bees']);
});
