/*
 * Checks with plain numbers how two samples become counted seconds and when a heartbeat is due,
 * without a video or timer.
 */
import { expect, test } from 'vitest';
import { refreshedLease } from '../../player/lease_health';
import { countListened, heartbeatDue } from './listening_meter';

// Film seconds, clock milliseconds, rate, result. The late timer gives min(5, 5, 2) = 2; the seek
// ahead gives 0, as 30 exceeds 2.5 × 1.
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

// In the last row 12 seconds would be enough, but the retry is still 1 ms away.
test.for([
  [9.9, 9999, 0, false],
  [10, 5000, 0, true],
  [0, 10_000, 0, true],
  [12, 12_000, 12_001, false],
] as const)('%d s listened at %i ms, with a retry planned for %i: due %s', ([seconds, now, retryAt, due]) => {
  expect(heartbeatDue({ ...refreshedLease(0), retryAt }, seconds, now)).toBe(due);
});
