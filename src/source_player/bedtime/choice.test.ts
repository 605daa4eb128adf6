/*
 * Checks how the next story is picked and how recommendations are ranked, and also the series ids
 * from `courseSeries`, which the ranking uses to recognise a familiar series.
 */
import { expect, test } from 'vitest';
import { courseSeries } from '../../catalogue/series';
import { idsOf, kidsCourse, learnCourse } from '../../catalogue/test_courses';
import { bedtimeRecommendations, nextBedtimeTrack } from './choice';

// No random source is passed, so the shuffle rows leave at most one candidate. An unknown current
// story has index -1, and the queue then starts at its first entry.
test.for([
  ['abc', 'a', {}, 'b'],
  ['abc', 'z', { repeat: false }, 'a'],
  ['abc', 'c', {}, 'a'],
  ['abc', 'c', { repeat: false }, ''],
  ['abc', 'a', { order: 'shuffle', visited: ['b'] }, 'c'],
  ['abc', 'a', { order: 'shuffle', visited: ['b', 'c'], repeat: false }, ''],
  ['ab', 'a', { order: 'shuffle', visited: ['a', 'b'] }, 'b'],
  ['a', 'a', { order: 'shuffle' }, 'a'],
  ['', 'a', {}, ''],
] as const)('in %s, after %s with %j comes "%s"', ([letters, current, order, next]) => {
  expect(nextBedtimeTrack(letters.split(''), current, order)).toBe(next);
});

test('what the learner is used to comes first, then what is made for the night', () => {
  const kids = 'b'.repeat(64);
  const heard = JSON.stringify({ time: 5, duration: 60, updatedAt: '2026-03-01T13:00:00Z' });
  const catalog = [
    learnCourse('news', { channel: '新闻' }),
    learnCourse('broken', { channel: '晚安故事', mediaIssue: true }),
    kidsCourse('song', 'slow', { channel: '儿歌' }),
    learnCourse('boat', { title: 'A Bedtime Story' }),
    kidsCourse('garden', 'slow', { channel: '花园' }),
  ];
  // The other stories get a broken record, which has to count as unheard. The heard one gains 4
  // for its series, the bedtime title 3 and the shared level 2, so the shuffle before sorting
  // cannot change the order.
  const storage = { getItem: (key: string) => (key === `bcnV3SourcePosition:kids:${kids}:self:garden` ? heard : '{') };
  const best = bedtimeRecommendations(catalog, { storage, sourceAccounts: { kids } });
  expect(idsOf(best)).toEqual(['kids-garden', 'boat', 'kids-song', 'news']);
});

test.for([
  [kidsCourse('a', 'slow', { seriesName: 'Farm' }), undefined],
  [kidsCourse('a', 'S1', { seriesName: 'Farm', title: 'The MOON Bakery Opens' }), 'moon-bakery'],
  [kidsCourse('a', 'S1', { catalogProgram: ' Farm ' }), 'source:Farm'],
  [kidsCourse('a', 'S1', { seriesName: '  ' }), 'unassigned'],
] as const)('series %#', ([course, id]) => expect(courseSeries(course)?.id).toBe(id));
