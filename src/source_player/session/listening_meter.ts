// What the film's lease reports: how many seconds were heard, and when a heartbeat is due. Times are milliseconds of
// the monotonic clock.

import type { LeaseHealth } from '../../player/lease_health';

const HEARTBEAT_INTERVAL = 10_000;
const HEARTBEAT_SECONDS = 10;
/** Seconds. The meter is read every second, but a throttled timer may come much later. */
const LONGEST_STEP = 2;
/** If the media time has advanced by more than this many times its rate, it has jumped. */
const JUMP_FACTOR = 2.5;

export interface ListeningSample {
  time: number;
  at: number;
}

export const countListened = (sample: ListeningSample, previous: ListeningSample | undefined, rate: number): number => {
  if (!previous) return 0;
  const mediaAdvance = sample.time - previous.time;
  const wallAdvance = (sample.at - previous.at) / 1000;
  return mediaAdvance > JUMP_FACTOR * rate ? 0 : Math.max(0, Math.min(mediaAdvance, wallAdvance, LONGEST_STEP));
};

export const heartbeatDue = ({ refreshedAt, retryAt }: LeaseHealth, seconds: number, now: number): boolean =>
  now >= retryAt && (seconds >= HEARTBEAT_SECONDS || now - refreshedAt >= HEARTBEAT_INTERVAL);
