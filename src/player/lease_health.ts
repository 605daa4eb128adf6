// How long a playback lease is trusted, and when a heartbeat that failed is tried again. Both players ask here.
// Moments are milliseconds of the monotonic clock.

import { failureStatus } from '../core/session/transport';

const LEASE_FRESH_FOR = 35_000;
const RETRY_STEP = 2000;
const MOST_RETRIES = 2;

/** 0 stands for no answer at all. */
const transientStatuses = [0, 408, 429, 500, 502, 503, 504];

export interface LeaseHealth {
  /** The last authorisation or heartbeat that succeeded. */
  refreshedAt: number;
  /** Heartbeats that have failed since. */
  failures: number;
  retryAt: number;
}

export const refreshedLease = (now: number): LeaseHealth => ({ refreshedAt: now, failures: 0, retryAt: 0 });

export const isFresh = ({ refreshedAt }: LeaseHealth, now: number): boolean =>
  now >= refreshedAt && now - refreshedAt < LEASE_FRESH_FOR;

/** The lease with its next try planned, or nothing when the failure is final. */
export const heartbeatRetry = (failure: unknown, health: LeaseHealth, now: number): LeaseHealth | undefined => {
  const failures = health.failures + 1;
  const retryAt = now + RETRY_STEP * failures;
  const inTime = retryAt - health.refreshedAt <= LEASE_FRESH_FOR;
  const isTransient = transientStatuses.includes(failureStatus(failure));
  return isTransient && failures <= MOST_RETRIES && inTime ? { ...health, failures, retryAt } : undefined;
};
