// Checks whether the device's session still belongs to the page's owner. A new password or the end of the account may
// have closed it, and a sign-in whose answer was lost may have replaced it.

import { findAll, isEditing } from '../core/elements';
import { every } from '../core/lifetime';
import type { JsonRecord } from '../core/values/outside';
import { replaceHash } from '../core/routing/page_address';
import { isSignInView } from '../core/routing/routes';
import { readAccountSession, sourceAccountId } from '../core/session/account_session';
import { SESSION_ADDRESS } from '../core/session/learner_scope';
import { apiJson, failureCode, failureStatus, requireJson } from '../core/session/transport';
import { keepToast } from '../core/shell/toast';
import { state } from '../core/state';
import { ACCOUNT_CHANGED } from '../core/storage/restore_guard';

const RETRY_EVERY = 1000;
const CHECK_LIMIT = 7000;

type SessionCheck = { is: 'verified'; reply: JsonRecord } | { is: 'signed-out' | 'learner-gone' };

/** Fails if the server gives no clear answer, which must never count as a sign-out. */
export const checkSession = async (request = () => apiJson(SESSION_ADDRESS)): Promise<SessionCheck> => {
  try {
    const reply = requireJson(await request());
    return reply.user ? { is: 'verified', reply } : { is: 'signed-out' };
  } catch (failure) {
    if (![401, 403].includes(failureStatus(failure))) throw failure;
    return { is: failureCode(failure) === 'LEARNER_SCOPE_REJECTED' ? 'learner-gone' : 'signed-out' };
  }
};

/** A fresh start would lose what was typed into a form. */
const holdsTypedText = (): boolean =>
  isEditing() || findAll<HTMLTextAreaElement>(document, 'textarea').some(({ value }) => value !== '');

/**
 * What the device has in place of the owner's session. Undefined if it still has that session, or if the server gives
 * no clear answer.
 */
const strangeSession = async (): Promise<SessionCheck | undefined> => {
  const check = await checkSession(() => apiJson(SESSION_ADDRESS, undefined, CHECK_LIMIT)).catch(() => undefined);
  const account = check?.is === 'verified' && sourceAccountId(readAccountSession(check.reply.user));
  return account === sourceAccountId(state.account) ? undefined : check;
};

/** For a sign-in without a clear answer, whose cookie may have come. */
export const hasNewSession = async (): Promise<boolean> => (await strangeSession())?.is === 'verified';

let doubted = false;

/**
 * For a refused request. After a fresh start the page uses the session that the device has now. Unsent records are
 * kept.
 */
export const leaveLostSession = async (): Promise<void> => {
  if (doubted || state.v3Booting || !state.authed) return;
  doubted = true;
  const found = await strangeSession();
  if (!found || !state.authed) {
    doubted = false;
    return;
  }
  const isNewSession = found.is === 'verified';
  let signInWasShown = false;
  const leave = () => {
    const showsSignIn = isSignInView(state.view);
    signInWasShown ||= showsSignIn;
    // The sign-in screen leads on by itself. It may have ended the session, too, with the learner's new password.
    if (showsSignIn || holdsTypedText()) return;
    stop();
    if (isNewSession) keepToast(ACCOUNT_CHANGED);
    // A visitor's home page has no sign-in form. After the sign-in, the learner returns to it.
    else if (state.view === 'home' && !signInWasShown) replaceHash('login');
    location.reload();
  };
  const stop = every(RETRY_EVERY, leave);
  leave();
};
