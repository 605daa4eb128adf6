// A child's notes and hard sentences on the devices of a family, of which only some have opened the child's space.

import { expect } from 'vitest';
import { journalStatusTexts } from '../../../src/accounts/journal/journal_client';
import { enterStep, harbour, toldOf } from '../lesson/steps';
import { press } from '../support/accounts';
import { addLearner, visitAs } from '../support/assessment';
import { SYNCED, shows, WORKSPACE } from '../support/cloud_workspace';
import { test, visit, type Device } from '../support/harness';
import { learnCard } from '../support/learn';
import { lighthouse, mediaTime, pause, playsOn, restAtRow } from '../support/player';
import { textOf } from '../support/screen';

/**
 * Goes through the learner's profile to the workspace page and waits there for the outcome. Tests
 * in which the server refuses records pass the message for unsent records instead of the default.
 */
const synchronise = async (device: Device, learner: string, outcome = SYNCED) => {
  await visitAs(device, learner, 'profile');
  await press(device, '同步');
  await device.waitForURL(`**${WORKSPACE}*`);
  await shows(device, outcome);
};

const openLesson = async (device: Device, learner: string, step: string) => {
  await visitAs(device, learner, `learn/${harbour.id}`);
  await device.waitForSelector('.following-cues-head');
  await enterStep(device, step);
};

/**
 * Returns once the page reports the journal as synced, so a caller may leave the page at once
 * without cutting off the upload. This cannot be used offline, where that status would not come.
 */
const writeNote = async (device: Device, text: string) => {
  await device.fill('#lesson-note-0', text);
  await textOf(device, '.lt-tasks [data-journal-status]').toBe(journalStatusTexts.synced);
};

/**
 * The message that follows the mark is awaited, so the page has taken the mark before the next
 * step leaves it.
 */
const markSentence = async (device: Device, index: number) => {
  await device.click(`${learnCard(index)} .practice-cue-select`);
  await device.click(`${learnCard(index)} [data-lesson-status="hard"]`);
  await toldOf(device, '已加入待复习');
};

/**
 * Gives back a poll and not a number: the caller adds the matcher and awaits it, and the count is
 * read anew on each try.
 */
const dueOn = (device: Device) => expect.poll(() => device.innerText('[data-learning-due]'));

test("the newest note and the reviews reach a parent's phone on which the child never learned", async ({
  openDevice,
  server,
}) => {
  const { learner } = await addLearner(server, { age: 8 });
  const tablet = await openDevice({ signedIn: true, size: 'tablet' });
  await synchronise(tablet, learner);
  await openLesson(tablet, learner, 'first-listen');
  await writeNote(tablet, 'first day.');
  await tablet.click('[data-lesson-mode="sentence-listen"]');
  await markSentence(tablet, 3);
  await synchronise(tablet, learner);
  await openLesson(tablet, learner, 'first-listen');
  // Begins with the first note and goes on, so a device that still holds the older version shows a
  // different text and fails the comparison below.
  await writeNote(tablet, 'first day. second day, much longer.');
  await visitAs(tablet, learner, 'review');
  // The count goes from 1 to 0 on the tablet. A phone that received the mark but not the review
  // would stay at 1, which is how the last check tells the two apart.
  await dueOn(tablet).toBe('1');
  await press(tablet, '开始本轮复习 →');
  await tablet.click('[data-journal-open]');
  await tablet.getByText('揭晓原文').click();
  await press(tablet, '记住了 · 稍后复习');
  await dueOn(tablet).toBe('0');
  await synchronise(tablet, learner);

  const phone = await openDevice({ signedIn: true });
  await synchronise(phone, '');
  await openLesson(phone, learner, 'first-listen');
  await expect.poll(() => phone.inputValue('#lesson-note-0')).toBe('first day. second day, much longer.');
  // The tablet is looked at again as well, because the phone's synchronisation must not bring the
  // reviewed sentence back as due. The synced status comes first, since a count of 0 might also be
  // read before the records have arrived.
  for (const device of [phone, tablet]) {
    await visitAs(device, learner, 'review');
    await expect.poll(() => device.textContent('[data-journal-status]')).toBe(journalStatusTexts.synced);
    await dueOn(device).toBe('0');
  }
});

test("同步 in the parent's space waits for what a child did without a connection", async ({ openDevice, server }) => {
  const { learner } = await addLearner(server, { age: 8 });
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true, size: 'tablet' })];
  await openLesson(phone, learner, 'sentence-listen');
  // Applies to the whole browser context. The connection returns after the lesson page has been
  // left, so that page cannot send the mark itself and the work is left to the parent's space.
  await phone.context().setOffline(true);
  await markSentence(phone, 3);
  await phone.goto('about:blank');
  await phone.context().setOffline(false);

  // Stays in force until the reset, so automatic retries fail too and the workspace has to report
  // unsent records.
  server.switches.fail('POST /api/v3/journal', { times: Infinity });
  await synchronise(phone, '', '尚有记录未同步，本机记录已保留，可稍后重试。');
  server.switches.reset();
  // The retry happens on the workspace page that reported the failure, without opening it again.
  await press(phone, '立即同步');
  await shows(phone, SYNCED);
  await visitAs(tablet, learner, 'review');
  await dueOn(tablet).toBe('1');
});

test("同步 in the parent's space brings the place in a child's film that the child's space could not send", async ({
  openDevice,
  server,
}) => {
  const { learner } = await addLearner(server, { age: 8 });
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true, size: 'tablet' })];
  await visitAs(phone, learner, `watch/${lighthouse.id}`);
  await playsOn(phone);
  // Set after the film has begun and before the pause, so the place where the film comes to rest
  // cannot reach the server from the child's page.
  server.switches.fail('POST /api/learning/progress', { times: Infinity });
  await pause(phone);
  await restAtRow(phone, 4);
  await phone.goto('about:blank');
  await synchronise(phone, '', '尚有记录未同步，本机记录已保留，可稍后重试。');
  server.switches.reset();
  await press(phone, '立即同步');
  await shows(phone, SYNCED);
  await visitAs(tablet, learner, `watch/${lighthouse.id}`);
  // Rows count from zero, so row 4 is the fifth sentence. The tablet may be up to one second
  // before its start; there is no upper bound, because a film that plays on moves past it.
  await expect.poll(() => mediaTime(tablet)).toBeGreaterThanOrEqual(lighthouse.fifth.start - 1);
});

test("the last words of a child's note are sent as soon as any space of the family is opened", async ({
  openDevice,
  server,
}) => {
  const { learner } = await addLearner(server, { age: 8 });
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true, size: 'tablet' })];
  await openLesson(phone, learner, 'first-listen');
  await phone.context().setOffline(true);
  // Fills the field directly, because writeNote would wait for a synced status that cannot appear
  // offline.
  await phone.fill('#lesson-note-0', 'the last words');
  await phone.goto('about:blank');
  await phone.context().setOffline(false);
  // The profile is opened without naming the child, and that visit alone has to send the child's
  // note. The response is awaited alongside it, so an early one is not missed.
  await Promise.all([phone.waitForResponse(/v3\/journal/), visit(phone, 'profile')]);
  await textOf(phone, '[data-cloud-status]').not.toContain('有记录未同步');
  await openLesson(tablet, learner, 'first-listen');
  await expect.poll(() => tablet.inputValue('#lesson-note-0')).toBe('the last words');
});
