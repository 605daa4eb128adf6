// The learn page: its first frame, and an hour of sentences on an old phone.

import { lengthenSubtitles } from '../long_subtitles';
import type { Preview } from '../preview';
import { budget, openBenchPage, slowProcessor, type Measurement } from './measurement';

/**
 * Measures the first frame, the longest task on opening a short and a long lesson, and the longest
 * task while the long one plays. The devices are opened one after another, and each is closed
 * before the next, so that they do not compete for the machine.
 */
const SHORT = 100;
const LONG = 1700;

const openWith = async (preview: Preview, sentences: number) => {
  const device = await openBenchPage(preview, 'learn_page');
  await lengthenSubtitles(device, sentences);
  return { device, longestTask: await device.evaluate<number>('bench.opening()') };
};

export const measureLearnPage: Measurement = async (preview) => {
  const plain = await openBenchPage(preview, 'learn_page');
  const firstFrame = await plain.evaluate<number>('bench.firstFrame()');
  await plain.context().close();
  const short = await openWith(preview, SHORT);
  await short.device.context().close();
  const { device, longestTask } = await openWith(preview, LONG);
  await device.evaluate('bench.play()');
  // Slowed only now, so that the opening above is measured at full speed, like that of the short
  // lesson.
  await slowProcessor(device);
  const playing = await device.evaluate<number>('bench.playing()');
  await device.context().close();

  // The long lesson has 17 times the sentences but is allowed twice the time: 40 ms here would
  // allow 80 ms there.
  const against = { name: `${SHORT} sentences`, value: short.longestTask };
  return [
    { what: 'learn page: play, to the first frame', unit: 'ms', ours: firstFrame, ...budget(100) },
    { what: `longest task on opening ${LONG} sentences`, unit: 'ms', ours: longestTask, against, wantedRatio: 2 },
    { what: 'longest task while they play', unit: 'ms', ours: playing, slowed: true, ...budget(50) },
  ];
};
