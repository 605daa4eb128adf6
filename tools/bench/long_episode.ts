// An hour of subtitles in the player: opening it, playing it on an old phone, and studying it.

import { lengthenSubtitles } from '../long_subtitles';
import type { StudyTimes } from './in_page/long_episode';
import { budget, openBenchPage, slowProcessor, type Measurement } from './measurement';

/**
 * The long file has 17 times the rows of the short one, yet the row that compares them allows only
 * twice the time. So work on opening that grows with the number of rows shows as a miss.
 */
const SHORT = 100;
const LONG = 1700;

export const measureLongEpisode: Measurement = async (preview) => {
  const device = await openBenchPage(preview, 'long_episode');
  await lengthenSubtitles(device, SHORT);
  const short = await device.evaluate<number>('bench.opening()');
  await lengthenSubtitles(device, LONG);
  const long = await device.evaluate<number>('bench.opening()');
  const { modeSwitch, keystroke } = await device.evaluate<StudyTimes>('bench.studying()');
  await device.click('[data-source-mode=watch]');
  await device.click('[data-source-play]');
  // The throttling starts only here, after opening and studying were timed, and so only the
  // playing row is marked `slowed`. Further up it would slow those figures as well, and their rows
  // would not say so.
  await slowProcessor(device);
  const playing = await device.evaluate<number>('bench.playing()');
  await device.context().close();

  const against = { name: `${SHORT} rows`, value: short };
  return [
    { what: `longest task on opening ${LONG} rows`, unit: 'ms', ours: long, against, wantedRatio: 2 },
    { what: 'longest task while they play', unit: 'ms', ours: playing, slowed: true, ...budget(50) },
    { what: 'the slowest switch of the study mode', unit: 'ms', ours: modeSwitch, ...budget(50) },
    { what: 'a keystroke in an answer, with its save', unit: 'ms', ours: keystroke, ...budget(50) },
  ];
};
