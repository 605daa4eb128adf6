// What a learner sees on a second device: the same plan and the same streak.

import { expect } from 'vitest';
import { startCandidate } from '../../../server/assessment/test_candidate';
import { uploadProgress } from '../../../server/test_client';
import { addLearner, visitAs } from '../support/assessment';
import { press } from '../support/accounts';
import { SYNCED, shows, WORKSPACE } from '../support/cloud_workspace';
import { accountIdOf } from '../support/device_storage';
import { test, visit, type Device } from '../support/harness';

/** As if the learner had watched the same episode on each of the last days, of which the progress knows only one. */
const keepDays = (device: Device, key: string, count: number) =>
  device.evaluate(
    ([key, count]) => {
      // Index 0 is today, and each further index lies one day earlier in the page's local time.
      // setDate accepts zero and negative days and rolls into the month before, so on the 2nd a
      // count of 4 gives the 2nd, the 1st and the last two days of the previous month. Months and
      // days are written without a leading zero.
      const days = Array.from({ length: count }, (_, daysAgo) => {
        const date = new Date();
        date.setDate(date.getDate() - daysAgo);
        return `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`;
      });
      // The new list replaces whatever this key held on the device.
      localStorage.setItem(key, JSON.stringify(days));
    },
    [key, count] as const,
  );

test('a laptop shows the plan and the streak of the phone', async ({ openDevice, server }) => {
  const { client, learner } = await addLearner(server, { age: 30 });
  await (await startCandidate(server, client, learner)).answerUpTo(1);
  const [phone, laptop] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true, size: 'desktop' })];
  const planOn = async (device: Device) => {
    await visitAs(device, learner, 'my-plan');
    return device.innerText('.v3-plan-paper');
  };
  expect(await planOn(phone)).toContain('可以一起撑伞吗');

  // The server's clock has gone on by the sounds of the assessment.
  const completedAt = new Date(Date.now() + 86_400_000).toISOString();
  const lesson = { time: 29, masteryCompleted: true, completed: true, completionVersion: 2, completedAt };
  await uploadProgress(client, 'daily-share-an-umbrella', lesson, 0, { 'x-bcn-learner': learner });
  await phone.reload();
  await phone.getByText('已记录 8 / 24 项').waitFor();
  // The expected text is read from the phone after it has counted the uploaded lesson, so the
  // laptop is held to the plan as it is now.
  expect(await planOn(laptop)).toBe(await phone.innerText('.v3-plan-paper'));

  // A learner's days lie under a key made of account and learner together. The other test uses the
  // account's id alone.
  const owner = `v3-learner:${JSON.stringify([await accountIdOf(phone), learner])}`;
  await keepDays(phone, `bcnStudyDaysV1:${encodeURIComponent(owner)}`, 4);
  // The phone comes first because the four days were written to its storage only; the laptop can
  // show them only after the phone has synchronised.
  for (const device of [phone, laptop]) {
    await visitAs(device, learner, 'profile');
    await press(device, '同步');
    await device.waitForURL(`**${WORKSPACE}*`);
    await shows(device, SYNCED);
    await visitAs(device, learner, 'home');
    await expect.poll(() => device.innerText('[data-editorial-greeting]')).toContain('连续学习 4 天');
  }
});

test('the streak reaches a tablet that was left open, without a synchronisation', async ({ openDevice }) => {
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true, size: 'tablet' })];
  for (const device of [tablet, phone]) await visit(device, 'home');
  await keepDays(phone, `bcnStudyDaysV1:${await accountIdOf(phone)}`, 40);
  await phone.reload();
  await expect
    .poll(async () => {
      // The event is sent anew at each attempt, since an early one may come before the phone's
      // forty days can be fetched.
      await tablet.evaluate(() => window.dispatchEvent(new Event('focus')));
      return tablet.innerText('[data-editorial-greeting]');
    })
    .toContain('连续学习 40 天');
});
