// A take is kept on the device, heard again, played over the film, and leaves with its account.

import { expect } from 'vitest';
import { sampleAccount } from '../../../server/accounts/sample_account';
import { press } from '../support/accounts';
import { visit, type Device } from '../support/harness';
import { goTo, lighthouse, setHidden } from '../support/player';
import { countOf, focusIsOn } from '../support/screen';
import { record, test } from '../support/speaking';

/**
 * The word tokens show that the sentence has been drawn. The recording steps that follow need it
 * in place.
 */
const openSpeaking = async (device: Device) => {
  await visit(device, `watch/${lighthouse.id}/read`);
  await device.waitForSelector('[data-source-shadow-line] [data-source-word-token]');
};

const openShelf = async (device: Device) => {
  await openSpeaking(device);
  await device.click('.v3-private-works summary');
};

const shelfSays = (device: Device, line: string) =>
  expect.poll(() => device.innerText('[data-work-status]')).toContain(line);

/**
 * The count is the number of sentences on the shelf after this save. Waiting for that line makes
 * sure that the take is stored before a test reloads, moves on or counts.
 */
const keepTake = async (device: Device, count: number) => {
  await record(device, { seconds: 1 });
  await device.click('[data-work-save]');
  await shelfSays(device, `本期 ${count} 句`);
};

/**
 * The class of the video's parent tells where the one video element sits at the moment: in its
 * usual place or inside the preview.
 */
const film = (device: Device) =>
  device.$eval('video', (video) => ({
    muted: video.muted,
    paused: video.paused,
    in: video.parentElement!.classList[0],
  }));

/**
 * Counts in the database itself, for all accounts, and not by what the shelf displays. Opening
 * without a version takes the database as it stands. The connection is closed afterwards, since an
 * open one could hold up a later upgrade or deletion of the database.
 */
const keptTakes = (device: Device) =>
  device.evaluate(async () => {
    const done = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve) => (request.onsuccess = () => resolve(request.result)));
    const database = await done(indexedDB.open('bcn-private-works-v1'));
    return done(database.transaction('takes').objectStore('takes').count()).finally(() => database.close());
  });

/**
 * The form asks for a password for each of the two sources, and the sample account's fits both.
 * The way back to the login address marks the end of the deletion, so a count after it sees the
 * final state.
 */
const deleteAccount = async (device: Device) => {
  await device.goto('/v3-account-deletion.html');
  for (const source of ['learn', 'kids']) await device.fill(`[name=${source}-password]`, sampleAccount.password);
  await press(device, '验证并查看确认信息');
  await device.check('[name=understood]');
  await press(device, '确认永久注销');
  await device.waitForURL('/#login');
};

test('takes are kept, heard in a row, dubbed, and deleted singly or with the account', async ({ openDevice, say }) => {
  const phone = await openDevice({ signedIn: true });
  await say(lighthouse.third.en);
  await openShelf(phone);
  await phone.click('[data-work-save]');
  await shelfSays(phone, '请先录制当前句，再保存。');
  await keepTake(phone, 1);
  await phone.click('[data-source-next]');
  await keepTake(phone, 2);

  // After a reload nothing is left in the page's memory, so what is heard next must come from the
  // database.
  await phone.reload();
  await openShelf(phone);
  await phone.click('[data-work-sequence]');
  await shelfSays(phone, '回听完成');

  // The preview ends with the voice, so the voice is held back while the test looks.
  await phone.evaluate(() => void (HTMLAudioElement.prototype.play = async () => {}));
  await phone.click('[data-work-dub="1"]');
  await shelfSays(phone, '正在预览配音 · 2 / 2');
  expect(await film(phone)).toMatchObject({ muted: true, in: 'v3-private-picture' });
  await phone.keyboard.press('Escape');
  // Escape must put the film back as it was: in its own place, with its sound on, and paused.
  await expect.poll(() => film(phone)).toEqual({ muted: false, paused: true, in: 'v3-source-media' });

  // The answer is registered before the click, because Playwright dismisses a dialog that nobody
  // listens for, and the take would stay.
  phone.once('dialog', (question) => question.accept());
  await phone.click('[data-work-delete="0"]');
  await shelfSays(phone, '本期 1 句');
  expect(await keptTakes(phone)).toBe(1);
  await deleteAccount(phone);
  expect(await keptTakes(phone)).toBe(0);
});

test('the keyboard keeps its place on the shelf, and another tab can delete from it', async ({ openDevice, say }) => {
  const phone = await openDevice({ signedIn: true });
  await say(lighthouse.third.en);
  await openShelf(phone);
  await keepTake(phone, 1);
  await focusIsOn(phone, '[data-work-save]');
  await phone.click('[data-source-next]');
  await keepTake(phone, 2);

  // The preview is opened by key, so that closing it has a definite button to give the focus back
  // to.
  await phone.focus('[data-work-dub="0"]');
  await phone.keyboard.press('Enter');
  await phone.waitForSelector('.v3-private-preview');
  await phone.keyboard.press('Escape');
  await focusIsOn(phone, '[data-work-dub="0"]');

  const otherTab = await phone.context().newPage();
  await openShelf(otherTab);
  otherTab.once('dialog', (question) => question.accept());
  await otherTab.focus('[data-work-delete="0"]');
  await otherTab.keyboard.press('Enter');
  await shelfSays(otherTab, '本期 1 句');
  // The first take is gone and the second has moved up to index 0, so the same selector now finds
  // the delete button of the remaining take.
  await focusIsOn(otherTab, '[data-work-delete="0"]');

  // This tab still lists two takes. Playing the one that the other tab deleted must say so and
  // shrink the list to one.
  await phone.click('[data-work-play="0"]');
  await shelfSays(phone, '这句录音已删除');
  await countOf(phone, '[data-work-play]').toBe(1);
});

test('the microphone is closed when the page is hidden, interrupted or left', async ({ openDevice, say }) => {
  const phone = await openDevice({ signedIn: true });
  await say(lighthouse.third.en);
  await openSpeaking(phone);
  // The handle keeps pointing at the live array in the page, so streams granted later can be
  // looked at from the test.
  const streams = await phone.evaluateHandle(() => {
    const granted: MediaStream[] = [];
    const { getUserMedia } = navigator.mediaDevices;
    navigator.mediaDevices.getUserMedia = async (wanted) => granted[granted.push(await getUserMedia(wanted)) - 1]!;
    return granted;
  });
  // Leaving for the home view comes last, because the first two ways stay on the page, where the
  // next turn needs the record button again.
  const waysOut = [
    () => setHidden(phone, true).then(() => setHidden(phone, false)),
    () => phone.evaluate(() => window.dispatchEvent(new Event('qlw:native-interruption'))),
    () => goTo(phone, 'home').then(() => phone.waitForSelector('body[data-view="home"]')),
  ];
  for (const leave of waysOut) {
    await phone.click('[data-cue-shadow-practice] [data-voice-record]');
    await phone.waitForSelector('[data-recording]');
    await leave();
    // A stream is active as long as one of its tracks is live, so false means that every track has
    // been stopped.
    expect(await streams.evaluate((granted) => granted.some(({ active }) => active))).toBe(false);
  }
  // An empty list would also have passed the check in the loop. Three streams for three ways out
  // prove that the microphone was really opened each time.
  expect(await streams.evaluate(({ length }) => length)).toBe(waysOut.length);
});
