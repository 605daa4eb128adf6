// What `npm run bench` runs: every measurement, each with its table as soon as it ends. It is no test. Words after `--` choose measurements.
// To add one, write a `Measurement` in a file of its own and put it on a line of the list below.

import { withPreview } from '../preview';
import { runAsCommand } from '../project';
import { measureLegacyInterface } from './legacy_interface';
import { measureLearningTab } from './learning_tab';
import { measureLearnPage } from './learn_page';
import { measureIdle } from './idle';
import { measureLibrary } from './library';
import { measureEpisodeGaps, measureNight, measureQueueDrag } from './listening';
import { measureLongEpisode } from './long_episode';
import { slowdown, type Measurement, type Row } from './measurement';
import { measureLearnMemory, measureMemory, measurePlayback } from './playback';
import { measureSlowness, withStretchedBudget } from './pace';
import { measureProgressSync } from './progress_sync';
import { measureReading } from './reading';
import { measureRecommendations } from './recommendations';
import { measureRedraw } from './redraw';
import { measureSizes } from './sizes';
import { measureScoring, measureTakes } from './speaking';
import { measureStartUp } from './start_up';
import { measureSubtitles } from './subtitles';
import { measureWordLookup } from './words';
import { measureWordPractice } from './word_practice';

/**
 * The keys are the words that can be given after `--`. Measurements run in the order of this list,
 * whatever the order of those words.
 */
const measurements: Record<string, Measurement> = {
  sizes: measureSizes,
  'start-up': measureStartUp,
  redraw: measureRedraw,
  library: measureLibrary,
  'legacy-interface': measureLegacyInterface,
  recommendations: measureRecommendations,
  'learning-tab': measureLearningTab,
  progress: measureProgressSync,
  subtitles: measureSubtitles,
  'word-practice': measureWordPractice,
  playback: measurePlayback,
  'long-episode': measureLongEpisode,
  memory: measureMemory,
  'learn-page': measureLearnPage,
  'learn-memory': measureLearnMemory,
  'episode-gaps': measureEpisodeGaps,
  'queue-drag': measureQueueDrag,
  night: measureNight,
  idle: measureIdle,
  reading: measureReading,
  scoring: measureScoring,
  takes: measureTakes,
  'look-up': measureWordLookup,
};

/**
 * One decimal below 100 and none from there on: 7.25 kB keeps a decimal, while 1234.4 ms becomes
 * 1234 ms. Negative amounts also keep one.
 */
const amount = (value: number, unit: string): string => `${value.toFixed(value < 100 ? 1 : 0)} ${unit}`;

/**
 * One cell for each entry of `header`, in the same order. With 120 ms against a budget of 100 and
 * a wanted ratio of 1, the cells read 1.20, ≤ 1 and MISSED; exactly 100 would still pass. A row
 * without `wantedRatio` shows its ratio but can't miss, and one without `against` leaves the last
 * four cells empty.
 */
const cellsOf = ({ what, unit, ours, against, wantedRatio, slowed }: Row): string[] => [
  slowed ? `${what} (processor ${slowdown} times slower)` : what,
  amount(ours, unit),
  against ? `${amount(against.value, unit)} ${against.name}` : '',
  against ? (ours / against.value).toFixed(2) : '',
  wantedRatio ? `≤ ${wantedRatio}` : '',
  against && wantedRatio && ours > against.value * wantedRatio ? 'MISSED' : '',
];

const header = ['', 'ours', 'against', 'ratio', 'wanted', ''];
/** Every measurement prints a table of its own, and their columns should stand below each other. */
const leastWidths = [76, 9, 28, 5, 6, 6];

const tableOf = (rows: readonly Row[]): string => {
  const lines = [header, ...rows.map(cellsOf)];
  // A column is as wide as its longest cell, but never narrower than its entry in `leastWidths`.
  // That list therefore needs an entry for each column of `header`.
  const widthOf = (column: number) => Math.max(leastWidths[column]!, ...lines.map((cells) => cells[column]!.length));
  return lines.map((cells) => cells.map((cell, column) => cell.padEnd(widthOf(column))).join('   ')).join('\n');
};

await runAsCommand(import.meta.url, () =>
  withPreview(async (preview) => {
    // The first two arguments are the paths of Node and of this script. With no words after them,
    // everything runs.
    const chosen = process.argv.slice(2);
    for (const [name, measure] of Object.entries(measurements)) {
      if (chosen.length > 0 && !chosen.includes(name)) continue;
      try {
        // Taken anew before each measurement, because the load of the machine can change during a
        // run. At a slowness of 1.5, a budget of 50 ms becomes 75 ms, so a result of 60 ms is no
        // miss.
        const slowness = await measureSlowness(preview.browser);
        const rows = await measure(preview);
        const stretched = rows.map((row) => withStretchedBudget(row, slowness));
        console.log(`▸ ${name}, budgets in ms stretched by ${slowness.toFixed(1)}\n${tableOf(stretched)}`);
      } catch (error) {
        // One failure doesn't stop the rest: the loop goes on, and only the exit code tells of it
        // at the end. A missed budget leaves the exit code alone and shows only in the table.
        console.error(`✗ ${name} could not be measured:`, error);
        process.exitCode = 1;
      }
    }
  }),
);
