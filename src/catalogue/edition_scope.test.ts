/*
 * Checks the edition's rules on a small catalogue: which courses and releases stay, how filters
 * and routes are corrected, and what may play at bedtime.
 */
import { expect, test } from 'vitest';
import { bedtimeEligible, summitCatalog, summitFilters, summitRoute } from './edition_scope';
import { idsOf, kidsCourse, learnCourse, release } from './test_courses';

/**
 * Only the first two belong to the edition. The third, whose id is kids-song, is the one that the
 * rules turn away.
 */
const courses = [learnCourse('news'), kidsCourse('garden', 'slow'), kidsCourse('song', 'music')];

test("of the children's source only slow English stays, and only its releases", () => {
  const kept = summitCatalog({ courses, events: courses.map(({ id }) => release(id, '2026-03-01')) });
  expect(idsOf(kept.courses)).toEqual(['news', 'kids-garden']);
  expect(kept.events.map(({ contentId }) => contentId)).toEqual(['news', 'kids-garden']);
});

test('an unknown level takes its programme with it, a missing one does not', () => {
  // "L2" is no section of this edition, so level and programme are both reset. A missing level
  // counts as "all" and keeps the programme.
  expect(summitFilters({ level: 'L2', program: 'A' })).toEqual({ level: 'all', program: '' });
  expect(summitFilters({ program: 'A' })).toEqual({ level: 'all', program: 'A' });
});

// An empty catalogue differs from none: with [] the prefix "kids-" marks an id it lacks as
// foreign, with undefined nothing is judged yet.
test.for([
  ['challenge', 'news', courses, 'library'],
  ['learner-space', '', courses, 'profile'],
  ['watch', 'kids-song', courses, 'library'],
  ['content', 'kids-unknown', [], 'library'],
  ['content', 'kids-unknown', undefined, 'content'],
  ['content', 'unknown', courses, 'content'],
  ['watch', 'kids-garden', courses, 'watch'],
] as const)('%s/%s leads where the edition allows', ([view, id, catalog, shown]) => {
  // The id lasts only as long as the view does.
  expect(summitRoute(view, id, catalog)).toEqual({ view: shown, id: shown === view ? id : '' });
});

test('bedtime listening takes only sound, published courses of the edition', () => {
  const unfit = [
    learnCourse('withdrawn', { isPublished: false }),
    learnCourse('damaged', { mediaIssue: true }),
    learnCourse('odd', { sourceId: 'a/b' }),
    learnCourse('cut-off', {
      sourceSystem: 'kids',
      catalogGroup: 'slow',
      sourceId: 'content-slow-english-0014-1c1618a8',
    }),
  ];
  expect(idsOf([...courses, ...unfit].filter(bedtimeEligible))).toEqual(['news', 'kids-garden']);
});
