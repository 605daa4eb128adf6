// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { startAppState, state } from '../../core/state';
import { adoptAssessment, saveProfile, syncSourceAccounts, syncV3Profile } from './profile_sync';
import { answerWith, lateReply, refusal } from '../test_replies';
import { timedApiJson } from '../../core/session/transport';

const PROFILE = '/api/v3/learner-profile';
const SCOPES = '/api/v3/cloud/scopes';
const noResults = { latestResult: null, latestCompletedAssessment: null };
const scopes = { sourceAccounts: { learn: 'new-key' } };

// The old key is there so that the cases can tell identities that were cleared from identities
// that were never set.
beforeEach(() => {
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a' }, v3SourceAccounts: { kids: 'old-key' } });
});

// Only "explore" leads to "interest"; a profile without a goal gets "summit". Without a profile
// the experience is not touched and stays undefined.
test.for([
  [{ goal: 'explore' }, 'interest'],
  [{}, 'summit'],
  [null, undefined],
] as const)('the profile %o leads to the experience %s', async ([profile, experience]) => {
  answerWith({ [PROFILE]: { profile } });
  await syncV3Profile();
  expect(state.v3Experience).toBe(experience);
});

test('the source identities may fail, the profile may not', async () => {
  // The replies in a list are used up in turn: the first round succeeds and the second is refused.
  answerWith({ [PROFILE]: [{ complete: true }, refusal(500)], [SCOPES]: [scopes, refusal(500)] });
  await Promise.all([syncV3Profile(), syncSourceAccounts()]);
  expect(state.v3SourceAccounts).toEqual(scopes.sourceAccounts);
  await syncSourceAccounts();
  await expect(syncV3Profile()).rejects.toMatchObject({ status: 500 });
  // A failed reading keeps the profile from before, whereas the identities are emptied before
  // their request and stay so.
  expect([state.v3Profile?.complete, state.v3SourceAccounts]).toEqual([true, {}]);
});

test('a profile that arrives for a former account is dropped', async () => {
  const profile = lateReply();
  answerWith({ [PROFILE]: profile.reply, [SCOPES]: scopes });
  const sync = Promise.all([syncV3Profile(), syncSourceAccounts()]);
  // Nothing has been awaited yet, so the account changes before either reply can be taken in. The
  // old key is gone all the same, because it is cleared when the reading starts.
  state.account = { userId: 'b', phone: '' };
  profile.send({ complete: true });
  await sync;
  expect([state.v3Profile, state.v3SourceAccounts]).toEqual([undefined, {}]);
});

// The save gets an api of its own, so it does not use up the late reply that is meant for the
// reading.
test.for([
  [
    'a save',
    () => saveProfile(async () => ({ profile: { revision: 2 } }), PROFILE, { name: '' }, 1),
    { profile: { revision: 2 } },
  ],
  ['an assessment', () => adoptAssessment({ ...noResults, pendingAttempt: 'new' }), { pendingAttempt: 'new' }],
] as const)('a profile that was asked for before %s does not undo it', async ([, change, changed]) => {
  const late = lateReply();
  const earlier = { profile: { revision: 1 } };
  answerWith({ [PROFILE]: [earlier, late.reply] });
  await syncV3Profile();
  // Deliberately not awaited: the change has to fall between this request and its reply.
  const reading = syncV3Profile();
  await change();
  late.send(earlier);
  await reading;
  expect(state.v3Profile).toMatchObject(changed);
});

// The reply to the save knows nothing of the new attempt, so adopting it would lose "new". It is
// dropped, and a further reading brings the third reply, which holds both.
test('a save that is answered after an assessment leaves the revision for the next save', async () => {
  const late = lateReply();
  const both = { profile: { revision: 2 }, pendingAttempt: 'new' };
  answerWith({ [PROFILE]: [{ profile: { revision: 1 } }, late.reply, both] });
  await syncV3Profile();
  const saving = saveProfile(timedApiJson, PROFILE, { name: '' }, 1);
  adoptAssessment({ ...noResults, pendingAttempt: 'new' });
  late.send({ profile: { revision: 2 } });
  await saving;
  // saveProfile does not wait for that further reading, so the state has to be polled.
  await vi.waitFor(() => expect(state.v3Profile).toMatchObject(both));
});
