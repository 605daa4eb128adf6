import { describe, expect } from 'vitest';
import { press } from '../support/accounts';
import { accountIdOf, storedTexts, storedValue, storeValue } from '../support/device_storage';
import { test as base, visit, type Device } from '../support/harness';

const WORKSPACE = '/v3-cloud-workspace.html';
const LEASE_KEY = 'bcnCloudRestoreEpochV1';
const DOCUMENTS = 'GET /api/v3/cloud/browser';
const SYNCED = '学习记录已同步。';
const CONFLICT = '有两份不同的学习记录';
const UNSENT = '尚有记录未同步，本机记录已保留，可稍后重试。';
const TAKEN_OVER = '已取回你选择的记录';
const WAITING = '另一个页面正在同步';

const shows = (device: Device, text: string) =>
  expect.poll(() => device.innerText('[data-cloud-content]')).toContain(text);

const arrivesAtProfile = async (device: Device) => {
  await device.waitForURL('/#profile');
  await device.waitForSelector('.v3-launch', { state: 'detached' });
};

const goBack = async (device: Device, button = '返回学习空间') => {
  await press(device, button);
  await arrivesAtProfile(device);
};

const openWorkspace = async (device: Device, outcome: string) => {
  await device.goto(WORKSPACE);
  await shows(device, outcome);
};

const synchronise = async (device: Device) => {
  await openWorkspace(device, SYNCED);
  await goBack(device);
};

const listKey = async (device: Device) => `bcnBedtimeV1:${await accountIdOf(device)}`;
const saveList = async (device: Device, list: string[]) => storeValue(device, await listKey(device), list);
const listOn = async (device: Device) => storedValue(device, await listKey(device));

const backupsOn = async (device: Device) =>
  Object.entries(await storedTexts(device))
    .filter(([key]) => key.startsWith('bcnCloudConflictV1:') && key.includes('bcnBedtimeV1'))
    .map(([, text]): unknown => JSON.parse(text));

/** Two devices of the sample account. The phone has sent its bedtime list; the tablet has never synchronised. */
const test = base.extend<{ phone: Device; tablet: Device }>({
  phone: async ({ openDevice }, use) => {
    const phone = await openDevice({ signedIn: true });
    await visit(phone, 'home');
    await saveList(phone, ['from the phone']);
    await synchronise(phone);
    await use(phone);
  },
  tablet: async ({ openDevice, phone: _phone }, use) => {
    const tablet = await openDevice({ signedIn: true, size: 'tablet' });
    await visit(tablet, 'home');
    await use(tablet);
  },
});

test('what one device has sent arrives on the next, and the app there starts from it', async ({
  phone,
  openDevice,
}) => {
  const snapshotKey = `quillonAccountStateV1:${await accountIdOf(phone)}`;
  await openWorkspace(phone, SYNCED);
  const snapshot = (await storedValue(phone, snapshotKey)) as object;
  await storeValue(phone, snapshotKey, { ...snapshot, playlistMode: 'shuffle', personalPlan: '{"minutes":20}' });
  await goBack(phone);
  await synchronise(phone);

  const laptop = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(laptop, 'home');
  // Signing in has brought the progress, so this device has a snapshot of its own to give up.
  await openWorkspace(laptop, CONFLICT);
  await press(laptop, '使用云端记录');
  await goBack(laptop, '重新打开，读取已同步记录');
  expect(await listOn(laptop)).toEqual(['from the phone']);
  expect(await storedValue(laptop, 'quillonSiteState')).toMatchObject({ playlistMode: 'shuffle' });
  expect(await storedValue(laptop, 'quillonPersonalLearningPlanV1')).toEqual({ minutes: 20 });
});

test('records that a device lacks arrive without a question', async ({ tablet }) => {
  await openWorkspace(tablet, `${SYNCED}已取回其他设备的记录，重新打开后生效。`);
  await goBack(tablet, '重新打开，读取已同步记录');
  expect(await listOn(tablet)).toEqual(['from the phone']);
  expect(await storedValue(tablet, LEASE_KEY)).toMatchObject({ phase: 'ready' });
});

test("a single device fetches nothing, and leaving by the browser's own buttons frees the app", async ({ phone }) => {
  await openWorkspace(phone, SYNCED);
  expect(await phone.innerText('[data-cloud-status]')).toBe(SYNCED);
  await visit(phone, 'home');
  expect([new URL(phone.url()).pathname, await storedValue(phone, LEASE_KEY)]).toMatchObject(['/', { phase: 'ready' }]);
});

