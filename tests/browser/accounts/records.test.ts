// Notes and progress on several devices and in several tabs.

import { expect } from 'vitest';
import { journalStatusTexts } from '../../../src/accounts/journal/journal_client';
import { press } from '../support/accounts';
import { test, visit, type Device } from '../support/harness';
import { openLearnPage } from '../support/learn';
import { COURSE, allSynced, minutesAgo, progressOf, startOn } from '../support/records';
import { enterStep } from '../lesson/steps';

/**
 * Names the method too, so that the reading of progress from the same address is not held.
 */
const UPLOAD = 'POST /api/learning/progress';

test('a note goes on after a lost answer, without a conflict with itself', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone, { id: COURSE });
  await enterStep(phone, 'first-listen');
  // Set after the step has been entered, so that the note is what meets the loss.
  server.switches.drop('POST /api/learning/journal');
  await phone.fill('#lesson-note-0', 'lights back');
  const status = () => phone.textContent('.lt-tasks [data-journal-status]');
  await expect.poll(status).toBe(journalStatusTexts.failed);
  // The second text must end as synced. If the page took its own earlier attempt for another
  // device's change, the status would be a conflict.
  await phone.fill('#lesson-note-0', 'lights back at noon');
  await expect.poll(status).toBe(journalStatusTexts.synced);

  // A second device has none of the phone's storage, so a note found there must have come through
  // the account.
  const tablet = await openDevice({ signedIn: true });
  const onTablet = await startOn(tablet);
  expect(await onTablet.note(COURSE)).toBe('lights back at noon');
});

// The first entry is the button pressed on the tablet, the second the note that both devices must
// then hold.
test.for([
  ['保留本机版本', '平板上的笔记'],
  ['采用账号版本', '手机上的笔记'],
] as const)(
  'of a note written on two devices "%s" picks one, and words can be practised before',
  async ([choice, text], { openDevice }) => {
    const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true })];
    const [onPhone, onTablet] = [await startOn(phone), await startOn(tablet)];
    await onPhone.writeNote(COURSE, '手机上的笔记');
    // The phone has to be finished before the tablet writes. This fixes which note the account
    // holds, and so on which device the conflict appears.
    await expect.poll(onPhone.statuses).toEqual(allSynced);
    await onTablet.writeNote(COURSE, '平板上的笔记');
    await expect.poll(onTablet.statuses).toMatchObject({ journal: journalStatusTexts.conflict });

    // The conflict must outlast a reload with both texts, or the learner would lose the choice by
    // closing the page.
    await tablet.reload();
    await expect.poll(() => onTablet.conflict(COURSE)).toMatchObject({ local: '平板上的笔记', remote: '手机上的笔记' });
    await visit(tablet, 'words');
    await expect.poll(() => tablet.getByRole('button', { name: '开始复习' }).isEnabled()).toBe(true);
    await visit(tablet, 'profile');
    await press(tablet, '1 条修改冲突待确认');
    await press(tablet, choice);
    await expect.poll(onTablet.statuses).toEqual(allSynced);
    // The phone took no part in the decision and learns of it only by reading the account again,
    // which the focus event prompts.
    await phone.evaluate(() => dispatchEvent(new Event('focus')));
    await expect.poll(() => Promise.all([onPhone.note(COURSE), onTablet.note(COURSE)])).toEqual([text, text]);
  },
);

test.for([
  ['保留本机并同步', '平板上的笔记'],
  ['采用云端', '手机上的笔记'],
] as const)('the learners space shows both versions, and %s settles it', async ([choice, text], { openDevice }) => {
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true })];
  // Waits until no busy mark is left directly under the body. It returns at once if there is none.
  const settled = (device: Device) => device.waitForSelector('body > [aria-busy]', { state: 'detached' });
  for (const device of [phone, tablet]) {
    await (await startOn(device)).openLearnersSpace(COURSE);
    await settled(device);
    // Both devices choose the same learner, so their notes meet in one place. The choice loads
    // data again, hence the second wait.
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
  // The field is read only once below, without polling, so the loading has to be over first.
  await settled(phone);
  for (const device of [phone, tablet]) expect(await device.inputValue('[data-learner-note]')).toBe(text);
});

