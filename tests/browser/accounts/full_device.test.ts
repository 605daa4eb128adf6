// Coming and going on a device whose local storage is really full.

import { expect } from 'vitest';
import { planTextKeys } from '../../../src/core/storage/storage_keys';
import { knownDevice, member, press, registerMember } from '../support/accounts';
import { goBack, shows, SYNCED, WORKSPACE } from '../support/cloud_workspace';
import { accountIdOf, fillStorage, storedValue, storeValue } from '../support/device_storage';
import { signIn, test, visit, type Device } from '../support/harness';
import { lighthouse, playsOn, watch } from '../support/player';

/**
 * The length matters: a draft of a few characters might still fit into a small gap in a filled
 * storage, and the shortage would go untested.
 */
const draft = { answers: 'x'.repeat(20_000) };

/**
 * The id is that of the account on the device at the moment of the call, so the key of an earlier
 * account has to be fetched before the next one signs in.
 */
const snapshotKey = async (device: Device) => `quillonAccountStateV1:${await accountIdOf(device)}`;

/**
 * The blank page makes the visit a full start of the app and not a mere change of route.
 */
const loadAgain = async (device: Device, route: string) => {
  await device.goto('about:blank');
  await visit(device, route);
};

test('a draft outlasts a sign-out and a sign-in without room, and comes back with it', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'learner-info');
  await storeValue(phone, planTextKeys.placementDraft, draft);
  // Comes after the draft is stored, as there would be no room for the draft otherwise.
  await fillStorage(phone);
  await press(phone, '退出当前账号');
  await phone.waitForSelector('body[data-view="login"]');
  await loadAgain(phone, 'home');
  await expect.poll(() => phone.innerText('body')).toContain('登录后查看学习进度');

  // Signing out may have released some space, so the storage is filled again to make the sign-in
  // meet the shortage too.
  await fillStorage(phone);
  await signIn(phone);
  await phone.reload();
  // The message need only be in the document; whether it is visible at this moment does not
  // matter.
  await phone.getByText('本机存储空间不足，请到「我的」同步。').waitFor({ state: 'attached' });
  // Frees room without touching the draft. The next start then has to put the draft back where the
  // placement test reads it.
  await phone.evaluate(() => localStorage.removeItem('ballast'));
  await loadAgain(phone, 'home');
  expect(await storedValue(phone, planTextKeys.placementDraft)).toEqual(draft);
});

test('a tab left open notices another account whose site state found no room', async ({ openDevice, server }) => {
  await registerMember(server, ['first']);
  const left = await openDevice({ signedIn: true, storage: knownDevice });
  await visit(left, 'profile');
  // Taken while the first account is still signed in. Both tabs share one storage, so after the
  // next sign-in the same call would give the second account's key.
  const firstSnapshot = await snapshotKey(left);
  const other = await left.context().newPage();
  await signIn(other, member);
  const playlistQueue = ['x'.repeat(50_000)];
  // The long queue makes the second account's state too big to restore into a filled storage. The
  // draft beside it is a marker: the last check shows that it did not slip into the first
  // account's snapshot.
  await storeValue(left, await snapshotKey(other), { playlistQueue, placementDraft: '{"of":"the second account"}' });
  await fillStorage(left);
  // The tab left open has to reload by itself when the other tab starts the app, so its load event
  // is awaited from before that visit.
  await Promise.all([left.waitForEvent('load'), visit(other, 'home')]);
  await expect.poll(() => left.innerText('[data-personal]')).not.toContain('小梧');
  expect(await storedValue(left, firstSnapshot)).toMatchObject({ placementDraft: null });
});

test('a device that the practice of a year has filled keeps notes again as soon as the app starts', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  const owner = await snapshotKey(phone);
  await phone.evaluate((owner) => {
    const practiceEvents = Array.from({ length: 300 }, (_, index) => {
      const en = `Sentence ${index} of a long lesson.`;
      // The key holds milliseconds and the event's own fields hold seconds. For index 2 the key
      // encodes 4000, 5500 and the sentence, while start is 4 and end is 5.5.
      const cueKey = `cue:${encodeURIComponent(JSON.stringify([index * 2000, index * 2000 + 1500, en]))}`;
      return { kind: 'replay', cueKey, start: index * 2, end: index * 2 + 1.5, en, at: new Date(0).toISOString() };
    });
    try {
      // Has no end condition: setItem throws when the quota is used up, and the catch below ends
      // the filling.
      for (let lesson = 0; ; lesson += 1) {
        const key = `bcnCourseStudyV1:${encodeURIComponent(JSON.stringify([owner, 'self', `lesson-${lesson}`]))}`;
        localStorage.setItem(key, JSON.stringify({ practiceEvents }));
      }
    } catch {
      // No room for another lesson.
    }
  }, owner);
  // The loop stops when a whole lesson no longer fits, which can leave a gap smaller than one
  // lesson. This closes it.
  await fillStorage(phone);
  await loadAgain(phone, 'watch/story-last-keeper/think');
  await phone.fill('[data-study-thinking]', 'He misses the light.');
  await phone.reload();
  // Read after a reload, so the text must have been stored and not merely have stayed in the
  // field.
  expect(await phone.inputValue('[data-study-thinking]')).toBe('He misses the light.');
});

test('同步 opens on a full phone, and the place of a new film is kept', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  await fillStorage(phone);
  await watch(phone);
  await playsOn(phone, 6);
  await visit(phone, 'profile');
  await press(phone, '同步');
  await phone.waitForURL(WORKSPACE);
  await shows(phone, SYNCED);
  // The exact second depends on playback, so any number will do; what counts is that the film has
  // an entry at all.
  const place = { time: expect.any(Number) };
  expect(await storedValue(phone, 'quillonSiteState')).toMatchObject({ progress: { [lighthouse.id]: place } });
  await goBack(phone);
});
