/*
 * Runs the search predicate and the three sort orders over small hand-made course lists and
 * compares the resulting ids. Titles, channels and dates are picked so that each expected result
 * depends on a particular rule.
 */
import { expect, test } from 'vitest';
import { idsOf, learnCourse } from '../test_courses';
import { matchesBrowseQuery, orderBrowseCourses } from './browse';

const courses = [
  learnCourse('fire', { title: 'Volcanoes of Iceland', titleZh: '冰岛的火山', publishDate: '2026-08-21' }),
  learnCourse('rings', { title: 'Saturn’s Rings', channel: 'Sky Lab', publishDate: '2026-09-03' }),
];

// A word forgives one error: "volcanos" lacks one letter, while "volkanos" also has a wrong one,
// and the swap in "icelnad" counts as two. "lob" is under four letters, so it must occur
// literally.
test.for<[string, string[]]>([
  ['火山', ['fire']],
  ['ＩＣＥＬＡＮＤ，冰岛', ['fire']],
  ["saturn's lab", ['rings']],
  ['volcanos', ['fire']],
  ['wolcanoes', ['fire']],
  ['icelannd', ['fire']],
  ['ringss', ['rings']],
  ['volkanos', []],
  ['icelnad', []],
  ['lob', []],
  ['2026-08', ['fire']],
  ['2027', []],
  ['iceland rings', []],
  ['  ', ['fire', 'rings']],
])('"%s" finds %j', ([query, ids]) => {
  expect(idsOf(courses.filter(matchesBrowseQuery(query)))).toEqual(ids);
});

test.for([
  ['latest', 'c1 a1 a2 b1 c2 a3'],
  ['balanced', 'a1 b1 c1 a2 c2 a3'],
  ['title', 'c2 c1 b1 a2 a1 a3'],
] as const)('the order "%s"', ([sort, order]) => {
  // Here a3 has no date and b1 is grouped by its channel. The equal dates of a2 and b1 keep their
  // input order.
  const mixed = [
    learnCourse('a3', { category: 'a', title: '中' }),
    learnCourse('a2', { category: 'a', title: '海', publishDate: '2026-01-02' }),
    learnCourse('b1', { channel: 'b', title: '风', publishDate: '2026-01-02' }),
    learnCourse('c2', { category: 'c', title: '啊', publishDate: '2026-01-01' }),
    learnCourse('c1', { category: 'c', title: '冰', publishDate: '2026-01-04' }),
    learnCourse('a1', { category: 'a', title: '鲸', publishDate: '2026-01-03' }),
  ];
  expect(idsOf(orderBrowseCourses(mixed, sort)).join(' ')).toBe(order);
});
