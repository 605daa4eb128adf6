/*
 * Feeds malformed replies to the catalogue readers, to pin down what is rejected whole, what is
 * dropped and what is converted.
 */
import { expect, test } from 'vitest';
import { readCatalogPayload, readCourses } from './course';

test.for([[null], ['<html>'], [{ courses: [] }], [{ courses: {}, events: [] }]])('%j is no catalogue', ([reply]) => {
  expect(readCatalogPayload(reply)).toBeUndefined();
});

// The text '3' becomes a number and the keyword list one text, while the null in the path stays as
// an empty place.
test('an odd member is dropped and its course kept; only an entry without an id is lost', () => {
  const odd = { id: 'a', title: 7, level: '3', keywords: ['sea', 'storm'], categoryPath: [null, '栏目'], extra: 1 };
  const payload = readCatalogPayload({ courses: [null, { title: 'no id' }, odd], events: ['x'], sync: 'current' });
  expect(payload).toStrictEqual({
    courses: [{ id: 'a', level: 3, keywords: 'sea,storm', categoryPath: ['', '栏目'], extra: 1 }],
    events: [],
    sync: undefined,
  });
});

// The complete pair of the emoji must survive.
test('half a surrogate pair does not reach the functions that throw on it', () => {
  const [course] = readCourses([{ id: 'a\ud83d', poster: '\udc00😀.png' }]);
  expect([course?.id, course?.poster]).toEqual(['a\ufffd', '\ufffd😀.png']);
});
