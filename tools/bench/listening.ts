// Listening in the app itself: the silence between two episodes, a drag in a long queue, and a whole night.

import { createDevice, pointerOn, visit, type Device, type DeviceOptions } from '../devices';
import type { Preview } from '../preview';
import { budget, slowProcessor, type Measurement } from './measurement';
import { memoryGained, readMemory } from './memory';
import { median } from './timing';

const FILMS = ['news-rooftop-bees', 'science-why-whales-sing'];
const QUEUE_LENGTH = 200;
/** Eight hours of the two bedtime stories, which last 993 s together. */
const STORIES_A_NIGHT = 58;

const openWithQueue = async ({ browser, origin }: Preview, queue: string[], options?: DeviceOptions) => {
  const device = await createDevice(browser, origin, { signedIn: true, ...options });
  const data = { queue, index: 0, mode: 'loop', panelOpen: true, profileOpen: true };
  await device.request.post('/api/learning/playlist', { data });
  await visit(device, 'my-playlist');
  return device;
};

const startBedtime = async (device: Device): Promise<void> => {
  await visit(device, 'bedtime/night-slow-boat');
  await device.selectOption('[data-bedtime-timer]', '0');
  await device.click('[data-bedtime-action="toggle"]');
};

/** Takes what plays to its end, so many times, and yields the milliseconds from each end to the next sound. */
const playThrough = async (device: Device, selector: string, episodes: number): Promise<number[]> => {
  const gaps: number[] = [];
  while (gaps.length < episodes) {
    await device.waitForFunction(
      (selector) => document.querySelector<HTMLMediaElement>(selector)?.played.length,
      selector,
    );
    const gap = await device.$eval(selector, async (media: HTMLMediaElement) => {
      media.currentTime = media.duration - 0.1;
      await new Promise((resolve) => document.addEventListener('ended', resolve, { capture: true, once: true }));
      const endedAt = performance.now();
      await new Promise((resolve) => document.addEventListener('playing', resolve, { capture: true, once: true }));
      return performance.now() - endedAt;
    });
    gaps.push(gap);
  }
  return gaps;
};

export const measureEpisodeGaps: Measurement = async (preview) => {
  const device = await openWithQueue(preview, FILMS);
  await device.click('[data-v3-playlist-action="start"]');
  const film = median(await playThrough(device, 'video', 11));
  await startBedtime(device);
  const story = median(await playThrough(device, 'body > audio', 11));
  await device.context().close();
  return [
    { what: 'from the end of a queued film to the next sound', unit: 'ms', ours: film, ...budget(300) },
    { what: 'from the end of a bedtime story to the next sound', unit: 'ms', ours: story, ...budget(300) },
  ];
};

/** The mean milliseconds of a frame over two seconds. */
const frameTime = (device: Device): Promise<number> =>
  device.evaluate(async () => {
    const start = performance.now();
    let frames = 0;
    for (; performance.now() - start < 2000; frames += 1) await new Promise(requestAnimationFrame);
    return (performance.now() - start) / frames;
  });

export const measureQueueDrag: Measurement = async (preview) => {
  const queue = Array.from({ length: QUEUE_LENGTH }, (_, index) => `course-${index}`);
  const device = await openWithQueue(preview, queue);
  const finger = await pointerOn(device, 'finger');
  // Asked and answered in one step, since a late answer may redraw the list between two.
  const handle = await device.$eval('[data-playlist-drag]', (element) => {
    const { x, y } = element.getBoundingClientRect();
    return { x, y };
  });
  const against = { name: 'at rest', value: await frameTime(device) };
  const row = { what: `a frame of a scrolling drag in ${QUEUE_LENGTH} rows`, unit: 'ms', against, wantedRatio: 1.1 };

  await finger.press({ x: handle.x + 10, y: handle.y + 10 });
  await finger.move({ x: 100, y: device.viewportSize()!.height - 12 });
  const ours = await frameTime(device);
  await slowProcessor(device);
  const slowed = await frameTime(device);
  await device.context().close();
  return [
    { ...row, ours },
    { ...row, ours: slowed, slowed: true },
  ];
};

/** Runs in the page, and keeps the timers that are waiting in `window.timers`. As text, so that no helper is missing. */
const COUNT_TIMERS = `{
  const timers = (window.timers = new Set());
  const { setTimeout, setInterval, clearTimeout } = window;
  window.setTimeout = (work, ...rest) => {
    const timer = setTimeout((...details) => (timers.delete(timer), work(...details)), ...rest);
    return timers.add(timer), timer;
  };
  window.setInterval = (...details) => {
    const timer = setInterval(...details);
    return timers.add(timer), timer;
  };
  window.clearTimeout = window.clearInterval = (timer) => (timers.delete(timer), clearTimeout(timer));
}`;

/** The stories are skipped through; what happens once a second is counted by the player's own test of eight hours. */
export const measureNight: Measurement = async (preview) => {
  const device = await openWithQueue(preview, [], { initScript: COUNT_TIMERS });
  const tools = await device.context().newCDPSession(device);
  const readAfter = async (stories: number) => {
    await playThrough(device, 'body > audio', stories);
    // Until the time limits of the last change of story have run out.
    await device.waitForTimeout(3000);
    return { ...(await readMemory(tools)), timers: await device.evaluate<number>('timers.size') };
  };
  await startBedtime(device);
  const before = await readAfter(10);
  const after = await readAfter(STORIES_A_NIGHT);
  await device.context().close();
  return [
    ...memoryGained('the stories of eight hours', before, after, 500),
    {
      what: 'timers after those',
      unit: 'timers',
      ours: after.timers,
      against: { name: 'before', value: before.timers },
    },
  ];
};
