// The player with a local server: how soon a tap shows a picture, and what many episodes leave behind.

import type { CDPSession } from 'playwright-core';
import type { Preview } from '../preview';
import type { PlaybackTimes } from './in_page/playback';
import { budget, measureInPage, openBenchPage, type Measurement, type Row } from './measurement';

const EPISODES = 200;
/** Enough to have met every episode and compiled every function before the first reading. */
const WARM_UP_EPISODES = 20;

export const measurePlayback: Measurement = async (preview) => {
  const { ours, bare } = await measureInPage<PlaybackTimes>(preview, 'playback');
  const rows = (what: string, step: keyof typeof ours, limit: number): Row[] => {
    const time = { what, unit: 'ms', ours: ours[step] };
    return [
      { ...time, ...budget(limit) },
      { ...time, against: { name: 'bare video', value: bare[step] } },
    ];
  };
  return [
    ...rows('opening an episode, to its first frame', 'open', 100),
    ...rows('play after a pause, to its first frame', 'play', 100),
    ...rows('a seek', 'seek', 50),
  ];
};

export const readMemory = async (tools: CDPSession) => {
  // An element that one collection frees may hold script objects that only the next one can.
  for (let round = 0; round < 3; round += 1) await tools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await tools.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await tools.send('Memory.getDOMCounters');
  return { heap: usedSize / 1000, nodes, listeners: jsEventListeners };
};

const measureMemoryOf = async (preview: Preview, player: string): Promise<Row[]> => {
  const device = await openBenchPage(preview, player);
  const tools = await device.context().newCDPSession(device);
  await device.evaluate(`bench.openAndClose(${WARM_UP_EPISODES})`);
  const before = await readMemory(tools);
  await device.evaluate(`bench.openAndClose(${EPISODES})`);
  const after = await readMemory(tools);
  await device.context().close();

  // Elements and listeners live outside the script's heap, so a leak of them shows only in their count.
  const count = (unit: 'nodes' | 'listeners'): Row => ({
    what: `${unit} after those`,
    unit,
    ours: after[unit],
    against: { name: 'before', value: before[unit] },
  });
  return [
    { what: `memory gained over ${EPISODES} episodes`, unit: 'kB', ours: after.heap - before.heap, ...budget(2000) },
    count('nodes'),
    count('listeners'),
  ];
};

export const measureMemory: Measurement = (preview) => measureMemoryOf(preview, 'playback');

export const measureLearnMemory: Measurement = (preview) => measureMemoryOf(preview, 'learn_page');
