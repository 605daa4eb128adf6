// The player with a local server: how soon a tap shows a picture, and what many episodes leave behind.

import type { Preview } from '../preview';
import type { PlaybackTimes } from './in_page/playback';
import { budget, measureInPage, openBenchPage, type Measurement, type Row } from './measurement';
import { memoryGained, readMemory } from './memory';

const EPISODES = 200;
/** Enough to have met every episode and compiled every function before the first reading. */
const WARM_UP_EPISODES = 20;

export const measurePlayback: Measurement = async (preview) => {
  const { ours, bare } = await measureInPage<PlaybackTimes>(preview, 'playback');
  const rows = (what: string, step: keyof typeof ours, limit: number, wantedRatio?: number): Row[] => {
    const time = { what, unit: 'ms', ours: ours[step] };
    return [
      { ...time, ...budget(limit) },
      { ...time, against: { name: 'bare video', value: bare[step] }, wantedRatio },
    ];
  };
  return [
    // The service tells a film's address only together with the permission to play it, so a request goes ahead.
    ...rows('opening an episode, to its first frame', 'open', 100, 2.5),
    ...rows('play after a pause, to its first frame', 'play', 100),
    ...rows('a seek', 'seek', 50),
  ];
};

const measureMemoryOf = async (preview: Preview, player: string): Promise<Row[]> => {
  const device = await openBenchPage(preview, player);
  const tools = await device.context().newCDPSession(device);
  await device.evaluate(`bench.openAndClose(${WARM_UP_EPISODES})`);
  const before = await readMemory(tools);
  await device.evaluate(`bench.openAndClose(${EPISODES})`);
  const after = await readMemory(tools);
  await device.context().close();
  return memoryGained(`${EPISODES} episodes`, before, after, 2000);
};

export const measureMemory: Measurement = (preview) => measureMemoryOf(preview, 'playback');

export const measureLearnMemory: Measurement = (preview) => measureMemoryOf(preview, 'learn_page');
