// Steps and questions that the journeys through the play queue and bedtime listening share.

import { expect } from 'vitest';
import { visit, type Device } from './harness';

export const PLAYLIST = '/api/learning/playlist';

export const stories = { lantern: 'night-borrowed-lantern', boat: 'night-slow-boat' };

/** The sample account's play queue, as another device has left it on the server. */
export const storeQueue = async (device: Device, queue: string[], mode = 'sequential'): Promise<void> => {
  await device.request.post(PLAYLIST, { data: { queue, index: 0, mode, panelOpen: true, profileOpen: true } });
};

export const storedQueue = (device: Device) => async (): Promise<string[] | undefined> =>
  ((await (await device.request.get(PLAYLIST)).json()) as { playlist?: { queue: string[] } }).playlist?.queue;

export const shownQueue = (device: Device) => () =>
  device.$$eval('[data-playlist-item]', (rows) => rows.map((row) => row.dataset.courseId));

export const openQueuePage = async (device: Device, queue: string[], mode?: string): Promise<void> => {
  await storeQueue(device, queue, mode);
  await visit(device, 'my-playlist');
  await expect.poll(shownQueue(device)).toEqual(queue);
};

export const BEDTIME_AUDIO = 'body > audio';
export const BEDTIME_TOGGLE = '[data-bedtime-action="toggle"]';

/** Waits until the element really plays the episode, and returns the time that it has reached. */
export const sounds = async (device: Device, selector: string, id: string): Promise<number> => {
  const time = await device.waitForFunction(
    ({ selector, id }) => {
      const media = document.querySelector<HTMLMediaElement>(selector);
      return media?.src.includes(id) && !media.paused && !media.seeking && media.played.length > 0 && media.currentTime;
    },
    { selector, id },
  );
  return (await time.jsonValue()) as number;
};

/** Takes the element to just before its end, and waits until it has got there by itself. */
export const playToEnd = (device: Device, selector: string): Promise<unknown> =>
  device.$eval(selector, (media: HTMLMediaElement) => {
    media.currentTime = media.duration - 0.3;
    return new Promise((resolve) => media.addEventListener('ended', () => resolve(null), { once: true }));
  });

/** Starts bedtime listening at the lantern story, which the boat story follows. */
export const startBedtime = async (device: Device): Promise<void> => {
  await visit(device, `bedtime/${stories.lantern}`);
  await device.click(BEDTIME_TOGGLE);
  await sounds(device, BEDTIME_AUDIO, stories.lantern);
};