// The merge goes field by field. The tablet has time 30 and 90 percent from ten minutes ago; the
// phone has time 8, 20 percent and two steps from one minute ago. The result takes the position
// from the later record, 8, but keeps the higher percentage, 90, and the two steps.
test('what was learned offline goes up by itself, and overwrites no later position', async ({ openDevice }) => {
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true })];
  const [onPhone, onTablet] = [await startOn(phone), await startOn(tablet)];
  // Cut off only after startOn, since the page has to be loaded before it can work without a
  // connection.
  await tablet.context().setOffline(true);
  await onTablet.play(COURSE, { time: 30, watchPercent: 90, updatedAt: minutesAgo(10) });
  await onTablet.writeNote(COURSE, '地铁上记的');
  await expect.poll(onTablet.statuses).toEqual({ progress: 'pending', journal: journalStatusTexts.failed });
  await onPhone.play(COURSE, { time: 8, watchPercent: 20, methodSteps: 2, updatedAt: minutesAgo(1) });
  await expect.poll(onPhone.statuses).toEqual(allSynced);

  // Nothing is pressed after this: the return of the connection alone has to set off both uploads.
  await tablet.context().setOffline(false);
  await expect.poll(onTablet.statuses).toEqual(allSynced);
  await phone.evaluate(() => ['qlw:native-resume', 'focus'].map((name) => dispatchEvent(new Event(name))));
  // The tablet's records are read once as the fixed expectation, which works because the tablet
  // has already reported everything as synced.
  await expect.poll(onPhone.records).toEqual(await onTablet.records());
  expect(await progressOf(onPhone)).toMatchObject({ time: 8, watchPercent: 90, methodSteps: 2 });
  expect(await onPhone.note(COURSE)).toBe('地铁上记的');
});

test('offline work of a tab that was closed outlives the saves of another tab', async ({ openDevice }) => {
  const laptop = await openDevice({ signedIn: true });
  const secondTab = await laptop.context().newPage();
  const [inFirst, inSecond] = [await startOn(laptop), await startOn(secondTab)];
  // Applies to the whole context, so neither tab can upload.
  await laptop.context().setOffline(true);
  await inSecond.play(COURSE, { time: 21, updatedAt: minutesAgo(2) });
  await secondTab.close();
  // The closed tab can send nothing any more, so its record must reach the first tab through the
  // shared storage. Waiting for it here also makes sure that the next save is made on top of it.
  await expect.poll(() => progressOf(inFirst)).toMatchObject({ time: 21 });
  await inFirst.play('news-rooftop-bees', { time: 5, updatedAt: minutesAgo(1) });

  await laptop.context().setOffline(false);
  await expect.poll(inFirst.statuses).toEqual(allSynced);
  // Asks the server directly, with the cookies of the context, because the tab's own records would
  // show both lessons even if one had never been uploaded.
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
  // From here on the phone's upload is fixed on the old revision but not yet handled. The tablet
  // can now get ahead of it, and the release then lets the outdated upload through to be refused.
  await slowUpload.arrived;
  await onTablet.play(COURSE, { time: 35, watchPercent: 100, masteryCompleted: true, updatedAt: minutesAgo(2) });
  await expect.poll(onTablet.statuses).toEqual(allSynced);
  slowUpload.release();

  // The time is the phone's 12, written one minute ago, against 35 from two minutes ago. The 100
  // percent and the mastery are the tablet's. Revision 2 fits one stored upload from each device,
  // with the refused attempt not counted.
  const merged = { time: 12, watchPercent: 100, masteryCompleted: true, revision: 2 };
  await expect.poll(() => progressOf(onPhone)).toMatchObject(merged);
  await tablet.reload();
  await expect.poll(() => progressOf(onTablet)).toMatchObject(merged);
});
