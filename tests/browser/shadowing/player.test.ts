/*
 * Starts a reading round from the player's own page and checks what passes between the two: the
 * film, the lease that allows it to play, and the microphone. The tests press buttons at named
 * stages of the dialog, then look at the player once the round is closed. Whichever way a round
 * ends, the microphone must be closed, and the film must be usable again when the learner stays.
 */
import { expect } from 'vitest';
import { leaseLog } from '../../../server/source_player/leases';
import { test, visit, type Device } from '../support/harness';
import { chooseRate, goTo, lighthouse, media, playsOn, setHidden, skipTime } from '../support/player';
import { focusIsOn, isInSight } from '../support/screen';
import { giveLines, marks, microphones, press, pressDuring, reach } from './reader';

/**
 * Ticks the box for collecting works before the start, because the first test looks for its
 * sentence among them afterwards. It returns right after the start button, so the caller has to
 * wait for the stage it needs.
 */
const begin = async (phone: Device, mode: 'manual' | 'auto', lines: string[] = []) => {
  await giveLines(phone, lines);
  await visit(phone, `watch/${lighthouse.id}/read`);
  await chooseRate(phone, 3);
  await phone.click('.v3-private-works summary');
  await phone.check('[data-work-collect]');
  await phone.click(`[data-v3-cr-start="${mode}"]`);
};

/**
 * Despite its name it gives no yes or no: it waits for the notice and fails by timeout.
 */
const isBackInPlayer = (phone: Device) =>
  phone.waitForSelector('text=已返回播放器，点播放继续。', { state: 'attached' });

test('the player lends its film for a round, and gets it back at the sentence read last', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await begin(phone, 'auto', ['Every evening.']);
  await pressDuring(phone, 'original', 'skip');
  await phone.waitForSelector(`.cr-en:text("${lighthouse.third.en}")`);
  await press(phone, 'pause');
  await press(phone, 'translation');
  expect(await phone.innerText('.cr-zh')).toBe(lighthouse.third.zh);
  await press(phone, 'replay');
  await phone.waitForSelector('text=回听结束，点击继续恢复练习。');
  await pressDuring(phone, 'paused', 'slow', 'finish');
  // The first sentence was skipped and the second spoken but not scored. The third, where the
  // round was finished, gets no mark.
  expect(await marks(phone)).toEqual(['已跳过', '未评分']);
  expect(await phone.innerText('.cr-course')).toBe('没有守塔人的灯塔');
  expect(await microphones(phone)).toEqual(['closed']);

  await press(phone, 'return');
  await isBackInPlayer(phone);
  await focusIsOn(phone, '[data-v3-cr-start="auto"]');
  // The film comes back paused, at the speed chosen before the round and within 0.05 seconds of
  // the third sentence.
  expect(await media(phone)).toMatchObject({ paused: true, rate: 3, time: expect.closeTo(lighthouse.third.start, 1) });
  await expect.poll(() => phone.innerText('.v3-private-works')).toContain('Every evening, he climbed');
  await phone.click('[data-source-play]');
  await playsOn(phone);
});

test('a row of the report opens its sentence in the recorder, and the film plays again', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await begin(phone, 'manual');
  await pressDuring(phone, 'original', 'skip');
  await phone.waitForSelector('.cr-en:text("Every evening")');
  await pressDuring(phone, 'original', 'finish');
  await phone.click('[data-v3-cr-assess="0"]');
  expect(await phone.innerText('[data-source-shadow-line]')).toContain('For thirty years');
  expect(await phone.evaluate(() => document.activeElement?.matches('[data-voice-record]'))).toBe(true);
  // The round ended at the second sentence, so a time well before it shows that the film has moved
  // back to the sentence of the chosen row.
  await expect.poll(async () => (await media(phone)).time).toBeLessThan(lighthouse.second.start - 3);
  for (const part of ['[data-source-shadow-line]', '[data-voice-record]']) {
    expect(await phone.locator(part).first().evaluate(isInSight)).toBe(true);
  }
  await phone.click('[data-source-play]');
  await playsOn(phone);
});

test('a lease that lapsed during a pause is renewed, and leaving gives it back', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  // One entry for each lease, true while no stop has been recorded for it.
  const openLeases = () => leaseLog(server.store).map(({ stops }) => stops === 0);
  await begin(phone, 'manual');
  await pressDuring(phone, 'original', 'pause');
  const before = openLeases();
  expect(before.at(-1)).toBe(true);
  await skipTime(phone, 60_000);
  await press(phone, 'primary');
  // All older leases must be closed and exactly one new one open: [true] has to become [false,
  // true]. A renewal that left the old lease open would fail.
  await expect.poll(openLeases).toEqual([...before.map(() => false), true]);
  await reach(phone, 'waiting');

  await phone.click('[data-v3-cr-exit]');
  await isBackInPlayer(phone);
  await expect.poll(openLeases).not.toContain(true);
});

// Each way of leaving comes in the middle of a recording, when the microphone is certainly in use.
// Neither the dialog nor a small player may stay behind.
test.for<[string, (phone: Device) => Promise<unknown>]>([
  ['another page is opened', (phone) => goTo(phone, 'library')],
  ['the page is hidden', (phone) => setHidden(phone, true)],
  ['a call comes in', (phone) => phone.evaluate(() => window.dispatchEvent(new Event('qlw:native-interruption')))],
])('the microphone is closed when %s', async ([, leave], { openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await begin(phone, 'auto');
  await reach(phone, 'recording');
  await leave(phone);
  await expect.poll(() => microphones(phone)).toEqual(['closed']);
  expect(await phone.locator('.cr-dialog, .is-floating').count()).toBe(0);
});
