import { expect, test } from 'vitest';
import { experienceCues, normalizeExperience, selectExperienceCourse } from './short_experience';

test('odd wishes become the usual ones', () => {
  expect(normalizeExperience({ goal: 'constructor', minutes: 7 })).toEqual({ goal: 'real', minutes: 5 });
  expect(normalizeExperience({ goal: 'daily', minutes: '20' })).toEqual({ goal: 'daily', minutes: 20 });
});

test.for([
  { goal: 'study', minutes: 10, expected: 'science' },
  { goal: 'real', minutes: 10, expected: 'news-a' },
  { goal: 'real', minutes: 20, expected: 'news-long' },
  { goal: 'daily', minutes: 10, expected: 'news-a' },
])('the goal $goal with $minutes minutes gets $expected', ({ expected, ...wishes }) => {
  const courses = [
    { id: 'draft', status: 'draft', title: 'Easy science news', durationMinutes: 10 },
    { id: 'hard', title: 'News', durationMinutes: 10, level: 4 },
    { id: 'science', channel: 'Science Now', durationMinutes: 12, level: 3 },
    { id: 'news-b', learnerCategory: '新闻与世界', durationMinutes: 10 },
    { id: 'news-a', title: 'News', durationMinutes: 10, level: 1 },
    { id: 'news-long', title: 'News', durationMinutes: 19 },
  ];
  expect(selectExperienceCourse(courses, wishes)?.id).toBe(expected);
});

test('the time decides how many lines are practised, and unfit lines are passed over', () => {
  const flaws = [{}, { end: 32 }, { en: '' }, { sourceLanguage: 'fallback' }, { end: 99, sourceEnd: 5 }, {}, {}];
  const cues = flaws.map((flaw, start) => ({ start, end: start + 1, text: '', en: 'Hello.', zh: '', ...flaw }));
  const starts = (minutes: number) => experienceCues(cues, minutes).map(({ start }) => start);
  expect([5, 10, 20].map(starts)).toEqual([[0], [0, 4, 5], [0, 4, 5, 6]]);
});
