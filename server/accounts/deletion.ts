// Deleting an account in steps: every course identity is verified (prepared), then the deletion starts for good.
// It stays pending, with the account locked, until the course services have confirmed it.

import { randomUUID } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import { CONFIRMATION, deletionEndpoint, deletionMessages } from '../../src/accounts/deletion/deletion_protocol';
import { isMobileNumber } from '../../src/accounts/sign_in/password_rule';
import { DAY } from '../../src/core/values/beijing_days';
import { CONTENT_SOURCES } from '../../src/core/session/account_session';
import { Refusal } from '../core/failures';
import { claimedSessionId, findSession, requireSession, signInRequired, type Session } from '../core/guard';
import { readBody, text } from '../core/input';
import type { RouteFamily, Services } from '../core/services';
import { accountById, identitiesOf, type Account } from './accounts';
import { passwordMatches } from './sign_in/passwords';
import { learnersOf } from './profiles';
import { sendCode } from './sign_in/proofs';
import type { SmsPurpose } from './sign_in/sms_codes';

const verificationLifetime = 10 * 60_000;
const receiptLifetime = 7 * DAY;

const source = v.picklist(CONTENT_SOURCES);
const confirmation = v.literal(CONFIRMATION);
/**
 * Both proofs default to an empty string, so a body without them passes the schema, and `prepare`
 * can answer with its own SOURCE_REAUTH_REQUIRED.
 */
const proofSchema = v.object({ password: v.optional(text(256), ''), smsCode: v.optional(text(16), '') });
const prepareSchema = v.object({ sourceCredentials: v.record(source, proofSchema), confirmation });
const commitSchema = v.object({ operationId: text(100), confirmation });

interface Deletion {
  operationId: string;
  state: 'prepared' | 'pending';
  expiresAt: number;
}

const refusal = (status: number, code: keyof typeof deletionMessages) =>
  new Refusal(status, code, deletionMessages[code]);

/**
 * The password decides when both proofs are given: a wrong password fails even beside a right
 * code. A code is matched against the login and the purpose, so the caller has to pass the purpose
 * it was sent for.
 */
const proves = (
  { smsCodes }: Services,
  account: Account,
  proof: v.InferOutput<typeof proofSchema>,
  purpose: SmsPurpose,
) =>
  proof.password
    ? passwordMatches(proof.password, account.passwordHash)
    : smsCodes.matches(account.login, purpose, proof.smsCode);

/**
 * Only the session that has passed a verification may use it. A deletion that has started may be finished by any
 * session.
 */
const deletionFor = ({ store, now }: Services, session: Session) => {
  // A row prepared by another session is not found, so the deletion shows as 'none' here. Once the
  // row is pending, the second half of the condition lets each session of the account find it.
  const deletion = store.one<Deletion>(
    `SELECT * FROM deletions WHERE accountId = ? AND (sessionId = ? OR state = 'pending')`,
    session.accountId,
    session.id,
  );
  if (!deletion) return { state: 'none' };
  // The moment of expiry itself counts as expired. Like 'none', this answer carries no
  // `operationId`, and `commit` relies on that to turn it down.
  if (deletion.state === 'prepared' && deletion.expiresAt <= now()) return { state: 'expired' };
  return { state: deletion.state, operationId: deletion.operationId };
};

const statusFor = (services: Services, session: Session) => {
  const { login, passwordHash } = accountById(services.store, session.accountId);
  const authMethods = [...(passwordHash ? ['password'] : []), ...(isMobileNumber(login) ? ['sms'] : [])];
  const deletion = deletionFor(services, session);
  const identities = identitiesOf(services.store, session.accountId);
  return { ...deletion, sources: identities.map((name) => ({ source: name, state: deletion.state, authMethods })) };
};

const deleteRows = ({ store, now }: Services, accountId: string) =>
  store.transaction(() => {
    const receipt = {
      state: 'deleted',
      sources: identitiesOf(store, accountId).map((name) => ({ source: name, state: 'deleted' })),
      deletedAccountIds: [accountId],
      deletedLearnerIds: learnersOf(store, accountId).map(({ id }) => id),
    };
    store.run('DELETE FROM deletionReceipts WHERE expiresAt <= ?', now());
    // Stores one copy under the id of each session of the account: three signed-in devices give
    // three rows. It has to run before the account is deleted, while its sessions can still be
    // selected, or `receiptFor` would have nothing to find.
    store.run(
      'INSERT INTO deletionReceipts SELECT id, ?, ? FROM sessions WHERE accountId = ?',
      JSON.stringify(receipt),
      now() + receiptLifetime,
      accountId,
    );
    store.run('DELETE FROM accounts WHERE id = ?', accountId);
    return receipt;
  });

