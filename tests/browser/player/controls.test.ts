// What the learner does with a playing episode: sentences, speed, captions, the transcript and fullscreen.

import { expect } from 'vitest';
import { installAndroidHost } from '../support/android_host';
import { test, type Device } from '../support/harness';
import {
  chooseInDockMenu,
  chooseRate,
  comesToRest,
  lighthouse,
  media,
  mediaTime,
  noteTimesAt,
  pause,
  playsOn,
  restAtRow,
  row,
  source,
  watch,
} from '../support/player';

const { second, third, fifth } = lighthouse;

const near = (time: number) => expect.closeTo(time, 1);

const openAtRow = async (device: Device, index: number): Promise<void> => {
  await watch(device);
  await pause(device);
  await restAtRow(device, index);
};

/** How far below the top of the reading area a row stands. */
const rowOffset = (device: Device, index: number) => () =>
  row(device, index).evaluate((row) => {
    const host = row.closest('.is-study-fullscreen .v3-player-study-pane') ?? row.parentElement!;
    const top = host.getBoundingClientRect().top + parseFloat(getComputedStyle(host).paddingTop);
    return Math.abs(Math.round(row.getBoundingClientRect().top - top));
  });

const followState = (device: Device) => () => device.textContent('[data-source-follow]');

const touch = (device: Device, type: string, point?: [x: number, y: number]): Promise<void> =>
  row(device, 2).evaluate(
    (target, { type, point }) => {
      const touches = point ? [new Touch({ identifier: 1, target, clientX: point[0], clientY: point[1] })] : [];
      target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true }));
    },
    { type, point },
  );

const openSettings = async (device: Device): Promise<void> => {
  await device.click('[data-player-more] > summary');
  await device.click('[data-player-settings]');
};

test('the dock steps by sentences, and repeats one up to its end', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 2);
  const seeks = await noteTimesAt(phone, 'seeking');
  await phone.click('[data-source-prev]');
  await expect.poll(seeks).toEqual([near(second.start)]);
  await playsOn(phone);
  await pause(phone);
  await restAtRow(phone, 3);
  await phone.click('[data-source-next]');
  await expect.poll(async () => (await seeks()).pop()).toEqual(near(fifth.start));
  await playsOn(phone);
  await pause(phone);

  await restAtRow(phone, 2);
  await phone.click('[data-player-repeat]');
  await expect.poll(() => mediaTime(phone)).toBeGreaterThan(third.end - 0.05);
  await comesToRest(phone);
  expect(await phone.innerText('[data-source-current-caption] [lang=en]')).toBe(third.en);
  await phone.click('[data-player-repeat]');
  await expect.poll(async () => (await seeks()).slice(-2)).toEqual([near(third.start), near(third.start)]);
});

test('a looped sentence comes again until the loop is switched off', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 2);
  await chooseRate(phone, 3);
  await chooseInDockMenu(phone, '[data-source-loop]');
  const seeks = await noteTimesAt(phone, 'seeking');
  await phone.click('[data-source-play]');
  await expect.poll(async () => (await seeks()).slice(0, 2)).toEqual([near(third.start), near(third.start)]);
  await chooseInDockMenu(phone, '[data-source-loop][aria-pressed=true]');
  await expect.poll(() => mediaTime(phone)).toBeGreaterThan(fifth.start);
});

test('a chosen row has its tools, and leaves the saved position alone', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 0);
  await row(phone, 0).getByText('选择练习').click();
  expect(await row(phone, 0).getByRole('button', { name: '上一段' }).isDisabled()).toBe(true);
  await row(phone, 0).getByText('下一段').click();
  await row(phone, 1).getByText('隐藏本段文字').click();
  await chooseInDockMenu(phone, '[data-player-language]');
  await expect.poll(() => row(phone, 1).innerText()).toContain('本段文字已隐藏');
  expect(await row(phone, 1).innerText()).not.toContain('Every evening');

  await row(phone, 1).locator('select').selectOption('2');
  server.switches.reset();
  await row(phone, 1).getByText('播放本句').click();
  await expect.poll(() => mediaTime(phone)).toBeGreaterThan(second.end - 0.05);
  await expect.poll(() => server.switches.requests(source('stop'))).toHaveLength(1);
  expect(await media(phone)).toMatchObject({ paused: true, rate: 2 });
  expect(await phone.evaluate(() => JSON.stringify(localStorage))).not.toMatch(/time\\":8\./);
});

