// The main road: into an episode, through it with subtitles, away from it, and back to the same second.

import { expect } from 'vitest';
import { sampleAccount } from '../../../server/accounts/sample_account';
import type { ProgressMap } from '../../../src/core/learning/progress_merge';
import { fillSignIn, press } from '../support/accounts';
import { browserNames, test, visit, type Device } from '../support/harness';
import {
  goTo,
  lighthouse,
  mediaTime,
  pause,
  playsOn,
  restAtRow,
  resumedAt,
  row,
  source,
  watch,
} from '../support/player';

/**
 * Each language has its own span directly under the caption, so two lines give a list of two
 * texts.
 */
const captionLines = (device: Device) => () => device.locator('[data-source-current-caption] > span').allInnerTexts();

const progressOnServer = async (device: Device): Promise<ProgressMap> =>
  (await (await device.request.get('/api/learning/progress')).json()).progress;

test.for(browserNames)('an episode is watched and found again in %s', async (browser, { openDevice }) => {
  const phone = await openDevice({ browser, signedIn: true });
  await visit(phone, `content/${lighthouse.id}`);
  await phone.click('[data-study-entry=watch]');
  await playsOn(phone);
  // A picture width proves that the video track is decoded, which a moving clock alone would not.
  expect(await phone.$eval('video', (video) => video.videoWidth)).toBe(640);

  await pause(phone);
  await restAtRow(phone, 2);
  await expect.poll(captionLines(phone)).toEqual([lighthouse.third.en, lighthouse.third.zh]);
  expect(await row(phone, 2).getAttribute('aria-current')).toBe('true');
  // The counter starts at one where rows start at zero, so row 2 shows as 3.
  expect(await phone.textContent('[data-media-cue-count]')).toBe('3 / 9');
  expect(await phone.textContent('[data-source-time]')).toBe('0:09 / 0:39');

  await phone.click('[data-source-fullscreen]');
  await phone.click('.is-study-fullscreen [data-fullscreen-exit]');
  await expect.poll(() => phone.locator('.is-study-fullscreen').count()).toBe(0);

  await phone.click('[data-source-play]');
  await playsOn(phone);
  await pause(phone);
  const stoppedAt = await mediaTime(phone);
  await phone.click('.v3-player-home');
  await phone.click('[data-mini-close]');
  await expect.poll(() => phone.locator('video').count()).toBe(0);

  // A pause within half a second of the last save is not written again.
  const savedTime = async () => (await progressOnServer(phone))[lighthouse.id]?.time ?? 0;
  // Until the server has an entry the saved time counts as 0, which is too far from the real
  // position to pass, so the poll goes on.
  await expect.poll(async () => Math.abs((await savedTime()) - stoppedAt)).toBeLessThan(0.5);
  // The value is read again once it has settled. Both devices are held to what was really saved,
  // to within 0.05 seconds, and not to the looser time of the pause.
  const saved = await savedTime();

  const tablet = await openDevice({ browser, signedIn: true, size: 'tablet' });
  await visit(tablet, 'home');
  // From here on the phone can neither read nor send progress. It has to find its place in its own
  // storage, while the tablet gets it from the server.
  await phone.context().route(/\/api\/learning\/progress/, (route) => route.abort());
  await phone.reload();
  await phone.waitForSelector('.v3-nav');
  expect(await resumedAt(tablet)).toBeCloseTo(saved, 1);
  await tablet.close();
  expect(await resumedAt(phone)).toBeCloseTo(saved, 1);
});

test('a visitor signs in from the player and comes back to the episode', async ({ openDevice, server }) => {
  const phone = await openDevice();
  await visit(phone, `watch/${lighthouse.id}`);
  await press(phone, '登录 / 注册');
  expect(server.switches.requests(source('authorize'))).toEqual([]);
  await fillSignIn(phone, sampleAccount);
  // Waiting for the load must begin before the key is pressed, or a quick reload could be over
  // before anyone listens.
  await Promise.all([phone.waitForEvent('load'), phone.press('[name=password]', 'Enter')]);
  await playsOn(phone);
  expect(new URL(phone.url()).hash).toBe(`#watch/${lighthouse.id}/watch`);
});

/**
 * Each entry holds an episode, where its caption belongs, and the English and Chinese lines of its
 * second sentence, which is row 1.
 */
const kinds = [
  ['kids-slow-a1-garden', 'below', ['Every morning, I water my flowers.', '每天早上，我给花浇水。']],
  ['work-ask-for-more-time', 'overlay', ['Of course, Daniel. How is it going?', '当然，丹尼尔。进展怎么样？']],
] as const;

test.for(kinds)('%s has both lines, placed %s', async ([id, placement, lines], { openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone, id);
  await pause(phone);
  await restAtRow(phone, 1);
  await expect.poll(captionLines(phone)).toEqual(lines);
  expect(await phone.getAttribute('[data-source-player]', 'data-caption-placement')).toBe(placement);
});

test.for([
  ['no-such-episode', '内容暂不可用', '返回发现'],
  ['kids-content-slow-english-0014-1c1618a8', '本期影片文件不完整', '选择其他节目'],
] as const)('%s leaves a card and a way out', async ([id, title, wayOut], { openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, `watch/${id}`);
  await phone.getByRole('heading', { name: title }).waitFor();
  await press(phone, wayOut);
  await expect.poll(() => phone.isHidden('[data-player-layer]')).toBe(true);
  // Neither an unknown episode nor one with an incomplete film may get as far as asking for a
  // lease.
  expect(server.switches.requests(/authorize/)).toEqual([]);
});

test('a position that never reached the server is sent at the next start', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await pause(phone);
  // The storage key contains the account's own key, which the page has to ask the server for, so
  // it can't be written down in advance.
  const key = await phone.evaluate(async () => {
    const { accountKey } = await (await fetch('/api/v3/source/learn/session')).json();
    return `bcnV3SourcePosition:learn:${accountKey}:self:story-night-train`;
  });
  // Twelve of thirty seconds is the 40 percent expected from the server at the end.
  const position = { time: 12, duration: 30, mode: 'watch', ended: false, updatedAt: new Date().toISOString() };
  await phone.evaluate(([key, text]) => localStorage.setItem(key!, text!), [key, JSON.stringify(position)]);
  // Going home first means the reload starts on a page without a player, so it is the start itself
  // that must send the stored position.
  await goTo(phone, 'home');
  await phone.reload();
  await expect
    .poll(() => progressOnServer(phone))
    .toMatchObject({ 'story-night-train': { time: 12, watchPercent: 40 } });
});
