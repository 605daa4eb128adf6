/*
 * Checks that a review settles whether a course is offered, and that the fixed list of ids counts
 * only where there is none.
 */
import { expect, test } from 'vitest';
import { isContinuousReadingPilot } from './pilots';

const listed = 'bbc-learning-english-20260813-d9jzmlm72a8';

test.each([
  [{ id: listed }, true],
  [{ id: listed, continuousReadingReview: { status: 'needs-fix' } }, false],
  [{ id: 'bees', continuousReadingReview: { status: 'ready' } }, true],
  [{ id: 'bees' }, false],
])('a review decides before the list: %j', (course, offered) => {
  expect(isContinuousReadingPilot(course)).toBe(offered);
});
