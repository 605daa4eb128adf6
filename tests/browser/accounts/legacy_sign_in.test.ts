// The sign-in and password-reset pages of the legacy interface.

import { expect } from 'vitest';
import { member, press, registerMember, signedInPhone } from '../support/accounts';
import { test, type Device } from '../support/harness';
import { viewOf } from '../support/screen';

/**
 * Returns a function and not the text, because expect.poll calls it again on each try.
 */
const message = (device: Device) => () => device.innerText('.auth-feedback');

test('a number signs in by code, and what was typed outlasts a look at the terms', async ({ openDevice, server }) => {
  const phone = await openDevice();
  await phone.goto('/?v3=0');
  await phone.fill('#loginPhone', member.phone);
  await press(phone, '获取验证码');
  // The first press is made with the terms unticked and has to be turned down; the same button
  // works after the box is ticked.
  await expect.poll(message(phone)).toBe('请先阅读并同意用户协议和隐私政策');
  await phone.check('#loginTerms');
  // The answer is held back until the code field has the focus, so its arrival would expose a
  // redraw that takes the focus away.
  const slowAnswer = server.switches.hold('/api/auth/sms/send');
  await press(phone, '获取验证码');
  await slowAnswer.arrived;
  await phone.focus('#loginSmsCode');
  slowAnswer.release();
  await expect.poll(message(phone)).toBe('验证码已发送，请查看手机短信。');
  expect(await phone.locator('#loginSmsCode:focus').count(), 'the answer leaves the keyboard open').toBe(1);
  expect(await phone.getByRole('button', { name: /\d+ 秒后重发/ }).isDisabled()).toBe(true);
  await phone.fill('#loginSmsCode', server.switches.lastSmsCode(member.phone));

  await phone.click('.auth-card [data-route=terms]');
  await viewOf(phone).toBe('terms');
  await phone.goBack();
  // Nothing is typed again after the return from the terms, so Enter can sign in only if number
  // and code are both still there.
  await phone.press('#loginSmsCode', 'Enter');
  await viewOf(phone).toBe('home');
  expect(await signedInPhone(phone)).toBe(member.phone);
});

test('a password is reset, and then signs in on a new device with a code', async ({ openDevice, server }) => {
  // The member is registered with another device, which makes this phone a new one and leads to
  // the request for a code further down.
  await registerMember(server, ['Old phone']);
  const phone = await openDevice();
  await phone.goto('/?v3=0#forgot');
  await phone.fill('#forgotPhone', member.phone);
  // Eight characters, but digits alone: long enough and still refused for want of a letter. The
  // same code is sent again with the better password, so the refusal must not use it up.
  await phone.fill('#forgotPassword', '12345678');
  await press(phone, '获取验证码');
  await expect.poll(message(phone)).toBe('如该手机号已注册，验证码将发送到手机。');
  await phone.fill('#forgotSmsCode', server.switches.lastSmsCode(member.phone));
  await press(phone, '确认修改');
  await expect.poll(message(phone)).toBe('密码需至少 8 位，并同时包含字母和数字。');
  await phone.fill('#forgotPassword', 'brand-new-2');
  await press(phone, '确认修改');
  await expect.poll(message(phone)).toBe('密码已重置，请使用新密码登录。');

  // The number is not typed here; the page has to carry it over from the reset form.
  await phone.fill('#loginPassword', 'brand-new-2');
  await press(phone, '显示密码');
  expect(await phone.getAttribute('#loginPassword', 'type')).toBe('text');
  await press(phone, '登录');
  await expect.poll(message(phone)).toBe('检测到新设备，请获取并填写短信验证码。');
  // The serialised page contains value attributes but not text typed into a field, so this catches
  // a password written into the markup.
  expect(await phone.content()).not.toContain('brand-new-2');
  await press(phone, '获取验证码');
  await expect.poll(message(phone)).toBe('验证码已发送，请查看手机短信。');
  await phone.fill('#loginSmsCode', server.switches.lastSmsCode(member.phone));
  await press(phone, '登录');
  await viewOf(phone).toBe('home');
  expect(await phone.evaluate(() => JSON.stringify(localStorage))).not.toContain('brand-new-2');
});
