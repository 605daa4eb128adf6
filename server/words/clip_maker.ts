// Makes a short MP3 clip of a text or of some phones. Runs in a worker.

import { Mp3Encoder } from '@breezystack/lamejs';
import { readsAs, samplesOfWav, speakPhones, speakText, voiceSampleRate } from './voice';

export type ClipOrder =
  | { text: string }
  /** `word` is the word that the phones belong to, if it has a melody. */
  | { phones: readonly string[]; word?: string }
  | { middleOf: readonly [string, string, string] };

const kilobitsPerSecond = 32;
const peak = 0.8 * 32_767;

/** For learners, a word is a little slower than the voice would say it. */
const stretch = 1.2;

/** A single sound is made longer. It would otherwise last a twentieth of a second. */
const soundStretch = 2.2;

// The number of samples at both ends of a cut-out sound that are faded.
const fade = 0.03 * voiceSampleRate;
const silence = 0.12 * voiceSampleRate;

/** A weak sound such as "f" could hardly be heard. With more gain it would become a hiss. */
const greatestGain = 6;

const levelled = (samples: Int16Array): Int16Array => {
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 1);
  const gain = Math.min(greatestGain, peak / loudest);
  return samples.map((sample) => sample * gain);
};

/** The voice crackles on a single sound, so it is cut out of a syllable. */
const middleSound = (phones: readonly string[]): Int16Array => {
  const { samples, starts } = speakPhones(phones, soundStretch);
  const sound = samples.subarray(starts[1], starts[2]);
  const padded = new Int16Array(sound.length + 2 * silence);
  padded.set(
    sound.map((sample, index) => sample * Math.min(1, index / fade, (sound.length - index) / fade)),
    silence,
  );
  return padded;
};

const spoken = (order: ClipOrder): Int16Array => {
  if ('middleOf' in order) return middleSound(order.middleOf);
  if ('text' in order) return samplesOfWav(speakText(order.text, stretch));
  const { phones, word } = order;
  // The voice finds a better melody for letters than for phones, but may read them wrongly.
  return word && readsAs(word, phones) ? spoken({ text: word }) : speakPhones(phones, stretch).samples;
};

export const makeClip = (order: ClipOrder): Uint8Array => {
  const encoder = new Mp3Encoder(1, voiceSampleRate, kilobitsPerSecond);
  const frames = [encoder.encodeBuffer(levelled(spoken(order))), encoder.flush()];
  return Buffer.concat(frames.map((frame) => Uint8Array.from(frame)));
};
