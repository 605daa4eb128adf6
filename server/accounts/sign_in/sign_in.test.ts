/*
 * Drives the sign-in routes of a running server over HTTP and checks who ends up signed in. Each
 * client carries its own cookie and device id, so several clients stand for several devices of one
 * account. A request is reduced to `ok` or to a status with a refusal code, and a following read
 * of `/api/auth/me` shows whether a session really exists. Codes and expiry depend on the server's
 * clock, which the tests move forward instead of waiting. Steps within a test build on one
 * another, so their order matters.
 */
import { describe, expect, onTestFinished } from 'vitest';
import { startServer } from '../../start';
import {
  createClient,
  member,
  outcome,
  registeredClient,
  requestCode,
  sampleClient,
  test,
  verifiedClient,
  type Client,
} from '../../test_client';
import { addNamedAccount, authoriseDevice } from './administration';
import { deviceLimit } from './devices';
import { sampleAccount } from '../sample_account';

/**
 * Reads the state of the cookie the client holds now: `ok` for a live session, `401 AUTH_REQUIRED`
 * for none or an ended one.
 */
const session = async (client: Client) => outcome(await client.get('/api/auth/me'));
/**
 * Gives a code that is certain to be wrong. A fixed wrong code could by chance equal the random
 * one, so `000000` turns into `000001` and everything else into `000000`.
 */
const otherCode = (code: string) => (code === '000000' ? '000001' : '000000');

describe('sessions', () => {
  test('the sample account admits any number of devices, with both sources and a complete profile', async ({
    server,
  }) => {
    const first = await sampleClient(server.origin);
    // Together with `first` this makes `deviceLimit + 1` sign-ins, so the limit is already
    // exceeded before the one that is checked.
    for (let count = 0; count < deviceLimit; count++) await sampleClient(server.origin);
    const { body, headers } = await createClient(server.origin).act('signin', sampleAccount);
    expect(body).toMatchObject({ appSignedIn: true, connectedSources: ['learn', 'kids'] });
    expect(headers.get('set-cookie')).toMatch(/HttpOnly; SameSite=Lax/);
    // Asked through the very first client, at the end: the later sign-ins have not pushed it out.
    const { complete, learners } = (await first.get('/api/v3/learner-profile')).body;
    expect([complete, learners.length]).toEqual([true, 2]);
  });

  // Each row spoils one aspect of an otherwise valid sign-in to the sample account, so the refusal
  // can only come from that fault. In the last row the password is right, but "connect" needs a
  // session to keep, and that is checked before the password.
  test.for([
    ['a wrong password', { password: 'wrong2026' }, '401 SOURCE_AUTH_REQUIRED'],
    ['an unknown number', { phone: '13700000000' }, '401 SOURCE_AUTH_REQUIRED'],
    ['terms not accepted', { acceptedTerms: false }, '400 TERMS_REQUIRED'],
    ['a field of the wrong type', { phone: [sampleAccount.phone] }, '400 INVALID_REQUEST'],
    ['connecting while signed out', { accountIntent: 'connect', requiredSource: 'kids' }, '401 APP_LOGIN_REQUIRED'],
  ] as const)('%s signs nobody in', async ([, fields, refusal], { server }) => {
    const client = createClient(server.origin);
    expect(outcome(await client.act('signin', { ...sampleAccount, ...fields }))).toBe(refusal);
    // A refusal must not leave a session behind either.
    expect(await session(client)).toBe('401 AUTH_REQUIRED');
  });

  test('a cookie is worthless after signing out, and after half a year', async ({ server }) => {
    const [leaving, staying] = [await sampleClient(server.origin), await sampleClient(server.origin)];
    // Kept before signing out, so that the old cookie can be sent explicitly afterwards, whatever
    // the client holds by then.
    const { cookie } = leaving;
    await leaving.post('/api/auth/logout');
    expect(outcome(await leaving.get('/api/auth/me', { cookie }))).toBe('401 AUTH_REQUIRED');
    // Both clients use the same account. Signing out ends one session, not those of the whole
    // account.
    expect(await session(staying)).toBe('ok');
    // 181 days in milliseconds, just past half a year.
    server.switches.shiftClock(181 * 86_400_000);
    expect(await session(staying)).toBe('401 AUTH_REQUIRED');
  });

  test('a sign-in whose answer never arrives leaves the former session, which ends once the new one is used', async ({
    server,
  }) => {
    const client = await registeredClient(server);
    const former = client.cookie;
    const signIn = () => client.act('signin', sampleAccount);
    // A refused answer has no `user`, so the result is undefined instead of an exception.
    const phoneOf = async () => (await client.get('/api/auth/me')).body.user?.phone;
    await signIn();
    const arrived = client.cookie;
    // Putting the old cookie back plays the lost answer: the server has opened the new session,
    // but the device never heard of it.
    client.cookie = former;
    expect(await phoneOf()).toBe(member.phone);
    client.cookie = arrived;
    // This first use of the new cookie is what ends the former session. Without it the last
    // expectation would fail, as the former one was still good a moment ago.
    expect(await phoneOf()).toBe(sampleAccount.phone);
    client.cookie = former;
    expect(await phoneOf()).toBeUndefined();
  });

  test('the preview sign-in exists only when it was asked for', async ({ server }) => {
    expect((await createClient(server.origin).get('/api/support/config')).body.developmentLogin).toEqual({
      enabled: false,
    });
    // The shared server runs without the preview sign-in, so this test starts its own and closes
    // it even when an expectation fails.
    const preview = await startServer({ developmentLogin: true });
    onTestFinished(() => preview.close());
    const client = createClient(preview.origin);
    const { phone, code } = (await client.get('/api/support/config')).body.developmentLogin;
    const signIn = (number: string) =>
      client.post('/api/auth/sms/login', { phone: number, smsCode: code, acceptedTerms: true });
    // The published code belongs to the published number alone. With another number it is just a
    // wrong code.
    expect(outcome(await signIn(member.phone))).toBe('400 SMS_CODE_WRONG');
    expect((await signIn(phone)).body.user.phone).toBe(sampleAccount.phone);
  });
});

