// What a page holds on to. Elements and listeners live outside the script's heap, so a leak of them shows only in their
// count.

import type { CDPSession } from 'playwright-core';
import { budget, type Row } from './measurement';

export const readMemory = async (tools: CDPSession) => {
  // An element that one collection frees may hold script objects that only the next one can.
  for (let round = 0; round < 3; round += 1) await tools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await tools.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await tools.send('Memory.getDOMCounters');
  return { heap: usedSize / 1000, nodes, listeners: jsEventListeners };
};

type Memory = Awaited<ReturnType<typeof readMemory>>;

/** `limit` is the budget of the heap's growth, in kB. */
export const memoryGained = (over: string, before: Memory, after: Memory, limit: number): Row[] => [
  { what: `memory gained over ${over}`, unit: 'kB', ours: after.heap - before.heap, ...budget(limit) },
  ...(['nodes', 'listeners'] as const).map((unit) => ({
    what: `${unit} after those`,
    unit,
    ours: after[unit],
    against: { name: 'before', value: before[unit] },
  })),
];
