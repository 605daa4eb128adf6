// A session that another device has ended: by a new password, say.

import { expect } from 'vitest';
import type { RunningServer } from '../../../server/start';
import { changePassword } from '../../../server/accounts/accounts';
import { sampleAccount } from '../../../server/accounts/sample_account';
import { fillSignIn, press, signedInPhone } from '../support/accounts';
import { accountIdOf } from '../support/device_storage';
import { signIn, test, visit, type Device } from '../support/harness';
import { allSynced, COURSE, startOn } from '../support/records';
import { hashOf, viewOf, waitForText } from '../support/screen';

/**
 * Used both as the password that ends the old session and as the one typed afterwards, because the
 * sample account's own password no longer works once the change is made.
 */
const password = 'another-password-1';

/**
 * Changes the password straight in the server's store, so the device is told nothing and finds out
 * through a later request. The account id is read from the device, which must therefore be signed
 * in already.
 */
const endSessions = async (server: RunningServer, device: Device) =>
  changePassword(server.store, await accountIdOf(device), password);

test('the next refused request leads to the sign-in, and what was not sent yet follows after it', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  const learner = await startOn(phone);
  await endSessions(server, phone);
  // Written after the session has ended, so it is the upload of this note that meets the refusal.
  await learner.writeNote(COURSE, '还没上传');
  await waitForText(phone, '登录已失效，请重新登录。');
  await viewOf(phone).toBe('login');
  // Once the sign-in page is up, the unsent note is no longer among the visible records. The
  // second half of the test shows that it was put aside and not lost.
  expect(await learner.note(COURSE)).toBe('');

  await signIn(phone, { ...sampleAccount, password });
  // Going to an address that differs merely in its hash does not load a document again. The blank
  // page in between makes the app start afresh.
  await phone.goto('about:blank');
  await visit(phone, 'home');
  await expect.poll(learner.statuses).toEqual(allSynced);
  // Asks the server directly with the device's cookies, so a copy in local storage cannot satisfy
  // the check.
  const stored = await phone.request.get('/api/learning/journal');
  expect(await stored.text()).toContain('还没上传');
});

test('a message that was refused stays until the learner leaves it', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'inbox');
  await phone.click('[data-inbox-mode=support]');
  await phone.fill('#supportSubject', '字幕');
  await phone.fill('#supportBody', '字幕慢了半秒');
  // The wait is set up before the press, since an answer that came earlier than the listener would
  // be missed.
  const checked = phone.waitForResponse(/\/api\/auth\/me/);
  await endSessions(server, phone);
  await press(phone, '提交给管理员');
  await checked;
  await waitForText(phone, '请先登录当前账号。');
  expect(await phone.inputValue('#supportBody')).toBe('字幕慢了半秒');
  await phone.click('.v3-nav [data-route=profile]');
  await viewOf(phone).toBe('login');
  // The address keeps the page that was asked for, although the sign-in is shown in its place.
  await hashOf(phone).toBe('#profile');
});

test('whoever gives a new password signs in with it on the same screen, also after a lost answer', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'forgot');
  await fillSignIn(phone, { ...sampleAccount, password });
  await press(phone, '获取验证码');
  await waitForText(phone, '验证码已发送，请查看手机短信。');
  await phone.fill('[name=smsCode]', server.switches.lastSmsCode(sampleAccount.phone));
  // The first press ends in the connection message. The second sends the same code and password
  // once more and has to succeed.
  server.switches.drop('/api/v3/account/reset-password');
  await press(phone, '确认重设密码');
  await waitForText(phone, '暂时无法连接登录服务，请检查手机网络后重试。');
  await press(phone, '确认重设密码');
  await waitForText(phone, '密码已重设，请使用新密码登录。');

  await fillSignIn(phone, { ...sampleAccount, password });
  // The rest of the page finds out that the old session has ended.
  const checked = phone.waitForResponse(/\/api\/learning\/journal/);
  // Imitates a return to the tab. The form was filled before this and is not filled again, so its
  // contents must survive whatever the page does on learning that the session is over.
  await phone.evaluate(() => window.dispatchEvent(new Event('focus')));
  await checked;
  // The listener for the load starts together with the press; if it started after the press, a
  // quick reload could be over already.
  await Promise.all([phone.waitForEvent('load'), press(phone, '登录')]);
  await viewOf(phone).toBe('home');
  expect(await signedInPhone(phone)).toBe(sampleAccount.phone);
});

test('whoever would rather look around than sign in again comes to the home page', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'login');
  const checked = phone.waitForResponse(/\/api\/auth\/me/);
  await endSessions(server, phone);
  await phone.evaluate(() => window.dispatchEvent(new Event('focus')));
  await checked;
  await Promise.all([phone.waitForEvent('load'), press(phone, '先逛逛')]);
  await hashOf(phone).toBe('#home');
  await viewOf(phone).toBe('home');
});
