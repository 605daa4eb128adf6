/*
 * Checks which position an episode goes on from, and which lessons are offered to go on with.
 * `played` dates a position of a 600 s episode from one shared `now`, so equal ages give exact
 * ties. Positions go straight into the choosing functions, or through `storageWith` under the key
 * that the tested code has to build, so a wrong key finds nothing.
 */
import { describe, expect, onTestFinished, test } from 'vitest';
import { readCourses } from '../../catalogue/course';
import { state } from '../state';
import {
  leftLessons,
  legacyMagazinePosition,
  savedCourseProgress,
  sourceResumePosition,
  storedSourcePosition,
} from './resume_positions';

const now = Date.now();
const identity = 'ab'.repeat(32);

/**
 * A negative `minutesAgo` dates the position in the future.
 */
const played = (time: number, minutesAgo = 0, more = {}) => ({
  time,
  duration: 600,
  updatedAt: new Date(now - minutesAgo * 60_000).toISOString(),
  ...more,
});

/**
 * `bedtimeAt` equals `updatedAt`, which marks a bedtime place, so the lesson counts as left at
 * `lessonAt`, one minute ago.
 */
const heardOnInBed = { ...played(20), bedtimeAt: played(0).updatedAt, lessonAt: played(0, 1).updatedAt };

/**
 * A string is stored as it stands, which lets a test store broken JSON.
 */
const storageWith = (positions: Record<string, object | string>) => ({
  getItem: (key: string) => {
    const stored = positions[key.replace('bcnV3SourcePosition:', '')];
    return typeof stored === 'object' ? JSON.stringify(stored) : (stored ?? null);
  },
});

const course = (sourceId: string, sourceSystem = 'learn') =>
  readCourses([{ id: `course-${sourceId}`, sourceId, sourceSystem }])[0]!;

// With a margin of 0.15 the end of 600 s begins at 599.85, between the 599.9 and the 599.8 below.
// A tie goes to the cloud because `newerPosition` gets it first.
test.for([
  ['the later one wins', played(10), played(300, 1), { time: 10 }],
  ['the cloud wins a tie', played(10), played(300), { time: 300 }],
  ['a date in the future counts for nothing', played(10, -60), played(300, 1), { time: 300 }],
  ['a position without a duration is none', played(10, 0, { duration: 0 }), played(300, 1), { time: 300 }],
  ['the cloud keeps the mode of the device', played(10, 1, { mode: 'audio' }), played(300), { mode: 'audio' }],
  ['a time beyond the end is the end', undefined, played(700), { time: 600, ended: true }],
  ['0.1 s before the end is the end', played(599.9), undefined, { ended: true }],
  ['0.2 s before the end is not', played(599.8), undefined, { ended: false }],
  ['a record may say that it has ended', played(5, 0, { ended: true }), undefined, { ended: true }],
] as const)('between device and cloud, %s', ([, device, cloud, choice]) => {
  expect(sourceResumePosition(device, cloud)).toMatchObject(choice);
});

test('two unsound positions give no choice', () => {
  expect(sourceResumePosition(played(-1), played(5, 0, { duration: NaN }))).toBeUndefined();
});

test.for([
  ['learn', 0, 20],
  ['learn', 1, 10],
  ['kids', 0, 10],
] as const)('a %s course with an entry of %i minutes ago under its source id stands at %i s', ([source, age, time]) => {
  // At an age of one minute both entries tie, and the one under the course id stays. For `kids`
  // the source id is not looked up, so even a newer entry there is ignored.
  const progress = { 'course-a': played(10, 1), a: played(20, age) };
  expect(savedCourseProgress(progress, course('a', source))?.time).toBe(time);
});

