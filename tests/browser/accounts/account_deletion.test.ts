/*
 * Drives the account deletion page in a browser against a running test server, from the two
 * identity fields through the confirmation to the sign-in view. The helpers follow the page's own
 * order: an identity is verified first, and only then is the deletion confirmed. Between these
 * steps the server's switches hold, drop, fail or change single answers, so they have to be set
 * before the press that sends the request. The outcome is judged by the dialog's text, by what the
 * device still stores, and in the main test also by the rows left on the server.
 */
import { expect } from 'vitest';
import { sampleAccount } from '../../../server/accounts/sample_account';
import type { RunningServer } from '../../../server/start';
import { knownDevice, member, press, registerMember, signedInPhone } from '../support/accounts';
import { addLearner, visitAs } from '../support/assessment';
import { accountIdOf, storedTexts, storeValue } from '../support/device_storage';
import { signIn, test, visit, type Device } from '../support/harness';
import { unfold } from '../support/personal_centre';
import { BEDTIME_AUDIO, startBedtime } from '../support/listening';
import { goTo } from '../support/player';
import { waitForText } from '../support/screen';

const PAGE = '/v3-account-deletion.html';
const API = '/api/v3/account/deletion/';

/**
 * The dialog is read again until the text occurs in it, because its content changes as answers
 * arrive. A part of a sentence is enough.
 */
const shows = (device: Device, text: string) => expect.poll(() => device.innerText('dialog')).toContain(text);

/**
 * Both identities get the same password, the right one by default. The helper does not wait for
 * the answer, so a caller can expect a refusal as well as a success.
 */
const verify = async (device: Device, password = sampleAccount.password) => {
  for (const source of ['learn', 'kids']) await device.fill(`[name=${source}-password]`, password);
  await press(device, '验证并查看确认信息');
};

/**
 * Returns once the button is pressed, without waiting for the outcome. That lets a test look at
 * the page while the commit is still under way.
 */
const confirm = async (device: Device) => {
  await device.check('[name=understood]');
  await press(device, '确认永久注销');
};

const openVerified = async (device: Device) => {
  await device.goto(PAGE);
  await verify(device);
  await shows(device, '身份验证已通过');
};

/**
 * The address can change before the form is drawn, so the phone field is awaited as well.
 */
const arrivesAtSignIn = async (device: Device) => {
  await device.waitForURL('/#login');
  await device.waitForSelector('[name=phone]');
};

/** Adds a recording for each of the owners, and returns the owners of all that the device holds. */
const recordings = (device: Device, owners: string[] = []) =>
  device.evaluate(
    (added) =>
      new Promise<string[]>((resolve) => {
        const opening = indexedDB.open('bcn-private-works-v1', 3);
        // This runs only where the database does not exist yet in version 3. Otherwise the object
        // store that is already there is used.
        opening.onupgradeneeded = () => opening.result.createObjectStore('takes', { keyPath: 'id' });
        opening.onsuccess = () => {
          const transaction = opening.result.transaction('takes', 'readwrite');
          const takes = transaction.objectStore('takes');
          for (const owner of added) {
            const scope = JSON.stringify([`quillonAccountStateV1:${encodeURIComponent(owner)}`, 'self', 'course']);
            takes.put({ id: `${scope}:cue`, owner });
          }
          // Requests of one transaction run in order, so this list includes the recordings just
          // added. With no owners given, the helper only reads.
          const all = takes.getAll();
          transaction.oncomplete = () => resolve(all.result.map(({ owner }: { owner: string }) => owner));
          // The connection closes only after the running transaction has completed. Left open, it
          // could block a later deletion or upgrade of the database.
          opening.result.close();
        };
      }),
    owners,
  );

/** The rows in which an id occurs. A receipt stays for a while, for the devices that missed it. */
const rowsNaming = ({ store }: RunningServer, id: string) =>
  store
    .all<{ name: string }>(`SELECT name FROM sqlite_master WHERE type = 'table' AND name != 'deletionReceipts'`)
    .flatMap(({ name }) => store.all(`SELECT * FROM ${name}`))
    .filter((row) => JSON.stringify(row).includes(id));

