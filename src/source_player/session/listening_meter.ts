// The rules of the playback lease: what counts as listened, when a heartbeat is due, and when one is tried again.
// Moments are milliseconds of the monotonic clock.

import { failureCode, failureStatus } from '../../core/session/transport';
import { SOURCE_NETWORK_UNAVAILABLE, SOURCE_REQUEST_TIMEOUT } from './source_requests';

const LEASE_FRESH_FOR = 35_000;
const HEARTBEAT_INTERVAL = 10_000;
const HEARTBEAT_SECONDS = 10;
const RETRY_STEP = 2000;
const MOST_RETRIES = 2;
/** Seconds. The meter is read every second, but a throttled timer may come much later. */
const LONGEST_STEP = 2;
/** The media has jumped when it advanced by more than this many times its rate. */
const JUMP_FACTOR = 2.5;

const transientStatuses = [408, 429, 500, 502, 503, 504];
const transientCodes = [SOURCE_NETWORK_UNAVAILABLE, SOURCE_REQUEST_TIMEOUT];

export interface ListeningSample {
  time: number;
  at: number;
}

export interface LeaseHealth {
  /** The last authorisation or heartbeat that succeeded. */
  refreshedAt: number;
  /** Heartbeats that have failed since. */
  failures: number;
  retryAt: number;
}

export const refreshedLease = (now: number): LeaseHealth => ({ refreshedAt: now, failures: 0, retryAt: 0 });

export const countListened = (sample: ListeningSample, previous: ListeningSample | undefined, rate: number): number => {
  if (!previous) return 0;
  const mediaAdvance = sample.time - previous.time;
  const wallAdvance = (sample.at - previous.at) / 1000;
  return mediaAdvance > JUMP_FACTOR * rate ? 0 : Math.max(0, Math.min(mediaAdvance, wallAdvance, LONGEST_STEP));
};

export const isFresh = ({ refreshedAt }: LeaseHealth, now: number): boolean =>
  now >= refreshedAt && now - refreshedAt < LEASE_FRESH_FOR;

export const heartbeatDue = ({ refreshedAt, retryAt }: LeaseHealth, seconds: number, now: number): boolean =>
  now >= retryAt && (seconds >= HEARTBEAT_SECONDS || now - refreshedAt >= HEARTBEAT_INTERVAL);

/** The lease with its next try planned, or nothing when the failure is final. */
export const heartbeatRetry = (failure: unknown, health: LeaseHealth, now: number): LeaseHealth | undefined => {
  const transient = transientStatuses.includes(failureStatus(failure)) || transientCodes.includes(failureCode(failure));
  const failures = health.failures + 1;
  const retryAt = now + RETRY_STEP * failures;
  const inTime = retryAt - health.refreshedAt <= LEASE_FRESH_FOR;
  return transient && failures <= MOST_RETRIES && inTime ? { ...health, failures, retryAt } : undefined;
};
