// A reply with the status 200 that is cut off must never pass for a success.

import { expect } from 'vitest';
import { press } from '../support/accounts';
import { storedValue } from '../support/device_storage';
import { test, visit } from '../support/harness';

test('a broken profile stops the start, and a broken answer neither saves nor signs out', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  server.switches.drop('/api/v3/learner-profile');
  await phone.goto('/#profile');
  await phone.getByText('暂时无法连接账号').waitFor();
  await phone.reload();

  await phone.click('[data-personal-appearance]');
  server.switches.drop('POST /api/v3/learner-profile');
  await phone.click('[data-profile-dialog] [type=submit]:visible');
  await expect.poll(() => phone.innerText('[data-profile-dialog] [role=alert]')).toContain('回复不完整');

  await visit(phone, 'learner-info');
  server.switches.drop('/api/auth/logout');
  await press(phone, '退出当前账号');
  await expect.poll(() => phone.innerText('.toast')).toBe('退出尚未完成，请检查网络后重试。');
  expect(await storedValue(phone, 'quillonSiteState')).toMatchObject({ authed: true });
});