/**
 * Key and text are joined before the search, so an id is found whether it stands in the name of an
 * entry or inside its value.
 */
const entriesNaming = async (device: Device, ...ids: string[]) =>
  Object.entries(await storedTexts(device)).filter((entry) => ids.some((id) => entry.join().includes(id)));

test('a deletion takes the account from both tabs and the server, and spares another', async ({
  openDevice,
  server,
}) => {
  // The account to be spared uses the same device first and leaves a value there, so that a
  // clearing that went too far would show.
  await registerMember(server, ['phone']);
  const phone = await openDevice({ storage: knownDevice });
  await signIn(phone, member);
  await visit(phone, 'home');
  const otherId = await accountIdOf(phone);
  await storeValue(phone, `bcnBedtimeV1:${otherId}`, ['kept']);

  await phone.goto('about:blank');
  await signIn(phone);
  await visit(phone, 'home');
  const accountId = await accountIdOf(phone);
  const child = server.store.one<{ id: string }>('SELECT id FROM learners WHERE accountId = ?', accountId)!.id;
  const childTab = await phone.context().newPage();
  await childTab.goto(`/?learner=${child}#home`);
  // The child's tab must have stored something of its own. Otherwise finding nothing of it after
  // the deletion would prove nothing.
  await expect
    .poll(async () => Object.keys(await storedTexts(childTab)))
    .toContain(`quillonSiteState:learner:${child}`);
  await storeValue(phone, `bcnBedtimeV1:${accountId}`, ['deleted']);
  // One recording each for the account, for the child within it and for the other member. Only the
  // last may be left at the end.
  await recordings(phone, [accountId, `v3-learner:${JSON.stringify([accountId, child])}`, otherId]);

  await visit(phone, 'profile');
  await phone.locator('details', { hasText: '注销账号' }).locator('summary').first().click();
  await press(phone, '注销账号');
  await phone.waitForURL(PAGE);
  // Taken just before the verification, as the state that the other account must still have
  // afterwards.
  const others = { entries: await entriesNaming(phone, otherId), rows: rowsNaming(server, otherId) };
  await verify(phone, 'not-the-password-1');
  await shows(phone, '身份验证未通过，请检查后重试。');
  // A refusal empties the field, so the next attempt has to fill it in again.
  expect(await phone.inputValue('[name=learn-password]')).toBe('');
  await verify(phone);
  await press(phone, '确认永久注销');
  // Both tabs are watched from before the press, since each leaves for the sign-in view by itself
  // and the message in the child's tab could be gone by the time the first dialog is done.
  await Promise.all([
    waitForText(childTab, '本机对应学习记录已清理'),
    confirm(phone).then(() => shows(phone, '注销已全部完成。')),
  ]);

  for (const tab of [phone, childTab]) {
    await arrivesAtSignIn(tab);
    // One entry may still name the account: the mark that it was deleted. The child's id must be
    // gone from keys and values alike.
    expect((await entriesNaming(tab, accountId, child)).map(([key]) => key)).toEqual([
      `bcnV3DeletedAccount:${accountId}`,
    ]);
  }
  // Two tabs took part in the clearing, but the deletion itself was sent once.
  expect(server.switches.requests(`${API}commit`)).toHaveLength(1);
  expect(await recordings(phone)).toEqual([otherId]);
  expect([...rowsNaming(server, accountId), ...rowsNaming(server, child)]).toEqual([]);
  // Entries that name the other member may have been added meanwhile, but none may be missing or
  // changed. The rows on the server must be exactly the same.
  expect(await entriesNaming(phone, otherId)).toEqual(expect.arrayContaining(others.entries));
  expect(rowsNaming(server, otherId)).toEqual(others.rows);
});

