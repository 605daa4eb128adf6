import { expect, test } from 'vitest';
import { countListened, heartbeatDue, heartbeatRetry, isFresh, refreshedLease } from './listening_meter';

const lease = refreshedLease(0);

test.for([
  ['a second of playing', 1, 1000, 1, 1],
  ['double speed, by the clock', 2, 1000, 2, 1],
  ['half speed, by the film', 0.5, 1000, 0.5, 0.5],
  ['a late timer, cut short', 5, 5000, 2, 2],
  ['a seek ahead', 30, 1000, 1, 0],
  ['a seek back', -3, 1000, 1, 0],
  ['a stall', 0, 1000, 1, 0],
  ['a clock that was set back', 1, -1000, 1, 0],
] as const)('counts %s', ([, advance, elapsed, rate, seconds]) => {
  expect(countListened({ time: 50 + advance, at: 9000 + elapsed }, { time: 50, at: 9000 }, rate)).toBe(seconds);
});

test('a lease is fresh for less than 35 s', () => {
  expect([-1, 0, 34_999, 35_000].map((now) => isFresh(lease, now))).toEqual([false, true, true, false]);
});

test.for([
  [9.9, 9999, 0, false],
  [10, 5000, 0, true],
  [0, 10_000, 0, true],
  [12, 12_000, 12_001, false],
] as const)('%d s listened at %i ms, with a retry planned for %i: due %s', ([seconds, now, retryAt, due]) => {
  expect(heartbeatDue({ ...lease, retryAt }, seconds, now)).toBe(due);
});

test('a heartbeat is tried again after 2 s and after 4 s, and no third time', () => {
  const first = heartbeatRetry({ status: 503 }, lease, 10_000)!;
  const second = heartbeatRetry({ code: 'SOURCE_REQUEST_TIMEOUT' }, first, 19_000)!;
  expect([first.retryAt, second.retryAt]).toEqual([12_000, 23_000]);
  expect(heartbeatRetry({ status: 503 }, second, 23_000)).toBeUndefined();
});

test.for([
  [{ code: 'SOURCE_NETWORK_UNAVAILABLE' }, 33_000, true],
  [{ code: 'SOURCE_NETWORK_UNAVAILABLE' }, 33_001, false],
  [{ status: 429 }, 10_000, true],
  [{ status: 403 }, 10_000, false],
  [{ status: 409 }, 10_000, false],
] as const)('the failure %j at %i ms is tried again: %s', ([failure, now, retried]) => {
  expect(heartbeatRetry(failure, lease, now) !== undefined).toBe(retried);
});
