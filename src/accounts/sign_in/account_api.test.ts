// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest';
import { settings } from '../../core/settings';
import { answerWith, refusal } from '../test_replies';
import { accountTransport } from './account_api';

const staging = { 'X-BCN-Environment': 'staging' };

// The settings are shared by the whole module, and an empty marker turns the staging check off.
afterEach(() => void (settings.stagingMarker = ''));

// Each later row changes one condition of the first, and that alone must prevent the second
// attempt. A session that answers 200, for example, ends `dropDeadStagingSession` before the
// logout.
test.for([
  ['a dead session on the staging server', {}, true],
  ['a release', { marker: '' }, false],
  ['another server', { headers: {} }, false],
  ['a change of account', { accountIntent: 'switch' }, false],
  ['a living session', { session: 200 }, false],
] as const)('whether a refused password is sent again, with %s', async ([, change, again]) => {
  const given = { marker: 'staging', headers: staging, accountIntent: 'signin', session: 401, ...change };
  settings.stagingMarker = given.marker;
  // Only a second request can reach the successful reply, so `appSignedIn` tells whether the
  // password was sent again.
  const requests = answerWith({
    '/api/v3/account/signin': [refusal(401, { code: 'SOURCE_AUTH_REQUIRED' }, given.headers), { appSignedIn: true }],
    '/api/auth/me': refusal(given.session, {}, staging),
    '/api/auth/logout': refusal(200, {}, staging),
  });
  const reply = await accountTransport('signin', { accountIntent: given.accountIntent }, new AbortController().signal);
  expect([reply.appSignedIn, requests.some(({ path }) => path === '/api/auth/logout')]).toEqual([again, again]);
});