test('a conflict waits for a choice, and either choice keeps both versions', async ({ phone, tablet }) => {
  const [ofPhone, ofTablet] = [{ value: ['from the phone'] }, { value: ['from the tablet'] }];
  await saveList(tablet, ofTablet.value);
  await openWorkspace(tablet, '学习草稿 · 1');
  await goBack(tablet);
  await openWorkspace(tablet, CONFLICT);
  expect(await tablet.isDisabled('[data-cloud-sync]')).toBe(true);
  await press(tablet, '继续本机记录');
  await shows(tablet, SYNCED);
  expect(await backupsOn(tablet)).toMatchObject([{ choice: 'local', local: ofTablet, remote: ofPhone }]);

  const onlyOnPhone = `bcnWordSessionV1:${await accountIdOf(phone)}`;
  await storeValue(phone, onlyOnPhone, { words: ['loaf'] });
  await openWorkspace(phone, CONFLICT);
  await press(phone, '使用云端记录');
  await shows(phone, TAKEN_OVER);
  expect([await listOn(phone), await storedValue(phone, onlyOnPhone)]).toEqual([ofTablet.value, null]);
  expect(await backupsOn(phone)).toMatchObject([{ choice: 'remote', local: ofPhone, remote: ofTablet }]);
});

describe('an interrupted synchronisation', () => {
  test('goes on after a lost answer at any step', async ({ phone, tablet, server }) => {
    await saveList(phone, ['changed']);
    server.switches.drop('POST /api/v3/cloud/browser');
    await openWorkspace(phone, UNSENT);
    for (const address of ['/api/v3/cloud/scopes', DOCUMENTS, '/api/v3/cloud/sync', '/api/v3/learners']) {
      server.switches.drop(address);
      await press(phone, '立即同步');
      await shows(phone, UNSENT);
    }
    await press(phone, '立即同步');
    await shows(phone, SYNCED);
    await synchronise(tablet);
    expect([await listOn(phone), await listOn(tablet)]).toEqual([['changed'], ['changed']]);
  });

  test.for([
    ['使用云端记录', TAKEN_OVER, ['from the phone']],
    ['继续本机记录', SYNCED, ['from the tablet']],
  ] as const)('never overwrites what its last read lost: %s', async ([choice, outcome, list], { tablet, server }) => {
    const finish = server.switches.hold('/api/v3/cloud/sync');
    await tablet.goto(WORKSPACE);
    await finish.arrived;
    server.switches.drop(DOCUMENTS);
    finish.release();
    await shows(tablet, UNSENT);
    await goBack(tablet);

    await saveList(tablet, ['from the tablet']);
    await openWorkspace(tablet, '睡前听单 · 1');
    await goBack(tablet);
    await openWorkspace(tablet, '睡前听单 · 1');
    await press(tablet, choice);
    await shows(tablet, outcome);
    await goBack(tablet);
    await synchronise(tablet);
    expect(await listOn(tablet)).toEqual(list);
  });

  test('asks again when the chosen cloud records never arrived', async ({ tablet, server }) => {
    await saveList(tablet, ['from the tablet']);
    await openWorkspace(tablet, CONFLICT);
    server.switches.drop(DOCUMENTS);
    await press(tablet, '使用云端记录');
    await shows(tablet, UNSENT);
    await goBack(tablet);
    await openWorkspace(tablet, '睡前听单 · 1');
    await press(tablet, '使用云端记录');
    await shows(tablet, TAKEN_OVER);
    expect(await listOn(tablet)).toEqual(['from the phone']);
  });

  test('whose tab was closed is taken over once its lease is stale', async ({ phone, tablet, server }) => {
    await saveList(phone, ['changed']);
    const offer = server.switches.hold('POST /api/v3/cloud/browser');
    await phone.goto(WORKSPACE);
    await offer.arrived;
    expect(await phone.isDisabled('[data-cloud-return]')).toBe(true);
    const next = await phone.context().newPage();
    await phone.close();
    offer.release();

    await next.goto('/#home', { waitUntil: 'commit' });
    await next.waitForURL(WORKSPACE);
    await shows(next, WAITING);
    await storeValue(next, LEASE_KEY, { ...((await storedValue(next, LEASE_KEY)) as object), updatedAt: 1 });
    await shows(next, '上一次同步已中断，本机记录仍保留。');
    await Promise.all([next.waitForEvent('load'), press(next, '重新打开同步')]);
    await shows(next, SYNCED);
    await synchronise(tablet);
    expect(await listOn(tablet)).toEqual(['changed']);
  });

  base.for([
    ['signed out', false, '请先登录当前账号。'],
    ['without a cloud', true, '云同步尚未启用'],
  ] as const)('does not lock out a learner who is %s', async ([, signedIn, notice], { openDevice, server }) => {
    server.switches.change('/api/v3/cloud/status', () => ({ enabled: false }), Infinity);
    const lease = JSON.stringify({ id: 'old', tab: 'closed', phase: 'syncing', updatedAt: 1 });
    const device = await openDevice({ signedIn, storage: { [LEASE_KEY]: lease } });
    await device.goto('/#home', { waitUntil: 'commit' });
    await device.waitForURL(WORKSPACE);
    await shows(device, notice);
    await press(device, '返回学习空间');
    await device.waitForSelector('#app');
    expect(await storedValue(device, LEASE_KEY)).toMatchObject({ phase: 'ready' });
  });
});

