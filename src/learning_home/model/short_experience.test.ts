/*
 * Checks how wishes are normalized and which course then scores best.
 */
import { expect, test } from 'vitest';
import { normalizeExperience, selectExperienceCourse } from './short_experience';

test('odd wishes become the usual ones', () => {
  // `constructor` is inherited by every plain object, so this fails if the goal is looked up
  // without regard to own keys.
  expect(normalizeExperience({ goal: 'constructor', minutes: 7 })).toEqual({ goal: 'real', minutes: 5 });
  expect(normalizeExperience({ goal: 'daily', minutes: '20' })).toEqual({ goal: 'daily', minutes: 20 });
});

test.for([
  { goal: 'study', minutes: 10, expected: 'science' },
  { goal: 'real', minutes: 10, expected: 'news-a' },
  { goal: 'real', minutes: 20, expected: 'news-long' },
  { goal: 'daily', minutes: 10, expected: 'news-a' },
])('the goal $goal with $minutes minutes gets $expected', ({ expected, ...wishes }) => {
  // The draft would score 20 for each goal at 10 minutes, so it must be filtered out. For `real`
  // at 10 minutes news-a and news-b tie at 20, and the id decides.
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
