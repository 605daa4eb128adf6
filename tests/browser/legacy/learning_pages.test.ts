// Living in the legacy interface: its home, its paths and its personal plan.

import { expect } from 'vitest';
import { takePlacement } from '../../../server/assessment/placement/test_learner';
import { sampleClient } from '../../../server/test_client';
import { member, press } from '../support/accounts';
import { test, visit, type Device } from '../support/harness';
import { visitLegacy } from '../support/legacy_interface';
import { countOf, viewOf } from '../support/screen';

/**
 * A reader for `expect.poll`, which has to ask again until the page after the sign-in has its
 * heading.
 */
const title = (device: Device) => () => device.innerText('h1');

/**
 * Asks the server with the cookies of the device, so the device must be signed in. It takes the
 * first learner of the kind `child` and throws if the account has none.
 */
const childOf = async (device: Device): Promise<string> => {
  const { learners } = await (await device.request.get('/api/v3/learners')).json();
  return learners.find(({ kind }: { kind: string }) => kind === 'child').id;
};

test('a newcomer signs in, looks at the levels, and tries a few sentences', async ({ openDevice, server }) => {
  const phone = await openDevice();
  await phone.goto('/?v3=0');
  await phone.fill('#loginPhone', member.phone);
  await phone.check('#loginTerms');
  await press(phone, '获取验证码');
  // The code can be fetched from the server once it has been sent, so the message is awaited
  // before the next step.
  await phone.getByText('验证码已发送').waitFor();
  await phone.fill('#loginSmsCode', server.switches.lastSmsCode(member.phone));
  await phone.press('#loginSmsCode', 'Enter');
  await expect.poll(title(phone)).toBe('今天，听懂一点新世界。');

  await phone.waitForSelector('.learning-upgrade-document');
  await phone.getByRole('tab', { name: /^高阶/ }).click();
  // `:visible` leaves out the panels of the other tabs, so exactly one heading may remain.
  expect(await phone.locator('[role=tabpanel]:visible h3').allInnerTexts()).toEqual(['高阶理解']);
  await press(phone, '查看完整等级说明');
  await phone.getByRole('heading', { name: '七级能力说明' }).waitFor();
  await press(phone, '返回首页');

  await press(phone, '开始短体验 →');
  await phone.getByLabel('日常交流').check();
  await phone.getByLabel('10 分钟').check();
  // The skin is changed in the middle of the form. That the lesson opened below starts with
  // `daily-` shows that the choice of everyday talk has outlasted the change.
  await press(phone, '深');
  expect(await phone.getAttribute('body', 'data-skin')).toBe('studio');
  await press(phone, '开始短体验 →');
  await expect.poll(() => phone.url()).toContain('#learn/daily-');
  await expect.poll(() => phone.locator('[data-experience-lesson=listen]').count()).toBe(3);
});

test("a slow profile does not hold the start, and still chooses a child's next episode", async ({
  openDevice,
  server: { switches },
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'about');
  const child = await childOf(phone);
  const profileAddress = /learner-profile/;
  let isGivenUp = false;
  // `||=` keeps the flag once it is set, so a profile request that was given up at any time before
  // the check is noticed.
  phone.on('requestfailed', (failed) => (isGivenUp ||= profileAddress.test(failed.url())));
  // The request has to be held before the page is opened. The home page must then appear without
  // the profile, and without giving the request up.
  const request = switches.holdRequest(profileAddress);
  await phone.goto(`/?v3=0&learner=${child}#home`);
  await phone.waitForSelector('body[data-view=home]');
  expect(isGivenUp).toBe(false);
  const offer = () => phone.innerText('main h3');
  // The episode offered while the profile is missing. The profile arrives after `release`, and the
  // offer has to change without a reload.
  const offerForAnyAge = await offer();
  request.release();
  await expect.poll(offer).not.toBe(offerForAnyAge);
});

test('what another device has played is counted on the open home page, however late it comes', async ({
  openDevice,
  server: { switches },
}) => {
  const phone = await openDevice({ signedIn: true });
  await visitLegacy(phone, 'home');
  const started = () => phone.locator('.learning-upgrade-intro dd').first().innerText();
  const startedBefore = Number(await started());
  // Holds the reading of the progress but not the `POST` to the same address further down. The
  // request is stopped on its way in, so its answer can already contain what is posted meanwhile.
  const request = switches.holdRequest('GET /api/learning/progress');
  await phone.reload();
  // The old number must be on the page before the late answer comes; otherwise the test would not
  // show that an open page is updated.
  await expect.poll(started).toBe(String(startedBefore));
  const courseId = 'talk-why-we-forget';
  const played = { courseId, time: 10, duration: 60, updatedAt: new Date().toISOString() };
  const sent = await phone.request.post('/api/learning/progress', { data: { progress: { [courseId]: played } } });
  // The progress must be stored before the held request goes on, or the answer would lack it.
  expect(sent.ok()).toBe(true);
  request.release();
  // One more course started, which presumes that the learner had not begun this one before.
  await expect.poll(started).toBe(String(startedBefore + 1));
});

