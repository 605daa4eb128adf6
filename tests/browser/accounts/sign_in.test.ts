// Every way into an account of the current interface, the way back to a course, and the way out.

import { expect, inject } from 'vitest';
import { sampleAccount } from '../../../server/accounts/sample_account';
import { startServer } from '../../../server/start';
import { fillSignIn, knownDevice, member, press, registerMember, signedInPhone } from '../support/accounts';
import { storedTexts } from '../support/device_storage';
import { browserNames, signIn, test, visit, type Device } from '../support/harness';
import { lighthouse } from '../support/player';
import { focusIsOn, hashOf, viewOf } from '../support/screen';

/**
 * Returns a function and not the text, so that expect.poll can read the message afresh at each
 * attempt.
 */
const feedback = (device: Device) => () => device.innerText('.auth-feedback');

/** Presses the button and waits for the fresh load in which a sign-in ends. */
const enterBy = async (device: Device, button: string): Promise<void> => {
  // Listens before pressing, since a quick sign-in could finish loading before a later wait began.
  await Promise.all([device.waitForEvent('load'), press(device, button)]);
  // The load event can come while the launch screen is still in the document, and checks made then
  // would look at the wrong page.
  await device.waitForFunction(() => !document.querySelector('.v3-launch'));
};

/**
 * Needs a filled number and accepted terms, without which the page refuses. Waiting for the
 * message matters to the callers, who read the last code from the server straight afterwards and
 * would otherwise find none or an older one.
 */
const requestCode = async (device: Device): Promise<void> => {
  await press(device, '获取验证码');
  await expect.poll(feedback(device)).toBe('验证码已发送，请查看手机短信。');
};

/**
 * Fills and confirms the form but does not save it, because the button has a different name
 * depending on where the form is shown.
 */
const fillProfile = async (device: Device, name: string): Promise<void> => {
  await device.fill('[name=name]', name);
  await device.fill('[name=age]', '16');
  await device.selectOption('[name=schoolStage]', 'senior-1');
  await device.selectOption('[name=englishLevel]', 'intermediate');
  await device.check('[name=confirmed]');
};

test.for(browserNames)('a first visitor signs in by password in %s', async (browser, { openDevice, server }) => {
  const phone = await openDevice({ browser });
  await visit(phone);
  await press(phone, '已有账号，登录继续');
  await fillSignIn(phone, { phone: sampleAccount.phone, password: 'wrong-password-1' });

  // Holding the answer keeps the page in its waiting state, so that the disabled button can be
  // checked and the password retyped meanwhile.
  const slowAnswer = server.switches.hold('/api/v3/account/signin');
  await phone.press('[name=password]', 'Enter');
  await slowAnswer.arrived;
  expect(await phone.getByRole('button', { name: '正在处理…' }).isDisabled()).toBe(true);
  // Looks at the markup, in which a redraw could have written the password as an attribute. The
  // field itself may still hold it.
  expect(await phone.content()).not.toContain('wrong-password-1');
  await phone.fill('[name=password]', sampleAccount.password);
  slowAnswer.release();

  await expect.poll(feedback(phone)).toBe('账号或密码不正确，请检查后重试。');
  // Reading from whatever has the focus checks two things at once: the focus is in the password
  // field, and the refusal did not put the old text back. The next press signs in with exactly
  // this text.
  expect(await phone.inputValue(':focus'), 'what was typed during the wait').toBe(sampleAccount.password);
  await enterBy(phone, '登录');
  await hashOf(phone).toBe('#home');
  await focusIsOn(phone, 'h1');
  expect(await signedInPhone(phone)).toBe(sampleAccount.phone);
});

test('a number signs in by code, and no password travels with that', async ({ openDevice, server }) => {
  const phone = await openDevice();
  await visit(phone, 'login');
  // Typed before the change to the code form, so that a leftover password exists which could be
  // sent along. The last line of the test searches all recorded requests for it.
  await phone.fill('[name=password]', 'typed-before-1');
  await press(phone, '验证码登录');
  await phone.fill('[name=phone]', member.phone);
  await press(phone, '获取验证码');
  await expect.poll(feedback(phone)).toBe('请先阅读并同意用户协议和隐私政策');
  // The missing consent has to be noticed in the page, before anything about the account is sent.
  expect(server.switches.requests(/account/)).toEqual([]);

  await phone.check('[name=acceptedTerms]');
  await requestCode(phone);
  expect(await phone.getByRole('button', { name: /\d+秒后重发/ }).isDisabled()).toBe(true);
  await phone.fill('[name=smsCode]', server.switches.lastSmsCode(member.phone));
  await enterBy(phone, '登录');
  expect(await signedInPhone(phone)).toBe(member.phone);
  expect(JSON.stringify(server.switches.requests())).not.toContain('typed-before-1');
});

