// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CLOUD_EPOCH_KEY, readCloudEpoch } from '../../core/storage/restore_guard';
import { DAY } from '../../core/values/beijing_days';
import { createCloudLease } from './cloud_lease';

/**
 * Two leases over the same storage, each with its own tab id, stand for two open pages; the first
 * one holds the lease.
 */
const twoPages = () => {
  const pages = { first: createCloudLease(localStorage), second: createCloudLease(localStorage) };
  pages.first.take();
  return pages;
};

// The fake timers drive both the heartbeat and `Date.now()`, so a lease ages only when a test
// moves the time.
beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

// The last heartbeat falls at 600,000 ms, just before `abandon` stops it. At an age of 119,999 ms
// the lease is still fresh, so `second.handBack()` must leave it alone; one millisecond later it
// is stale.
test('a lease stays fresh while its page lives, and goes stale two minutes after the last heartbeat', () => {
  const { first, second } = twoPages();
  vi.advanceTimersByTime(600_000);
  first.abandon();
  vi.advanceTimersByTime(119_999);
  second.handBack();
  expect([first.otherPage(), second.otherPage()]).toEqual(['none', 'syncing']);
  vi.advanceTimersByTime(1);
  expect(second.otherPage()).toBe('interrupted');
});

// `syncing` is longer than `ready`, and only the padding to a common length keeps the second text
// from needing more room.
test('a lease finds room where the one before it lies, also on a full device', () => {
  const { first, second } = twoPages();
  const lengthThen = (step: () => void) => {
    step();
    return localStorage.getItem(CLOUD_EPOCH_KEY)?.length;
  };
  expect(lengthThen(first.handBack)).toBe(lengthThen(second.take));
});

// The lease now bears a time one day ahead of the clock, so a plain difference would count it as
// fresh until the clock caught up.
test('a clock that was set back makes nobody wait a day for a page that has ended', () => {
  const { first, second } = twoPages();
  first.abandon();
  vi.setSystemTime(Date.now() - DAY);
  expect(second.otherPage()).toBe('interrupted');
});

test.for([
  ['take', 'syncing'],
  ['handBack', 'ready'],
] as const)('a page that slept through the "%s" of another finds its lease lost', ([step, phase]) => {
  // `setSystemTime` moves the clock without firing timers, which is how a sleeping page misses its
  // heartbeats. The first page's heartbeat then fires during the 10,000 ms and must write nothing,
  // because the stored id is no longer its own.
  const { first, second } = twoPages();
  vi.setSystemTime(Date.now() + 120_000);
  second[step]();
  second.abandon();
  const left = readCloudEpoch(localStorage);
  vi.advanceTimersByTime(10_000);
  first.handBack();
  expect(first.isLost()).toBe(true);
  expect(readCloudEpoch(localStorage)).toEqual({ ...left, phase });
});

test('a page whose lock is gone has ended, however fresh its lease is', async () => {
  // Stands in for the browser's locks: a requested name stays held until the set is cleared.
  const held = new Set<string>();
  const locks = {
    request: (name: string, hold: () => unknown) => Promise.resolve(held.add(name) && hold()),
    query: async () => ({ held: [...held].map((name) => ({ name })) }),
  } as unknown as LockManager;
  const [first, second] = [createCloudLease(localStorage, locks), createCloudLease(localStorage, locks)];
  // `look` has to come before `take`, since the lease records whether its page already holds a
  // lock.
  await first.look();
  first.take();
  await second.look();
  expect(second.otherPage()).toBe('syncing');
  held.clear();
  await second.look();
  expect(second.otherPage()).toBe('interrupted');
});
