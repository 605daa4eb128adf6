// Gives a device an episode with as many subtitle rows as a long talk has, for tests and the bench.

import { timestamp } from './content/speech';
import type { Device } from './devices';

const ROW_LENGTH = 2;

const linesOf = (row: number) => {
  const en = `Line ${row} tells how the old keeper${' slowly'.repeat(row % 3)} climbed to the lamp.`;
  const zh = `第 ${row} 行讲的是老守塔人怎样爬上灯塔。`;
  return { en, zh, both: `${en}\n${zh}` };
};

/** From now on, every episode's subtitle files have so many rows, one every two seconds. */
export const lengthenSubtitles = async (device: Device, rows: number): Promise<void> => {
  for (const track of ['en', 'zh', 'both'] as const) {
    const cues = Array.from({ length: rows }, (_, row) => {
      return `${timestamp(row * ROW_LENGTH)} --> ${timestamp((row + 0.9) * ROW_LENGTH)}\n${linesOf(row)[track]}`;
    });
    const body = ['WEBVTT', ...cues].join('\n\n');
    const files = new RegExp(`/asset/[^/]*--${track}$|/media/.*\\.${track}\\.vtt$`);
    await device.route(files, (route) => route.fulfill({ contentType: 'text/vtt', body }));
  }
};