test('a number signs in as phones write it, with spaces or the code of the country', async ({ openDevice, server }) => {
  const phone = await openDevice();
  await visit(phone, 'register');
  await fillSignIn(phone, member);
  await phone.fill('[name=phone]', '');
  // Typed key by key, so that whatever the field does to input, such as cutting it at a length,
  // takes effect as it would for a learner. The country code and the spaces make the text longer
  // than the bare number.
  await phone.locator('[name=phone]').pressSequentially('+86 139 0000 0001');
  const sending = server.switches.hold('/api/v3/account/sms-send');
  await press(phone, '获取验证码');
  await sending.arrived;
  await phone.focus('[name=password]');
  const caret = () => phone.$eval('[name=password]', (field) => (field as HTMLInputElement).selectionStart);
  // Puts the caret in front of a password that is already filled in. The answer then redraws the
  // form, and position 0 tells a restored caret from one that was thrown to the end of the text.
  await phone.press('[name=password]', 'Home');
  sending.release();
  await expect.poll(feedback(phone)).toBe('验证码已发送，请查看手机短信。');
  expect(await caret(), 'where the learner goes on typing').toBe(0);
  // Looked up under the plain number, so the spaces and the country code must have been removed
  // before sending.
  expect(server.switches.lastSmsCode(member.phone)).toMatch(/^\d{6}$/);

  await visit(phone, 'login');
  await fillSignIn(phone, { ...sampleAccount, phone: '139-0000-0001' });
  await press(phone, '登录');
  await expect.poll(feedback(phone)).toBe('账号或密码不正确，请检查后重试。');
  // The text stays as it was typed, dashes included, even after the refusal.
  expect(await phone.inputValue('[name=phone]'), 'which may be an account name').toBe('139-0000-0001');
  // Only the number is replaced, now with a space behind it. The password is still the one filled
  // in before the refusal, which the sign-in below relies on.
  await phone.fill('[name=phone]', `${sampleAccount.phone} `);
  await Promise.all([phone.waitForEvent('load'), phone.press('[name=password]', 'Enter')]);
  expect(await signedInPhone(phone)).toBe(sampleAccount.phone);
});

test('a newcomer registers and is asked who is learning', async ({ openDevice, server }) => {
  const phone = await openDevice();
  await visit(phone);
  await press(phone, '开始探索 →');
  await press(phone, '创建账号，开始学习');
  // Long enough with its 11 letters, but without a digit, so the refusal has to come from the
  // second half of the rule.
  await fillSignIn(phone, { phone: member.phone, password: 'onlyletters' });
  await requestCode(phone);
  await phone.fill('[name=smsCode]', server.switches.lastSmsCode(member.phone));
  await press(phone, '注册并继续');
  await expect.poll(feedback(phone)).toBe('密码至少8位，包含字母和数字');
  // Only the password is corrected. The code typed before must still be in its field and still be
  // valid after the refusal.
  await phone.fill('[name=password]', member.password);
  await enterBy(phone, '注册并继续');
  await hashOf(phone).toBe('#home');

  await visit(phone, 'my-plan');
  await expect.poll(() => phone.textContent('.learner-intro h1')).toBe('先认识正在学习的你');
  // The quotation mark would end an attribute and the angle bracket would open a tag if the name
  // were put into the markup unescaped. Both have to come back unchanged, as text and as a field's
  // value.
  await fillProfile(phone, '小"满<');
  await phone.uncheck('[name=confirmed]');
  // Back to the top, so that the page itself has to bring the missing box into view.
  await phone.evaluate(() => scrollTo(0, 0));
  await press(phone, '保存并进入学习空间');
  // The box that is missing comes out from under the button.
  const box = phone.locator('[name=confirmed]');
  // Asks which element lies on top at the middle of the box: with left 20 and width 16 that is x =
  // 28. Another element there means the box is covered. A point outside the window gives null,
  // which counts as covered too.
  const covered = () =>
    box.evaluate((element) => {
      const { left, top, width, height } = element.getBoundingClientRect();
      return document.elementFromPoint(left + width / 2, top + height / 2) !== element;
    });
  await expect.poll(covered).toBe(false);
  await box.check();
  await press(phone, '保存并进入学习空间');
  await expect.poll(() => phone.isVisible('.learner-intro')).toBe(false);
  await hashOf(phone).toBe('#my-plan');
  await visit(phone, 'learner-info');
  await expect.poll(() => phone.innerText('.learner-lead b')).toBe('小"满< · 16 岁 · 高中一年级 · 自报中级');
  // The facts are kept but the confirmation is not, so it has to be given again for the next
  // change.
  expect([await phone.inputValue('[name=name]'), await phone.isChecked('[name=confirmed]')]).toEqual(['小"满<', false]);
});

