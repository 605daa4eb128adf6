/*
 * Drives createProgressSync against a server whose requests stay open until the test answers or
 * fails them, so that each state between request and reply can be looked at. createDevice builds
 * the records, the switches and the helpers that answer; a test usually loads first, because
 * nothing is uploaded in the revisioned interface before a read has succeeded. Timers are fake, so
 * retries happen only when a test moves the clock. The last group turns `revisioned` off and
 * covers the legacy interface.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ProgressMap } from '../../core/learning/progress_merge';
import { ApiError } from '../../core/session/transport';
import { heldRequests } from '../test_replies';
import { createProgressSync } from './progress_exchange';

interface Upload {
  progress: ProgressMap;
  baseRevisions?: Record<string, number>;
}

const userId = 'me';
/**
 * The timestamp grows with the place, so in a merge the entry with the larger time is also the
 * later one: played(9) wins over played(2).
 */
const played = (time: number) => ({ time, updatedAt: new Date(time * 1000).toISOString() });
const courses = (count: number) => Object.fromEntries(Array.from({ length: count }, (_, id) => [`c${id}`, played(1)]));

const createDevice = (progress: ProgressMap = {}) => {
  const server = heldRequests<object>();
  const records = { progress };
  // The sync asks for these through functions, so a test can flip one while a request is open and
  // the code after the wait sees the new value.
  const is = { revisioned: true, current: true, online: true, visible: true, roomy: true };
  const sync = createProgressSync({
    records,
    userId,
    request: server.request,
    revisioned: () => is.revisioned,
    isCurrent: () => is.current,
    isOnline: () => is.online,
    isVisible: () => is.visible,
    save: () => is.roomy,
  });
  const nextUpload = () => server.bodies()[0] as Upload;
  const answerRead = (stored: ProgressMap = {}) => server.answer({ userId, progress: stored });
  // Plays a server that stores whatever was sent: each entry comes back one revision higher, from
  // 0 if it had none, and is named as accepted.
  const acceptUpload = () => {
    const sent = Object.entries(nextUpload().progress);
    const stored = sent.map(([id, entry]) => [id, { ...entry, revision: (entry.revision ?? 0) + 1 }]);
    return server.answer({ userId, progress: Object.fromEntries(stored), accepted: sent.map(([id]) => id) });
  };
  // The read has to come first in the list, since its request must be open before it can be
  // answered. The upload that follows the merge is still unanswered when this resolves.
  const load = (stored?: ProgressMap) => Promise.all([sync.read(), answerRead(stored)]);
  return { server, records, is, sync, nextUpload, answerRead, acceptUpload, load };
};

