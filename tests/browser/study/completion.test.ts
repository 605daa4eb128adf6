// An episode is completed where it was watched and practised, and every figure follows.

import { expect } from 'vitest';
import { journalStatusTexts } from '../../../src/accounts/journal/journal_client';
import { press } from '../support/accounts';
import { test, visit, type Device } from '../support/harness';
import { goTo, lighthouse, watch } from '../support/player';
import { textOf } from '../support/screen';

/**
 * For example, "本周完成 3" gives 3, also when a line break stands before the figure. Text without it
 * gives NaN, not 0.
 */
const completedThisWeek = async (device: Device): Promise<number> =>
  Number(/本周完成\s*(\d+)/.exec(await device.innerText('main'))?.[1]);

const enter = (device: Device, mode: string) => device.click(`.bcn-mode-strip [data-source-mode=${mode}]`);

test('an episode that was watched and practised is completed in the player, and counts everywhere', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'course-records');
  await textOf(phone, '.lc-plan').toContain('已记录 0 / 24 项');
  await goTo(phone, 'home');
  // Read before anything is watched, so that the check below compares the figure with its own
  // earlier value and does not depend on what the account starts with.
  const completedBefore = await completedThisWeek(phone);
  await watch(phone);
  // Moving the slider is enough to count as having watched: 3 steps remain here, while the tablet
  // in the next test, which knows of no watching, is told 4.
  await phone.fill('[data-source-seek]', '97');
  const note = '[data-source-player] [data-course-completion]';
  await textOf(phone, note).toBe('再学 3 个环节，就能完成本课');
  // Opening a step is all that is done in it. The three modes are the three steps that the note
  // still asks for, so the button can be pressed afterwards.
  for (const mode of ['understand', 'listen', 'think']) await enter(phone, mode);
  await press(phone, '完成本课');
  await textOf(phone, note).toContain('本课已完成');

  await goTo(phone, 'home');
  await expect.poll(() => completedThisWeek(phone)).toBe(completedBefore + 1);
  await goTo(phone, 'course-records');
  await textOf(phone, '.lc-plan').toContain('已记录 8 / 24 项');
  await goTo(phone, `content/${lighthouse.id}`);
  await textOf(phone, '[data-study-overview] [data-course-completion]').toContain('本课已完成');
  await goTo(phone, `learn/${lighthouse.id}`);
  await textOf(phone, '.lm-mastery').toMatch(/本课已完成[^]*4\/6/);
});

test('what was done on one device completes the episode on another, as soon as it has arrived there', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await phone.fill('[data-source-seek]', '97');
  await textOf(phone, '[data-source-player] [data-course-completion]').toBe('再学 3 个环节，就能完成本课');
  for (const mode of ['understand', 'listen', 'think']) await enter(phone, mode);
  await goTo(phone, 'review');
  // The tablet may open only once the phone's work has reached the server. Otherwise it could find
  // an older journal there, and the test would depend on timing.
  await expect.poll(() => phone.textContent('[data-journal-status]')).toBe(journalStatusTexts.synced);

  const tablet = await openDevice({ signedIn: true, size: 'tablet' });
  // Held before the visit, so that the tablet first shows what it knows by itself: all 4 steps are
  // still open.
  const journal = server.switches.hold('/api/learning/journal');
  await visit(tablet, `content/${lighthouse.id}`);
  await textOf(tablet, '[data-study-overview] [data-course-completion]').toBe('再学 4 个环节，就能完成本课');
  journal.release();
  // Nothing is reloaded or practised on the tablet between the release and this press. The button
  // has to appear on the open page through the arriving journal alone.
  await press(tablet, '完成本课');
  await textOf(tablet, '[data-study-overview] [data-course-completion]').toContain('本课已完成');
});
