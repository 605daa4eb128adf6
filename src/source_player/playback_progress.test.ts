/*
 * Checks which playback positions `takeInPosition` lets into a progress map, and what the entry
 * holds afterwards. The function changes the map it is given and returns whether it took the
 * position in, so the tests look at both. Times are counted back from one fixed moment, which lets
 * the expected timestamps match exactly.
 */
import { expect, test } from 'vitest';
import type { Course } from '../catalogue/course';
import { fingerprint, progressDirty, type ProgressMap } from '../core/learning/progress_merge';
import { takeInPosition } from './playback_progress';

const course: Course = { id: 'learn-bees', sourceSystem: 'learn', sourceId: 'bees' };

const now = Date.now();
/**
 * A negative count gives a future time: -30 lies half an hour after `now`.
 */
const minutesAgo = (minutes: number) => new Date(now - minutes * 60_000).toISOString();

test('a later position keeps the revision, takes over the milestones, and is pending', () => {
  const own = { courseId: course.id, time: 5, duration: 100, revision: 4, updatedAt: minutesAgo(9) };
  const progress: ProgressMap = {
    [course.id]: { ...own, _v3SyncedFingerprint: fingerprint(own) },
    bees: { watchPercent: 80, masteryReady: true, revision: 9, updatedAt: minutesAgo(5) },
  };
  const updatedAt = minutesAgo(1);
  expect(takeInPosition(progress, course, { time: 30, duration: 100, updatedAt })).toBe(true);
  // Time comes from the position and the milestones from the entry under `bees`, the course's
  // `sourceId`, but revision 4 stays although that entry has 9.
  expect(progress[course.id]).toMatchObject({ time: 30, watchPercent: 80, masteryReady: true, revision: 4, updatedAt });
  expect(progressDirty(progress[course.id])).toBe(true);
});

test.for([
  ['older than the entry', { time: 30, duration: 100, updatedAt: minutesAgo(6) }],
  ['that the account has had before it went on', { time: 30, duration: 100, updatedAt: minutesAgo(1), revision: 3 }],
  ['from the future', { time: 30, duration: 100, updatedAt: minutesAgo(-30) }],
  ['without a duration', { time: 30, duration: 0, updatedAt: minutesAgo(1) }],
  ['without a time', { time: NaN, duration: 100, updatedAt: minutesAgo(1) }],
] as const)('a position %s is refused', ([, position]) => {
  const known = { time: 5, duration: 100, updatedAt: minutesAgo(5), revision: 4 };
  const progress = { [course.id]: known };
  expect(takeInPosition(progress, course, position)).toBe(false);
  // `toBe` compares identity, so a refusal must not put even an equal copy in place.
  expect(progress[course.id]).toBe(known);
});

test.for([
  [
    'an unfinished lesson keeps the moment at which it was left',
    { time: 20, updatedAt: minutesAgo(90) },
    minutesAgo(90),
  ],
  ['a finished one is only a story now', { time: 100, updatedAt: minutesAgo(90) }, undefined],
  ['and so is an episode that was never opened', {}, undefined],
] as const)('heard in bed: %s', ([, entry, lessonAt]) => {
  const progress: ProgressMap = { [course.id]: { ...entry, duration: 100 } };
  // The second round meets an entry that already has a bedtime. `lessonAt` must still be 90
  // minutes ago then, not the 2 minutes of the first round.
  for (const minutes of [2, 1]) {
    const updatedAt = minutesAgo(minutes);
    takeInPosition(progress, course, { time: 50 - minutes, duration: 100, mode: 'audio', updatedAt });
    expect(progress[course.id]).toMatchObject({ bedtimeAt: updatedAt, updatedAt });
  }
  expect(progress[course.id]?.lessonAt).toBe(lessonAt);
});
