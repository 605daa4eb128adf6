// Opens and ends the sessions, each of which belongs to a cookie.

import { randomBytes } from 'node:crypto';
import type { FastifyReply } from 'fastify';
import { claimedSessionId, digest, findSession, sessionCookie, type Session } from '../core/guard';
import type { Services } from '../core/services';
import { identitiesOf, type Account } from './accounts';
import { connectSource, sourceConnection } from './sign_in/connections';
import { admitDevice, requestingDevice, type Replacement } from './sign_in/devices';

/**
 * 180 days, which is 15,552,000 seconds. The cookie takes seconds, while the stored expiry is in
 * milliseconds.
 */
const lifetimeSeconds = 180 * 24 * 60 * 60;
/**
 * Shared by setting and clearing, because a browser removes a cookie only if the path is the same.
 */
const cookieRules = { path: '/', httpOnly: true, sameSite: 'lax' } as const;

/**
 * Replaces the browser's session by a new one. Also connects the device to the account's own identities, unless it has
 * others already.
 */
export const openSession = (
  services: Services,
  reply: FastifyReply,
  account: Account,
  replacement: Replacement,
): Session => {
  const { store, now } = services;
  const device = requestingDevice(reply.request);
  // The token goes only into the cookie. The session's id is its digest, so the table does not
  // hold what a browser has to present.
  const token = randomBytes(32).toString('base64url');
  const session = { id: digest(token), accountId: account.id, deviceId: device.id };
  store.transaction(() => {
    // Comes first because it throws when no place is free; then no session is stored and no cookie
    // is set.
    admitDevice(store, account, device, replacement);
    store.run('DELETE FROM sessions WHERE expiresAt <= ?', now());
    const expiresAt = now() + lifetimeSeconds * 1000;
    const replacedId = claimedSessionId(reply.request);
    store.run('INSERT INTO sessions VALUES (?, ?, ?, ?, ?)', session.id, account.id, device.id, expiresAt, replacedId);
    for (const source of identitiesOf(store, account.id)) {
      if (!sourceConnection(store, session, source)) connectSource(store, session, source, account.id);
    }
  });
  reply.setCookie(sessionCookie, token, { ...cookieRules, maxAge: lifetimeSeconds });
  return session;
};

/**
 * Only the session ends. The device keeps its place and its connections, so the next sign-in finds
 * them again. The cookie is cleared even if there was no valid session.
 */
export const endSession = (services: Services, reply: FastifyReply) => {
  const session = findSession(services, reply.request);
  if (session) services.store.run('DELETE FROM sessions WHERE id = ?', session.id);
  reply.clearCookie(sessionCookie, cookieRules);
};
