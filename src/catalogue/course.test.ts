import { expect, test } from 'vitest';
import { readCatalogPayload } from './course';

test.for([[null], ['<html>'], [{ courses: [] }], [{ courses: {}, events: [] }]])('%j is no catalogue', ([reply]) => {
  expect(readCatalogPayload(reply)).toBeUndefined();
});

test('an odd member is dropped and its course kept; only an entry without an id is lost', () => {
  const odd = { id: 'a', title: 7, level: '3', keywords: ['sea', 'storm'], categoryPath: [null, '栏目'], extra: 1 };
  const payload = readCatalogPayload({ courses: [null, { title: 'no id' }, odd], events: ['x'], sync: 'current' });
  expect(payload).toStrictEqual({
    courses: [{ id: 'a', level: 3, keywords: 'sea,storm', categoryPath: ['', '栏目'], extra: 1 }],
    events: [],
    sync: undefined,
  });
});
