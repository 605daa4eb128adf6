// What a measurement of the bench is, and how one runs code of src/ in Chromium 83.

import { addModule } from '../in_page';
import { createDevice, visit, type Device } from '../devices';
import type { Preview } from '../preview';

export interface Row {
  readonly what: string;
  readonly unit: string;
  readonly ours: number;
  /** Measured in the same run, or a budget. */
  readonly against?: { readonly name: string; readonly value: number };
  readonly wantedRatio?: number;
  /** Measured under `slowProcessor`. */
  readonly slowed?: boolean;
}

/** Completes a row whose yardstick is a limit. */
export const budget = (value: number) => ({ against: { name: 'budget', value }, wantedRatio: 1 });

export type Measurement = (preview: Preview) => Promise<Row[]>;

/** About an old phone. */
export const slowdown = 6;

export const slowProcessor = async (device: Device): Promise<void> => {
  const tools = await device.context().newCDPSession(device);
  await tools.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
};

/**
 * For the tool that drives the browser, Chromium notes which lines have asked for each request, and unpacks the text of
 * the whole script to find them. On a slow processor that takes 80 ms, which no learner waits for. So this runs in the
 * page before its script, and lets every request leave from a stack without lines of ours.
 */
export const hideCallersOfRequests = (): void => {
  const send = window.fetch;
  window.fetch = (...details) => Promise.resolve().then(() => send(...details));
};

/**
 * Opens the app's home page, signed in, with the exports of `in_page/<name>.ts` in the global `bench`.
 * The file is bundled as the product is, and may import from src/ and from packages.
 */
export const openBenchPage = async ({ browser, origin }: Preview, name: string): Promise<Device> => {
  const device = await createDevice(browser, origin, { signedIn: true, initScript: hideCallersOfRequests });
  await visit(device, 'home');
  await addModule(device, `tools/bench/in_page/${name}.ts`, 'bench');
  return device;
};

/** What the exported `measure()` of such a file gives. */
export const measureInPage = async <Result>(preview: Preview, name: string, { slowed = false } = {}) => {
  const device = await openBenchPage(preview, name);
  if (slowed) await slowProcessor(device);
  const result = await device.evaluate<Result>('bench.measure()');
  await device.context().close();
  return result;
};
