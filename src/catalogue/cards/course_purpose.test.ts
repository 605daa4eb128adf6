/*
 * Checks which subject decides a course's purpose, and the arithmetic of the practice estimate.
 */
import { expect, test } from 'vitest';
import { coursePracticeEstimate, coursePurpose } from './course_purpose';

// The learner's category outranks the plain one, and case is ignored.
test.for([
  { course: { category: '科学新闻' }, purpose: '科学话题' },
  { course: { learnerCategory: '播客听力', category: '新闻' }, purpose: '自然对话' },
  { course: { topic: 'POP CULTURE' }, purpose: '人物经历' },
  { course: {}, purpose: '先试听' },
])('$course is for $purpose', ({ course, purpose }) => {
  expect(coursePurpose({ id: 'a', ...course })).toContain(purpose);
});

test('a practice takes two to three times the episode, and is not guessed without its length', () => {
  // 7.25 rounds to 7.3; 14.5 and 21.75 are rounded up to 15 and 22.
  expect(coursePracticeEstimate({ id: 'a', durationMinutes: 7.25 })).toEqual({ media: 7.3, low: 15, high: 22 });
  expect(coursePracticeEstimate({ id: 'a' })).toBeNull();
});
