/*
 * Checks which view and id a step's route leads to, with a full and an empty catalogue.
 */
import { expect, test } from 'vitest';
import type { Course } from '../../catalogue/course';
import { locateTourRoute } from './page_tour';

/**
 * The first course is not from `learn`, so it cannot be shown: with `rhyme` current, `content`
 * falls back to `first one`, whose space must be encoded in the address.
 */
const catalog = [
  { id: 'rhyme', sourceSystem: 'kids' },
  { id: 'first one', sourceSystem: 'learn' },
  { id: 'second', sourceSystem: 'learn' },
] as Course[];

test.for([
  ['read', catalog, 'second', { view: 'watch', id: 'second/read' }],
  ['content', catalog, 'rhyme', { view: 'content', id: 'first%20one' }],
  ['read', [], 'second', { view: 'library' }],
  // The bedtime page would take an episode in the address for the learner's own choice.
  ['bedtime', catalog, 'second', { view: 'bedtime' }],
  ['magazine', catalog, '', { view: 'library', id: 'magazine' }],
] as const)(
  'case %#: a step on %s takes place where there is something to show',
  ([route, courses, current, place]) => {
    expect(locateTourRoute(route, courses, current)).toEqual(place);
  },
);
