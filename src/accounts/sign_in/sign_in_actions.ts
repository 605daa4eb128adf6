// What the sign-in screen's buttons do: each asks the server, changes the screen's state and has it shown.

import { accountHeaders } from '../../core/session/device';
import type { Lifetime } from '../../core/lifetime';
import type { JsonRecord } from '../../core/values/outside';
import { failureMessage } from '../../core/session/transport';
import {
  accountTransport,
  transportFailureText,
  type AccountAction,
  type AccountReply,
  type AccountRequestType,
} from './account_api';
import {
  accountRequest,
  applyCodeSent,
  applyPasswordReset,
  applyRefusal,
  clearFeedback,
  clearSecrets,
  draftProblem,
  entryProblem,
  isConnectingLogin,
  reconnectionProblem,
  sendsCode,
  type SignInScreen,
} from './screen_state';

const OFFLINE = '手机当前未联网，请连接 Wi-Fi 或移动网络后再登录。';

export interface SignInHost {
  /** When the lifetime ends, requests are aborted and nothing is shown any more. */
  lifetime: Lifetime;
  show: () => void;
  onSignedIn: (reply: Pick<AccountReply, 'accountPreserved'>) => Promise<void>;
  /** Whether the device is signed in to another account than the page's owner. */
  hasNewSession: () => Promise<boolean>;
}

export const createSignInActions = (
  screen: SignInScreen,
  { lifetime, show, onSignedIn, hasNewSession }: SignInHost,
) => {
  const ask = (type: AccountRequestType, body: JsonRecord): Promise<AccountReply> =>
    accountTransport(type, body, lifetime.signal).catch((failure: unknown) => {
      throw new Error(transportFailureText(failure));
    });

  // On a slow network the old page stays for seconds. An emptied form would look like a refusal by then.
  const leaveBy = async (startLoad: () => Promise<void>): Promise<void> => {
    await startLoad();
    screen.busy = 'load';
  };

  const whileBusy = async (busy: SignInScreen['busy'], work: () => Promise<void>): Promise<void> => {
    screen.busy = busy;
    screen.error = '';
    show();
    try {
      await work();
    } catch (failure) {
      // Although the reply was cut off, its cookie may have come, and the device is signed in.
      if (busy === 'entry' && (await hasNewSession())) await leaveBy(() => onSignedIn({ accountPreserved: false }));
      else screen.error = failureMessage(failure, '暂时无法完成，请重试');
    }
    if (screen.busy === 'load') return;
    screen.busy = undefined;
    show();
  };

  const send = async (action: AccountAction): Promise<AccountReply> => {
    const reply = await ask(action, accountRequest(action, screen));
    if (reply.authority && !screen.requiredSource) screen.source = reply.authority;
    if (reply.ok || reply.code !== 'APP_LOGIN_REQUIRED' || !isConnectingLogin(screen)) return reply;
    // The session that was to be kept has ended, so this is an ordinary sign-in from here on.
    screen.accountIntent = 'signin';
    screen.remembered = [];
    return send(action);
  };

  const enterUnless = async (problem: string, reply: AccountReply): Promise<void> => {
    screen.error = problem;
    if (problem || lifetime.ended) return;
    clearSecrets(screen);
    await leaveBy(() => onSignedIn(reply));
  };

  const perform = async (action: AccountAction): Promise<void> => {
    clearFeedback(screen);
    screen.error = navigator.onLine ? draftProblem(action, screen.draft) : OFFLINE;
    if (screen.error) return show();

    await whileBusy(sendsCode(action) ? 'code' : 'entry', async () => {
      const reply = await send(action);
      if (!reply.ok) applyRefusal(screen, action, reply, accountHeaders()['X-Device-Id'] ?? '');
      else if (sendsCode(action)) applyCodeSent(screen, reply);
      else if (action === 'reset-password') applyPasswordReset(screen);
      else await enterUnless(entryProblem(screen, reply), reply);
    });
  };

  /** Shows the form when the check fails, since that always works. */
  const checkRemembered = async (): Promise<void> => {
    clearFeedback(screen);
    screen.checkingRemembered = true;
    show();
    const reply = await ask('remembered/check', { source: screen.requiredSource }).catch(() => undefined);
    screen.remembered = reply?.ok ? reply.candidates : [];
    screen.checkingRemembered = false;
    show();
  };

  const connectRemembered = (candidate: string): Promise<void> =>
    whileBusy('entry', async () => {
      const reply = await ask('remembered/connect', { source: screen.requiredSource, candidate, confirmed: true });
      await enterUnless(reconnectionProblem(screen, reply), reply);
    });

  const enterPreview = (signIn: () => Promise<void>): Promise<void> => whileBusy('entry', () => leaveBy(signIn));

  return { perform, checkRemembered, connectRemembered, enterPreview };
};
