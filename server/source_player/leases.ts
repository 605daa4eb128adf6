// Playback leases: one for each authorisation, kept by heartbeats. They limit how many devices of an account play at
// once, and record how long was listened.

import { randomUUID } from 'node:crypto';
import { DAY } from '../../src/core/values/beijing_days';
import type { ContentSource } from '../../src/core/session/account_session';
import { accountById } from '../accounts/accounts';
import { Refusal } from '../core/failures';
import type { Session } from '../core/guard';
import type { Services } from '../core/services';
import type { Store } from '../core/store';

/** The player gives up a lease after 35 s without an answer, which has to come before the server does. */
export const leaseLifetime = 45_000;
const logLifetime = 30 * DAY;
const playingDeviceLimit = 2;

/** Which session plays which content. */
export interface Playback {
  session: Session;
  source: ContentSource;
  contentId: string;
}

interface Lease {
  id: string;
  accountId: string;
  source: ContentSource;
  contentId: string;
  /** The sum of the seconds in all reports. */
  seconds: number;
  heartbeats: number;
  /** Above 1 if the player has repeated its stop. */
  stops: number;
  expiresAt: number;
}

/** Every lease, oldest first. */
export const leaseLog = (store: Store) =>
  store.all<Lease>(
    'SELECT id, accountId, source, contentId, seconds, heartbeats, stops, expiresAt FROM leases ORDER BY rowid',
  );

const refuseFurtherDevice = ({ store, now }: Services, { accountId, deviceId }: Session) => {
  if (accountById(store, accountId).admitsEveryDevice) return;
  const others = store.all(
    'SELECT DISTINCT deviceId FROM leases WHERE accountId = ? AND deviceId != ? AND stops = 0 AND expiresAt > ?',
    accountId,
    deviceId,
    now(),
  );
  if (others.length >= playingDeviceLimit) {
    throw new Refusal(409, 'PLAYBACK_LIMIT', `已有 ${playingDeviceLimit} 台设备正在播放，请先暂停其中一台。`);
  }
};

export const grantLease = (services: Services, { session, source, contentId }: Playback): string => {
  const { store, now } = services;
  return store.transaction(() => {
    refuseFurtherDevice(services, session);
    store.run('DELETE FROM leases WHERE accountId = ? AND expiresAt < ?', session.accountId, now() - logLifetime);
    const id = `lease-${randomUUID()}`;
    store.run(
      'INSERT INTO leases (id, accountId, deviceId, source, contentId, expiresAt) VALUES (?, ?, ?, ?, ?, ?)',
      id,
      session.accountId,
      session.deviceId,
      source,
      contentId,
      now() + leaseLifetime,
    );
    return id;
  });
};

interface Report extends Playback {
  playbackLease: string;
  seconds: number;
}

/**
 * Seconds also count on a lease that has ended, because the stop of a page that closes may arrive before its last
 * heartbeat.
 */
const book = (store: Store, counter: 'heartbeats' | 'stops', report: Report): boolean =>
  store.run(
    `UPDATE leases SET seconds = seconds + ?, ${counter} = ${counter} + 1
     WHERE id = ? AND accountId = ? AND deviceId = ? AND source = ? AND contentId = ?`,
    report.seconds,
    report.playbackLease,
    report.session.accountId,
    report.session.deviceId,
    report.source,
    report.contentId,
  ) > 0;

/** Books a heartbeat. Says whether the lease is still valid. */
export const renewLease = ({ store, now }: Services, report: Report): boolean =>
  store.transaction(() => {
    if (!book(store, 'heartbeats', report)) return false;
    const renewal = 'UPDATE leases SET expiresAt = ? WHERE id = ? AND stops = 0 AND expiresAt > ?';
    return store.run(renewal, now() + leaseLifetime, report.playbackLease, now()) > 0;
  });

export const endLease = ({ store }: Services, report: Report) => {
  book(store, 'stops', report);
};

/** The device's latest lease of the content that has not been stopped. Empty if there is none. */
export const newestOpenLease = (store: Store, { session, source, contentId }: Playback): string =>
  store.one<{ id: string }>(
    `SELECT id FROM leases WHERE accountId = ? AND deviceId = ? AND source = ? AND contentId = ? AND stops = 0
     ORDER BY rowid DESC`,
    session.accountId,
    session.deviceId,
    source,
    contentId,
  )?.id ?? '';
