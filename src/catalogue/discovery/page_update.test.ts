// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { findAll } from '../../core/elements';
import { setMarkup } from '../../core/markup';
import { startAppState, state } from '../../core/state';
import { learnCourse } from '../test_courses';
import { renderDiscoveryPage } from './page';
import { writeDiscoveryPage } from './page_update';

/**
 * The keys become course ids, so the same key with another title stands for the same course,
 * changed.
 */
const pageOf = (titles: Record<string, string>) => {
  const v3Catalog = Object.entries(titles).map(([id, title]) => learnCourse(id, { title }));
  return renderDiscoveryPage({ ...state, libraryLayout: 'grid', v3Catalog });
};

beforeEach(() => startAppState());

test.for([
  ['one title', { a: 'Ants', b: 'Wasps', c: 'Cats' }],
  ['two titles', { a: 'Apes', b: 'Bees', c: '</article>Cows' }],
  ['a title and the order', { a: 'Apes', c: 'Cats', b: 'Bees' }],
  ['a title and the number of courses', { a: 'Apes', b: 'Bees' }],
] as const)('a change of %s ends as a fresh drawing would, and keeps the cards that stay', ([, titles]) => {
  const [surface, fresh] = [document.createElement('div'), document.createElement('div')];
  // The new surface has no discovery panel yet, so this write draws it whole. It also sets the
  // remembered markup, which would otherwise still be that of the previous case.
  writeDiscoveryPage(surface, pageOf({ a: 'Ants', b: 'Bees', c: 'Cats' }));
  const cards = findAll(surface, '.v3-course');
  writeDiscoveryPage(surface, pageOf(titles));
  setMarkup(fresh, pageOf(titles));
  expect(surface.innerHTML).toBe(fresh.innerHTML);
  // This compares the element itself. Equal HTML alone could not tell a kept card from one that
  // was replaced by a twin.
  expect(findAll(surface, '.v3-course').indexOf(cards[0]!)).toBe(0);
});
