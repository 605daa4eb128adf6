// A sign-in ends in a fresh load of the page, at the place that the return context names.

import { useMagazinePlayer } from '../../catalogue/magazine/issues';
import { readAccountSession, sourceAccountId } from '../../core/session/account_session';
import { accountHeaders } from '../../core/session/device';
import { browserLearnerId, learnerUrl } from '../../core/session/learner_scope';
import { asList, isRecord } from '../../core/values/outside';
import { replaceHash } from '../../core/routing/page_address';
import type { View } from '../../core/routing/routes';
import { leaveWayIn } from '../../core/routing/way_in';
import { forgetSession } from '../../core/storage/persistence';
import { state } from '../../core/state';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import { failureMessage, fetchJsonPayload, requireJson, uncachedRequest } from '../../core/session/transport';
import { learnerProfileAddress, readLearnerProfileReply } from '../profile/learner_profile';
import {
  clearReturnContext,
  readReturnContext,
  rememberAskedPage,
  type AccountReturnContext,
  type PlanReturn,
} from '../return_context';

/** Set once the test account has been through the sign-in screen on this device. */
const ACCOUNT_WELCOME_KEY = 'bcnAccountWelcomeV2';

interface Destination {
  hash: string;
  /** Only set when the learner is known to belong to the account that is signed in now. */
  learner?: string;
  /** A page that has asked for the sign-in, and to which "back" need not lead. */
  along?: View;
}

const home: Destination = { hash: 'home' };

const reloadAfterAccount = ({ hash, learner = '', along }: Destination): void =>
  leaveWayIn({ address: learnerUrl(`#${hash}`, learner), along, reloads: true });

const readAsAccount = (address: string) => fetchJsonPayload(address, uncachedRequest(accountHeaders()));

/** A plan's task may be taken up again only for the same account, learner, assessment and course version. */
const planStillStands = async (plan: PlanReturn): Promise<boolean> => {
  if (plan.learner !== browserLearnerId()) return false;
  const { user } = await readAsAccount('/api/auth/me');
  if (sourceAccountId(readAccountSession(user)) !== plan.account) return false;

  const [profile, catalog] = await Promise.all([
    readAsAccount(learnerProfileAddress(plan.account, plan.learner)).then(readLearnerProfileReply),
    readAsAccount('/api/v3/catalog'),
  ]);
  const isPublished = asList(catalog.courses)
    .filter(isRecord)
    .some(
      ({ id, contentVersion, status }) =>
        id === plan.course && contentVersion === plan.contentVersion && status === 'published',
    );
  const sameAssessment = (profile.latestCompletedAssessment?.id ?? '') === plan.assessmentId;
  return profile.complete && sameAssessment && isPublished && plan.learner === browserLearnerId();
};

const destinationOf = async (context: AccountReturnContext, accountPreserved: boolean): Promise<Destination> => {
  const learner = accountPreserved ? browserLearnerId() : '';
  switch (context.type) {
    case 'plan':
      // The film of the task was opened from the plan.
      return (await planStillStands(context).catch(() => false))
        ? { hash: 'my-plan', learner: context.learner, along: 'watch' }
        : home;
    case 'checkin':
      return { hash: 'checkin' };
    case 'page':
      return { hash: context.hash };
    case 'magazine':
      return useMagazinePlayer(context.id) ? { hash: `magazine/${context.id}` } : home;
    case 'connection':
      return accountPreserved ? { hash: context.returnView === 'library' ? 'library' : 'profile', learner } : home;
    case undefined: {
      // The record comes from storage, so only plain names may reach the address.
      const { course, route, mode = '' } = context;
      if (!/^[\w-]+$/.test(course)) return home;
      if (route === 'content') return { hash: `content/${course}`, learner };
      return { hash: /^[a-z]+$/.test(mode) ? `watch/${course}/${mode}` : `watch/${course}`, learner };
    }
  }
};

/**
 * Uses up the return context. The old owner leaves the page at once, so that none of their records are sent into the
 * new session while the next place is being found.
 */
export const finishAccountSignIn = async ({ accountPreserved }: { accountPreserved: boolean }): Promise<void> => {
  const { hash } = location;
  rememberAskedPage();
  const context = readReturnContext();
  clearReturnContext();
  if (!accountPreserved) forgetSession();
  const destination = context ? await destinationOf(context, accountPreserved) : home;
  // A visitor who has left the sign-in screen during the checks is not led away.
  if (location.hash === hash) reloadAfterAccount(destination);
  else location.reload();
};

/** Enters the test account whose number and code a local server hands out. */
export const signInToPreview = async ({ phone, code }: { phone: string; code: string }): Promise<void> => {
  const body = { phone, smsCode: code, acceptedTerms: true };
  await fetchJsonPayload('/api/auth/sms/login', uncachedRequest(accountHeaders(), body), 0)
    .then(requireJson)
    .catch((failure) => {
      throw new Error(failureMessage(failure, '暂时无法进入'));
    });
  forgetSession();
  tryStore(deviceStorage(), ACCOUNT_WELCOME_KEY, '1');
  reloadAfterAccount({ hash: 'learner-info' });
};

/**
 * For an installation that keeps its records on the device: it starts in the test account, and offers the sign-in once.
 */
export const offerSignInOnce = (): void => {
  const { supportConfig: config, account } = state;
  if (config?.storageMode !== 'device' || (account?.phone ?? '') !== config.developmentLogin.phone) return;
  if (deviceStorage().getItem(ACCOUNT_WELCOME_KEY)) return;
  if (tryStore(deviceStorage(), ACCOUNT_WELCOME_KEY, '1')) replaceHash('login');
};
