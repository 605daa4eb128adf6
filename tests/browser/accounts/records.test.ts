// Notes and progress on several devices and in several tabs.

import { expect } from 'vitest';
import { journalStatusTexts } from '../../../src/accounts/journal/journal_client';
import { member, press, registerMember } from '../support/accounts';
import { accountIdOf, storedValue, storeValue } from '../support/device_storage';
import { signIn, test, visit, type Device } from '../support/harness';
import { learnerOn, type RemoteLearner } from '../support/learner';

const COURSE = 'news-harbour-lights';
const UPLOAD = 'POST /api/learning/progress';
const RECORD_ADDRESSES = ['progress', 'journal', 'personal-plan'].map((name) => `/api/learning/${name}`);
const allSynced = { progress: 'synced', journal: journalStatusTexts.synced };

const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
const progressOf = async (learner: RemoteLearner) => (await learner.records()).progress[COURSE];

const startOn = async (device: Device) => {
  const learner = await learnerOn(device);
  await visit(device, 'home');
  await expect.poll(learner.statuses).toEqual(allSynced);
  return learner;
};

/** Everything that the server holds for the account of the device's cookie. */
const storedFor = async (device: Device): Promise<string> => {
  const read = async (address: string) => (await device.request.get(address)).text();
  return (await Promise.all(RECORD_ADDRESSES.map(read))).join();
};

const reloadAs = async (device: Device, account?: typeof member) => {
  await signIn(device, account);
  await device.goto('about:blank');
  await visit(device, 'learner-info');
};

test.for([
  [true, '平板上的笔记'],
  [false, '手机上的笔记'],
] as const)('of a note written on two devices the learner picks (local: %s)', async ([keep, text], { openDevice }) => {
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true })];
  const [onPhone, onTablet] = [await startOn(phone), await startOn(tablet)];
  await onPhone.writeNote(COURSE, '手机上的笔记');
  await expect.poll(onPhone.statuses).toEqual(allSynced);
  await onTablet.writeNote(COURSE, '平板上的笔记');
  await expect.poll(onTablet.statuses).toMatchObject({ journal: journalStatusTexts.conflict });

  await tablet.reload();
  await expect.poll(() => onTablet.conflict(COURSE)).toMatchObject({ local: '平板上的笔记', remote: '手机上的笔记' });
  await onTablet.resolve(COURSE, keep);
  await expect.poll(onTablet.statuses).toEqual(allSynced);
  await phone.evaluate(() => dispatchEvent(new Event('focus')));
  await expect.poll(() => Promise.all([onPhone.note(COURSE), onTablet.note(COURSE)])).toEqual([text, text]);
});

test.for([
  ['保留本机并同步', '平板上的笔记'],
  ['采用云端', '手机上的笔记'],
] as const)('the learners space shows both versions, and %s settles it', async ([choice, text], { openDevice }) => {
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true })];
  const settled = (device: Device) => device.waitForSelector('body > [aria-busy]', { state: 'detached' });
  for (const device of [phone, tablet]) {
    await (await startOn(device)).openLearnersSpace(COURSE);
    await settled(device);
    await device.selectOption('[data-learner-select]', { label: '朵朵 · 孩子' });
    await settled(device);
  }
  await phone.fill('[data-learner-note]', '手机上的笔记');
  await phone.getByText(journalStatusTexts.synced).waitFor();
  await tablet.fill('[data-learner-note]', '平板上的笔记');
  await expect.poll(() => tablet.innerText('body')).toMatch(/本机：平板上的笔记\s+云端：手机上的笔记/);

  await press(tablet, choice);
  await tablet.getByText(journalStatusTexts.synced).waitFor();
  await press(phone, '重新同步');
  await settled(phone);
  for (const device of [phone, tablet]) expect(await device.inputValue('[data-learner-note]')).toBe(text);
});

test('what was learned offline goes up by itself, and overwrites no later position', async ({ openDevice }) => {
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true })];
  const [onPhone, onTablet] = [await startOn(phone), await startOn(tablet)];
  await tablet.context().setOffline(true);
  await onTablet.play(COURSE, { time: 30, watchPercent: 90, updatedAt: minutesAgo(10) });
  await onTablet.writeNote(COURSE, '地铁上记的');
  await expect.poll(onTablet.statuses).toEqual({ progress: 'pending', journal: journalStatusTexts.failed });
  await onPhone.play(COURSE, { time: 8, watchPercent: 20, methodSteps: 2, updatedAt: minutesAgo(1) });
  await expect.poll(onPhone.statuses).toEqual(allSynced);

  await tablet.context().setOffline(false);
  await expect.poll(onTablet.statuses).toEqual(allSynced);
  await phone.evaluate(() => ['qlw:native-resume', 'focus'].map((name) => dispatchEvent(new Event(name))));
  await expect.poll(onPhone.records).toEqual(await onTablet.records());
  expect(await progressOf(onPhone)).toMatchObject({ time: 8, watchPercent: 90, methodSteps: 2 });
  expect(await onPhone.note(COURSE)).toBe('地铁上记的');
});

test('offline work of a tab that was closed outlives the saves of another tab', async ({ openDevice }) => {
  const laptop = await openDevice({ signedIn: true });
  const secondTab = await laptop.context().newPage();
  const [inFirst, inSecond] = [await startOn(laptop), await startOn(secondTab)];
  await laptop.context().setOffline(true);
  await inSecond.play(COURSE, { time: 21, updatedAt: minutesAgo(2) });
  await secondTab.close();
  await expect.poll(() => progressOf(inFirst)).toMatchObject({ time: 21 });
  await inFirst.play('news-rooftop-bees', { time: 5, updatedAt: minutesAgo(1) });

  await laptop.context().setOffline(false);
  await expect.poll(inFirst.statuses).toEqual(allSynced);
  const { progress } = (await (await laptop.request.get('/api/learning/progress')).json()) as { progress: object };
  expect(progress).toMatchObject({ [COURSE]: { time: 21 }, 'news-rooftop-bees': { time: 5 } });
});

