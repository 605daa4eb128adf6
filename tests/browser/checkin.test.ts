/*
 * Follows a member through the check-in campaign: joining, studying, signing the day and meeting a
 * new day. The server runs beside the test, which moves its clock and drops, holds or alters its
 * replies to bring about the rarer states. Study time is posted with the cookies of the device, so
 * it counts for the member who is signed in there. What the learner would see is then read from
 * the page, mostly by polling, since the replies arrive in their own time.
 */
import { expect } from 'vitest';
import { sampleAccount } from '../../server/accounts/sample_account';
import { studyFor, waitForNoon } from '../../server/onboarding/test_study';
import { fillSignIn, knownDevice, member, press, registerMember } from './support/accounts';
import { signIn, test, visit, type Device } from './support/harness';
import { skipTime, watch } from './support/player';
import { pageIsOnTop } from './support/screen';

/**
 * Gives back a function, because a poll has to read the text anew on each try. A single reading
 * calls it at once, as in `actionOf(laptop)()`.
 */
const actionOf = (device: Device) => () => device.innerText('.qw-checkin-action');

test('a newcomer is invited, studies, signs the day and is cheered', async ({ openDevice, server }) => {
  waitForNoon(server);
  await registerMember(server, ['Phone']);
  const phone = await openDevice({ storage: knownDevice });
  await signIn(phone, member);
  await visit(phone, 'home');
  await phone.click('[data-membership-entry] button');
  // With the answer lost, the page can only say that the result is not confirmed. The same button
  // must then lead to the joined state.
  server.switches.drop('/api/membership/join');
  await press(phone, '同意规则并参加');
  await expect.poll(() => phone.innerText('[data-join-status]')).toBe('参加结果尚未确认，请重试核对。');
  await press(phone, '同意规则并参加');
  await expect.poll(actionOf(phone)).toMatch(/再学 10\s分钟即可签到[^]*已参加活动/);

  await pageIsOnTop(phone);
  await watch(phone);
  await skipTime(phone, 15_000);
  await expect
    .poll(() => server.switches.requests('/api/membership/study')[0]?.body)
    .toMatchObject({ seq: 0, kind: 'video' });
  // 600 seconds are the 10 minutes that the page asks for.
  await studyFor(server, 600, (data) => phone.request.post('/api/membership/study', { data }));
  await visit(phone, 'checkin');
  await press(phone, '立即签到');
  await expect.poll(() => phone.innerText('.qw-celebration')).toContain('本期已累计 1 天');
  await phone.keyboard.press('Escape');
  expect(await phone.innerText(':focus')).toBe('签到记录');
  expect(await phone.getAttribute('.qw-calendar-day.is-today', 'data-day-state')).toBe('signed');
  await visit(phone, 'home');
  await expect.poll(() => phone.innerText('[data-membership-summary]')).toBe('今日已签到');

  // One day in milliseconds: the signed day becomes yesterday, and the summary has to ask for
  // study again.
  server.switches.shiftClock(86_400_000);
  // Yesterday's answer may still be on its way, and is not asked for twice.
  const summaryAfterReturn = () =>
    phone
      .evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
      .then(() => phone.innerText('[data-membership-summary]'));
  await expect.poll(summaryAfterReturn).toBe('学满 10 分钟可签到');

  await studyFor(server, 600, (data) => phone.request.post('/api/membership/study', { data }));
  await visit(phone, 'checkin');
  await phone.waitForSelector('[data-checkin-state=ready]');
  // The page still shows the button of the day before. Pressing it must not sign the new day,
  // which has no study yet, but lead back to the 10 minutes with a notice.
  server.switches.shiftClock(86_400_000);
  await press(phone, '立即签到');
  await expect.poll(actionOf(phone)).toMatch(/再学 10\s分钟即可签到[^]*已经是新的一天了/);
});

