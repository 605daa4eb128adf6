// The learner's profile as the app knows it, and the account's identity at each content source.

import { CONTENT_SOURCES, sourceAccountId } from '../../core/session/account_session';
import { v3Enabled } from '../../core/shell/appearance';
import { renderWhenIdle } from '../../core/shell/idle_redraw';
import { createAnswerOrder, rememberOwner } from '../../core/late_answers';
import { browserLearnerId } from '../../core/session/learner_scope';
import { asRecord, isText } from '../../core/values/outside';
import { signals } from '../../core/signals';
import { state, type AppState } from '../../core/state';
import { apiJson } from '../../core/session/transport';
import { noteSourceIdentities } from '../../core/storage/source_identities';
import { deviceStorage } from '../../core/storage/storage';
import {
  learnerProfileAddress,
  readLearnerProfileReply,
  saveLearnerProfile,
  type LearnerProfileReply,
} from './learner_profile';

const profileAnswers = createAnswerOrder(() =>
  syncV3Profile().then(
    () => renderWhenIdle('account'),
    () => undefined,
  ),
);

/** Makes a profile that was read or saved the current one. Its goal decides which experience the learner gets. */
const adoptProfile = (reply: LearnerProfileReply): void => {
  state.v3Profile = reply;
  if (reply.profile) state.v3Experience = reply.profile.goal === 'explore' ? 'interest' : 'summit';
};

/** The reply counts even if the form was left meanwhile, since the next save needs its revision. */
export const saveProfile = async (...details: Parameters<typeof saveLearnerProfile>): Promise<void> => {
  const isNewest = profileAnswers.change();
  const saved = await saveLearnerProfile(...details);
  if (!isNewest()) return;
  adoptProfile(saved);
  renderWhenIdle('account');
};

/** Takes in what the learner has just achieved, which a profile that is on its way may not know of. */
export const adoptAssessment = (
  results: Pick<LearnerProfileReply, 'latestResult' | 'latestCompletedAssessment' | 'pendingAttempt'>,
): void => {
  if (!state.v3Profile) return;
  profileAnswers.change()();
  Object.assign(state.v3Profile, results);
};

/** Adds to the account's identities at the content sources. */
export const adoptSourceAccounts = (accounts: AppState['v3SourceAccounts'] = {}): void => {
  state.v3SourceAccounts = { ...state.v3SourceAccounts, ...accounts };
  noteSourceIdentities(deviceStorage(), sourceAccountId(state.account), Object.values(accounts));
};

const profileAddress = () => learnerProfileAddress(sourceAccountId(state.account), browserLearnerId());

/** The older interface loads no profile at its start. Undefined for a learner who has not told the age. */
export const readLearnerAge = async (): Promise<number | undefined> => {
  const known = state.v3Profile ?? readLearnerProfileReply(await apiJson(profileAddress()));
  return known.profile?.age;
};

/** Never fails. Without the identities only those positions are missing that are stored under them. */
export const syncSourceAccounts = async (): Promise<void> => {
  if (!v3Enabled() || !state.authed) return;
  const sameOwner = rememberOwner();
  // Until the reply comes, nothing may be looked up under the identities of the account before.
  state.v3SourceAccounts = {};
  const reply = await apiJson('/api/v3/cloud/scopes').catch(() => null);
  if (!state.authed || !sameOwner()) return;
  const keys = asRecord(reply?.sourceAccounts);
  adoptSourceAccounts(
    Object.fromEntries(CONTENT_SOURCES.flatMap((source) => (isText(keys[source]) ? [[source, keys[source]]] : []))),
  );
  signals.sourceAccountsRead.announce();
  renderWhenIdle('account');
};

const readProfile = async (): Promise<void> => {
  if (!state.authed) return;
  const isNewest = profileAnswers.read();
  const read = apiJson(profileAddress()).then(readLearnerProfileReply);
  const profile = await (v3Enabled() ? read : read.catch(() => undefined));
  if (profile && state.authed && isNewest()) adoptProfile(profile);
};

let latestReading = Promise.resolve();

/**
 * Fails when the profile cannot be read, except in the older interface, which only chooses by it what suits the learner.
 */
export const syncV3Profile = (): Promise<void> => (latestReading = readProfile());

/** Never fails. Waits for a profile that is on its way, and without one knows no learners. */
export const knownLearners = async (): Promise<string[]> => {
  await latestReading.catch(() => undefined);
  return state.v3Profile?.learners.map(({ id }) => id) ?? [];
};
