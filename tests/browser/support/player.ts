// Steps and questions that the journeys through the source player share.

import { expect } from 'vitest';
import { visit, type Device } from './harness';

/** The sample episode that most journeys watch, with the sentences that they look for. */
export const lighthouse = {
  id: 'story-last-keeper',
  second: { start: 5.09, end: 8.87 },
  third: {
    start: 9.48,
    end: 12.21,
    en: 'He cleaned the glass and wrote down the weather.',
    zh: '他擦净玻璃，再记下当天的天气。',
  },
  fourth: { end: 16.46 },
  fifth: { start: 17.07 },
};

export const source = (action: string): string => `/api/v3/source/learn/${action}`;

export const media = (device: Device) =>
  device.$eval('video', (video) => ({
    time: video.currentTime,
    paused: video.paused,
    rate: video.playbackRate,
    address: video.getAttribute('src'),
  }));

export const mediaTime = async (device: Device): Promise<number> => (await media(device)).time;

/** Waits until the film has really moved on by so many seconds. */
export const playsOn = async (device: Device, seconds = 0.2): Promise<void> => {
  await device.waitForFunction(() => {
    const video = document.querySelector('video');
    return video !== null && !video.paused && !video.seeking && video.readyState >= 2;
  });
  const until = (await mediaTime(device)) + seconds;
  await device.waitForFunction((until) => document.querySelector('video')!.currentTime >= until, until);
};

export const comesToRest = (device: Device): Promise<void> =>
  expect.poll(async () => (await media(device)).paused).toBe(true);

export const watch = async (device: Device, id = lighthouse.id): Promise<void> => {
  await visit(device, `watch/${id}`);
  await playsOn(device);
};

export const pause = async (device: Device): Promise<void> => {
  await device.click('[data-source-play][aria-label="暂停"]');
  await comesToRest(device);
};

export const row = (device: Device, index: number) => device.locator(`[data-v3-practice-row="${index}"]`);

/** Takes a paused film to the start of a sentence, where it stays however slow the machine is. */
export const restAtRow = async (device: Device, index: number): Promise<void> => {
  const start = Number(await row(device, index).locator('[data-source-cue]').getAttribute('data-source-cue'));
  // The list may glide between two real clicks.
  const text = row(device, index).locator('.v3-cue-copy');
  await text.dispatchEvent('click', { detail: 1 });
  await text.dispatchEvent('dblclick', { detail: 2 });
  // The player does not move for less than a tenth of a second.
  await expect.poll(async () => Math.abs((await mediaTime(device)) - start)).toBeLessThan(0.1);
  await device.waitForFunction(() => !document.querySelector('video')!.seeking);
};

export const chooseRate = async (device: Device, rate: number): Promise<void> => {
  await device.click('[data-player-speed]');
  await device.click(`[data-player-rate="${rate}"]`);
};

export const chooseInDockMenu = async (device: Device, control: string): Promise<void> => {
  await device.click('.v3-dock-more > summary');
  await device.click(control);
};

/** Notes the media time at each of the element's events of one type from now on, also in elements still to come. */
export const noteTimesAt = async (device: Device, type: string): Promise<() => Promise<number[]>> => {
  const times = await device.evaluateHandle((type) => {
    const times: number[] = [];
    document.addEventListener(type, ({ target }) => times.push((target as HTMLMediaElement).currentTime), true);
    return times;
  }, type);
  return () => times.jsonValue();
};

/** Moves the page's monotonic clock, by which the lease ages. */
export const skipTime = (device: Device, milliseconds: number): Promise<void> =>
  device.evaluate((milliseconds) => {
    const now = performance.now.bind(performance);
    performance.now = () => now() + milliseconds;
  }, milliseconds);

export const setHidden = (device: Device, hidden: boolean): Promise<void> =>
  device.evaluate((hidden) => {
    Object.defineProperty(document, 'hidden', { value: hidden, configurable: true });
    Object.defineProperty(document, 'visibilityState', { value: hidden ? 'hidden' : 'visible', configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  }, hidden);

export const goTo = (device: Device, route: string): Promise<void> =>
  device.evaluate((route) => void (location.hash = route), route);

/** From now on the page's waits of one to five seconds, such as those before a retry, take a tenth of their time. */
export const hurryTimers = (device: Device): Promise<void> =>
  device.evaluate(() => {
    const start = window.setTimeout.bind(window);
    const hurried = (work: () => void, delay = 0) => start(work, delay >= 1000 && delay <= 5000 ? delay / 10 : delay);
    Object.assign(window, { setTimeout: hurried });
  });

export const openAtRow = async (device: Device, index: number): Promise<void> => {
  await watch(device);
  await pause(device);
  await restAtRow(device, index);
};

/** How far below the top of the reading area a row stands. */
export const rowOffset = (device: Device, index: number) => () =>
  row(device, index).evaluate((row) => {
    const host = row.closest('.is-study-fullscreen .v3-player-study-pane') ?? row.closest('[data-source-transcript]')!;
    const top = host.getBoundingClientRect().top + parseFloat(getComputedStyle(host).paddingTop);
    return Math.abs(Math.round(row.getBoundingClientRect().top - top));
  });

/** Opens the episode from the home page, and says where it went before playing; nothing for the beginning. */
export const resumedAt = async (device: Device): Promise<number | undefined> => {
  const starts = await noteTimesAt(device, 'seeking');
  await goTo(device, `watch/${lighthouse.id}`);
  await playsOn(device);
  return (await starts())[0];
};
