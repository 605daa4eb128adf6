// A cloud synchronisation that loses an answer, or its tab.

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
  goBack,
  openWorkspace,
  synchronise,
  saveList,
  listOn,
  test,
} from '../support/cloud_workspace';
import { storedValue, storeValue } from '../support/device_storage';
import { test as base, visit } from '../support/harness';
import { setHidden } from '../support/player';
import { viewOf } from '../support/screen';

/**
 * The same address also receives what a device offers, by POST. The method keeps a switch from
 * hitting the wrong one of the two.
 */
const DOCUMENTS = 'GET /api/v3/cloud/browser';
const UNSENT = '尚有记录未同步，本机记录已保留，可稍后重试。';

describe('an interrupted synchronisation', () => {
  test('goes on after a lost answer at any step', async ({ phone, tablet, server }) => {
    await saveList(phone, ['changed']);
    server.switches.drop('POST /api/v3/cloud/browser');
    await openWorkspace(phone, UNSENT);
    // Each round loses the answer of another step, and the synchronisation must stop with the same
    // notice and remain repeatable. Only the last press, with nothing dropped, may report success.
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
    // Holding this answer gives the test a moment in the middle of the synchronisation. The drop
    // set then hits the read that follows, not an earlier one.
    const finish = server.switches.hold('/api/v3/cloud/sync');
    await tablet.goto(WORKSPACE);
    await finish.arrived;
    server.switches.drop(DOCUMENTS);
    finish.release();
    await shows(tablet, UNSENT);
    await goBack(tablet);

    await saveList(tablet, ['from the tablet']);
    // The device never received the phone's list, so its own list must not simply replace it. The
    // question has to come, and to come again after the page was left without an answer.
    await openWorkspace(tablet, '睡前听单 · 1');
    await goBack(tablet);
    await openWorkspace(tablet, '睡前听单 · 1');
    await press(tablet, choice);
    await shows(tablet, outcome);
    await goBack(tablet);
    await synchronise(tablet);
    expect(await listOn(tablet)).toEqual(list);
  });

  test('remembers the choice when the chosen cloud records never arrived', async ({ tablet, server }) => {
    await saveList(tablet, ['from the tablet']);
    await openWorkspace(tablet, CONFLICT);
    server.switches.drop(DOCUMENTS);
    await press(tablet, '使用云端记录');
    await shows(tablet, UNSENT);
    await goBack(tablet);
    // The second visit finishes what was chosen before. It reports success without asking again,
    // and the phone's list arrives.
    await openWorkspace(tablet, SYNCED);
    expect(await listOn(tablet)).toEqual(['from the phone']);
  });

  test('whose tab was closed is taken up at once', async ({ phone, tablet, server }) => {
    await saveList(phone, ['changed']);
    const offer = server.switches.hold('POST /api/v3/cloud/browser');
    await phone.goto(WORKSPACE);
    // From here on the offer is on its way and its answer is held, so closing the tab interrupts a
    // synchronisation that has really begun.
    await offer.arrived;
    expect(await phone.isDisabled('[data-cloud-return]')).toBe(true);
    const next = await phone.context().newPage();
    await phone.close();
    offer.release();

    await next.goto('/#home', { waitUntil: 'commit' });
    // The app may not start while a synchronisation is unfinished. The new tab is sent to the
    // workspace and completes it there without waiting for the lease to grow old.
    await next.waitForURL(WORKSPACE);
    await shows(next, SYNCED);
    await synchronise(tablet);
    expect(await listOn(tablet)).toEqual(['changed']);
  });

  test('is taken up once its lease is stale, where the browser cannot say whether its tab lives', async ({ phone }) => {
    // A fresh lease of a tab that never existed. The browser gives no sign of that tab, so the
    // page can only wait.
    const lease = { id: 'old', tab: 'closed', phase: 'syncing', updatedAt: Date.now() };
    await storeValue(phone, LEASE_KEY, lease);
    await phone.waitForURL(WORKSPACE);
    await shows(phone, WAITING);
    // A time of 1 ms after the start of 1970 makes the lease stale at once, without the test
    // having to wait for it.
    await storeValue(phone, LEASE_KEY, { ...lease, updatedAt: 1 });
    await shows(phone, '上一次同步已中断，本机记录仍保留。');
    // The load is awaited from before the press, or a quick reload could be missed.
    await Promise.all([phone.waitForEvent('load'), press(phone, '重新打开同步')]);
    await shows(phone, SYNCED);
  });

  test('cannot come from a page that rests out of sight, and so keeps nobody waiting', async ({ phone }) => {
    await openWorkspace(phone, SYNCED);
    await setHidden(phone, true);
    const next = await phone.context().newPage();
    await visit(next, 'home');
    await viewOf(next).toBe('home');
    // While the workspace is hidden, the other tab can use the app. Once it is visible again it
    // synchronises anew, and that tab is drawn over to wait.
    await Promise.all([next.waitForURL(WORKSPACE), setHidden(phone, false)]);
    await shows(next, WAITING);
  });

  base.for([
    ['signed out', false, '请先登录当前账号。'],
    ['without a cloud', true, '云同步尚未启用'],
  ] as const)('does not lock out a learner who is %s', async ([, signedIn, notice], { openDevice, server }) => {
    // Applies to every request, so the workspace never finds a cloud to work with. The stale lease
    // must still be given up, as its phase at the end shows, or the app would keep sending the
    // learner back here.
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