test('of two uploads on the same revision, the refused one is merged and sent again', async ({
  openDevice,
  server,
}) => {
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true })];
  const [onPhone, onTablet] = [await startOn(phone), await startOn(tablet)];
  const slowUpload = server.switches.holdRequest(UPLOAD);
  await onPhone.play(COURSE, { time: 12, watchPercent: 30, updatedAt: minutesAgo(1) });
  await slowUpload.arrived;
  await onTablet.play(COURSE, { time: 35, watchPercent: 100, masteryCompleted: true, updatedAt: minutesAgo(2) });
  await expect.poll(onTablet.statuses).toEqual(allSynced);
  slowUpload.release();

  const merged = { time: 12, watchPercent: 100, masteryCompleted: true, revision: 2 };
  await expect.poll(() => progressOf(onPhone)).toMatchObject(merged);
  await tablet.reload();
  await expect.poll(() => progressOf(onTablet)).toMatchObject(merged);
});

test('work not yet sent at a sign-out waits for its owner, unseen by the next', async ({ openDevice, server }) => {
  await registerMember(server, ['first']);
  const phone = await openDevice({ signedIn: true, storage: { quillonDeviceId: 'device-0' } });
  const learner = await startOn(phone);
  server.switches.fail(/^POST \/api\/learning\//, { times: Infinity });
  await learner.play(COURSE, { time: 21, updatedAt: minutesAgo(1) });
  await learner.writeNote(COURSE, '还没上传');
  await expect.poll(learner.statuses).toEqual({ progress: 'pending', journal: journalStatusTexts.failed });
  await visit(phone, 'learner-info');
  await press(phone, '退出当前账号');
  await phone.waitForSelector('body[data-view="login"]');
  expect(await learner.records()).toEqual({ progress: {}, fields: {} });

  server.switches.reset();
  await reloadAs(phone, member);
  await expect.poll(learner.statuses).toEqual(allSynced);
  expect(await learner.records()).toEqual({ progress: {}, fields: {} });
  expect(await storedFor(phone)).not.toContain(COURSE);

  await reloadAs(phone);
  await expect.poll(learner.statuses).toEqual(allSynced);
  const onTablet = await startOn(await openDevice({ signedIn: true }));
  expect([(await progressOf(onTablet))?.time, await onTablet.note(COURSE)]).toEqual([21, '还没上传']);
});

test.for(['/#home', '/?v3=0#about'])(
  'a stale tab on %s cannot write into another account',
  async (address, { openDevice, server }) => {
    await registerMember(server, ['first']);
    const phone = await openDevice({ signedIn: true, storage: { quillonDeviceId: 'device-0' } });
    const learner = await startOn(phone);
    await phone.goto(address);
    await expect.poll(learner.statuses).toMatchObject({ journal: journalStatusTexts.synced });

    await signIn(phone, member);
    const refused = new Set<string>();
    phone.on('response', (reply) => {
      if (reply.status() === 403 && reply.request().method() === 'POST') refused.add(new URL(reply.url()).pathname);
    });
    await learner.play(COURSE, { time: 21, updatedAt: minutesAgo(1) });
    await learner.writeNote(COURSE, '旧账号的笔记');
    await learner.changePlan({ pathId: COURSE, updatedAt: minutesAgo(1) });
    await expect.poll(() => refused).toEqual(new Set(RECORD_ADDRESSES));
    expect(await storedFor(phone)).not.toContain(COURSE);

    await reloadAs(phone);
    await expect.poll(() => storedFor(phone)).toMatch(/"time":21.*旧账号的笔记.*"pathId"/);
  },
);

test("a learner's records stay in that learner's space", async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const { learners } = await (await phone.request.get('/api/v3/learners')).json();
  const child = learners.find(({ kind }: { kind: string }) => kind === 'child').id;
  const learner = await learnerOn(phone);
  await phone.goto(`/?learner=${child}#home`);
  await expect.poll(learner.statuses).toEqual(allSynced);
  await learner.play(COURSE, { time: 21, updatedAt: minutesAgo(1) });
  await learner.writeNote(COURSE, '孩子的笔记');
  await expect.poll(learner.statuses).toEqual(allSynced);

  await visit(phone, 'home');
  await expect.poll(learner.statuses).toEqual(allSynced);
  expect(JSON.stringify(await learner.records())).not.toContain(COURSE);
});

test("a tab left open follows another tab into its account, and takes none of that account's plan", async ({
  openDevice,
  server,
}) => {
  await registerMember(server, ['first']);
  const left = await openDevice({ signedIn: true, storage: { quillonDeviceId: 'device-0' } });
  await visit(left, 'profile');
  const firstSnapshot = `quillonAccountStateV1:${await accountIdOf(left)}`;
  const other = await left.context().newPage();
  await signIn(other, member);
  await Promise.all([left.waitForEvent('load'), visit(other, 'home')]);
  await storeValue(other, 'quillonPersonalLearningPlanV1', { pathId: 'of the second account' });
  await left.reload();
  await expect.poll(() => left.innerText('[data-personal]')).not.toContain('小梧');
  expect(await storedValue(left, firstSnapshot)).toMatchObject({ personalPlan: null });
});