describe('SMS codes', () => {
  test('the first sign-in by code makes an account without a password, and spends the code for other devices', async ({
    server,
  }) => {
    const client = createClient(server.origin);
    const smsCode = await requestCode(server, client, 'sms-send');
    await client.act('sms-login', { phone: member.phone, smsCode });
    expect((await client.get('/api/auth/me')).body.user).toMatchObject({ phone: member.phone, hasPassword: false });
    const again = (device: Client, code = smsCode) => device.act('sms-login', { phone: member.phone, smsCode: code });
    // The code is right and still young, but it was spent by another device.
    expect(outcome(await again(createClient(server.origin)))).toBe('400 SMS_CODE_WRONG');
    expect(outcome(await again(client, otherCode(smsCode)))).toBe('400 SMS_CODE_WRONG');
    // The answer may have been lost.
    expect(outcome(await again(client))).toBe('ok');
    // Exactly the lifetime of a code, 5 × 60,000 ms. A code is dropped once its age reaches the
    // lifetime, so no extra millisecond is needed.
    server.switches.shiftClock(300_000);
    expect(outcome(await again(client))).toBe('400 SMS_CODE_WRONG');
    // The account made above has no password, so this way in stays shut, with the same refusal as
    // for a wrong password.
    expect(outcome(await client.act('signin', { phone: member.phone, password: '' }))).toBe('401 SOURCE_AUTH_REQUIRED');
  });

  test('a second code has to wait for the cool-down', async ({ server }) => {
    const client = createClient(server.origin);
    await requestCode(server, client, 'sms-send');
    expect((await client.act('sms-send', member)).body).toMatchObject({
      code: 'SMS_COOLDOWN',
      retryAfter: expect.any(Number),
    });
    // After 60 s the remaining wait is 60 − 60 = 0, and only a wait above zero is refused.
    server.switches.shiftClock(60_000);
    expect(outcome(await client.act('sms-send', member))).toBe('ok');
  });

  // The columns are the title, the number of wrong tries, the delay in milliseconds, the action
  // that sends the code, and the outcome. A code starts with five tries: four wrong ones leave
  // one, and the right code still matches. A fifth leaves none, and then even the right code is
  // refused. In the last row the code is stored under another purpose, where a sign-in does not
  // find it.
  test.for([
    ['counts after four wrong tries', 4, 0, 'sms-send', 'ok'],
    ['is void after five wrong tries', 5, 0, 'sms-send', '400 SMS_CODE_WRONG'],
    ['is void after five minutes', 0, 300_000, 'sms-send', '400 SMS_CODE_WRONG'],
    ['serves no other purpose', 0, 0, 'reset-sms-send', '400 SMS_CODE_WRONG'],
  ] as const)('a code %s', async ([, wrongTries, delay, type, result], { server }) => {
    const client = createClient(server.origin);
    const smsCode = await requestCode(server, client, type);
    for (let count = 0; count < wrongTries; count++)
      await client.act('sms-login', { ...member, smsCode: otherCode(smsCode) });
    server.switches.shiftClock(delay);
    expect(outcome(await client.act('sms-login', { ...member, smsCode }))).toBe(result);
  });

  test('registering refuses a weak password and a number that has an account', async ({ server }) => {
    const client = createClient(server.origin);
    const smsCode = await requestCode(server, client, 'sms-send', sampleAccount);
    // Both attempts send the same code, and the second is answered with 409, not with a refusal of
    // the code.
    const register = (password: string) => client.act('register', { phone: sampleAccount.phone, password, smsCode });
    expect(outcome(await register('12345678'))).toBe('400 WEAK_PASSWORD');
    expect(outcome(await register(member.password))).toBe('409 ACCOUNT_EXISTS');
  });

  test('a registration whose answer was lost can be sent again, by its own device only', async ({ server }) => {
    const client = createClient(server.origin);
    const account = { ...member, smsCode: await requestCode(server, client, 'sms-send') };
    await client.act('register', account);
    const again = (device: Client, password = member.password) => device.act('register', { ...account, password });
    // The repeat has to match the first registration. Otherwise a spent code could still set a
    // different password.
    expect(outcome(await again(client, 'other2026'))).toBe('400 SMS_CODE_WRONG');
    expect(outcome(await again(createClient(server.origin)))).toBe('400 SMS_CODE_WRONG');
    expect(outcome(await again(client))).toBe('ok');
  });

  test('a reset ends the old password and its sessions', async ({ server }) => {
    const client = await registeredClient(server);
    const renewed = { ...member, password: 'autumn2026' };
    const smsCode = await requestCode(server, client, 'reset-sms-send');
    const reset = (device: Client) => device.act('reset-password', { ...renewed, smsCode });
    expect(outcome(await reset(client))).toBe('ok');
    // The answer may have been lost.
    expect(outcome(await reset(client))).toBe('ok');
    // Only the device that did the reset may repeat it. For others the code is spent.
    expect(outcome(await reset(createClient(server.origin)))).toBe('400 SMS_CODE_WRONG');
    // A reset signs nobody in: even the device that asked for it loses its session.
    expect(await session(client)).toBe('401 AUTH_REQUIRED');
    expect(outcome(await client.act('signin', member))).toBe('401 SOURCE_AUTH_REQUIRED');
    // No device code is sent here, so the device stays known although its sessions ended.
    expect(outcome(await client.act('signin', renewed))).toBe('ok');
  });
});