test('a visitor comes back from the sign-in to the calendar, and pages through the campaign', async ({
  openDevice,
  server,
}) => {
  // No two neighbouring months are longer than 62 days together, so the calendar stands at least
  // two months later and has earlier ones to show.
  server.switches.shiftClock(62 * 86_400_000);
  const phone = await openDevice();
  await visit(phone, 'checkin');
  await press(phone, '登录并返回签到');
  await fillSignIn(phone, sampleAccount);
  await press(phone, '登录');
  const month = () => phone.innerText('.qw-calendar-nav strong');
  // Reading the text waits for the calendar, so it also shows that the sign-in has led back there.
  const latest = await month();
  expect(await phone.isDisabled('[data-qw=calendar-next]')).toBe(true);
  await press(phone, '上个月');
  // The month has changed and the focus is still on the button, so a keyboard can go on paging.
  expect([await month(), await phone.getAttribute(':focus', 'data-qw')]).toEqual([
    expect.not.stringContaining(latest),
    'calendar-prev',
  ]);
  await press(phone, '回到本期最新');
  expect(await month()).toBe(latest);
});

test('what fails after its dialog was closed is told on the page, where a keyboard goes on', async ({
  openDevice,
  server,
}) => {
  waitForNoon(server);
  await registerMember(server, ['Laptop']);
  const laptop = await openDevice({ storage: knownDevice, size: 'desktop' });
  await signIn(laptop, member);
  // Resolves when the join request leaves the page, with a function that aborts it. The test can
  // thus close the dialog first and let the request fail afterwards. Only one request is caught,
  // so the second attempt gets through.
  const pressed = new Promise<() => void>((resolve) =>
    laptop.route('**/membership/join*', (route) => resolve(() => void route.abort()), { times: 1 }),
  );
  await visit(laptop, 'checkin');
  await press(laptop, '同意规则并参加');
  const fail = await pressed;
  await press(laptop, '暂不参加');
  expect(await actionOf(laptop)()).toContain('正在参加…');
  fail();
  // The pattern wants more text after the label, so the button alone, without the message of the
  // failure, does not pass.
  await expect.poll(actionOf(laptop)).toMatch(/查看规则并参加\s+\S+/);
  await press(laptop, '查看规则并参加');
  await press(laptop, '同意规则并参加');
  await expect.poll(actionOf(laptop)).toContain('已参加活动');
  expect(await laptop.innerText(':focus')).toBe('继续学习');

  await studyFor(server, 600, (data) => laptop.request.post('/api/membership/study', { data }));
  // Holding the status makes the short refreshing state visible to the check.
  const status = server.switches.hold('/api/membership/status');
  await press(laptop, '刷新进度');
  await expect.poll(actionOf(laptop)).toContain('正在刷新…');
  status.release();
  await laptop.waitForSelector('[data-checkin-state=ready]');
  server.switches.drop('/api/membership/checkin');
  await press(laptop, '立即签到');
  await expect.poll(actionOf(laptop)).toContain('签到结果尚未确认');
  expect(await laptop.innerText(':focus')).toBe('立即签到');
  // The notice asks for a refresh, which finds that the day counts.
  await press(laptop, '刷新进度');
  await expect.poll(actionOf(laptop)).toContain('今日签到已完成');
});

test('a status with odd numbers and a server without the campaign are told apart', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  // One second above the goal of 600 is enough for the page to distrust the status and call it not
  // synchronised.
  server.switches.change<{ checkin: object }>('/api/membership/status', (status) => ({
    ...status,
    checkin: { ...status.checkin, todaySeconds: 601 },
  }));
  await visit(phone, 'checkin');
  await expect.poll(actionOf(phone)).toContain('签到数据尚未同步');
  // A 503 has a message of its own, different from the one for odd numbers. The reload after it
  // must get the ordinary status.
  server.switches.fail('/api/membership/status', { status: 503 });
  await press(phone, '重新加载');
  await expect.poll(actionOf(phone)).toContain('签到服务正在准备中');
  await press(phone, '重新加载');
  await expect.poll(actionOf(phone)).toContain('今日学习 0 / 10 分钟');
});
