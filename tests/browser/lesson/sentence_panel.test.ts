// Speaking one sentence on the learn page when things go wrong.

import { expect } from 'vitest';
import { giveLines, microphones } from '../shadowing/reader';
import { press } from '../support/accounts';
import { test, type Device } from '../support/harness';
import { openLearnPage } from '../support/learn';
import { goTo, playsOn } from '../support/player';
import { countOf, focusIsOn, textOf } from '../support/screen';
import { enterStep, harbour, recordTake } from './steps';

const ERROR = '.pronunciation-error';

/**
 * Prepares the microphone before the page opens, then selects a sentence and opens the speaking
 * panel of cue 0, the first one. The lines are in the order of the takes that a test records.
 */
const openPanel = async (device: Device, lines: string[]): Promise<void> => {
  await giveLines(device, lines);
  await openLearnPage(device, harbour);
  await device.click('.practice-cue-select');
  await device.click('[data-cue-shadow="0"]');
};

test('a take outlasts a silent second one and a reply without a score', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openPanel(phone, ['The storm passed.', '']);
  await recordTake(phone, 2);
  await recordTake(phone, 1);
  // The pattern is tied to both ends of the message, so the promise that the earlier take is kept
  // must be its last words; just the middle is left open.
  await textOf(phone, ERROR).toMatch(/^没有检测到.* 上一次有效录音仍保留，可回听。$/);

  // The comparison ends with the learner's own recording, so reaching its end shows that the first
  // take survived the silent one.
  await press(phone, '原声 → 我的录音');
  await phone.getByText('我的录音播放结束').waitFor();

  // The stub answers one request with a successful status but an empty result. Because of the
  // limit, the second submission below is no longer caught by it and can be scored.
  await phone.route('**/api/pronunciation/assess*', (route) => route.fulfill({ json: { result: {} } }), { times: 1 });
  await press(phone, '提交发音评分');
  await textOf(phone, ERROR).toContain('未取得有效评分');
  await press(phone, '提交发音评分');
  await phone.getByText('本次评分已完成。').waitFor({ timeout: 90_000 });

  // Closing the panel gives the focus back to the button that opened it, which is why a plain
  // Enter opens the same sentence again.
  await phone.keyboard.press('Escape');
  await focusIsOn(phone, '[data-cue-shadow="0"]');
  await phone.keyboard.press('Enter');
  await textOf(phone, '.pronunciation-record').toContain('这句已练 1 次');
  // The count of practice outlasts the closing of the panel, but the recording does not, so there
  // is nothing to play.
  expect(await phone.isDisabled('[data-action="playPronunciationRecording"]')).toBe(true);
});

test('a take that was not heard can be played, but a score needs another one', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openPanel(phone, ['The storm passed.', 'The storm passed.']);
  // This refusal has no limit of times, so it would answer a further submission too. The test
  // therefore stops at the button that offers one.
  const refusal = { status: 422, json: { code: 'NO_SPEECH', error: '没有听清你读的内容' } };
  await phone.route('**/api/pronunciation/assess*', (route) => route.fulfill(refusal));
  await recordTake(phone, 2);
  await press(phone, '提交发音评分');
  await textOf(phone, ERROR).toBe('没有听清你读的内容');
  expect(await phone.isEnabled('[data-action="playPronunciationRecording"]')).toBe(true);
  // The refused take stays playable but cannot be sent again. The button returns once another take
  // has been recorded.
  await countOf(phone, '[data-action="submitPronunciation"]').toBe(0);
  await recordTake(phone, 2);
  await countOf(phone, '[data-action="submitPronunciation"]').toBe(1);
});

test('an interruption and leaving the course both close the microphone', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openPanel(phone, []);
  await press(phone, '● 开始录音');
  // The running time has to stand inside a region with aria-live=off, so that a screen reader does
  // not read out each change.
  await phone.waitForSelector('[aria-live=off] [data-recording-elapsed]');
  // The event is sent by hand, in place of a real interruption by the device.
  await phone.evaluate(() => window.dispatchEvent(new CustomEvent('qlw:media-interrupted', { detail: {} })));
  await textOf(phone, ERROR).toContain('录音已被设备或系统中断');

  await press(phone, '● 开始录音');
  await phone.waitForSelector('[data-recording-elapsed]');
  await goTo(phone, 'learn/topic-short-nap');
  await countOf(phone, '.pronunciation-panel').toBe(0);
  // Two recordings were started, so there are two entries: the first was closed by the
  // interruption, the second by leaving the course while it was still running.
  expect(await microphones(phone)).toEqual(['closed', 'closed']);
});

test('the film does not float over the panel that plays it', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone, harbour);
  await enterStep(phone, 'shadowing-score');
  await phone.evaluate(() => window.scrollTo(0, document.body.scrollHeight));
  await press(phone, '▶ 听本段原声');
  // Waiting for the film to play comes first. Without it, the count of 0 below could be true
  // merely because nothing had started yet.
  await playsOn(phone);
  expect(await phone.locator('.is-mini-player').count()).toBe(0);
});

test('an episode to read along with can also be spoken by the sentence, or just be played', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone, { id: 'daily-share-an-umbrella' });
  await press(phone, '单句精练');
  await press(phone, '关闭跟读');
  await phone.click('.play-main');
  await press(phone, '仅播放本集');
  // A time beyond one second shows that the film really runs, not just that the choice was
  // accepted.
  await expect
    .poll(() => phone.$eval('#learningVideo', (media: HTMLMediaElement) => media.currentTime))
    .toBeGreaterThan(1);
});