describe('devices', () => {
  test('a new device needs a code once', async ({ server }) => {
    await registeredClient(server);
    const tablet = createClient(server.origin);
    expect(outcome(await tablet.act('signin', member))).toBe('403 DEVICE_SMS_REQUIRED');
    // A device code is only sent after the right password. Otherwise anyone knowing the number
    // could have messages sent to it.
    expect(outcome(await tablet.act('device-sms-send', { ...member, password: 'x' }))).toBe('401 SOURCE_AUTH_REQUIRED');
    const smsCode = await requestCode(server, tablet, 'device-sms-send');
    expect(outcome(await tablet.act('signin', { ...member, smsCode: otherCode(smsCode) }))).toBe(
      '400 INVALID_SMS_CODE',
    );
    expect(outcome(await tablet.act('signin', { ...member, smsCode }))).toBe('ok');
    await tablet.post('/api/auth/logout');
    // Signing out does not forget the device. The exact comparison also shows that the answer
    // mentions no cool-down.
    expect((await tablet.act('device-sms-send', member)).body).toEqual({ knownDevice: true });
    expect(outcome(await tablet.act('signin', member))).toBe('ok');
  });

  test('at the limit the confirmed choice is signed out, and the same code still counts', async ({ server }) => {
    const devices = [await registeredClient(server), await verifiedClient(server), await verifiedClient(server)];
    const newcomer = createClient(server.origin);
    const proof = { ...member, smsCode: await requestCode(server, newcomer, 'device-sms-send') };
    // The proof is complete, but three devices are signed in already. The refusal carries the list
    // to choose from.
    const listed = (await newcomer.act('signin', proof)).body.devices;
    expect(listed).toMatchObject(
      devices.map(({ deviceId }) => ({ name: `手机 ${deviceId}`, signedInAt: expect.any(Number) })),
    );
    // The middle one, so that a server which simply dropped the oldest or the newest device would
    // fail below.
    const replaceDeviceId = listed[1].id;
    // A listed id used as a device id does not pass for that device, so seeing the list gives no
    // way in.
    expect(outcome(await createClient(server.origin, replaceDeviceId).act('signin', member))).toBe(
      '403 DEVICE_SMS_REQUIRED',
    );
    // Without the confirmation the choice is ignored, and the answer is the same refusal as
    // before.
    expect(outcome(await newcomer.act('signin', { ...proof, replaceDeviceId }))).toBe('409 DEVICE_LIMIT_REACHED');
    // The refusals above have not spent the code, so the user need not ask for another.
    expect(outcome(await newcomer.act('signin', { ...proof, replaceDeviceId, confirmReplacement: true }))).toBe('ok');
    expect(await Promise.all(devices.map(session))).toEqual(['ok', '401 AUTH_REQUIRED', 'ok']);
  });

  test('a sign-in by code on a fourth device offers the same choice', async ({ server }) => {
    const devices = [await registeredClient(server), await verifiedClient(server), await verifiedClient(server)];
    const newcomer = createClient(server.origin);
    const proof = { ...member, smsCode: await requestCode(server, newcomer, 'sms-send') };
    const refusal = await newcomer.act('sms-login', proof);
    expect(outcome(refusal)).toBe('409 DEVICE_LIMIT_REACHED');
    await newcomer.act('sms-login', {
      ...proof,
      replaceDeviceId: refusal.body.devices[1].id,
      confirmReplacement: true,
    });
    expect(await Promise.all([...devices, newcomer].map(session))).toEqual(['ok', '401 AUTH_REQUIRED', 'ok', 'ok']);
  });

  test('an account name gets in once the operator has admitted the device', async ({ server }) => {
    const teacher = { phone: 'teacher_li', password: addNamedAccount(server.store, 'teacher_li') };
    const client = createClient(server.origin);
    expect(outcome(await client.act('signin', { ...teacher, smsCode: '123456' }))).toBe('403 DEVICE_SMS_REQUIRED');
    // Replaces the SMS step: with the device admitted in the store, the password alone is enough.
    authoriseDevice(server.store, teacher.phone, client.deviceId);
    expect(outcome(await client.act('signin', teacher))).toBe('ok');
  });
});

