// Whether the server still knows this device's session, which may be ended from elsewhere: by a new password, by a
// sign-out of all devices, or together with the account.

import { findAll, isEditing } from '../core/elements';
import { every } from '../core/lifetime';
import type { JsonRecord } from '../core/values/outside';
import { replaceHash } from '../core/routing/page_address';
import { isSignInView } from '../core/routing/routes';
import { apiJson, failureCode, failureStatus, requireJson } from '../core/session/transport';
import { state } from '../core/state';

export const SESSION_ADDRESS = '/api/auth/me';
const RETRY_EVERY = 1000;

type SessionCheck = { is: 'verified'; reply: JsonRecord } | { is: 'signed-out' | 'learner-gone' };

/** Throws when the server gave no clear answer, which must never be taken for a sign-out. */
export const checkSession = async (request = () => apiJson(SESSION_ADDRESS)): Promise<SessionCheck> => {
  try {
    const reply = requireJson(await request());
    return reply.user ? { is: 'verified', reply } : { is: 'signed-out' };
  } catch (failure) {
    if (![401, 403].includes(failureStatus(failure))) throw failure;
    return { is: failureCode(failure) === 'LEARNER_SCOPE_REJECTED' ? 'learner-gone' : 'signed-out' };
  }
};

/** What a form holds would be lost. The sign-in screen's own is of no use to a session that has ended. */
const holdsTypedText = (): boolean =>
  !isSignInView(state.view) &&
  (isEditing() || findAll<HTMLTextAreaElement>(document, 'textarea').some(({ value }) => value !== ''));

let doubted = false;

/** After a refused request. A fresh start signs the device out, says so, and keeps what the owner has not sent yet. */
export const leaveEndedSession = async (): Promise<void> => {
  if (doubted || state.v3Booting || !state.authed) return;
  doubted = true;
  const hasEnded = await checkSession().then(
    ({ is }) => is !== 'verified' && state.authed,
    () => false,
  );
  if (!hasEnded) {
    doubted = false;
    return;
  }
  const leave = () => {
    if (holdsTypedText()) return;
    stop();
    // A visitor's home page has no sign-in form, and the sign-in leads back home anyway.
    if (state.view === 'home') replaceHash('login');
    location.reload();
  };
  const stop = every(RETRY_EVERY, leave);
  leave();
};
