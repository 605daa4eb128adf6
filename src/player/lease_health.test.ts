/*
 * Checks when a lease counts as fresh and which failed heartbeats get another try. The cases share
 * one lease refreshed at 0, so each time passed in is also the lease's age.
 */
import { expect, test } from 'vitest';
import { heartbeatRetry, isFresh, refreshedLease } from './lease_health';

const lease = refreshedLease(0);

test('a lease is fresh for less than 35 s', () => {
  expect([-1, 0, 34_999, 35_000].map((now) => isFresh(lease, now))).toEqual([false, true, true, false]);
});

test('a heartbeat is tried again after 2 s and after 4 s, and no third time', () => {
  const first = heartbeatRetry({ status: 503 }, lease, 10_000)!;
  const second = heartbeatRetry({ code: 'SOURCE_REQUEST_TIMEOUT' }, first, 19_000)!;
  expect([first.retryAt, second.retryAt]).toEqual([12_000, 23_000]);
  expect(heartbeatRetry({ status: 503 }, second, 23_000)).toBeUndefined();
});

// A first failure at 33 000 plans its retry for 35 000, which the limit still includes; one at 33
// 001 would come too late.
test.for([
  [{ code: 'SOURCE_NETWORK_UNAVAILABLE' }, 33_000, true],
  [{ code: 'SOURCE_NETWORK_UNAVAILABLE' }, 33_001, false],
  [{ status: 429 }, 10_000, true],
  [{ status: 403 }, 10_000, false],
  [{ status: 409 }, 10_000, false],
] as const)('the failure %j at %i ms is tried again: %s', ([failure, now, retried]) => {
  expect(heartbeatRetry(failure, lease, now) !== undefined).toBe(retried);
});
