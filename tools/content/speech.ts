// Speaks an episode sentence by sentence, so that the time of every sentence is known to the sample.

import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Sentence, Track } from '../../server/catalogue/episode';
import { samplesOfWav } from '../../server/words/voice';
import type { Line, Manuscript } from './manuscript';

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

const speakLine = ({ voice, en }: Line, pace: number, workFolder: string): Int16Array => {
  const file = join(workFolder, 'sentence.wav');
  execFileSync('flite', ['-voice', voice, '--setf', `duration_stretch=${pace}`, '-t', en, '-o', file]);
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

export const speak = ({ lines, pace }: Pick<Manuscript, 'lines' | 'pace'>, workFolder: string) => {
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

export const versionOf = (spoken: unknown) => createHash('sha256').update(JSON.stringify(spoken)).digest('hex');

/** As a subtitle file writes a time. */
export const timestamp = (seconds: number) => new Date(Math.round(seconds * 1000)).toISOString().slice(11, 23);

export const subtitles = (sentences: Sentence[], track: Track): string => {
  const cues = sentences.map(({ id, start, end, en, zh }) => {
    const text = { en, zh, both: `${en}\n${zh}` }[track].replaceAll('&', '&amp;').replaceAll('<', '&lt;');
    return `${id}\n${timestamp(start)} --> ${timestamp(end)}\n${text}\n`;
  });
  return ['WEBVTT\n', ...cues].join('\n');
};