const deleteAccount = (services: Services, accountId: string) => {
  // The log is wiped after the transaction, so a deletion that throws does not reach the wipe.
  const receipt = deleteRows(services, accountId);
  services.store.wipeLog();
  return receipt;
};

/** For a request without a session: the receipt, if the session's account has been deleted. */
const receiptFor = ({ store, now }: Services, request: FastifyRequest): unknown => {
  const row = store.one<{ receipt: string }>(
    'SELECT receipt FROM deletionReceipts WHERE sessionId = ? AND expiresAt > ?',
    claimedSessionId(request),
    now(),
  );
  if (!row) throw signInRequired();
  return JSON.parse(row.receipt);
};

const prepare = (services: Services, request: FastifyRequest) => {
  const { store, smsCodes, now } = services;
  const session = requireSession(services, request);
  const account = accountById(store, session.accountId);
  const { sourceCredentials } = readBody(request, prepareSchema);
  const identities = identitiesOf(store, account.id);
  // Each identity has to be proved before anything is written. The first one that fails ends the
  // request, so no row is stored and no code is spent, even if earlier identities passed.
  for (const name of identities) {
    const proof = sourceCredentials[name];
    if (!proof) throw refusal(400, 'DELETION_SOURCE_REQUIRED');
    if (!proof.password && !proof.smsCode) throw refusal(400, 'SOURCE_REAUTH_REQUIRED');
    if (!proves(services, account, proof, `deletion-${name}`)) throw refusal(403, 'DELETION_REAUTH_FAILED');
  }
  store.run(
    `INSERT OR REPLACE INTO deletions VALUES (?, ?, ?, 'prepared', ?)`,
    account.id,
    session.id,
    randomUUID(),
    now() + verificationLifetime,
  );
  // Comes after the checks, so a refused preparation spends no code. It runs for each identity,
  // also where a password was the proof.
  for (const name of identities) smsCodes.spend(account.login, `deletion-${name}`);
  return statusFor(services, session);
};

const commit = (services: Services, request: FastifyRequest) => {
  // The reply to an earlier commit may have been lost after the account was deleted. A repeated
  // commit then has no session, and gets the receipt instead of a plain demand to sign in.
  const session = findSession(services, request);
  if (!session) return receiptFor(services, request);
  // With no deletion or an expired one, the right side is undefined while the schema demands a
  // text, so the two differ and the request ends with 409. A pending deletion still matches, so
  // the same commit can be sent again.
  if (readBody(request, commitSchema).operationId !== deletionFor(services, session).operationId) {
    throw refusal(409, 'DELETION_PREPARE_EXPIRED');
  }
  // Asked anew at each commit. If the answer is no, the deletion turns pending, and a later commit
  // with the same id tries again.
  if (services.sourcesConfirmDeletion()) return deleteAccount(services, session.accountId);
  services.store.run(`UPDATE deletions SET state = 'pending' WHERE accountId = ?`, session.accountId);
  return statusFor(services, session);
};

export const deletionRoutes: RouteFamily = (app, services) => {
  const signedInAccount = (request: FastifyRequest) =>
    accountById(services.store, requireSession(services, request).accountId);

  app.get(`${deletionEndpoint}status`, (request) => {
    const session = findSession(services, request);
    return session ? statusFor(services, session) : receiptFor(services, request);
  });
  app.post(`${deletionEndpoint}prepare`, (request) => prepare(services, request));
  app.post(`${deletionEndpoint}commit`, (request) => commit(services, request));
  app.post(`${deletionEndpoint}sms-send`, (request) => {
    const { login } = signedInAccount(request);
    // The purpose contains the source, so `prepare` looks for this code under that source alone.
    return sendCode(services, login, `deletion-${readBody(request, v.object({ source })).source}`);
  });

  // The legacy interface deletes in one step.
  app.post('/api/auth/account/delete', (request) => {
    const account = signedInAccount(request);
    if (!proves(services, account, readBody(request, proofSchema), 'security'))
      throw refusal(403, 'DELETION_REAUTH_FAILED');
    const receipt = deleteAccount(services, account.id);
    services.smsCodes.spend(account.login, 'security');
    return receipt;
  });
};