test("from a child's space the page says that the whole family's records go, and leads back there", async ({
  openDevice,
  server,
}) => {
  const { learner } = await addLearner(server, { name: '小满' });
  const phone = await openDevice({ signedIn: true });
  await visitAs(phone, learner, 'profile');
  await unfold(phone, '账号与安全');
  // With the names held back, the dialog must already be usable. The first wording goes straight
  // on after the learners, while the later one has their names in brackets, so each check matches
  // its own stage.
  const names = server.switches.hold('/api/v3/learner-profile');
  await press(phone, '注销账号');
  await shows(phone, '验证并查看确认信息');
  await shows(phone, '账号、全部学习者及');
  names.release();
  await shows(phone, '账号、全部学习者（小梧、朵朵、阳阳、小满）');
  await press(phone, '关闭注销窗口');
  await press(phone, '返回学习空间');
  await phone.waitForURL(`/?learner=${learner}#profile`);

  await registerMember(server, ['phone']);
  const single = await openDevice({ storage: knownDevice });
  await signIn(single, member);
  await single.goto(PAGE);
  await shows(single, '注销会删除当前学习空间及已关联课程身份的学习记录');
});

test('bedtime listening ends on the way to the deletion page, however slowly that comes', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await startBedtime(phone);
  await goTo(phone, 'profile');
  // The button may lie in a closed section, where a pointer click would wait for it to become
  // visible. It is therefore only awaited as attached, and clicked from within the page.
  const opener = await phone.waitForSelector('[data-account-delete-open]', { state: 'attached' });
  // The browser stays where it is.
  await phone.route(`**${PAGE}`, (route) => route.fulfill({ status: 204 }));
  await opener.evaluate((button: HTMLElement) => button.click());
  await expect.poll(() => phone.$eval(BEDTIME_AUDIO, (audio: HTMLAudioElement) => audio.paused)).toBe(true);
});

test('a stalled deletion draws every tab to its page, and is finished from there', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  const accountId = await accountIdOf(phone);
  await visit(phone, 'home');
  await openVerified(phone);
  // Set before the confirmation, so that the commit is answered with a deletion still in progress.
  // Until that is finished, the device keeps its entries.
  server.switches.stallDeletion();
  await confirm(phone);
  await shows(phone, '注销尚未全部完成');
  expect((await entriesNaming(phone, accountId)).length).toBeGreaterThan(0);

  const second = await phone.context().newPage();
  // The app sends this tab on to the deletion page while it is starting, so waiting for a full
  // load could fail on the interrupted navigation.
  await second.goto('/#home', { waitUntil: 'commit' });
  await second.waitForURL(PAGE);
  server.switches.fail(`${API}commit`, { status: 503, code: 'DELETION_HUB_OFFLINE' });
  await press(second, '继续完成注销');
  await shows(second, '注销服务暂时无法连接，已提交的状态会保留。');
  await press(second, '继续完成注销');
  await arrivesAtSignIn(second);
  // The first tab still shows the unfinished state and has to ask again. It then finds the
  // deletion completed from the second tab.
  await press(phone, '重新检查状态');
  await arrivesAtSignIn(phone);
  expect(await entriesNaming(phone, accountId)).toHaveLength(1);
  expect(await second.evaluate(() => sessionStorage.getItem('bcnDeletionHeaders'))).toBeNull();
});

test('at a desk a refused password can be typed anew at once, and the next step has the focus', async ({
  openDevice,
}) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  await desktop.goto(PAGE);
  await desktop.waitForSelector('[name=learn-password]:focus');
  const typeBoth = async (password: string) => {
    // Typed into whatever has the focus, so the test goes on only if the first field has it, both
    // at the start and after the refusal.
    await desktop.keyboard.type(password);
    await desktop.fill('[name=kids-password]', password);
    await desktop.keyboard.press('Enter');
  };
  await typeBoth('not-the-password-1');
  await shows(desktop, '身份验证未通过，请检查后重试。');
  await desktop.waitForSelector('[name=learn-password]:focus');
  await typeBoth(sampleAccount.password);
  await desktop.waitForSelector('[name=understood]:focus');
});

test('a commit whose answer is lost is looked up, and the dialog stays until then', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await openVerified(phone);
  server.switches.drop(`${API}commit`);
  // The answer to the commit is lost, and the question about its state is held. In between the
  // page cannot know the outcome, so neither Escape nor a button may end the dialog.
  const lookUp = server.switches.hold(`${API}status`);
  await confirm(phone);
  await lookUp.arrived;
  await phone.keyboard.press('Escape');
  expect(await phone.locator('dialog[open]').count()).toBe(1);
  expect(await phone.locator('dialog button:enabled').count()).toBe(0);
  lookUp.release();
  await arrivesAtSignIn(phone);
  expect(await signedInPhone(phone)).toBeUndefined();
});

