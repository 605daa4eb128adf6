// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { startAppState, state } from '../../core/state';
import { syncV3Profile } from './profile_sync';
import { answerWith, lateReply, refusal } from '../test_replies';

const PROFILE = '/api/v3/learner-profile';
const SCOPES = '/api/v3/cloud/scopes';
const scopes = { sourceAccounts: { learn: 'new-key' } };

beforeEach(() => {
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a' }, v3SourceAccounts: { kids: 'old-key' } });
});

test.for([
  [{ goal: 'explore' }, 'interest'],
  [{}, 'summit'],
  [null, undefined],
] as const)('the profile %o leads to the experience %s', async ([profile, experience]) => {
  answerWith({ [PROFILE]: { profile }, [SCOPES]: scopes });
  await syncV3Profile();
  expect([state.v3Experience, state.v3SourceAccounts]).toEqual([experience, scopes.sourceAccounts]);
});

test('the source identities may fail, the profile may not', async () => {
  answerWith({ [PROFILE]: [{ complete: true }, refusal(500)], [SCOPES]: [refusal(500), scopes] });
  await syncV3Profile();
  await expect(syncV3Profile()).rejects.toMatchObject({ status: 500 });
  expect([state.v3Profile?.complete, state.v3SourceAccounts]).toEqual([true, {}]);
});

test('a profile that arrives for a former account is dropped', async () => {
  const profile = lateReply();
  answerWith({ [PROFILE]: profile.reply, [SCOPES]: scopes });
  const sync = syncV3Profile();
  state.account = { userId: 'b', phone: '' };
  profile.send({ complete: true });
  await sync;
  expect([state.v3Profile, state.v3SourceAccounts]).toEqual([undefined, {}]);
});
