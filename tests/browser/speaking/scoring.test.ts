// A sentence is spoken into the real recorder, and scored by the real scorer.

import { expect } from 'vitest';
import { visit, type Device } from '../support/harness';
import { lighthouse, media, mediaTime, pause, row, watch } from '../support/player';
import { isInSight } from '../support/screen';
import { record, test } from '../support/speaking';

/**
 * Rows count from 0, so row 2 is the third sentence. The click is dispatched as an event, which
 * spares Playwright's checks that the button is visible and uncovered. The last line waits until
 * the dialog shows the expected sentence.
 */
const openThirdSentence = async (device: Device) => {
  await watch(device);
  await pause(device);
  await row(device, 2).locator('[data-v3-practice-read]').dispatchEvent('click');
  await expect.poll(() => device.innerText('dialog [data-source-shadow-line]')).toBe(lighthouse.third.en);
};

/**
 * The real scorer may take long, hence the minute. Escape then closes the praise, which would
 * otherwise cover the controls for the next take.
 */
const score = async (device: Device): Promise<number> => {
  await device.click('dialog [data-voice-assess]');
  const shown = await device.innerText('.v3-celebration-score strong', { timeout: 60_000 });
  await device.keyboard.press('Escape');
  return Number(shown);
};

test('the right sentence scores high, another low, and silence not at all', async ({ openDevice, say }) => {
  const phone = await openDevice({ signedIn: true });
  await openThirdSentence(phone);

  await say(lighthouse.third.en);
  await record(phone);
  const right = await score(phone);
  // The bounds leave a wide gap, above 70 for the right sentence and below 45 for the wrong one,
  // so small shifts in the scorer's result do not break the test.
  expect(right).toBeGreaterThan(70);
  expect(await phone.locator('.v3-pronunciation-words > span').count()).toBe(9);
  // Escape has closed the praise alone.
  expect(await phone.evaluate(() => document.activeElement?.matches('dialog [data-voice-next]'))).toBe(true);

  await say('My brother plays the violin.');
  await record(phone, { seconds: 3 });
  const wrong = await score(phone);
  expect(wrong).toBeLessThan(45);
  expect(await phone.locator('.v3-pronunciation-weak button').count()).toBe(3);

  await say('');
  await record(phone, { seconds: 1 });
  await phone.click('dialog [data-voice-assess]');
  await expect.poll(() => phone.innerText('dialog [data-voice-assessment-status]')).toContain('没有听清你读的内容');
  // After a take in which nothing was understood, recording again becomes the leading action, yet
  // the take itself can still be replayed.
  expect(await phone.innerText('dialog [data-voice-practice] [data-primary="true"]')).toBe('重新录音');
  expect(await phone.isEnabled('dialog [data-voice-replay]')).toBe(true);

  // The history must survive a reload. Three takes were made but only two were scored, so the
  // silent one may not appear: the best is the first score and the latest the second.
  await phone.reload();
  await openThirdSentence(phone);
  await phone.click('.v3-pronunciation-history > summary');
  expect(await phone.innerText('.v3-pronunciation-history small')).toBe(
    `练习 2 次 · 最佳 ${right} 分 · 最近 ${wrong} 分`,
  );
});

test('on a small screen a refusal is in sight, and one tap opens a weak word', async ({ openDevice, say }) => {
  const phone = await openDevice({ signedIn: true });
  await phone.setViewportSize({ width: 360, height: 700 });
  await visit(phone, `watch/${lighthouse.id}/read`);
  await phone.waitForSelector('[data-source-shadow-line] [data-source-word-token]');
  await say('For thirty years.');
  await record(phone, { seconds: 2 });
  const assess = () => phone.click('[data-cue-shadow-practice] [data-voice-assess]');

  // Only the first request is cut off. The second tap sends the same take again and gets through,
  // without a new recording.
  await phone.route('**/pronunciation*', (route) => route.abort(), { times: 1 });
  await assess();
  const refusal = phone.getByText('测评未完成');
  await expect.poll(() => refusal.evaluate(isInSight)).toBe(true);

  await assess();
  // The heading takes the focus when the praise opens, so the keyboard starts there. It is no
  // control, and therefore shows no outline.
  const praise = await phone.waitForSelector('.v3-celebration h2:focus', { timeout: 60_000 });
  expect(await praise.evaluate((title) => getComputedStyle(title).outlineStyle)).toBe('none');
  await phone.click('.v3-primary[data-celebration-close]');
  const weakWord = phone.locator('.v3-pronunciation-weak button').first();
  await weakWord.tap();
  // A single tap must be enough to bring up the word with a record button of its own.
  await expect.poll(() => phone.isVisible('[data-source-word] [data-voice-record]')).toBe(true);
});

test('a take of the compatibility mode is scored too, and compared with the original', async ({ openDevice, say }) => {
  const phone = await openDevice({ signedIn: true });
  await openThirdSentence(phone);
  await say(lighthouse.third.en);
  await phone.click('dialog .v3-recording-privacy > summary');
  await record(phone, { button: '[data-voice-record-compatible]' });
  expect(await score(phone)).toBeGreaterThan(60);

  // The comparison plays the film's sentence first and the learner's take after it. Once the take
  // is running, the film must be paused at the end of the sentence, with a tenth of a second
  // allowed for an early stop.
  await phone.click('[data-study-compare]');
  await phone.waitForFunction(
    () => document.querySelector<HTMLAudioElement>('dialog [data-voice-audio]')!.currentTime > 0,
  );
  expect((await media(phone)).paused).toBe(true);
  expect(await mediaTime(phone)).toBeGreaterThan(lighthouse.third.end - 0.1);
});