test('a forgotten password is replaced, and the same screen signs in with it', async ({ openDevice, server }) => {
  const phone = await openDevice();
  await visit(phone, 'forgot');
  await fillSignIn(phone, { phone: sampleAccount.phone, password: 'brand-new-2' });
  await requestCode(phone);
  await phone.fill('[name=smsCode]', server.switches.lastSmsCode(sampleAccount.phone));
  await press(phone, '确认重设密码');
  await expect.poll(feedback(phone)).toBe('密码已重设，请使用新密码登录。');
  // The field is emptied after the reset, so the sign-in below proves the new password by typing
  // it again and not by a leftover.
  expect(await phone.inputValue('[name=password]')).toBe('');

  await phone.fill('[name=password]', 'brand-new-2');
  await enterBy(phone, '登录');
  expect(await signedInPhone(phone)).toBe(sampleAccount.phone);
});

test('a new device proves itself by code and takes the place of an old one', async ({ openDevice, server }) => {
  // The names stand for the devices already on the account, which the page later offers for
  // replacement.
  await registerMember(server, ['Old phone', 'Tablet', 'Laptop']);
  const phone = await openDevice();
  await visit(phone, 'login');
  await fillSignIn(phone, member);
  await press(phone, '登录');
  await phone.getByLabel('新设备验证').waitFor();
  await requestCode(phone);
  // After the request the learner can type the code straight away.
  expect(await phone.getAttribute(':focus', 'name')).toBe('smsCode');
  await phone.getByLabel('新设备验证').fill(server.switches.lastSmsCode(member.phone));
  await press(phone, '登录');
  await phone.getByLabel('Tablet').waitFor();
  // Here the focus goes to a choice and not to a text field, which would bring up the keyboard.
  expect(await phone.getAttribute(':focus', 'name'), 'no keyboard covers the list').toBe('replaceDeviceId');
  await phone.getByLabel('Tablet').check();

  // The text is the same as before, but any input in the field may mean another account, whose
  // devices would be different ones. So the list has to go.
  await phone.fill('[name=password]', member.password);
  expect(await phone.locator('.auth-devices').count(), 'the list goes when the account may change').toBe(0);
  // Brings the list back without another code being typed. The choice made before is gone with the
  // old list and has to be repeated.
  await press(phone, '登录');
  await phone.getByLabel('Tablet').check();
  await phone.getByLabel('确认让选中的旧设备退出此账号').check();
  await enterBy(phone, '登录');
  expect(await signedInPhone(phone)).toBe(member.phone);
  const devices = server.store.all<{ name: string }>('SELECT name FROM devices').map(({ name }) => name);
  // The new phone has a row of its own, so only the three known names are compared, sorted because
  // the query sets no order. Tablet is the one missing.
  expect(devices.filter((name) => ['Old phone', 'Tablet', 'Laptop'].includes(name)).sort()).toEqual([
    'Laptop',
    'Old phone',
  ]);
});

test('a course tapped by a visitor opens after the sign-in', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'library');
  const card = phone.locator('[data-route=content][data-course]:visible').nth(2);
  // The course is read from the card, so the test does not depend on what the library shows in
  // third place.
  const course = await card.getAttribute('data-course');
  await card.click();
  // The way leads through the registration, back, and through the terms. The course must be
  // remembered across all of these screens, not just handed to the first.
  await press(phone, '新用户注册');
  await press(phone, '返回登录');
  await phone.getByRole('link', { name: '用户协议' }).click();
  await press(phone, '返回');
  // The form has to be back before it is filled, or the entries could go to a page that is about
  // to be replaced.
  await phone.getByRole('button', { name: '密码登录' }).waitFor();
  await fillSignIn(phone, sampleAccount);
  await enterBy(phone, '登录');
  await hashOf(phone).toBe(`#content/${course}`);
});

