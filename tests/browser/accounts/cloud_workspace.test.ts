/*
 * Follows the records of one account through the cloud workspace, between several devices and
 * between the tabs of one device. Most tests change a list on a device, open the workspace, go
 * back to the app and then read what is stored. The lease in the device's storage ties the two
 * pages together: while a synchronisation runs, other tabs stop and wait, and the phase "ready"
 * lets the app work again. Where two devices have changed the same record, the learner has to
 * choose, and both versions are kept.
 */
import { describe, expect } from 'vitest';
import { press } from '../support/accounts';
import {
  WORKSPACE,
  LEASE_KEY,
  SYNCED,
  CONFLICT,
  TAKEN_OVER,
  WAITING,
  shows,
  arrivesAtProfile,
  goBack,
  openWorkspace,
  synchronise,
  listKey,
  saveList,
  listOn,
  test,
} from '../support/cloud_workspace';
import { accountIdOf, storedTexts, storedValue, storeValue } from '../support/device_storage';
import { test as base, visit, type Device } from '../support/harness';

/**
 * A conflict can leave backups of several records. Only those of the bedtime list are read, so a
 * test can count on exactly one per choice.
 */
const backupsOn = async (device: Device) =>
  Object.entries(await storedTexts(device))
    .filter(([key]) => key.startsWith('bcnCloudConflictV1:') && key.includes('bcnBedtimeV1'))
    .map(([, text]): unknown => JSON.parse(text));

test('what one device has sent arrives on the next, and the app there starts from it', async ({
  phone,
  openDevice,
}) => {
  const snapshotKey = `quillonAccountStateV1:${await accountIdOf(phone)}`;
  await openWorkspace(phone, SYNCED);
  const snapshot = (await storedValue(phone, snapshotKey)) as object;
  const documentHistory = [{ courseId: 'story-last-keeper', panel: 'transcript', updatedAt: '2026-01-01T00:00:00Z' }];
  // The other fields of the snapshot are kept. The plan lies in it as JSON text, and the laptop
  // must end up with it as a value under a key of its own.
  await storeValue(phone, snapshotKey, { ...snapshot, documentHistory, personalPlan: '{"minutes":20}' });
  await goBack(phone);
  await synchronise(phone);

  const laptop = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(laptop, 'home');
  // With a list of its own the laptop cannot simply take over the cloud's, so the choice has to be
  // made.
  await saveList(laptop, ['from the laptop']);
  await openWorkspace(laptop, CONFLICT);
  await press(laptop, '使用云端记录');
  await goBack(laptop, '重新打开，读取已同步记录');
  expect(await listOn(laptop)).toEqual(['from the phone']);
  expect(await storedValue(laptop, 'quillonSiteState')).toMatchObject({ documentHistory });
  expect(await storedValue(laptop, 'quillonPersonalLearningPlanV1')).toEqual({ minutes: 20 });
});

test('records that a device lacks arrive without a question', async ({ tablet }) => {
  await openWorkspace(tablet, `${SYNCED}已取回其他设备的记录，重新打开后生效。`);
  await goBack(tablet, '重新打开，读取已同步记录');
  expect(await listOn(tablet)).toEqual(['from the phone']);
  expect(await storedValue(tablet, LEASE_KEY)).toMatchObject({ phase: 'ready' });
});

test('a device on which nothing was learnt is asked nothing, however much of the account has arrived', async ({
  phone: _phone,
  openDevice,
  server,
}) => {
  const laptop = await openDevice({ signedIn: true, size: 'desktop' });
  // The play queue is held back, so the laptop has the progress of the account but still an empty
  // queue. This half-filled state must not be taken for changes made by the learner.
  const playQueue = server.switches.hold('GET /api/learning/playlist');
  await visit(laptop, 'home');
  const snapshotKey = `quillonAccountStateV1:${await accountIdOf(laptop)}`;
  await expect.poll(() => storedValue(laptop, snapshotKey)).toMatchObject({ progress: { 'topic-short-nap': {} } });
  expect(await storedValue(laptop, snapshotKey)).toMatchObject({ playlistQueue: [] });
  await openWorkspace(laptop, SYNCED);
  playQueue.release();
});

test("a single device fetches nothing, and leaving by the browser's own buttons frees the app", async ({ phone }) => {
  await openWorkspace(phone, SYNCED);
  // Compared in full, since the same message with an addition would mean that records had been
  // fetched.
  expect(await phone.innerText('[data-cloud-status]')).toBe(SYNCED);
  // The page is left without its return button, and the lease must still end up as ready.
  await visit(phone, 'home');
  expect([new URL(phone.url()).pathname, await storedValue(phone, LEASE_KEY)]).toMatchObject(['/', { phase: 'ready' }]);
});

