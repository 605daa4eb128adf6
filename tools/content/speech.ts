// Speaks an episode sentence by sentence, so that the time of every sentence is known to the sample.

import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Sentence, Track } from '../../server/catalogue/episode';
import { samplesOfWav } from '../../server/words/voice';
import type { Line, Manuscript } from './manuscript';

type Script = Pick<Manuscript, 'lines' | 'pace'>;

/** What all three voices deliver, as 16-bit mono. */
export const sampleRate = 16_000;

const fullScale = 32_767;
const silenceBelow = 0.015 * fullScale;
const peak = 0.8 * fullScale;

// In seconds. The margin keeps soft first and last sounds inside their sentence. The study tools take a pause of
// more than 1.2 s for a break in the text, so the pause must stay below that at the slowest pace.
const margin = 0.15;
const pause = 0.55;
const lead = 0.5;
const tail = 1;

/** Rounded to hundredths of a second, so that all times are exact in a subtitle file. */
const samplesIn = (seconds: number) => Math.round(seconds * 100) * (sampleRate / 100);

export const versionOf = (spoken: unknown) => createHash('sha256').update(JSON.stringify(spoken)).digest('hex');

/** What the voices misread, and the phones that they are given with it. */
const misread: [words: RegExp, phones: string][] = [
  [/\bneighbours\b/gi, 'n ey1 b er0 z'],
  [/\bpractise\b/gi, 'p r ae1 k t ih0 s'],
  [/\bmetres\b/gi, 'm iy1 t er0 z'],
  [/\bassociate\b/gi, 'ax s ow1 s iy0 ey1 t'],
  [/\bisn['’]t\b/gi, 'ih1 z ax n t'],
  [/\bhasn['’]t\b/gi, 'hh ae1 z ax n t'],
  [/\bused(?= to\b)/gi, 'y uw1 s'],
  [/\bclose(?= your eyes\b)/gi, 'k l ow1 z'],
];

/** The text as the voices get it. */
export const voiceText = (en: string): string =>
  misread.reduce((text, [words, phones]) => text.replace(words, `<phoneme ph="${phones}">$&</phoneme>`), en);

/** Changes whenever the voices get another text or pace. */
export const scriptVersion = ({ lines, pace }: Script): string =>
  versionOf([pace, ...lines.map(({ voice, en }) => [voice, voiceText(en)])]);

const speakLine = ({ voice, en }: Line, pace: number, workFolder: string): Int16Array => {
  const file = join(workFolder, 'sentence.wav');
  const options = ['-voice', voice, '--setf', `duration_stretch=${pace}`, '-ssml', '-t', voiceText(en)];
  execFileSync('flite', [...options, '-o', file]);
  return samplesOfWav(readFileSync(file));
};

/** Cuts the voice's own silences down to the margin, and makes all voices equally loud. */
const tidy = (spoken: Int16Array): Int16Array => {
  const loudest = spoken.reduce((most, sample) => Math.max(most, Math.abs(sample)), 1);
  const levelled = spoken.map((sample) => (sample * peak) / loudest);
  const isSound = (sample: number) => Math.abs(sample) > silenceBelow;
  const first = levelled.findIndex(isSound) - samplesIn(margin);
  const length = samplesIn((levelled.findLastIndex(isSound) - first) / sampleRate + margin);
  return Int16Array.from({ length }, (_, index) => levelled[first + index] ?? 0);
};

export const speak = ({ lines, pace }: Script, workFolder: string) => {
  let position = samplesIn(lead);
  const takes = lines.map((line) => {
    const samples = tidy(speakLine(line, pace, workFolder));
    const from = position;
    position += samples.length + samplesIn(pause * pace);
    return { line, samples, from };
  });

  // Whole seconds make sound and picture end together at any frame rate.
  const duration = Math.round(position / sampleRate + tail);
  const sound = new Int16Array(duration * sampleRate);
  for (const { samples, from } of takes) sound.set(samples, from);
  const sentences = takes.map(({ line: { id, en, zh }, samples, from }): Sentence => {
    return { id, start: from / sampleRate, end: (from + samples.length) / sampleRate, en, zh };
  });
  return { sound, sentences, duration };
};

/** As a subtitle file writes a time. */
export const timestamp = (seconds: number) => new Date(Math.round(seconds * 1000)).toISOString().slice(11, 23);

export const subtitles = (sentences: Sentence[], track: Track): string => {
  const cues = sentences.map(({ id, start, end, en, zh }) => {
    const text = { en, zh, both: `${en}\n${zh}` }[track].replaceAll('&', '&amp;').replaceAll('<', '&lt;');
    return `${id}\n${timestamp(start)} --> ${timestamp(end)}\n${text}\n`;
  });
  return ['WEBVTT\n', ...cues].join('\n');
};