describe('positions on the device', () => {
  // Answers any key, so a test that finds nothing here shows that the arguments were refused
  // before the read.
  const everywhere = { getItem: () => JSON.stringify(played(1)) };

  test.for([
    ['its own', 'mine', 1],
    ['one from before positions named anybody', undefined, 1],
    ["none of another account's that has lent the identity", 'theirs', undefined],
  ] as const)('an account finds %s', ([, account, time]) => {
    // The account is shared state, so it is reset even when the expectation fails.
    onTestFinished(() => void (state.account = null));
    state.account = { userId: 'mine', phone: '' };
    const storage = { getItem: () => JSON.stringify(played(1, 0, { account })) };
    expect(storedSourcePosition(storage, course('a'), identity)?.time).toBe(time);
  });

  test('each learner has a key of their own, and old or damaged records are read with care', () => {
    const storage = storageWith({
      [`kids:${identity}:self:a`]: { time: '12.5', duration: '600', lastViewedAt: '2024-01-01' },
      [`kids:${identity}:little%20one:a`]: played(30),
      [`kids:${identity}:other:a`]: '{"time":',
    });
    const read = (learner?: string) => storedSourcePosition(storage, course('a', 'kids'), identity, learner);
    expect([read(), read('little one'), read('other')]).toMatchObject([
      { time: 12.5, duration: 600, updatedAt: '2024-01-01' },
      { time: 30 },
      undefined,
    ]);
  });

  test.for([identity.toUpperCase(), identity.slice(1), ''])('the identity %j has none', (unsound) => {
    expect(storedSourcePosition(everywhere, course('a'), unsound)).toBeUndefined();
  });

  test('a magazine issue is found under the key of its own page', () => {
    const storage = storageWith({ 'magazine:magazine-user.1:self:issue-7': played(40) });
    expect(legacyMagazinePosition(storage, 'bcn-magazine-issue-7', 'user.1')?.time).toBe(40);
  });

  // An issue number has one to six digits and no leading zero; an account is not empty and has no
  // blanks.
  test.for([
    ['bcn-magazine-issue-0', 'user'],
    ['bcn-magazine-issue-1234567', 'user'],
    ['bcn-magazine-issue-7', 'a user'],
    ['bcn-magazine-issue-7', ''],
  ] as const)('%s of the account %j has none', ([courseId, account]) => {
    expect(legacyMagazinePosition(everywhere, courseId, account)).toBeUndefined();
  });
});

// `a` is played only on the device and `b` only in the cloud; the last column gives their order.
// At 591 nine seconds remain, so the lesson is nearly over; at 590 exactly ten remain, and it
// still counts. A `watchPercent` of 100 counts as 600 s reached, though the time says 20.
test.for([
  ['the one left last, and then the other', played(10, 2), played(20, 1), 'ba'],
  ['two left at once, in their order', played(10), played(20), 'ab'],
  ['a lesson, even if another was heard in bed since', played(10, 0, { mode: 'audio' }), played(20, 1), 'b'],
  ['nothing that was only heard in bed', played(10, 0, { mode: 'audio' }), played(600), ''],
  ['a lesson that was heard on in bed', played(10, 5), heardOnInBed, 'ba'],
  ['none that was played to its end', played(10, 5), played(600), 'a'],
  ['nor one that was looked at again since', played(10, 5), played(20, 0, { watchPercent: 100 }), 'a'],
  ['nor one that was left in its last seconds', played(10, 5), played(591), 'a'],
  ['on this device neither', played(591), played(20, 5), 'b'],
  ['but one with ten seconds to go', played(590), played(20, 5), 'ab'],
  ['no completed one that was opened again', played(10), played(20, 5, { masteryCompleted: true }), 'a'],
  ['none at its start', played(0), played(20, 5), 'b'],
  ['none without a date', played(0), played(20, 0, { updatedAt: '' }), ''],
  ['one from a clock that runs ahead after the others', played(10, -60), played(20, 5), 'ba'],
] as const)('the lessons to go on with are %s', ([, onDevice, inCloud, expected]) => {
  const left = leftLessons(storageWith({ [`learn:${identity}:child:a`]: onDevice }), {
    courses: [course('a'), course('b')],
    sourceAccounts: { learn: identity },
    learner: 'child',
    progress: { 'course-b': inCloud },
  });
  expect(left.map(({ id }) => id.replace('course-', '')).join('')).toBe(expected);
});
