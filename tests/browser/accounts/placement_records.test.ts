// The placement page writes the plan keys too, so it has to follow a synchronisation and a change of account.

import { expect } from 'vitest';
import { planTextKeys } from '../../../src/core/storage/storage_keys';
import { knownDevice, member, registerMember } from '../support/accounts';
import { openWorkspace, SYNCED } from '../support/cloud_workspace';
import { storedValue } from '../support/device_storage';
import { signIn, test, visit, type Device } from '../support/harness';

const storedDraft = (device: Device) => storedValue(device, planTextKeys.placementDraft);

/**
 * Returns only once a draft is in storage. A caller that moved on right after the click could read
 * the storage before the page had written to it.
 */
const beginPlacement = async (device: Device) => {
  await device.goto('/assessment');
  await device.click('[data-action=start]');
  await expect.poll(() => storedDraft(device)).not.toBeNull();
};

test('a test begun straight after a synchronisation outlasts the next start', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  await openWorkspace(phone, SYNCED);
  await beginPlacement(phone);
  await visit(phone, 'home');
  // The draft has to be there after the further visit, still at index 0 because no question was
  // answered.
  expect(await storedDraft(phone)).toMatchObject({ index: 0 });
});

test('a test left open gives its draft to no other account', async ({ openDevice, server }) => {
  await registerMember(server, ['first']);
  const left = await openDevice({ signedIn: true, storage: knownDevice });
  await visit(left, 'home');
  await beginPlacement(left);
  // The page comes from the same browser context, so both tabs share one storage, and reading
  // through the second also shows what the first left behind.
  const other = await left.context().newPage();
  await signIn(other, member);
  // The wait for the first tab's reload starts before the visit that sets it off. Awaited
  // afterwards, the event could already have passed.
  await Promise.all([left.waitForEvent('load'), visit(other, 'home')]);
  expect(await storedDraft(other)).toBeNull();
});
