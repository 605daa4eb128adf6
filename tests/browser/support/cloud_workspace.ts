// Steps on the cloud-workspace page, and two devices that synchronise through it.

import { expect } from 'vitest';
import { press } from './accounts';
import { accountIdOf, storedValue, storeValue } from './device_storage';
import { test as base, visit, type Device } from './harness';

export const WORKSPACE = '/v3-cloud-workspace.html';

export const LEASE_KEY = 'bcnCloudRestoreEpochV1';

export const SYNCED = '学习记录已同步。';

export const CONFLICT = '有两份不同的学习记录';

export const TAKEN_OVER = '已取回你选择的记录';

export const WAITING = '另一个页面正在同步';

/**
 * Polls, since the text of the page changes while it synchronises.
 */
export const shows = (device: Device, text: string) =>
  expect.poll(() => device.innerText('[data-cloud-content]')).toContain(text);

/**
 * The address changes before the app is ready. The steps that follow must wait until the launch
 * screen is gone.
 */
export const arrivesAtProfile = async (device: Device) => {
  await device.waitForURL('/#profile');
  await device.waitForSelector('.v3-launch', { state: 'detached' });
};

/**
 * The name of the button has to match exactly, so a test whose page offers another way back passes
 * that name.
 */
export const goBack = async (device: Device, button = '返回学习空间') => {
  await press(device, button);
  await arrivesAtProfile(device);
};

/**
 * Opening the page is enough to start the synchronising; nothing is pressed before the outcome is
 * awaited.
 */
export const openWorkspace = async (device: Device, outcome: string) => {
  await device.goto(WORKSPACE);
  await shows(device, outcome);
};

export const synchronise = async (device: Device) => {
  await openWorkspace(device, SYNCED);
  await goBack(device);
};

/**
 * The list is stored per account, so the device has to be signed in before the key can be built.
 */
export const listKey = async (device: Device) => `bcnBedtimeV1:${await accountIdOf(device)}`;

/**
 * Writes to the storage directly, past the app. The open page gets no storage event for it.
 */
export const saveList = async (device: Device, list: string[]) => storeValue(device, await listKey(device), list);

export const listOn = async (device: Device) => storedValue(device, await listKey(device));

/** Two devices of the sample account. The phone has sent its bedtime list; the tablet has never synchronised. */
export const test = base.extend<{ phone: Device; tablet: Device }>({
  phone: async ({ openDevice }, use) => {
    const phone = await openDevice({ signedIn: true });
    await visit(phone, 'home');
    await saveList(phone, ['from the phone']);
    // Ends back in the app with the list already sent, so a test can change either side from
    // there.
    await synchronise(phone);
    await use(phone);
  },
  // Asks for `phone` without using it, so that the phone has synchronised before the tablet opens.
  tablet: async ({ openDevice, phone: _phone }, use) => {
    const tablet = await openDevice({ signedIn: true, size: 'tablet' });
    await visit(tablet, 'home');
    await use(tablet);
  },
});