test('a chosen row shows its tools, and a second press puts them away', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 0);
  await expect.poll(rowOffset(phone, 0)).toBeLessThan(2);
  const select = row(phone, 2).getByText('选择练习');
  const tools = row(phone, 2).locator('[data-v3-practice-tools]');
  await select.dispatchEvent('click');
  const dock = (await phone.locator('.v3-player-dock').boundingBox())!;
  await expect.poll(() => tools.evaluate((tools) => tools.getBoundingClientRect().bottom)).toBeLessThan(dock.y);
  await select.tap();
  await expect.poll(() => tools.isHidden()).toBe(true);
});

test('the keyboard keeps its place in the settings and at the end of the rows', async ({ openDevice }) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  await openAtRow(desktop, 1);
  await desktop.press('[data-player-more] > summary', 'Enter');
  await desktop.press('[data-player-settings]', 'Enter');
  await expect.poll(() => desktop.locator('[data-source-caption]:focus').count()).toBe(1);
  await desktop.keyboard.press('Escape');

  await row(desktop, 1).getByText('选择练习').press('Enter');
  await row(desktop, 1).getByRole('button', { name: '上一段' }).press('Enter');
  await expect.poll(() => row(desktop, 0).locator(':focus').allInnerTexts()).toEqual(['选择练习']);
});

test('speed, caption and transcript settings act at once and outlast a reload', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 2);
  const caption = phone.locator('[data-source-current-caption]');
  await chooseRate(phone, 0.25);
  await openSettings(phone);
  await phone.selectOption('[data-source-caption]', 'zh');
  await phone.selectOption('[data-caption-style=color]', 'yellow');
  await phone.selectOption('[data-source-caption-placement]', 'below');
  await phone.selectOption('[data-source-transcript-mode]', 'en');
  await phone.selectOption('[data-source-transcript-mode]', 'off');
  await expect.poll(() => caption.innerText()).toBe(third.zh);
  expect(await phone.inputValue('[data-source-transcript-mode]')).toBe('en');
  await phone.click('[data-caption-close]');
  await phone.click('[data-media-captions]');
  await expect.poll(() => caption.isHidden()).toBe(true);

  await phone.reload();
  await playsOn(phone);
  expect((await media(phone)).rate).toBe(0.25);
  expect(await phone.isHidden('[data-source-transcript]')).toBe(true);
  await pause(phone);
  await chooseInDockMenu(phone, '[data-player-transcript]');
  await phone.waitForSelector('[data-player-transcript][hidden]', { state: 'attached' });
  await restAtRow(phone, 2);
  await chooseInDockMenu(phone, '[data-player-captions][aria-pressed=false]');
  await expect.poll(() => caption.innerText()).toBe(third.zh);
  expect(await caption.evaluate((line) => [getComputedStyle(line).color, line.parentElement!.className])).toEqual([
    'rgb(255, 240, 172)',
    'v3-player-stage',
  ]);
  expect(await row(phone, 2).locator('.v3-cue-copy').innerText()).toBe(third.en);
});