describe('course connections', () => {
  const connectKids = { accountIntent: 'connect', requiredSource: 'kids' };
  // The key of the course identity in use, or undefined when the client has no connection to that
  // service.
  const kidsKey = async (client: Client) => (await client.get('/api/v3/cloud/scopes')).body.sourceAccounts.kids;

  test('connecting keeps the signed-in account, whoever holds the identity', async ({ server }) => {
    const client = await registeredClient(server);
    expect(await kidsKey(client)).toBeDefined();
    // Takes the identity from every account but the sample one, so the member starts without a
    // connection and has to borrow one.
    server.store.run(
      `DELETE FROM identities WHERE source = 'kids' AND accountId != (SELECT id FROM accounts WHERE admitsEveryDevice)`,
    );
    expect(await kidsKey(client)).toBeUndefined();
    const { body } = await client.act('signin', { ...sampleAccount, ...connectKids });
    expect(body).toMatchObject({ accountPreserved: true, connectedSources: ['learn', 'kids'], authority: 'kids' });
    expect((await client.get('/api/auth/me')).body.user.phone).toBe(member.phone);
    expect(await kidsKey(client)).toMatch(/^[0-9a-f]{64}$/);
    // The key follows the holder of the identity, not the borrower: the sample account's own
    // client sees the same one.
    expect(await kidsKey(client)).toBe(await kidsKey(await sampleClient(server.origin)));
  });

  test('a connection is remembered by the device that proved it, and by no other', async ({ server }) => {
    const [phone, tablet] = [await registeredClient(server), await verifiedClient(server)];
    await phone.act('signin', { ...sampleAccount, ...connectKids });
    const candidate = await kidsKey(phone);
    // Connecting the member's own identity again replaces the current connection, so the borrowed
    // one is now only remembered.
    await phone.act('signin', { ...member, ...connectKids });
    expect(await kidsKey(phone)).not.toBe(candidate);
    const { candidates } = (await phone.act('remembered/check', { source: 'kids' })).body;
    expect(candidates).toContainEqual({ id: candidate, phoneHint: '138****0000' });
    const choice = { source: 'kids', candidate, confirmed: true };
    // The tablet is signed in to the same account, but it never proved the sample account's
    // password.
    expect(outcome(await tablet.act('remembered/connect', choice))).toBe('404 CONNECTION_NOT_FOUND');
    expect((await phone.act('remembered/connect', choice)).body).toMatchObject({
      appSignedIn: true,
      accountPreserved: true,
    });
    expect(await kidsKey(phone)).toBe(candidate);
  });
});

