// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { startAppState, state } from '../../core/state';
import { syncSourceAccounts, syncV3Profile } from './profile_sync';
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
  answerWith({ [PROFILE]: { profile } });
  await syncV3Profile();
  expect(state.v3Experience).toBe(experience);
});

test('the source identities may fail, the profile may not', async () => {
  answerWith({ [PROFILE]: [{ complete: true }, refusal(500)], [SCOPES]: [scopes, refusal(500)] });
  await Promise.all([syncV3Profile(), syncSourceAccounts()]);
  expect(state.v3SourceAccounts).toEqual(scopes.sourceAccounts);
  await syncSourceAccounts();
  await expect(syncV3Profile()).rejects.toMatchObject({ status: 500 });
  expect([state.v3Profile?.complete, state.v3SourceAccounts]).toEqual([true, {}]);
});

test('a profile that arrives for a former account is dropped', async () => {
  const profile = lateReply();
  answerWith({ [PROFILE]: profile.reply, [SCOPES]: scopes });
  const sync = Promise.all([syncV3Profile(), syncSourceAccounts()]);
  state.account = { userId: 'b', phone: '' };
  profile.send({ complete: true });
  await sync;
  expect([state.v3Profile, state.v3SourceAccounts]).toEqual([undefined, {}]);
});
