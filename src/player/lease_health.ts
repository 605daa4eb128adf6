// How long a playback lease is trusted, and when a failed heartbeat is tried again, for both players. Times are
// milliseconds of the monotonic clock.

import { failureStatus } from '../core/session/transport';

const LEASE_FRESH_FOR = 35_000;
const RETRY_STEP = 2000;
const MOST_RETRIES = 2;

/** 0 means that there was no answer. */
const transientStatuses = [0, 408, 429, 500, 502, 503, 504];

export interface LeaseHealth {
  /** The time of the last authorisation or heartbeat that succeeded. */
  refreshedAt: number;
  /** How many heartbeats have failed since. */
  failures: number;
  retryAt: number;
}

export const refreshedLease = (now: number): LeaseHealth => ({ refreshedAt: now, failures: 0, retryAt: 0 });

export const isFresh = ({ refreshedAt }: LeaseHealth, now: number): boolean =>
  now >= refreshedAt && now - refreshedAt < LEASE_FRESH_FOR;

/** The lease with its next try planned. Undefined when the failure is final. */
export const heartbeatRetry = (failure: unknown, health: LeaseHealth, now: number): LeaseHealth | undefined => {
  const failures = health.failures + 1;
  const retryAt = now + RETRY_STEP * failures;
  const inTime = retryAt - health.refreshedAt <= LEASE_FRESH_FOR;
  const isTransient = transientStatuses.includes(failureStatus(failure));
  return isTransient && failures <= MOST_RETRIES && inTime ? { ...health, failures, retryAt } : undefined;
};
