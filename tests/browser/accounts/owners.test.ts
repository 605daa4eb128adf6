// Records stay with their owner, whoever signs in next and in whichever tab.

import { expect } from 'vitest';
import { journalStatusTexts } from '../../../src/accounts/journal/journal_client';
import { fillSignIn, knownDevice, member, press, registerMember } from '../support/accounts';
import { sampleAccount } from '../../../server/accounts/sample_account';
import { accountIdOf, storedValue, storeValue } from '../support/device_storage';
import { signIn, test, visit, type Device } from '../support/harness';
import { learnerOn } from '../support/learner';
import { COURSE, allSynced, minutesAgo, progressOf, startOn } from '../support/records';
import { lighthouse, pause, playsOn, watch } from '../support/player';
import { viewOf, waitForText } from '../support/screen';

/**
 * The order matters: storedFor joins the answers in this order, and one test below matches all
 * three with a single pattern.
 */
const RECORD_ADDRESSES = ['progress', 'journal', 'personal-plan'].map((name) => `/api/learning/${name}`);

/** Everything that the server holds for the account of the device's cookie. */
const storedFor = async (device: Device): Promise<string> => {
  // The request shares the cookies of the browser context but bypasses the page, so it shows the
  // server's records for whoever is signed in now.
  const read = async (address: string) => (await device.request.get(address)).text();
  return (await Promise.all(RECORD_ADDRESSES.map(read))).join();
};

/**
 * Leaves the app before the sign-in, so no open page runs while the account changes. Without an
 * account, signIn falls back on its default, which these tests use as the first owner.
 */
const reloadAs = async (device: Device, account?: typeof member) => {
  await device.goto('about:blank');
  await signIn(device, account);
  await visit(device, 'learner-info');
};

