// The transcript follows the film and keeps the reader's place.

import { expect } from 'vitest';
import { installAndroidHost } from '../support/android_host';
import { test, type Device } from '../support/harness';
import { chooseInDockMenu, noteTimesAt, openAtRow, pause, playsOn, restAtRow, row, rowOffset } from '../support/player';

/**
 * The result is a function, which expect.poll can call again and again. For a single reading it is
 * called on the spot.
 */
const followState = (device: Device) => () => device.textContent('[data-source-follow]');

/**
 * Without a point the list of touches is empty, as it is when the last finger lifts. The events
 * bubble so that listeners above the row hear them too.
 */
const touch = (device: Device, type: string, point?: [x: number, y: number]): Promise<void> =>
  row(device, 2).evaluate(
    (target, { type, point }) => {
      const touches = point ? [new Touch({ identifier: 1, target, clientX: point[0], clientY: point[1] })] : [];
      target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true }));
    },
    { type, point },
  );

test('the transcript follows, also to its last row, and steps aside for a reader', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 8);
  await expect.poll(rowOffset(phone, 8)).toBeLessThan(2);
  await restAtRow(phone, 2);
  // The loop holds the film at row 2, so that row stays the one to follow for the rest of the
  // test.
  await chooseInDockMenu(phone, '[data-source-loop]');
  await phone.click('[data-source-play]');
  await playsOn(phone);

  await touch(phone, 'touchstart', [100, 500]);
  // Measured from the start at 100, 500, this move goes 8 down, too little to count. The next goes
  // 30 across and 20 down, which is mostly sideways. Following must survive both. The third goes 3
  // across and 12 down, a real scroll, and pauses it.
  await touch(phone, 'touchmove', [100, 508]);
  await touch(phone, 'touchmove', [130, 520]);
  expect(await followState(phone)()).toBe('自动跟随 · 开');
  await touch(phone, 'touchmove', [103, 512]);
  await phone.$eval('[data-source-transcript]', (list) => list.scrollBy({ top: 300, behavior: 'instant' }));
  // Two whole rounds of the loop are longer than the wait after which following would come back.
  const rounds = await noteTimesAt(phone, 'seeking');
  // Three seeks are needed, because two whole rounds lie between the first and the third.
  await expect.poll(async () => (await rounds()).length).toBeGreaterThan(2);
  expect(await followState(phone)()).toBe('自动跟随 · 暂停');
  // While the finger was down, following stayed paused however long it took. Lifting it lets the
  // list return to the playing row.
  await touch(phone, 'touchend');
  await expect.poll(rowOffset(phone, 2)).toBeLessThan(2);
  expect(await followState(phone)()).toBe('自动跟随 · 开');

  await pause(phone);
  await phone.hover('[data-source-transcript]');
  await phone.mouse.wheel(0, 300);
  await expect.poll(rowOffset(phone, 2)).toBeGreaterThan(100);
  await phone.click('[data-source-follow-now]');
  await expect.poll(rowOffset(phone, 2)).toBeLessThan(2);

  await phone.focus('[data-source-transcript] button');
  // Moving through the rows by keyboard counts as reading as well, so it pauses following just as
  // a scroll does.
  await phone.keyboard.press('Tab');
  expect(await followState(phone)()).toBe('自动跟随 · 暂停');
});

test("the app's fullscreen keeps the reader's place, and Escape closes one thing at a time", async ({ openDevice }) => {
  // The addition to the user agent has to be there before the page's own scripts read it, hence
  // the init script.
  const ownWebView = `Object.defineProperty(navigator, 'userAgent', { value: navigator.userAgent + ' QuillonApp' })`;
  const phone = await openDevice({ signedIn: true, initScript: ownWebView });
  const host = await installAndroidHost(phone);
  await openAtRow(phone, 0);
  // Following is switched off here. Otherwise the list could return to row 0, where the film
  // stands, and the reader's place at row 4 would be lost.
  await phone.click('[data-source-follow]');
  await row(phone, 4).evaluate((row) => {
    const list = row.closest('[data-source-transcript]')!;
    const distance = row.getBoundingClientRect().top - list.getBoundingClientRect().top;
    // The list's top padding stays free above the row. With the row at 400, the list at 100 and a
    // padding of 20, it scrolls by 280.
    list.scrollBy({ top: distance - parseFloat(getComputedStyle(list).paddingTop), behavior: 'instant' });
  });

  await phone.click('[data-source-fullscreen]');
  await phone.waitForSelector('.is-study-fullscreen');
  await expect.poll(rowOffset(phone, 4)).toBeLessThan(2);
  expect(await phone.locator('.v3-player-stage').boundingBox()).toMatchObject({ width: 390, height: 219 });
  await phone.click('[data-transcript-toggle]');

  await phone.click('[data-media-caption-settings]');
  await phone.press('[data-player-speed]', 'Enter');
  // Speed menu, settings and fullscreen are counted together, so each Escape must lower the sum by
  // exactly one.
  const openThings = () =>
    phone.locator('.v3-speed-menu:not([hidden]), .v3-player-settings[open], .is-study-fullscreen').count();
  await expect.poll(openThings).toBe(3);
  for (const left of [2, 1, 0]) {
    await phone.keyboard.press('Escape');
    await expect.poll(openThings).toBe(left);
  }
  await expect.poll(rowOffset(phone, 4)).toBeLessThan(2);
  // The host hears of fullscreen once on entering and once on leaving. The Escapes that close the
  // menus must not send it anything.
  expect(await host.received('fullscreen')).toEqual([{ active: true }, { active: false }]);
  expect(await phone.evaluate(() => document.body.style.overflow)).toBe('');
});