test('a conflict waits for a choice, and either choice keeps both versions', async ({ phone, tablet }) => {
  const [ofPhone, ofTablet] = [{ value: ['from the phone'] }, { value: ['from the tablet'] }];
  await saveList(tablet, ofTablet.value);
  await openWorkspace(tablet, '睡前听单 · 1');
  // Leaving without a choice settles nothing: the conflict is there again at the next visit, and
  // no other synchronisation can be started meanwhile.
  await goBack(tablet);
  await openWorkspace(tablet, CONFLICT);
  expect(await tablet.isDisabled('[data-cloud-sync]')).toBe(true);
  await press(tablet, '继续本机记录');
  await shows(tablet, SYNCED);
  expect(await backupsOn(tablet)).toMatchObject([{ choice: 'local', local: ofTablet, remote: ofPhone }]);

  // The phone has not yet fetched the tablet's list and now changes its own, so both sides differ
  // from what they last shared. The expected backup further down uses this new value.
  ofPhone.value = ['from the phone again'];
  await saveList(phone, ofPhone.value);
  // The cloud has no counterpart to this record. Taking over the cloud's records must therefore
  // leave it in place.
  const onlyOnPhone = `bcnWordSessionV1:${await accountIdOf(phone)}`;
  await storeValue(phone, onlyOnPhone, { words: ['loaf'] });
  await openWorkspace(phone, CONFLICT);
  await press(phone, '使用云端记录');
  await shows(phone, TAKEN_OVER);
  expect([await listOn(phone), await storedValue(phone, onlyOnPhone)]).toEqual([ofTablet.value, { words: ['loaf'] }]);
  expect(await backupsOn(phone)).toMatchObject([{ choice: 'remote', local: ofPhone, remote: ofTablet }]);
});

test('another open tab is stopped, waits, and comes back with the restored records', async ({ tablet }) => {
  // The tab tries to save on its way out, as a playing lesson does.
  await tablet.evaluate(
    (key) => {
      addEventListener('pagehide', () => {
        try {
          localStorage.setItem(key, '["outdated"]');
        } catch (refusal) {
          // The refusal is kept in the session storage, which belongs to this tab and outlives the
          // change of page. It can so be read from the workspace afterwards.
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
  // The list from the cloud is there, not the outdated one that the tab tried to write while
  // leaving.
  expect(await listOn(tablet)).toEqual(['from the phone']);
});

describe('the hand-off from the personal centre', () => {
  base('keeps the page still until its requests are answered', async ({ openDevice, server }) => {
    const phone = await openDevice({ signedIn: true });
    await visit(phone, 'profile');
    const slowAnswer = server.switches.hold('/api/auth/me');
    // The promise is not returned, so the call ends at once while the request stays open.
    await phone.evaluate(() => void fetch('/api/auth/me'));
    await slowAnswer.arrived;
    await press(phone, '同步');
    // A refused write is turned into text instead of failing the test, so both outcomes can be
    // polled for.
    const write = () => phone.evaluate(() => localStorage.setItem('probe', '1')).then(() => 'written', String);
    await expect.poll(write).toContain('学习记录已更新，正在重新打开');
    // The tap must lead nowhere, because the page is about to be left and its last request is
    // still unanswered.
    await phone.tap('[data-route=library]:visible');
    expect(await phone.evaluate(() => location.hash)).toBe('#profile');
    slowAnswer.release();

    await phone.waitForURL(WORKSPACE);
    await shows(phone, SYNCED);
    const deviceIds = server.switches.requests(/v3\/cloud/).map(({ headers }) => headers['x-device-id']);
    // Every request to the cloud, from the app as from the workspace, has to carry the one id that
    // the device has stored.
    expect([...new Set(deviceIds)]).toEqual([(await storedTexts(phone)).quillonDeviceId]);
    await goBack(phone);
    const status = () => phone.innerText('[data-cloud-status]');
    await expect.poll(status).toBe('已同步 · 可在其他设备继续');
    await saveList(phone, ['only on this phone']);
    await phone.reload();
    await expect.poll(status).toBe('有记录未同步 · 本机已保存');
  });

  base('gives the page back when it fails, and works at the next try', async ({ openDevice }) => {
    const phone = await openDevice({ signedIn: true });
    await visit(phone, 'profile');
    await phone.evaluate(() => {
      const storage = sessionStorage;
      const fullOnce = {
        setItem: () => {
          // The first write puts the real storage back and then fails. Only the first attempt is
          // disturbed, and the second press finds everything as usual.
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