/** How long it takes until the next timer fires. */
const nextDelay = () => {
  // The fake timers move Date.now as well, so the difference is exactly the delay that was set.
  const start = Date.now();
  vi.advanceTimersToNextTimer();
  return Date.now() - start;
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// Before the first read, upload() returns read(), and calls during a read share its promise, so
// three calls make one request without a body. After the merge `theirs` is the server's own later
// entry and has nothing to send, while `mine` keeps its place of 9 and takes over revision 4 as
// its base.
test('the first upload waits for a read, and carries only what the server lacks', async () => {
  const { server, sync, answerRead, acceptUpload } = createDevice({ mine: played(9), theirs: played(1) });
  void Promise.all([sync.upload(), sync.upload(), sync.read()]);
  expect(server.bodies()).toEqual([undefined]);
  await answerRead({ mine: { ...played(2), revision: 4 }, theirs: { ...played(5), revision: 1 } });
  expect(server.bodies()).toEqual([
    { syncProtocol: 'v3-revision', progress: { mine: { ...played(9), revision: 4 } }, baseRevisions: { mine: 4 } },
  ]);
  expect(sync.status()).toBe('loading');
  await acceptUpload();
  expect([await sync.upload(), server.bodies(), sync.status()]).toEqual([true, [], 'synced']);
});

test('25 entries go up as 24 and then 1', async () => {
  const { server, nextUpload, acceptUpload, load } = createDevice(courses(25));
  await load();
  for (const size of [24, 1]) {
    // The second batch starts only after the first reply, so there is one open request at a time.
    expect([server.bodies().length, Object.keys(nextUpload().progress).length]).toEqual([1, size]);
    await acceptUpload();
  }
  expect(server.bodies()).toEqual([]);
});

// The acceptance covers the entry as it was sent, at 1 second. The place of 2 stays pending and
// takes revision 1 from the reply, and finishUpload looks for pending entries again without a
// timer.
test('an entry played on during its upload goes up again at once, on the new revision', async () => {
  const { records, nextUpload, acceptUpload, load } = createDevice({ c: played(1) });
  await load();
  records.progress.c = played(2);
  await acceptUpload();
  expect(nextUpload()).toMatchObject({ progress: { c: played(2) }, baseRevisions: { c: 1 } });
});

// With a copy the entry takes the server's revision 8 as its base. Without one, forgetRevisions
// sets it to 0, so that it is offered as new. Until the retry timer has fired, upload() answers
// false and sends nothing.
test.for([
  ['with an earlier copy', { c: { ...played(1), revision: 8 } }, 8],
  ['without a copy', {}, 0],
] as const)('after a conflict %s the entry is offered again, after a pause and a read', async ([, stored, base]) => {
  const { server, sync, nextUpload, answerRead, load } = createDevice({ c: { ...played(5), revision: 7 } });
  await load();
  await server.answer({ userId, progress: stored, accepted: [], conflicts: ['c'] });
  expect([await sync.upload(), server.bodies(), sync.status()]).toEqual([false, [], 'pending']);
  expect(nextDelay()).toBe(2000);
  await answerRead(stored);
  expect(nextUpload()).toMatchObject({ progress: { c: played(5) }, baseRevisions: { c: base } });
});

// Each of these replies makes ask() throw, but read() turns that into false instead of rejecting.
// The status is 'error' and not 'pending' because the device has no unsent entry.
test.for([
  ['another owner', { userId: 'other', progress: { c: played(1) } }],
  ['a list', { userId, progress: [played(1)] }],
  ['nothing', { userId }],
] as const)('a reply with the progress of %s is a failure', async ([, reply]) => {
  const { server, records, sync } = createDevice();
  const [merged] = await Promise.all([sync.read(), server.answer(reply)]);
  expect([merged, records.progress, sync.status()]).toEqual([false, {}, 'error']);
});

const refusal = new ApiError('未知字段', { status: 400 });
const heard = (time: number) => {
  const place = played(time);
  return { ...place, heardAt: place.updatedAt, bedtimeAt: place.updatedAt, lessonAt: '' };
};

test('a server that refuses unknown fields gets the places of bedtime stories and films all the same', async () => {
  const { server, records, sync, nextUpload, acceptUpload, load } = createDevice({ story: heard(5) });
  await load();
  expect(nextUpload().progress).toEqual({ story: { ...heard(5) } });
  await server.fail(refusal);
  // The three moments are present but undefined in this body; toEqual ignores such members, as
  // JSON does when the body is written.
  expect(nextUpload()).toEqual({
    progress: { story: played(5) },
    syncProtocol: 'v3-revision',
    baseRevisions: { story: 0 },
  });
  await acceptUpload();
  // The moments are dropped from the request only, so the record on the device still has them
  // after the merge.
  expect([records.progress.story, server.bodies(), sync.status()]).toMatchObject([heard(5), [], 'synced']);
  // The refusal is remembered once the shorter body has been stored, so this upload leaves the
  // moments out at the first attempt.
  records.progress.film = heard(6);
  void sync.upload();
  expect(nextUpload().progress).toEqual({ film: played(6) });
});

// The second attempt would go out under whoever is signed in by then, so offer() passes the
// failure on when the owner is no longer current.
test('a refused upload is not tried again in the name of another learner', async () => {
  const { server, is, load } = createDevice({ story: heard(5) });
  await load();
  is.current = false;
  await server.fail(refusal);
  expect(server.bodies()).toEqual([]);
});

// The delay doubles from 2 to 32 seconds, and 64 is cut to 60. Each timer starts the read that the
// next round fails. A successful read alone does not reset the delay; the stored upload does.
test('retries back off up to a minute, and start afresh after an upload that was stored', async () => {
  const { server, sync, answerRead, acceptUpload } = createDevice({ c: played(1) });
  void sync.read();
  for (const seconds of [2, 4, 8, 16, 32, 60, 60]) {
    await server.fail();
    expect(nextDelay()).toBe(seconds * 1000);
  }
  await answerRead();
  await acceptUpload();
  await Promise.all([sync.read(), server.fail()]);
  expect(nextDelay()).toBe(2000);
});

// Offline, no timer is set at all. Out of view, the timer is set and fires, but starts no read.
test.for(['online', 'visible'] as const)('a device that is not %s does not retry', async (condition) => {
  const { server, is, sync } = createDevice({ c: played(1) });
  is[condition] = false;
  await Promise.all([sync.read(), server.fail()]);
  vi.runAllTimers();
  expect([server.bodies(), sync.status()]).toEqual([[], 'pending']);
});

// The reply to the first 24 is discarded before the merge, the loop stops ahead of the 25th entry,
// and finishUpload leaves without setting a retry timer.
test('once the owner has left, a reply changes nothing and no further batch goes', async () => {
  const { server, records, is, acceptUpload, load } = createDevice(courses(25));
  await load();
  is.current = false;
  await acceptUpload();
  expect([records.progress, server.bodies(), vi.getTimerCount()]).toEqual([courses(25), [], 0]);
});

// The status follows the records in memory and the server's replies, so a failed save shows only
// in savedLocally.
test('a full device goes on synchronising, and knows that it holds no copy', async () => {
  const { is, sync, acceptUpload, load } = createDevice({ c: played(1) });
  await load();
  expect(sync.savedLocally).toBe(true);
  is.roomy = false;
  await acceptUpload();
  expect([sync.savedLocally, sync.status()]).toEqual([false, 'synced']);
});

test('an entry marked as in conflict is held back and keeps the status pending', async () => {
  const { server, sync, load } = createDevice({ c: { ...played(1), _v3Conflict: true } });
  await load();
  expect([server.bodies(), sync.status()]).toEqual([[], 'pending']);
});

describe('in the legacy interface', () => {
  // The reply names no user, which ask() checks only in the revisioned interface. The upload then
  // takes all records, including the one just received.
  test('a read, whoever it names, is followed by an upload of everything', async () => {
    const { server, is, sync } = createDevice({ mine: played(1) });
    is.revisioned = false;
    await Promise.all([sync.read(), server.answer({ progress: { theirs: played(2) } })]);
    expect(server.bodies()).toEqual([{ progress: { mine: played(1), theirs: played(2) } }]);
  });

  test('uploads carry the given entries, wait for each other, and are not retried', async () => {
    const { server, is, sync, acceptUpload } = createDevice(courses(2));
    is.revisioned = false;
    // Only the ids of the given entries matter. The contents come from the records, which is why
    // an empty `c0` goes up as played(1).
    const uploads = Promise.all([sync.upload({ c0: {} }), sync.upload({ c1: {} })]);
    // A queued upload starts in a promise callback, so pending callbacks have to run before its
    // request can be seen.
    await vi.advanceTimersByTimeAsync(0);
    expect(server.bodies()).toEqual([{ progress: { c0: played(1) } }]);
    // The failure becomes false for the first upload alone, and the one queued behind it still
    // goes.
    await server.fail();
    await acceptUpload();
    expect([await uploads, vi.getTimerCount()]).toEqual([[false, true], 0]);
  });
});