// The first entry is the address asked for, the second the button that leads the visitor away from
// it before signing in.
test.for([
  ['my-plan', '新用户注册'],
  ['assessment-entry', '登录并建立学习档案'],
] as const)(
  'a visitor who asked for #%s gets there by signing in, also by a detour',
  async ([route, detour], { openDevice }) => {
    const phone = await openDevice();
    await visit(phone, route);
    await press(phone, detour);
    // Opens the sign-in by its own address, which says nothing of the first request, so the
    // destination must have been kept elsewhere.
    await visit(phone, 'login');
    await fillSignIn(phone, sampleAccount);
    await enterBy(phone, '登录');
    await hashOf(phone).toBe(`#${route}`);
  },
);

test('after a look at the terms a registration goes on as it was left', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'register');
  await fillSignIn(phone, member);
  await phone.fill('[name=smsCode]', '123456');
  await phone.getByRole('link', { name: '用户协议' }).click();
  await press(phone, '返回');
  await phone.getByRole('button', { name: '注册并继续' }).waitFor();
  // Reads the inputs in the order of the document. A ticked box gives true, a text field its text,
  // and an unticked box its default value 'on'. That is why the last entry is true when the form
  // is kept and 'on' when it is fresh.
  const typed = () =>
    phone.$$eval('form input', (fields) =>
      (fields as HTMLInputElement[]).map(({ checked, value }) => checked || value),
    );
  expect(await typed()).toEqual([member.phone, member.password, '123456', true]);
  // The password came back to the form, but it must not have been put into the device's storage to
  // get there.
  expect(JSON.stringify(await storedTexts(phone))).not.toContain(member.password);

  await phone.getByRole('link', { name: '隐私政策' }).click();
  // Going home instead of back ends the registration, so nothing typed may turn up in the next
  // one.
  await visit(phone, 'home');
  await visit(phone, 'register');
  expect(await typed()).toEqual(['', '', '', 'on']);
});

test('who is asked for facts on the way to a lesson goes on to that lesson', async ({ openDevice, server }) => {
  await registerMember(server, ['phone']);
  const phone = await openDevice({ storage: knownDevice });
  await signIn(phone, member);
  await visit(phone, `learn/${lighthouse.id}`);
  await fillProfile(phone, '小满');
  await press(phone, '保存并进入学习空间');
  // The address may already name the lesson while the questions are still shown, so the view is
  // checked as well.
  await viewOf(phone).toBe('learn');
  await hashOf(phone).toBe(`#learn/${lighthouse.id}`);
});

test('a newcomer with a link to a lesson gets that lesson after registering', async ({ openDevice, server }) => {
  const phone = await openDevice();
  await visit(phone, `learn/${lighthouse.id}`);
  await press(phone, '新用户注册');
  await fillSignIn(phone, member);
  await requestCode(phone);
  await phone.fill('[name=smsCode]', server.switches.lastSmsCode(member.phone));
  await enterBy(phone, '注册并继续');
  // A new account arrives at the watch page of the lesson, although the link asked for its learn
  // page.
  await hashOf(phone).toBe(`#watch/${lighthouse.id}`);
});

test('a connection that has ended is restored by one tap, in the same account', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'library');
  // Ends both connections through the context's own requests, which share the cookies of the page.
  // The open page is not told and finds out only when the card is tapped.
  for (const source of ['learn', 'kids']) {
    await phone.request.post(`/api/v3/source/${source}/disconnect`, {
      headers: { 'X-BCN-Source-Request': '1' },
      data: {},
    });
  }
  const card = phone.locator('[data-route=content][data-course]:visible').first();
  const course = await card.getAttribute('data-course');
  await card.click();
  // The known account is shown with a masked number, and the button below it needs no password.
  await expect.poll(() => phone.innerText('.auth-known article span')).toBe('138****0000');
  await enterBy(phone, '继续学习');
  await hashOf(phone).toBe(`#content/${course}`);
});

test('a profile changed on another device is not overwritten unseen', async ({ openDevice }) => {
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true })];
  // Both pages have to be open before either saves. The phone then works on facts that the
  // tablet's save makes outdated.
  await Promise.all([visit(phone, 'learner-info'), visit(tablet, 'learner-info')]);
  await fillProfile(tablet, '平板上的名字');
  await press(tablet, '确认并保存');
  await hashOf(tablet).toBe('#home');

  await fillProfile(phone, '手机上的名字');
  await press(phone, '确认并保存');
  await expect.poll(() => phone.innerText('[data-profile-status]')).toContain('另一设备已更新资料');
  // The refusal leaves the learner's own entry in place; it gives way only when the newer profile
  // is asked for.
  expect(await phone.inputValue('[name=name]')).toBe('手机上的名字');
  await press(phone, '重新读取');
  await expect.poll(() => phone.inputValue('[name=name]')).toBe('平板上的名字');
  // After the reading the phone has the newer state, so the same save is now accepted. Filling the
  // form again also sets the confirmation.
  await fillProfile(phone, '核对后的名字');
  await press(phone, '确认并保存');
  await hashOf(phone).toBe('#home');
});