test('a deletion of which no answer arrived clears the device at the next start', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  const accountId = await accountIdOf(phone);
  await openVerified(phone);
  server.switches.drop(`${API}commit`);
  // Every look-up fails as well, so this page never learns that the server has done its part.
  server.switches.fail(`${API}status`, { status: 504, times: Infinity });
  await confirm(phone);
  await shows(phone, '注销状态尚未确认');
  // The page is left before the switches are reset. The good answer can then reach only the next
  // start of the app, which has to finish the clearing.
  await phone.goto('about:blank');
  server.switches.reset();
  await phone.goto('/');
  await waitForText(phone, '注销已全部完成');
  await arrivesAtSignIn(phone);
  expect((await entriesNaming(phone, accountId)).map(([key]) => key)).toEqual([`bcnV3DeletedAccount:${accountId}`]);
});

test('the device is only cleared on a complete receipt', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  await openVerified(phone);
  // Two answers, to the commit and to the look-up after it, name the state but carry no receipt.
  // The third request gets the server's real answer, and only that clears the device.
  server.switches.change(/deletion\/(commit|status)/, () => ({ state: 'deleted' }), 2);
  await confirm(phone);
  await shows(phone, '服务器尚未返回完整注销回执，请重新检查状态。');
  expect(await entriesNaming(phone, sampleAccount.phone)).toHaveLength(1);
  await press(phone, '关闭注销窗口');
  await press(phone, '查看注销状态');
  await arrivesAtSignIn(phone);
  expect(await entriesNaming(phone, sampleAccount.phone)).toEqual([]);
});

test('an identity is verified by code, and a lapsed verification deletes nothing', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await phone.goto(PAGE);
  await phone.fill('[name=learn-password]', sampleAccount.password);
  await phone.selectOption('[data-delete-method=kids]', 'smsCode');
  await press(phone, '获取验证码');
  // The countdown shows that the code has been requested, so the server has one to read out.
  await shows(phone, '秒后重发');
  await phone.fill('[name=kids-smsCode]', server.switches.lastSmsCode(sampleAccount.phone));
  await press(phone, '验证并查看确认信息');
  await shows(phone, '身份验证已通过');

  // The clock moves on by 10 × 60,000 ms, which is ten minutes, between the verification and the
  // confirmation. The commit is then refused and the learner stays signed in.
  server.switches.shiftClock(10 * 60_000);
  await confirm(phone);
  await shows(phone, '验证已过期，请重新检查状态并验证。');
  await shows(phone, '需要验证');
  await press(phone, '关闭注销窗口');
  await press(phone, '返回学习空间');
  await phone.waitForURL('/#profile');
  expect(await signedInPhone(phone)).toBe(sampleAccount.phone);
});

test('a reply that offers no way to verify, or names no state, leads nowhere', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  // One identity has no method at all, one has only the code, and the third is unknown and names
  // no methods. Since the first cannot be verified, nothing may be sent to prepare a deletion,
  // even with a code filled in for the second.
  const sources = [{ source: 'learn', authMethods: [] }, { source: 'kids', authMethods: ['sms'] }, { source: 'other' }];
  server.switches.change(`${API}status`, () => ({ state: 'none', sources }));
  await phone.goto(PAGE);
  await phone.fill('[name=kids-smsCode]', '123456');
  await press(phone, '验证并查看确认信息');
  await shows(phone, '课程身份暂时无法验证，请重新检查状态。');
  expect(server.switches.requests(`${API}prepare`)).toEqual([]);

  server.switches.change(`${API}status`, () => ({ state: 'archived' }));
  await press(phone, '重新检查状态');
  await shows(phone, '注销服务没有返回明确状态，请重新检查。');
  expect(await phone.locator('.v3-delete-scope li').count()).toBe(2);
});
