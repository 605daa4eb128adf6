// Works the player as a learner does, and notes how long the page is kept from answering meanwhile.

import { partOf } from '../../../src/core/elements';
import { every, wait } from '../../../src/core/lifetime';
import { median, medianTime } from '../timing';

const EPISODE = 'story-last-keeper';
const ROUNDS = 7;
/** Lets subtitles, study material and layout of an opening come to an end. */
const SETTLING = 800;
const PLAYING_TIME = 6000;

/** A timer that is due at once cannot fire during a task, so its longest wait is the longest task. */
export const longestTask = async (work: () => Promise<unknown>): Promise<number> => {
  let longest = 0;
  let last = performance.now();
  const stop = every(0, () => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  });
  await work();
  stop();
  return longest;
};

/**
 * On a slow processor such a timer also waits for several short tasks in a row, though the page answers the learner
 * between them. The browser itself names each task of more than 50 ms; without one, the result is that limit at most.
 */
const longestNamedTask = async (work: () => Promise<unknown>): Promise<number> => {
  const named: PerformanceEntry[] = [];
  const observer = new PerformanceObserver((list) => named.push(...list.getEntries()));
  observer.observe({ entryTypes: ['longtask'] });
  const longestWait = await longestTask(work);
  named.push(...observer.takeRecords());
  observer.disconnect();
  return Math.min(longestWait, Math.max(50, ...named.map(({ duration }) => duration)));
};

export const visit = async (route: string, arrived: () => unknown): Promise<void> => {
  location.replace(`#${route}`);
  while (!arrived()) await wait(20);
  await wait(SETTLING);
};

const open = () => visit(`watch/${EPISODE}`, () => document.querySelector('[data-v3-practice-row]'));

const close = () => visit('profile', () => !document.querySelector('video'));

export const opening = async (): Promise<number> => {
  const tasks: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await close();
    tasks.push(await longestTask(open));
  }
  return median(tasks);
};

/** The median of three stretches, in each of which the transcript follows through three sentences. */
export const playing = async (): Promise<number> => {
  const tasks: number[] = [];
  partOf<HTMLVideoElement>(document, 'video').currentTime = 0;
  await wait(SETTLING);
  for (let round = 0; round < 3; round += 1) tasks.push(await longestNamedTask(() => wait(PLAYING_TIME)));
  return median(tasks);
};

const withLayout = (act: () => void) => () => {
  act();
  return document.body.offsetHeight;
};

export const studying = async () => {
  const enter = (mode: string) =>
    withLayout(() => partOf(document, `.bcn-mode-strip [data-source-mode=${mode}]`).click());
  const switches: number[] = [];
  for (const mode of ['understand', 'listen', 'read', 'write', 'watch', 'think']) {
    switches.push(await medianTime(enter(mode), ROUNDS, enter(mode === 'watch' ? 'think' : 'watch')));
  }
  const box = partOf<HTMLTextAreaElement>(document, '[data-study-thinking]');
  const type = withLayout(() => {
    box.value += 'a';
    box.dispatchEvent(new Event('input', { bubbles: true }));
  });
  return { modeSwitch: Math.max(...switches), keystroke: await medianTime(type) };
};

export type StudyTimes = Awaited<ReturnType<typeof studying>>;