test('the controls on the picture skip, scrub and step aside', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 2);
  await phone.click('[data-media-skip="10"]');
  await expect.poll(() => phone.textContent('[data-media-time]')).toBe('0:19 / 0:39');
  await phone.waitForFunction(
    () => document.querySelector('video')!.currentTime > 19 && !document.querySelector('video')!.seeking,
  );

  const seeks = await noteTimesAt(phone, 'seeking');
  await phone.$eval('[data-media-seek]', (bar: HTMLInputElement) => {
    for (const value of ['90', '25']) {
      bar.value = value;
      bar.dispatchEvent(new Event('change', { bubbles: true }));
    }
  });
  await expect.poll(seeks).toEqual([expect.closeTo(39 / 4, 0)]);
  expect((await media(phone)).paused).toBe(true);

  const controlsVisible = () => phone.getAttribute('[data-source-player]', 'data-controls-visible');
  const tapPicture = () => phone.tap('.v3-source-media', { position: { x: 30, y: 75 } });
  await tapPicture();
  await expect.poll(controlsVisible).toBe('false');
  await tapPicture();
  await expect.poll(controlsVisible).toBe('true');
  await phone.tap('[data-media-toggle]');
  await expect.poll(controlsVisible).toBe('false');
});

test('the transcript follows, also to its last row, and steps aside for a reader', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 8);
  await expect.poll(rowOffset(phone, 8)).toBeLessThan(2);
  await restAtRow(phone, 2);
  await chooseInDockMenu(phone, '[data-source-loop]');
  await phone.click('[data-source-play]');
  await playsOn(phone);

  await touch(phone, 'touchstart', [100, 500]);
  await touch(phone, 'touchmove', [100, 508]);
  await touch(phone, 'touchmove', [130, 520]);
  expect(await followState(phone)()).toBe('自动跟随 · 开');
  await touch(phone, 'touchmove', [103, 512]);
  await phone.$eval('[data-source-transcript]', (list) => list.scrollBy({ top: 300, behavior: 'instant' }));
  // Two whole rounds of the loop are longer than the wait after which following would come back.
  const rounds = await noteTimesAt(phone, 'seeking');
  await expect.poll(async () => (await rounds()).length).toBeGreaterThan(2);
  expect(await followState(phone)()).toBe('自动跟随 · 暂停');
  await touch(phone, 'touchend');
  await expect.poll(rowOffset(phone, 2)).toBeLessThan(2);
  expect(await followState(phone)()).toBe('自动跟随 · 开');

  await pause(phone);
  await phone.hover('[data-source-transcript]');
  await phone.mouse.wheel(0, 300);
  await expect.poll(rowOffset(phone, 2)).toBeGreaterThan(100);
  await phone.click('[data-source-follow-now]');
  await expect.poll(rowOffset(phone, 2)).toBeLessThan(2);
});

test("the app's fullscreen keeps the reader's place, and Escape closes one thing at a time", async ({ openDevice }) => {
  const ownWebView = `Object.defineProperty(navigator, 'userAgent', { value: navigator.userAgent + ' QuillonApp' })`;
  const phone = await openDevice({ signedIn: true, initScript: ownWebView });
  const host = await installAndroidHost(phone);
  await openAtRow(phone, 0);
  await phone.click('[data-source-follow]');
  await row(phone, 4).evaluate((row) => {
    const list = row.parentElement!;
    const distance = row.getBoundingClientRect().top - list.getBoundingClientRect().top;
    list.scrollBy({ top: distance - parseFloat(getComputedStyle(list).paddingTop), behavior: 'instant' });
  });

  await phone.click('[data-source-fullscreen]');
  await phone.waitForSelector('.is-study-fullscreen');
  await expect.poll(rowOffset(phone, 4)).toBeLessThan(2);
  expect(await phone.locator('.v3-player-stage').boundingBox()).toMatchObject({ width: 390, height: 219 });
  await phone.click('[data-transcript-toggle]');

  await phone.click('[data-media-caption-settings]');
  await phone.press('[data-player-speed]', 'Enter');
  const openThings = () =>
    phone.locator('.v3-speed-menu:not([hidden]), .v3-player-settings[open], .is-study-fullscreen').count();
  await expect.poll(openThings).toBe(3);
  for (const left of [2, 1, 0]) {
    await phone.keyboard.press('Escape');
    await expect.poll(openThings).toBe(left);
  }
  await expect.poll(rowOffset(phone, 4)).toBeLessThan(2);
  expect(await host.received('fullscreen')).toEqual([{ active: true }, { active: false }]);
  expect(await phone.evaluate(() => document.body.style.overflow)).toBe('');
});