test('work not yet sent at a sign-out waits for its owner, unseen by the next', async ({ openDevice, server }) => {
  await registerMember(server, ['first']);
  const phone = await openDevice({ signedIn: true, storage: knownDevice });
  const learner = await startOn(phone);
  // Blocks every POST below that path for as long as it stands, while reads still get their usual
  // answers.
  server.switches.fail(/^POST \/api\/learning\//, { times: Infinity });
  await learner.play(COURSE, { time: 21, updatedAt: minutesAgo(1) });
  await learner.writeNote(COURSE, '还没上传');
  // Signing out has to wait for this: both records are then known to be unsent, and the failure of
  // the journal has been noticed by the page.
  await expect.poll(learner.statuses).toEqual({ progress: 'pending', journal: journalStatusTexts.failed });
  await visit(phone, 'learner-info');
  await press(phone, '退出当前账号');
  await phone.waitForSelector('body[data-view="login"]');
  expect(await learner.records()).toEqual({ progress: {}, fields: {} });

  server.switches.reset();
  await reloadAs(phone, member);
  await expect.poll(learner.statuses).toEqual(allSynced);
  // Two separate leaks are ruled out: the device must not show the first owner's records to the
  // second, and the server must not have received them under the second account.
  expect(await learner.records()).toEqual({ progress: {}, fields: {} });
  expect(await storedFor(phone)).not.toContain(COURSE);

  await reloadAs(phone);
  await expect.poll(learner.statuses).toEqual(allSynced);
  // A fresh device has nothing stored locally, so the time of 21 and the note can have come only
  // from the server.
  const onTablet = await startOn(await openDevice({ signedIn: true }));
  expect([(await progressOf(onTablet))?.time, await onTablet.note(COURSE)]).toEqual([21, '还没上传']);
});

// Runs once in the current interface and once in the legacy one. With test.for the case is the
// first argument and the fixtures are the second.
test.for(['/#home', '/?v3=0#about'])(
  'a stale tab on %s cannot write into another account',
  async (address, { openDevice, server }) => {
    await registerMember(server, ['first']);
    const phone = await openDevice({ signedIn: true, storage: knownDevice });
    const learner = await startOn(phone);
    await phone.goto(address);
    await expect.poll(learner.statuses).toMatchObject({ journal: journalStatusTexts.synced });

    // The session changes underneath the open page, which still works with the first account's
    // records.
    await signIn(phone, member);
    // Held so that the page cannot learn of the new account, and reload, before each of its three
    // kinds of write has been tried.
    const sessionCheck = server.switches.hold('/api/auth/me');
    // A set, because one address may be refused several times through retries. The test goes on
    // when each of the three has been refused at least once, in whatever order.
    const refused = new Set<string>();
    phone.on('response', (reply) => {
      if (reply.status() === 403 && reply.request().method() === 'POST') refused.add(new URL(reply.url()).pathname);
    });
    await learner.play(COURSE, { time: 21, updatedAt: minutesAgo(1) });
    await learner.writeNote(COURSE, '旧账号的笔记');
    await learner.changePlan({ pathId: COURSE, updatedAt: minutesAgo(1) });
    await expect.poll(() => refused).toEqual(new Set(RECORD_ADDRESSES));
    // The listener must exist before the session check is released, as the reload may follow at
    // once.
    const loaded = phone.waitForEvent('load');
    sessionCheck.release();
    await loaded;
    await expect.poll(learner.statuses).toEqual(allSynced);
    expect(await learner.records()).toEqual({ progress: {}, fields: {} });
    expect(await storedFor(phone)).not.toContain(COURSE);

    await reloadAs(phone);
    // The refused writes were kept for their owner and go out on the return. The pattern relies on
    // progress, journal and plan being joined in that order.
    await expect.poll(() => storedFor(phone)).toMatch(/"time":21.*旧账号的笔记.*"pathId"/);
  },
);

test('a play queue that was edited under another account is left out of that account', async ({
  openDevice,
  server,
}) => {
  await registerMember(server, ['first']);
  const phone = await openDevice({ signedIn: true, storage: knownDevice });
  // Waits until the page has read the playlist of the first account, so that the later tap edits
  // that list and not one still to be loaded.
  await Promise.all([phone.waitForResponse(/\/api\/learning\/playlist/), visit(phone, 'library')]);
  await signIn(phone, member);
  // A request of the start-up may be the first to meet the new account, and the page must not start anew before the tap.
  const sessionCheck = server.switches.hold('/api/auth/me');
  // The method is checked too, because the same address also serves reads.
  const sent = phone.waitForResponse(
    (reply) => reply.request().method() === 'POST' && reply.url().includes('/api/learning/playlist'),
  );
  await phone.click('[data-action=addToQueue]');
  expect((await sent).status()).toBe(403);
  sessionCheck.release();
  await waitForText(phone, '账号已退出或切换');
  // An account without any stored playlist counts as having an empty queue.
  const { playlist } = await (await phone.request.get('/api/learning/playlist')).json();
  expect(playlist?.queue ?? []).toEqual([]);
});

test('a sign-in whose answer breaks off counts all the same', async ({ openDevice, server }) => {
  await registerMember(server, ['first']);
  const phone = await openDevice({ signedIn: true, storage: knownDevice });
  // The page gets no usable answer, yet it must find out that it is signed in and load the home
  // page as usual.
  server.switches.drop('/api/v3/account/signin');
  await visit(phone, 'login');
  await fillSignIn(phone, member);
  await Promise.all([phone.waitForEvent('load'), press(phone, '登录')]);
  await viewOf(phone).toBe('home');
  expect(await storedValue(phone, 'quillonSiteState')).toMatchObject({ account: { phone: member.phone } });
});

test("a course account that is lent brings none of its owner's history along", async ({ openDevice, server }) => {
  await registerMember(server, ['first']);
  const phone = await openDevice({ signedIn: true, storage: knownDevice });
  // Gives the owner's account a film in its history. Without it the last check would pass with
  // nothing to carry over.
  await watch(phone);
  await playsOn(phone, 2);
  await pause(phone);
  await reloadAs(phone, member);
  // Proves the owner's account while the member is signed in. The intent is to connect it as a
  // source, and the answer must say that the member's own account stays in place.
  const proof = { ...sampleAccount, acceptedTerms: true, accountIntent: 'connect', requiredSource: 'learn' };
  // A direct request does not go through the app's code, so the device id that the page keeps in
  // storage is passed by hand.
  const headers = { 'X-Device-Id': knownDevice.quillonDeviceId };
  const lent = await phone.request.post('/api/v3/account/signin', { data: proof, headers });
  expect(await lent.json()).toMatchObject({
    connectedSources: expect.arrayContaining(['learn']),
    accountPreserved: true,
  });
  await phone.goto('about:blank');
  await startOn(phone);
  expect(await storedFor(phone)).not.toContain(lighthouse.id);
});

test("a learner's records stay in that learner's space", async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const { learners } = await (await phone.request.get('/api/v3/learners')).json();
  const child = learners.find(({ kind }: { kind: string }) => kind === 'child').id;
  const learner = await learnerOn(phone);
  // The learner in the query selects the child's space; the later visit to the home page without
  // it returns to the account holder's own.
  await phone.goto(`/?learner=${child}#home`);
  await expect.poll(learner.statuses).toEqual(allSynced);
  await learner.play(COURSE, { time: 21, updatedAt: minutesAgo(1) });
  await learner.writeNote(COURSE, '孩子的笔记');
  // The absence below proves something only once the child's records have been saved, so this
  // waits for both statuses.
  await expect.poll(learner.statuses).toEqual(allSynced);

  await visit(phone, 'home');
  await expect.poll(learner.statuses).toEqual(allSynced);
  expect(JSON.stringify(await learner.records())).not.toContain(COURSE);
});

test("a tab left open follows another tab into its account, says so, and takes none of that account's plan", async ({
  openDevice,
  server,
}) => {
  await registerMember(server, ['first']);
  const left = await openDevice({ signedIn: true, storage: knownDevice });
  await visit(left, 'profile');
  // Computed before the other tab signs in, since the shared storage names the second account
  // afterwards.
  const firstSnapshot = `quillonAccountStateV1:${await accountIdOf(left)}`;
  const other = await left.context().newPage();
  // The notice goes by itself, and may come before the other tab has settled. So the page looks for it at every frame.
  const notice = left.waitForFunction(() => document.querySelector('.toast')?.textContent.includes('账号已退出或切换'));
  await Promise.all([notice, signIn(other, member).then(() => visit(other, 'home'))]);
  // A recognisable plan of the second account in the storage that both tabs share. On reloading,
  // the tab left open must not file it under the first account, whose snapshot has to keep a null
  // plan.
  await storeValue(other, 'quillonPersonalLearningPlanV1', { pathId: 'of the second account' });
  await left.reload();
  await expect.poll(() => left.innerText('[data-personal]')).not.toContain('小梧');
  expect(await storedValue(left, firstSnapshot)).toMatchObject({ personalPlan: null });
});
