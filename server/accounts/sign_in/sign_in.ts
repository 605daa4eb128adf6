// The account actions of the current interface: signing in, registering, codes, and connecting a course service.

import type { FastifyReply, FastifyRequest } from 'fastify';
import * as v from 'valibot';
import { CONTENT_SOURCES, type ContentSource } from '../../../src/core/session/account_session';
import { Refusal } from '../../core/failures';
import { findSession, requireSession, type Session } from '../../core/guard';
import { readBody, text } from '../../core/input';
import type { RouteFamily, Services } from '../../core/services';
import { addIdentity, type Account } from '../accounts';
import { connectedSources, connectSource, savedConnections } from './connections';
import {
  credentialsSchema,
  enterAsNew,
  enterByPassword,
  enterBySms,
  requireTerms,
  resetPassword,
  sendCode,
  sendDeviceCode,
} from './proofs';
import { openSession } from '../sessions';

const source = v.picklist(CONTENT_SOURCES);

/**
 * One schema serves all actions. The defaults let a simple one, such as sending a code, leave out
 * the fields about devices and sources.
 */
const actionSchema = v.object({
  ...credentialsSchema.entries,
  confirmReplacement: v.optional(v.boolean(), false),
  replaceDeviceId: v.optional(text(200), ''),
  recoverySource: v.optional(source, 'learn'),
  requiredSource: v.optional(source),
  accountIntent: v.optional(v.picklist(['signin', 'connect', 'switch']), 'signin'),
});

type Action = v.InferOutput<typeof actionSchema>;

/**
 * Every action passes through here, so even asking for a code requires the accepted terms. The two
 * "remembered" routes read their bodies themselves.
 */
const readAction = (request: FastifyRequest): Action => {
  const action = readBody(request, actionSchema);
  requireTerms(action);
  return action;
};

const signedInReply = ({ store }: Services, session: Session, authority: ContentSource, accountPreserved: boolean) => ({
  appSignedIn: true,
  connectedSources: connectedSources(store, session),
  authority,
  accountPreserved,
});

/** The session that "connect" keeps. Undefined for other intents. */
const sessionToKeep = (services: Services, request: FastifyRequest, { accountIntent, requiredSource }: Action) => {
  // A "connect" that names no source has nothing to connect and is treated as an ordinary sign-in.
  if (accountIntent !== 'connect' || !requiredSource) return undefined;
  // Checked separately so that a signed-out "connect" gets its own code instead of the general
  // refusal of `requireSession`.
  if (!findSession(services, request)) throw new Refusal(401, 'APP_LOGIN_REQUIRED', '登录已失效，请重新登录。');
  return requireSession(services, request);
};

/**
 * What happens after a proof: the device signs in to the proved account, or that account lends its course identity to
 * the signed-in one.
 */
const entryFor = (services: Services, reply: FastifyReply, action: Action) => {
  // An id without the confirmation counts as no choice, so no device is signed out by it.
  const chosenDevice = () => (action.confirmReplacement ? action.replaceDeviceId : undefined);
  // Runs while the arguments of the `enter…` calls are built, so a signed-out "connect" is refused
  // before any password or code is looked at.
  const kept = sessionToKeep(services, reply.request, action);
  // Read before a new session is opened, for the comparison at the end. Signing in again to the
  // same account therefore also counts as preserved.
  const formerAccountId = findSession(services, reply.request)?.accountId;
  const { requiredSource } = action;
  return (account: Account) => {
    // A kept session skips `openSession`, so connecting neither changes the account nor meets the
    // device limit.
    const session = kept ?? openSession(services, reply, account, chosenDevice);
    // The identity goes to the proved account, and the session merely points at it. If A is signed
    // in and proves B, B gets the identity and A's session uses it.
    if (requiredSource) {
      addIdentity(services.store, account.id, requiredSource);
      connectSource(services.store, session, requiredSource, account.id);
    }
    return signedInReply(
      services,
      session,
      requiredSource ?? account.authSource,
      session.accountId === formerAccountId,
    );
  };
};

export const signInRoutes: RouteFamily = (app, services) => {
  const { store } = services;
  const onAction = (type: string, perform: (action: Action, reply: FastifyReply) => unknown) =>
    app.post(`/api/v3/account/${type}`, (request, reply) => perform(readAction(request), reply));

  onAction('signin', (action, reply) =>
    enterByPassword(services, reply.request, action, entryFor(services, reply, action)),
  );
  // A required source takes precedence over the recovery source, which is `learn` unless the body
  // says otherwise.
  onAction('sms-login', (action, reply) =>
    enterBySms(
      services,
      reply.request,
      action,
      action.requiredSource ?? action.recoverySource,
      entryFor(services, reply, action),
    ),
  );
  onAction('register', (action, reply) =>
    enterAsNew(services, reply.request, action, action.requiredSource ?? 'learn', entryFor(services, reply, action)),
  );
  // Gets no `entryFor`, so a reset never opens a session.
  onAction('reset-password', (action, reply) => resetPassword(services, reply.request, action));
  onAction('sms-send', ({ phone }) => sendCode(services, phone, 'entry'));
  // Kept apart from "entry", so a code sent for a new password cannot sign anyone in.
  onAction('reset-sms-send', ({ phone }) => sendCode(services, phone, 'security'));
  onAction('device-sms-send', (action, reply) => sendDeviceCode(services, reply.request, action));

  app.post('/api/v3/account/remembered/check', (request) => {
    const session = requireSession(services, request);
    const saved = savedConnections(store, session, readBody(request, v.object({ source })).source);
    return { candidates: saved.map(({ accountKey, phoneHint }) => ({ id: accountKey, phoneHint })) };
  });

  app.post('/api/v3/account/remembered/connect', (request) => {
    const session = requireSession(services, request);
    const choice = readBody(request, v.object({ source, candidate: text(200), confirmed: v.literal(true) }));
    // Searched only among the connections saved for this session. The holder comes from the saved
    // record, never from the body.
    const saved = savedConnections(store, session, choice.source).find((one) => one.accountKey === choice.candidate);
    if (!saved) throw new Refusal(404, 'CONNECTION_NOT_FOUND', '保存的课程连接已失效，请重新验证账号。');
    connectSource(store, session, choice.source, saved.holderId);
    return signedInReply(services, session, choice.source, true);
  });
};