test('a course of a path is taken up, completed, and counted on the path and at home', async ({ openDevice }) => {
  const desk = await openDevice({ signedIn: true, size: 'desktop' });
  await visitLegacy(desk, 'home');
  const completedThisWeek = async () => Number(await desk.locator('.learning-upgrade-intro dd').last().innerText());
  const completedBefore = await completedThisWeek();
  await visitLegacy(desk, 'paths');
  await press(desk, '查看科学英语解释力训练');
  await expect.poll(() => desk.innerText('[aria-label=路径课程] > header p')).toBe('0/3 门必修已完成');
  await press(desk, '继续学习');
  // `?? 0` covers the time before there is a video. The position must be past ten seconds before
  // it is moved.
  await desk.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 10);
  // Moves to 85% of the episode: 51 seconds of a minute, for example. `void` keeps the callback
  // from returning the assigned number.
  await desk.$eval('#learningVideo', (media: HTMLMediaElement) => void (media.currentTime = media.duration * 0.85));
  // The four tabs are opened and marked as done one after the other, and the lesson is completed
  // after the last. The locator is resolved anew in each round, so a redraw in between does no
  // harm.
  for (let step = 0; step < 4; step += 1) {
    await desk.locator('.lm-method__tab').nth(step).dispatchEvent('click');
    await desk.dispatchEvent('[data-learning-complete]', 'click');
    await desk.keyboard.press('Escape');
  }
  await press(desk, '完成本课');
  await desk.getByText('本课已完成').waitFor();

  await desk.goBack();
  await expect.poll(() => desk.innerText('[aria-label=路径课程] > header p')).toBe('1/3 门必修已完成');
  await press(desk, '今天');
  await expect.poll(completedThisWeek).toBe(completedBefore + 1);

  await press(desk, '准备跟读 →');
  await desk.getByRole('dialog', { name: '分段跟读' }).waitFor();
  // The first step back closes the read-aloud panel, the second leaves the page that had opened
  // it.
  await desk.goBack();
  await countOf(desk, '.pronunciation-panel').toBe(0);
  await desk.goBack();

  // The header of the home page has left the page's root.
  await desk.click('[data-notification-shortcut]');
  await viewOf(desk).toBe('inbox');
});

test('a course that is too easy leaves the plan, also on the server', async ({ openDevice, server }) => {
  // The placement is taken before the page opens, so the plan already exists on the server and its
  // course ids are known to the test.
  const { personalPlan } = await takePlacement(await sampleClient(server.origin), 'B1');
  const phone = await openDevice({ signedIn: true });
  await visitLegacy(phone, 'my-plan');
  // A locator and not a fixed element: after the exchange the same expression finds the row that
  // is first then.
  const row = phone.locator('.learning-upgrade-queue').first();
  const courseOfRow = () => row.locator('.v3-secondary').getAttribute('data-learning-upgrade-course-id');
  const tooEasy = await courseOfRow();
  expect(personalPlan.courseIds).toContain(tooEasy);
  await row.getByRole('button', { name: '太简单' }).click();
  await expect.poll(courseOfRow).not.toBe(tooEasy);

  const replacement = await courseOfRow();
  // The expected plan differs in one place: `[a, b, c]` with `a` too easy and `x` offered instead
  // becomes `[x, b, c]`. The order of the others must not change.
  const courseIds = personalPlan.courseIds.map((id: string) => (id === tooEasy ? replacement : id));
  const sent = () => server.switches.requests('/api/learning/personal-plan').map(({ body }) => body);
  // One matching request among those sent is enough, and it may carry further fields. The list of
  // courses itself has to agree exactly.
  await expect
    .poll(sent)
    .toContainEqual(expect.objectContaining({ personalPlan: expect.objectContaining({ courseIds }) }));
});

test('paths that failed to load are there when the learner looks again', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visitLegacy(phone, 'path');
  // Set after the first visit, so that the failure meets the reload and is not used up earlier;
  // the second look then succeeds.
  server.switches.fail('/api/upgrade/learning-paths');
  await phone.reload();
  await press(phone, '重新查看');
  await phone.getByText('日常听力与跟读计划', { exact: true }).waitFor();
});

test("a child's way to the placement stays in the child's space", async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visitLegacy(phone, 'levels');
  const child = await childOf(phone);
  await phone.goto(`/?v3=0&learner=${child}#levels`);
  await press(phone, '开始听力水平测试');
  // The `$` requires the address to end with the child's id, so the placement is opened for the
  // child and not for the adult.
  await expect.poll(() => phone.url()).toMatch(new RegExp(`/assessment.*learner=${child}$`));
});