test('the legacy addresses register, check a new device and change the password', async ({ server }) => {
  const [phone, tablet] = [createClient(server.origin), createClient(server.origin)];
  // Asks for a code at the given address and reads it back from the server, as no message can be
  // received here. `member` is posted whole because the device address also needs the password.
  const withCode = async (client: Client, path: string) => {
    await client.post(`/api/auth/${path}`, member);
    return { ...member, acceptedTerms: true, smsCode: server.switches.lastSmsCode(member.phone) };
  };
  const { user } = (await phone.post('/api/auth/register', await withCode(phone, 'sms/send'))).body;
  expect(outcome(await tablet.post('/api/auth/login', member))).toBe('403 DEVICE_SMS_REQUIRED');
  expect((await tablet.post('/api/auth/login', await withCode(tablet, 'device/sms/send'))).body).toEqual({
    user,
    progress: {},
  });

  const change = { ...(await withCode(phone, 'password/sms/send')), password: 'autumn2026' };
  expect(outcome(await phone.post('/api/auth/password/set', change))).toBe('ok');
  // Unlike a reset, a change of password keeps the session of the device that made it and ends the
  // others.
  expect([await session(phone), await session(tablet)]).toEqual(['ok', '401 AUTH_REQUIRED']);
  // `withCode` carries the original password, so this reset undoes the change. The second code can
  // be sent at once, since the cool-down only looks at codes that are not spent.
  await tablet.post('/api/auth/password/reset', await withCode(tablet, 'password/sms/send'));
  expect(outcome(await tablet.post('/api/auth/login', member))).toBe('ok');
});
