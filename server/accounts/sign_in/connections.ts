// Which course identities a signed-in device may use. The source service asks here before it plays anything.

import type { FastifyRequest } from 'fastify';
import { CONTENT_SOURCES, type ContentSource } from '../../../src/core/session/account_session';
import { Refusal } from '../../core/failures';
import { digest, requireSession, type Session } from '../../core/guard';
import type { Services } from '../../core/services';
import type { Store } from '../../core/store';
import { phoneHint } from '../accounts';

type SignedInDevice = Pick<Session, 'accountId' | 'deviceId'>;

const ofDevice = 'accountId = ? AND deviceId = ? AND source = ?';

/** All connections that the device has proved for this source, including the current one. */
export const savedConnections = (store: Store, { accountId, deviceId }: SignedInDevice, source: ContentSource) =>
  store
    .all<{ holderId: string; login: string; active: number }>(
      `SELECT holderId, login, active FROM connections JOIN accounts ON id = holderId WHERE ${ofDevice}`,
      accountId,
      deviceId,
      source,
    )
    .map(({ holderId, login, active }) => ({
      holderId,
      active: active === 1,
      accountKey: digest(`${source}:${holderId}`),
      phoneHint: phoneHint(login),
    }));

/** The identity by which the session is connected to the source: a key of 64 hex digits and a masked number. */
export const sourceConnection = (store: Store, session: SignedInDevice, source: ContentSource) => {
  const connection = savedConnections(store, session, source).find(({ active }) => active);
  return connection && { accountKey: connection.accountKey, phoneHint: connection.phoneHint };
};

/** For requests to a source's service. */
export const requireConnection = (services: Services, request: FastifyRequest, source: ContentSource) => {
  const session = requireSession(services, request);
  const connection = sourceConnection(services.store, session, source);
  if (!connection) throw new Refusal(401, 'SOURCE_AUTH_REQUIRED', '请先登录并连接课程账号。');
  return { session, connection };
};

export const connectedSources = (store: Store, session: SignedInDevice) =>
  CONTENT_SOURCES.filter((source) => sourceConnection(store, session, source));

/** The device still remembers the connection. */
export const disconnectSource = (store: Store, { accountId, deviceId }: SignedInDevice, source: ContentSource) => {
  store.run(`UPDATE connections SET active = 0 WHERE ${ofDevice}`, accountId, deviceId, source);
};

export const connectSource = (store: Store, session: SignedInDevice, source: ContentSource, holderId: string) =>
  store.transaction(() => {
    disconnectSource(store, session, source);
    const { accountId, deviceId } = session;
    store.run('INSERT OR REPLACE INTO connections VALUES (?, ?, ?, ?, 1)', accountId, deviceId, source, holderId);
  });
