/*
 * Feeds the two readers of `records.ts` damaged input. Unsound list fields fall back one by one, a
 * resume record can be refused whole, and its position and deadline are judged separately. The
 * resume cases share a sound record written at `NOW` and change one thing in it.
 */
import { expect, test } from 'vitest';
import { bedtimeData, bedtimeResume } from './records';

test('a stored list keeps what is sound', () => {
  const many = Array.from({ length: 250 }, (_, index) => `story-${index}`);
  // 502 entries shrink to 250 distinct valid ids, then to the limit of 200. The text '45' is no
  // listed number, so `minutes` becomes 30.
  const list = bedtimeData({ queue: ['a b', 7, ...many, ...many], saved: 'a', order: 'random', minutes: '45' });
  expect(list).toMatchObject({ queue: many.slice(0, 200), saved: [], order: 'sequence', repeat: true, minutes: 30 });
});

const NOW = Date.parse('2026-03-01T13:00:00Z');
const position = {
  courseId: 'boat',
  sourceSystem: 'learn',
  sourceId: 'boat',
  accountKey: 'a'.repeat(64),
  time: 20,
  duration: 600,
  ended: false,
};
const writtenIn = (delay: number) => ({ updatedAt: new Date(NOW + delay).toISOString() });
const resume = (changes: object) =>
  bedtimeResume({ version: 1, current: 'boat', position, deadline: NOW + 5, ...writtenIn(0), ...changes }, 'boat', NOW);

test.for([{ version: 2 }, { current: 'lake' }, { updatedAt: 'last night' }, writtenIn(61_000)])(
  'a resume record with %j is ignored',
  (changes) => expect(resume(changes)).toBeUndefined(),
);

test.for([{ courseId: 'lake' }, { time: 601 }, { duration: 86_401 }, { accountKey: 'A'.repeat(64) }, { time: '20' }])(
  'a position with %j is dropped, and the timer kept',
  (changes) =>
    expect(resume({ position: { ...position, ...changes } })).toEqual({ deadline: NOW + 5, stopAtEnd: false }),
);

// The limit is one hour after `updatedAt`, here `NOW`, and is itself allowed.
test.for([
  [NOW - 1, NOW - 1],
  [NOW + 3_600_000, NOW + 3_600_000],
  [NOW + 3_600_001, 0],
  [1.5, 0],
])('the deadline %d is read as %d', ([stored, deadline]) => {
  expect(resume({ deadline: stored })).toEqual({ position, deadline, stopAtEnd: false });
});
