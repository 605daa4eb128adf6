// A reply with the status 200 that is cut off must never pass for a success. One without a body may be one.

import { expect } from 'vitest';
import { press } from '../support/accounts';
import { storedValue } from '../support/device_storage';
import { test, visit } from '../support/harness';

test('a broken profile stops the start, and a broken answer neither saves nor signs out', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  // Only the first request is cut off, so the reload further down starts the app normally.
  server.switches.drop('/api/v3/learner-profile');
  await phone.goto('/#profile');
  await phone.getByText('暂时无法连接账号').waitFor();
  await phone.reload();

  await phone.click('[data-personal-appearance]');
  // The method in front limits the switch to saving. Reading the profile from the same address
  // still works.
  server.switches.drop('POST /api/v3/learner-profile');
  await phone.click('[data-profile-dialog] [type=submit]:visible');
  await expect.poll(() => phone.innerText('[data-profile-dialog] [role=alert]')).toContain('回复不完整');

  await visit(phone, 'learner-info');
  server.switches.drop('/api/auth/logout');
  await press(phone, '退出当前账号');
  await expect.poll(() => phone.innerText('.toast')).toBe('退出尚未完成，请检查网络后重试。');
  // The server's answer did not arrive whole, so the device must not treat the learner as signed
  // out.
  expect(await storedValue(phone, 'quillonSiteState')).toMatchObject({ authed: true });
});

test('an answer without a body signs out', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'learner-info');
  // Answered in the browser, so the request never reaches the server. The status 204 has no body
  // by definition and counts as a success.
  await phone.route('**/api/auth/logout*', (route) => route.fulfill({ status: 204 }));
  await press(phone, '退出当前账号');
  await phone.waitForURL('**/#login');
});

test('a profile that was saved without an answer is no conflict at the next try', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'learner-info');
  await phone.fill('[name=name]', ' 小满 ');
  await phone.check('[name=confirmed]');
  // The server has stored the profile, but the page does not know it. The second press sends the
  // same details again, which must be accepted and not taken for a change made elsewhere.
  server.switches.drop('POST /api/v3/learner-profile');
  await press(phone, '确认并保存');
  await phone.getByText('回复不完整').waitFor();
  await press(phone, '确认并保存');
  await phone.waitForURL('**/#home');
});