test('another open tab is stopped, waits, and comes back with the restored records', async ({ tablet }) => {
  // The tab tries to save on its way out, as a playing lesson does.
  await tablet.evaluate(
    (key) => {
      addEventListener('pagehide', () => {
        try {
          localStorage.setItem(key, '["outdated"]');
        } catch (refusal) {
          sessionStorage.setItem('refusal', (refusal as Error).message);
        }
      });
    },
    await listKey(tablet),
  );
  const workspace = await tablet.context().newPage();
  await openWorkspace(workspace, SYNCED);

  await tablet.waitForURL(WORKSPACE);
  await shows(tablet, WAITING);
  expect(await tablet.isDisabled('[data-cloud-return]')).toBe(true);
  expect(await tablet.evaluate(() => sessionStorage.getItem('refusal'))).toBe('学习记录已更新，正在重新打开');
  await goBack(workspace);
  await arrivesAtProfile(tablet);
  expect(await listOn(tablet)).toEqual(['from the phone']);
});

describe('the hand-off from the personal centre', () => {
  base('keeps the page still until its requests are answered', async ({ openDevice, server }) => {
    const phone = await openDevice({ signedIn: true });
    await visit(phone, 'profile');
    const slowAnswer = server.switches.hold('/api/auth/me');
    await phone.evaluate(() => void fetch('/api/auth/me'));
    await slowAnswer.arrived;
    await press(phone, '同步');
    const write = () => phone.evaluate(() => localStorage.setItem('probe', '1')).then(() => 'written', String);
    await expect.poll(write).toContain('学习记录已更新，正在重新打开');
    await phone.tap('[data-route=library]:visible');
    expect(await phone.evaluate(() => location.hash)).toBe('#profile');
    slowAnswer.release();

    await phone.waitForURL(WORKSPACE);
    await shows(phone, SYNCED);
    const deviceIds = server.switches.requests(/v3\/cloud/).map(({ headers }) => headers['x-device-id']);
    expect([...new Set(deviceIds)]).toEqual([(await storedTexts(phone)).quillonDeviceId]);
    await goBack(phone);
    await expect.poll(() => phone.innerText('[data-cloud-status]')).toBe('已同步 · 可在其他设备继续');
  });

  base('gives the page back when it fails, and works at the next try', async ({ openDevice }) => {
    const phone = await openDevice({ signedIn: true });
    await visit(phone, 'profile');
    await phone.evaluate(() => {
      const storage = sessionStorage;
      const fullOnce = {
        setItem: () => {
          Object.defineProperty(window, 'sessionStorage', { value: storage });
          throw new Error('The storage is full');
        },
        getItem: () => null,
      };
      Object.defineProperty(window, 'sessionStorage', { value: fullOnce, configurable: true });
    });
    await Promise.all([phone.getByText('暂时无法打开同步，本机记录已保留。').waitFor(), press(phone, '同步')]);
    await press(phone, '同步');
    await phone.waitForURL(WORKSPACE);
    await shows(phone, SYNCED);
  });
});
