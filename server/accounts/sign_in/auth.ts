// The addresses under /api/auth/: who is signed in, signing out, and the account actions of the legacy interface.

import type { FastifyReply } from 'fastify';
import { requireLearner, requireSession } from '../../core/guard';
import { emptyBody, readBody } from '../../core/input';
import { accountOwner } from '../../core/records';
import type { RouteFamily } from '../../core/services';
import { accountById, accountSession, changePassword, type Account } from '../accounts';
import { replaceOldest } from './devices';
import { learnersOf } from '../profiles';
import { progressOf } from '../progress';
import {
  credentialsSchema,
  enterAsNew,
  enterByPassword,
  enterBySms,
  requireStrongPassword,
  requireTerms,
  resetPassword,
  sendCode,
  sendDeviceCode,
  withSmsCode,
  type Credentials,
} from './proofs';
import { endSession, openSession } from '../sessions';

export const authRoutes: RouteFamily = (app, services) => {
  const { store } = services;

  // The progress is that of the current learner, while the user is the whole account. If no
  // learner of the account has the owner's id, learningLearner is undefined and is left out of the
  // JSON.
  app.get('/api/auth/me', (request) => {
    const owner = requireLearner(services, request);
    return {
      user: accountSession(accountById(store, owner.accountId)),
      learningLearner: learnersOf(store, owner.accountId).find(({ id }) => id === owner.learnerId),
      progress: progressOf(store, owner),
    };
  });

  app.post('/api/auth/logout', (request, reply) => {
    readBody(request, emptyBody);
    endSession(services, reply);
    return {};
  });

  // All actions share one body schema, in which each field may be missing. So it is up to each
  // action to check the fields it needs.
  const onAction = (path: string, perform: (credentials: Credentials, reply: FastifyReply) => unknown) =>
    app.post(`/api/auth/${path}`, (request, reply) => perform(readBody(request, credentialsSchema), reply));

  // Takes the reply first and gives back the function that the proofs call with the proved
  // account. They call it inside their transaction, so when openSession refuses, an SMS code is
  // not used up.
  const signIn = (reply: FastifyReply) => (account: Account) => {
    const session = openSession(services, reply, account, replaceOldest);
    return { user: accountSession(account), progress: progressOf(store, accountOwner(session)) };
  };

  onAction('login', (credentials, reply) => enterByPassword(services, reply.request, credentials, signIn(reply)));
  // The terms are checked before the code, so a request without consent leaves the code usable.
  // Accounts created here or by registering get the source 'learn'.
  onAction('sms/login', (credentials, reply) => {
    requireTerms(credentials);
    return enterBySms(services, reply.request, credentials, 'learn', signIn(reply));
  });
  onAction('register', (credentials, reply) => {
    requireTerms(credentials);
    return enterAsNew(services, reply.request, credentials, 'learn', signIn(reply));
  });
  // A code is checked under the purpose for which it was sent: 'entry' for signing in by SMS and
  // registering, 'device' for a new device, 'security' for changing a password.
  onAction('sms/send', ({ phone }) => sendCode(services, phone, 'entry'));
  onAction('device/sms/send', (credentials, reply) => sendDeviceCode(services, reply.request, credentials));
  onAction('password/sms/send', ({ phone }) => sendCode(services, phone, 'security'));
  // Opens no session: after a reset the learner still has to sign in.
  onAction('password/reset', (credentials, reply) => resetPassword(services, reply.request, credentials));
  onAction('password/set', ({ password, smsCode }, reply) => {
    const { id: sessionId, accountId } = requireSession(services, reply.request);
    requireStrongPassword(password);
    // The code must belong to the number of the signed-in account. A phone in the body is ignored,
    // so a code for another number does not help.
    return withSmsCode(services, { phone: accountById(store, accountId).login, smsCode }, 'security', () => {
      changePassword(store, accountId, password, sessionId);
      // The account is read again, so that the reply shows its state after the change.
      return { user: accountSession(accountById(store, accountId)) };
    });
  });
};
