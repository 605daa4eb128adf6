// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { partOf } from '../../core/elements';
import { answerWith, lateReply, refusal, type Reply } from '../test_replies';
import { mountAccount, type AccountOptions } from './sign_in';

/**
 * Both fields are needed: startScreen turns "connect" into a plain "signin" when no source is
 * required.
 */
const connecting = { accountIntent: 'connect', requiredSource: 'kids' } as const;

/** The replies go by the last segments of their path. */
const openScreen = (replies: Record<string, Reply | Reply[]>, options: Partial<AccountOptions> = {}) => {
  // The key "signin" answers /api/v3/account/signin. An array holds the replies to successive
  // requests, in order.
  const requests = answerWith(
    Object.fromEntries(Object.entries(replies).map(([type, reply]) => [`/api/v3/account/${type}`, reply])),
  );
  const root = document.createElement('main');
  const onSignedIn = vi.fn<AccountOptions['onSignedIn']>();
  const dispose = mountAccount(root, {
    mode: 'login',
    accountIntent: 'signin',
    source: 'learn',
    onSignedIn,
    // By default no session has appeared, so a broken answer counts as a failure.
    hasNewSession: async () => false,
    ...options,
  });
  onTestFinished(dispose);

  const type = (name: string, text: string) => {
    const field = partOf<HTMLInputElement>(root, `[name="${name}"]`);
    field.value = text;
    // Setting a value by script fires no event. This one has to bubble, because mountAccount
    // listens on the root and not on the fields.
    field.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const has = (selector: string) => root.querySelector(selector) !== null;
  // The event is sent straight to the form, past the browser's own field checks and the tidying
  // done on a click, so the screen's own rules decide.
  const sendForm = () => partOf(root, 'form').dispatchEvent(new Event('submit', { bubbles: true }));
  // A connecting screen checks for remembered connections before it draws the form, hence the
  // wait. The login by code has no password field. The tick needs no event, because the submit
  // listener reads the whole form again.
  const submit = async (phone = '13900000001') => {
    await vi.waitFor(() => partOf(root, 'form'));
    type('phone', phone);
    if (has('[name="password"]')) type('password', 'secret-123');
    partOf<HTMLInputElement>(root, '[name="acceptedTerms"]').checked = true;
    sendForm();
  };
  const tells = (text: string) => expect.poll(() => root.querySelector('.auth-feedback')?.textContent).toBe(text);
  const click = (selector: string) => partOf(root, selector).click();
  const text = (selector: string) => partOf(root, selector).textContent.replace(/\s+/g, '');
  return { requests, onSignedIn, dispose, type, sendForm, submit, tells, has, click, text };
};

// The last two rows are accepted replies that entryProblem still turns down: {} lacks appSignedIn,
// and ["learn"] lacks the required "kids".
test.for([
  ['no connection', [], '暂时无法连接登录服务，请检查手机网络后重试。'],
  ["a gateway's page", [new Response('<html>', { status: 502 })], '登录服务暂时没有正常响应，请稍后重试。'],
  ['a refusal without words', [refusal(500)], '暂时无法完成，请重试'],
  ['no session', [{}], '原站已响应，但未能建立登录状态，请重试。'],
  [
    'another source only',
    [{ appSignedIn: true, connectedSources: ['learn'] }],
    '尚未确认柏川账号，请完成对应账号登录后再播放。',
  ],
] as const)('a sign-in that meets %s says so and does not go on', async ([, replies, text]) => {
  const screen = openScreen({ signin: [...replies] }, { requiredSource: 'kids' });
  await screen.submit();
  await screen.tells(text);
  expect(screen.onSignedIn).not.toHaveBeenCalled();
});

test('an answer that broke off after it had signed the device in counts as a sign-in', async () => {
  // The JSON stops in the middle of a name, so the reply cannot tell the outcome, and
  // hasNewSession decides it.
  const screen = openScreen({ signin: new Response('{"appSi') }, { hasNewSession: async () => true });
  await screen.submit();
  await expect.poll(() => screen.onSignedIn.mock.calls).toEqual([[{ accountPreserved: false }]]);
  expect(screen.has('[type="submit"]:disabled')).toBe(true);
});

test('an identifier that is too short is not sent', async () => {
  const screen = openScreen({});
  // Two characters, where loginIdentifierPattern asks for 3 to 40.
  await screen.submit('ab');
  await screen.tells('请输入有效的账号或手机号');
  expect(screen.requests).toEqual([]);
});

test('an account name on a new device gets a device code in place of the SMS field', async () => {
  const screen = openScreen({ signin: refusal(403, { code: 'DEVICE_SMS_REQUIRED' }) });
  // The name is no mobile number, so applyRefusal clears needsSms and offers the device's code for
  // an administrator.
  await screen.submit('lin-xiaoman');
  await screen.tells('账号密码已通过校验，这台设备尚未授权。请联系管理员授权后重新登录。');
  expect([screen.has('[data-account-device-code]'), screen.has('[name="smsCode"]')]).toEqual([true, false]);
  // The code belongs to the account that was tried, so typing in the phone or password field
  // removes it.
  screen.type('password', 'another');
  expect(screen.has('[data-account-device-code]')).toBe(false);
});

test('the SMS field goes again when the device turns out to be known', async () => {
  const screen = openScreen({
    signin: refusal(403, { code: 'DEVICE_SMS_REQUIRED', error: '新设备' }),
    'device-sms-send': { knownDevice: true },
  });
  await screen.submit();
  await screen.tells('新设备');
  // The refusal has set needsSms, which brought the SMS field and its send button. In password
  // mode that button asks for device-sms-send, and knownDevice in the reply clears needsSms again.
  screen.click('[data-account-send]');
  await screen.tells('原网站已确认此设备，可直接用密码登录。');
  expect(screen.has('[name="smsCode"]')).toBe(false);
});

test('connecting without a session is repeated once as a plain sign-in', async () => {
  // Two of the three refusals are used. The spare one would answer a further try, which would then
  // show up in the list of intents.
  const ended = () => refusal(401, { code: 'APP_LOGIN_REQUIRED', error: '已失效' });
  const screen = openScreen({ signin: [ended(), ended(), ended()] }, connecting);
  await screen.submit();
  await screen.tells('已失效');
  // The undefined entry is the check for remembered connections, which carries no intent.
  expect(screen.requests.map(({ body }) => body?.accountIntent)).toEqual([undefined, 'connect', 'signin']);
});

test('a remembered connection that did not keep the account can be checked again', async () => {
  const screen = openScreen(
    {
      'remembered/check': [{ candidates: [{ id: 'c' }] }, {}],
      'remembered/connect': { appSignedIn: true, connectedSources: ['kids'] },
    },
    connecting,
  );
  await vi.waitFor(() => screen.click('[data-account-remembered]'));
  await screen.tells('未能恢复此课程账号，请重试');
  screen.click('[data-account-recheck]');
  await expect.poll(() => screen.has('form')).toBe(true);
  expect(screen.onSignedIn).not.toHaveBeenCalled();
});

test('after a password reset the way back to the reset form still works', async () => {
  const screen = openScreen({ 'reset-password': {} }, { mode: 'forgot' });
  await screen.submit();
  await screen.tells('密码已重设，请使用新密码登录。');
  // The screen is now in login mode but was mounted as "forgot", so its own data-route handler has
  // to lead back. The SMS field proves that it did, since the login form after a reset shows none.
  screen.click('[data-route="forgot"]');
  expect(screen.has('[name="smsCode"]')).toBe(true);
});

test('a sign-in by code passes on the choice of an old device', async () => {
  const full = Response.json(
    {
      code: 'DEVICE_LIMIT_REACHED',
      devices: [{ id: 'old', name: '平板', signedInAt: Date.parse('2026-03-05T08:07') }],
    },
    { status: 409 },
  );
  const screen = openScreen({ 'sms-login': [full, { appSignedIn: true }] });
  screen.click('[data-account-mode="sms"]');
  await screen.submit();
  await expect.poll(() => screen.has('.auth-devices')).toBe(true);
  expect(screen.text('.auth-devices label')).toBe('平板上次登录3月5日08:07');
  screen.click('[name="replaceDeviceId"]');
  screen.click('[name="confirmReplacement"]');
  // Calling submit again would type the phone number, and the input listener would then drop the
  // device list together with the choice.
  screen.sendForm();
  await expect.poll(() => screen.requests[1]?.body).toMatchObject({ replaceDeviceId: 'old', confirmReplacement: true });
});

test('after a sign-in the form waits for the fresh load, and takes no second try', async () => {
  const screen = openScreen({ signin: { appSignedIn: true } });
  await screen.submit();
  await expect.poll(() => screen.onSignedIn).toHaveBeenCalled();
  // The screen stays busy with "load" after the sign-in, so the submit listener returns before it
  // sends anything.
  await screen.submit();
  expect([screen.requests.length, screen.has('[type="submit"]:disabled')]).toEqual([1, true]);
});

test('leaving the screen aborts its request', async () => {
  const screen = openScreen({ signin: lateReply().reply });
  await screen.submit();
  // The reply is still outstanding here. The clean-up registered in openScreen disposes a second
  // time, so ending twice has to be harmless.
  screen.dispose();
  expect(screen.requests.map(({ signal }) => signal?.aborted)).toEqual([true]);
});
