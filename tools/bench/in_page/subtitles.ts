// Parses one long bilingual file with our parser and with two well-known ones.

import { parse } from 'node-webvtt';
import { WebVTT } from 'videojs-vtt.js';
import { parseVtt } from '../../../src/player/vtt';
import { medianTime } from '../timing';

/**
 * Builds one file of 2,000 two-line cues in memory and times how long three parsers take to count
 * its cues. They get the same text, and a count other than CUES stops the run.
 */
const CUES = 2000;

/**
 * Cuts the time of day out of an ISO date, which holds below 24 hours: 2.75 gives 00:00:02.750.
 */
const timestamp = (seconds: number): string => new Date(seconds * 1000).toISOString().slice(11, 23);

const cueBlock = (index: number): string =>
  [
    index + 1,
    `${timestamp(index * 3)} --> ${timestamp(index * 3 + 2.75)}`,
    `The keeper lit the lamp for ship number ${index + 1}.`,
    `守塔人为第 ${index + 1} 艘船点亮了灯。`,
  ].join('\n');

const countWithVideojs = (text: string): number => {
  let count = 0;
  const parser = new WebVTT.Parser(window, WebVTT.StringDecoder());
  parser.oncue = () => (count += 1);
  parser.parse(text);
  // The text ends in a single line break, which leaves the last cue open; without this the count
  // would stop at 1999.
  parser.flush();
  return count;
};

export const measure = async () => {
  const file = `WEBVTT\n\n${Array.from({ length: CUES }, (_, index) => cueBlock(index)).join('\n\n')}\n`;
  const timeOf = (countCues: (text: string) => number) =>
    medianTime(() => {
      if (countCues(file) !== CUES) throw new Error('A parser has lost cues, so its time says nothing.');
    });
  return {
    ours: await timeOf((text) => parseVtt(text, { preserveLines: true }).length),
    rivals: {
      'node-webvtt': await timeOf((text) => parse(text).cues.length),
      'videojs-vtt.js': await timeOf(countWithVideojs),
    },
  };
};

export type ParsingTimes = Awaited<ReturnType<typeof measure>>;