test('whoever corrects his facts before an assessment goes on with the assessment', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'assessment-entry');
  await press(phone, '修改资料 ›');
  await fillProfile(phone, '新名字');
  await press(phone, '确认并保存');
  // The same button leads to #home in the test before; here the page has to remember where the
  // correction was asked for.
  await hashOf(phone).toBe('#assessment-entry');
});

test('a profile whose answer comes after its page was left counts all the same', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'learner-info');
  await fillProfile(phone, '新名字');
  const answer = server.switches.hold('POST /api/v3/learner-profile');
  await press(phone, '确认并保存');
  // Leaving before the request has arrived could cancel the saving itself, while the test is about
  // an answer that comes late.
  await answer.arrived;
  await phone.click('[data-route=profile]:visible');
  await phone.waitForSelector('[data-personal]');
  answer.release();
  // The new name has to appear on a page that was drawn before the answer came, without a reload.
  await expect.poll(() => phone.innerText('[data-personal]')).toContain('新名字');
});

test('signing out needs the server, and leaves the learner space', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  const learner = server.store.all<{ id: string }>('SELECT id FROM learners')[0]?.id;
  // Opens the page inside a learner's space, so that the address carries a query that signing out
  // has to remove.
  await phone.goto(`/?learner=${learner}#learner-info`);
  server.switches.fail('/api/auth/logout');
  await press(phone, '退出当前账号');
  await expect.poll(() => phone.innerText('.toast')).toBe('退出尚未完成，请检查网络后重试。');
  await focusIsOn(phone, '[data-action=logout]');
  // As long as the server has not agreed, the session goes on. Showing the learner as signed out
  // would be untrue.
  expect(await signedInPhone(phone)).toBe(sampleAccount.phone);

  // The failure applied to one request, so the same button works now. The exact address below
  // shows that the learner's query is gone.
  await enterBy(phone, '退出当前账号');
  expect(phone.url()).toBe(`${server.origin}/#login`);
  // The absence of a message can only be shown by waiting: 1.5 seconds without a toast let the
  // wait fail, and that failure is what is expected.
  await expect(phone.waitForSelector('.toast', { timeout: 1500 }), 'a word of a lost session').rejects.toThrow();
  expect(await signedInPhone(phone)).toBeUndefined();
});

test('a server that offers a preview lets a visitor in without an account', async ({ openDevice }) => {
  // The option belongs to a server of its own, since the shared one runs for the other tests. That
  // is also why the page is opened by its full address.
  const preview = await startServer({ webFolder: inject('webFolder'), testing: true, developmentLogin: true });
  const phone = await openDevice();
  try {
    await phone.goto(`${preview.origin}/#login`);
    await enterBy(phone, '本机体验（无需账号）');
    expect(await phone.textContent('.learner-intro h1')).toBe('核对学习者资料');
  } finally {
    // Runs even when a check fails, so that the extra server does not stay open.
    await preview.close();
  }
});

test('after a refusal the focus is in the password, and a sign-out forgets a switch that was begun', async ({
  openDevice,
}) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(desktop, 'profile');
  // The event is sent to the first match directly, so the element does not have to be visible in
  // this layout. It opens the sign-in while the account is still signed in, which begins a switch.
  await desktop.locator('[data-route=login]').first().dispatchEvent('click');
  await fillSignIn(desktop, { phone: sampleAccount.phone, password: 'wrong-password-1' });
  // Clicking puts the focus on the button, so finding it in the password afterwards shows that the
  // page moved it there.
  await desktop.click('.auth-shell [type=submit]');
  await expect.poll(feedback(desktop)).toContain('账号或密码不正确');
  expect(await desktop.getAttribute(':focus', 'name')).toBe('password');

  // The switch is left unfinished. If it were still remembered after signing out, the form would
  // offer to change accounts although nobody is signed in.
  await desktop.goBack();
  await desktop.locator('[data-action=logout]').first().dispatchEvent('click');
  await expect.poll(() => desktop.innerText('.auth-shell')).not.toContain('切换账号');
});
