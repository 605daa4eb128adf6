/*
 * Checks under which day a course is listed and which cells a month's calendar has. Each case
 * passes its own clock, so the outcome does not depend on the day of the run. The dates are
 * remembered between calls, which is why one test moves the clock forwards and back over the same
 * events.
 */
import { expect, test } from 'vitest';
import type { Course, ReleaseEvent } from '../course';
import { learnCourse, release } from '../test_courses';
import { calendarDays, libraryTimelineDates } from './release_days';

const NOW = Date.parse('2026-03-10T12:00+08:00');
const own = { publishDate: '2026-03-01' };

// Each row holds the course's dates, the release events, the expected day and whether that day is
// an update. For example, 16:30 UTC on 1 March is 00:30 on 2 March in China, so the course moves
// to the 2nd.
test.for<[string, Partial<Course>, ReleaseEvent[], string, boolean]>([
  ['its own day', own, [], '2026-03-01', false],
  ['no day that does not exist', { publishDate: '2026-02-30' }, [], '', false],
  ['no day that is still to come', { publishDate: '2026-03-11' }, [], '', false],
  ['the day in China', { ...own, siteReleasedAt: '2026-03-01T16:30:00Z' }, [], '2026-03-02', true],
  ['the latest update', { siteUpdateDate: '2026-03-04', publishedAt: '2026-03-03' }, [], '2026-03-04', true],
  ['no update before its own day', { ...own, siteUpdateDate: '2026-02-27' }, [], '2026-03-01', false],
  ['no update after today', { ...own, siteUpdateDate: '2026-03-11' }, [], '2026-03-01', false],
  ['its newest release', own, [release('a', '2026-03-06'), release('a', '2026-03-05')], '2026-03-06', true],
  [
    'the first release of an id',
    own,
    [release('a', '2026-03-05', { id: 'one' }), release('a', '2026-03-06', { id: 'one' })],
    '2026-03-05',
    true,
  ],
  [
    'no supplement and no unproven release',
    own,
    [
      release('a', '2026-03-04', { kind: 'lesson' }),
      release('a', '2026-03-05', { evidenceRef: '' }),
      release('a', '2026-03-06', { status: 'draft' }),
    ],
    '2026-03-01',
    false,
  ],
])('a course is listed under %s', ([, members, events, day, updated]) => {
  const course = learnCourse('a', members);
  const { dateOf, isUpdate } = libraryTimelineDates(events, NOW);
  expect([dateOf(course), isUpdate(course)]).toEqual([day, updated]);
});

test('the day moves on the moment that a release or a new day has come, and back with the clock', () => {
  const course = learnCourse('a', { ...own, siteUpdateDate: '2026-03-11' });
  const events = [release('a', '2026-03-10T12:00:01+08:00')];
  const midnight = Date.parse('2026-03-11T00:00+08:00');
  // All calls share one events array, so only the clock can renew the remembered dates. The
  // release counts from its very second, NOW + 1000, and the update of 11 March from midnight in
  // China. The last NOW lies before the remembered span and must not get its answer.
  const days = [NOW, NOW + 1000, midnight - 1, midnight, NOW].map((now) =>
    libraryTimelineDates(events, now).dateOf(course),
  );
  expect(days).toEqual(['2026-03-01', '2026-03-10', '2026-03-10', '2026-03-11', '2026-03-01']);
});

// 1 February 2026 is a Sunday, so its first week begins on Monday 26 January, and five weeks reach
// 1 March. An anchor in another month, or one that does not exist, gives that first week.
test.for([
  ['2026-02', '2026-02-18', true, '2026-01-26', 35],
  ['2026-03', '', true, '2026-02-23', 42],
  ['2027-02', '', true, '2027-02-01', 28],
  ['2026-02', '2026-02-18', false, '2026-02-16', 7],
  ['2026-02', '2026-03-18', false, '2026-01-26', 7],
  ['2026-02', '2026-02-30', false, '2026-01-26', 7],
  ['2026-13', '', true, undefined, 0],
] as const)('the calendar of %s at "%s", expanded %s, begins on %s', ([month, anchor, expanded, first, length]) => {
  const cells = calendarDays(month, anchor, expanded);
  expect([cells[0]?.date, cells.length]).toEqual([first, length]);
});
