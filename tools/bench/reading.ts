// Reading: how soon a PDF shows its first page, what a long one leaves behind, and how a long transcript opens.

import { visit, type Device } from '../devices';
import { plainPdf } from '../plain_pdf';
import type { Preview } from '../preview';
import { openBenchPage, type Measurement, type Row } from './measurement';
import { memoryGained, readMemory } from './memory';
import { median } from './timing';

const COURSE = 'story-last-keeper';
const HANDOUT = `/api/v3/source/learn/document?courseId=${COURSE}&kind=handout`;
/**
 * An odd number, so that `median` has a true middle: of 7 sorted times it takes the one at index
 * 3.
 */
const ROUNDS = 7;
const PAGES = 200;

type Trial = (device: Device) => Promise<number>;

/** Every round has a new device, so nothing is cached. The trials take turns, so that they meet the same noise. */
const mediansOf = async (preview: Preview, trials: Trial[]): Promise<number[]> => {
  // One list for each trial, at the trial's own index. The medians therefore come back in the
  // order of the trials, on which the destructuring in `measureReading` relies.
  const times = trials.map((): number[] => []);
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const [place, trial] of trials.entries()) {
      const device = await openBenchPage(preview, 'reading');
      times[place]!.push(await trial(device));
      await device.context().close();
    }
  }
  return times.map(median);
};

const chooseHandout = async (device: Device): Promise<void> => {
  await visit(device, `transcript/${COURSE}`);
  await device.click('[data-mode="pdf"]');
  await device.click('[data-kind="handout"]');
};

/**
 * Makes a trial from an expression for the page. The handout is chosen first and outside that
 * expression, so our reader and the bare renderer both start from the same view.
 */
const afterChoosingHandout =
  (call: string): Trial =>
  async (device) => {
    await chooseHandout(device);
    return device.evaluate<number>(call);
  };

const openingOf =
  (length: number): Trial =>
  async (device) => {
    // Each segment lasts two seconds and begins where the one before it ends: index 3 runs from 6
    // to 8. The index in the text keeps the sentences different from each other.
    const segments = Array.from({ length }, (_, index) => ({
      index,
      start: index * 2,
      end: index * 2 + 2,
      en: `Every evening he climbed ${index} steps to light the lamp.`,
      zh: `每天傍晚，他都要爬 ${index} 级台阶去点灯。`,
    }));
    // The route has to stand before any request for a transcript leaves, so it comes before the
    // visit. From then on such requests get the made-up segments instead of the server's answer.
    await device.route('**/transcripts/*', (route) => route.fulfill({ json: { segments } }));
    await visit(device, 'transcripts');
    await device.waitForSelector('.transcript-card');
    return device.evaluate<number>(`bench.longestTaskOfOpening(${length})`);
  };

const memoryOfPaging = async (preview: Preview): Promise<Row[]> => {
  const device = await openBenchPage(preview, 'reading');
  const tools = await device.context().newCDPSession(device);
  // 201 pages have 200 steps between them, so a pass of `PAGES` steps fits in each direction.
  await device.route('**/document?*', (route) => route.fulfill({ body: plainPdf({ pages: PAGES + 1 }) }));
  await chooseHandout(device);
  // The first pass loads and compiles the renderer, which stays.
  await device.evaluate(`bench.pageThrough(${PAGES}, 'next')`);
  const before = await readMemory(tools);
  // Going back over the same document is the part that counts. What grows between the two readings
  // is left by paging itself, since the loading belongs to the pass before them.
  await device.evaluate(`bench.pageThrough(${PAGES}, 'previous')`);
  const after = await readMemory(tools);
  await device.context().close();
  return memoryGained(`${PAGES} PDF pages`, before, after, 500);
};

export const measureReading: Measurement = async (preview) => {
  const firstPages = [
    afterChoosingHandout('bench.openInReader()'),
    afterChoosingHandout(`bench.openBare('${HANDOUT}')`),
  ];
  // The names follow the order of the trials in the list, with 1,700 sentences before 100.
  // `mediansOf` gives one number for each trial, so the zeros only satisfy the type checker.
  const [ours = 0, bare = 0, long = 0, short = 0] = await mediansOf(preview, [
    ...firstPages,
    openingOf(1700),
    openingOf(100),
  ]);
  return [
    {
      what: 'first page of a PDF',
      unit: 'ms',
      ours,
      against: { name: 'bare renderer', value: bare },
      wantedRatio: 1.2,
    },
    ...(await memoryOfPaging(preview)),
    {
      what: 'longest task, reader of 1,700 sentences',
      unit: 'ms',
      ours: long,
      against: { name: 'of 100', value: short },
      wantedRatio: 2,
    },
  ];
};
