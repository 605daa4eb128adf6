// Finds out who is asking. The account only comes from the session cookie. Ids in headers and addresses are just
// checked against it.

import { createHash } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import { learningOwnerId } from '../../src/core/session/learner_scope';
import { Refusal } from './failures';
import { headerText, queryText } from './input';
import type { Owner } from './records';
import type { Services } from './services';

export const sessionCookie = 'learning_session';

export interface Session {
  id: string;
  accountId: string;
  deviceId: string;
}

export const digest = (text: string) => createHash('sha256').update(text).digest('hex');

/** The session id that the request's cookie claims. The session may not exist any more. */
export const claimedSessionId = (request: FastifyRequest) => digest(request.cookies[sessionCookie] ?? '');

/** The first request with a new cookie proves that it has arrived. That ends the session which the new one replaces. */
export const findSession = ({ store, now }: Services, request: FastifyRequest): Session | undefined => {
  const row = store.one<Session & { replacedId: string | null }>(
    'SELECT id, accountId, deviceId, replacedId FROM sessions WHERE id = ? AND expiresAt > ?',
    claimedSessionId(request),
    now(),
  );
  if (!row) return undefined;
  const { replacedId, ...session } = row;
  if (replacedId) {
    store.run('DELETE FROM sessions WHERE id = ?', replacedId);
    store.run('UPDATE sessions SET replacedId = NULL WHERE id = ?', session.id);
  }
  return session;
};

export const signInRequired = () => new Refusal(401, 'AUTH_REQUIRED', '请先登录当前账号。');

/** The id under which the app knows an owner: the account id, or a compound one in a learner space. */
export const ownerId = ({ accountId, learnerId }: Owner) => learningOwnerId(accountId, learnerId);

const sessionInUse = (services: Services, request: FastifyRequest): Session => {
  const session = findSession(services, request);
  if (!session) throw signInRequired();
  if (services.store.one(`SELECT 1 FROM deletions WHERE accountId = ? AND state = 'pending'`, session.accountId)) {
    throw new Refusal(423, 'ACCOUNT_DELETING', '账号正在注销，请先完成注销。');
  }
  return session;
};

// If another tab has changed the account, an old tab must not write its records into the new account.
const refuseOtherAccount = (request: FastifyRequest, ownIds: string[]) => {
  const named = queryText(request, 'account');
  if (named !== undefined && !ownIds.includes(named)) {
    throw new Refusal(403, 'ACCOUNT_MISMATCH', '登录账号已变更，请刷新后重试。');
  }
};

/** For requests about the account as a whole. Refuses with 401, or with 423 while the account is being deleted. */
export const requireSession = (services: Services, request: FastifyRequest): Session => {
  const session = sessionInUse(services, request);
  refuseOtherAccount(request, [session.accountId]);
  return session;
};

/** For requests about one learner: the one in the address, or else in the header, or else the account's holder. */
export const requireLearner = (services: Services, request: FastifyRequest): Session & Owner => {
  const session = sessionInUse(services, request);
  const { accountId } = session;
  const learnerId = queryText(request, 'learner') ?? headerText(request, 'x-bcn-learner');
  refuseOtherAccount(request, [accountId, ownerId({ accountId, learnerId })]);
  if (learnerId && !services.store.one('SELECT 1 FROM learners WHERE id = ? AND accountId = ?', learnerId, accountId)) {
    throw new Refusal(403, 'LEARNER_SCOPE_REJECTED', '这个学习档案不属于当前账号。');
  }
  return { ...session, learnerId };
};
