// Turns a text or a run of phones into a short MP3 clip. The server runs this in a worker.

import { Mp3Encoder } from '@breezystack/lamejs';
import { readsAs, samplesOfWav, speakPhones, speakText, voiceSampleRate } from './voice';

export type ClipOrder =
  | { text: string }
  /** With the word that they are of, if it has a melody. */
  | { phones: readonly string[]; word?: string }
  | { middleOf: readonly [string, string, string] };

const kilobitsPerSecond = 32;
const peak = 0.8 * 32_767;

/** A learner wants a word a little slower than the voice would say it. */
const stretch = 1.2;

/** A single sound is drawn out, or it would be over in a twentieth of a second. */
const soundStretch = 2.2;

// In samples, at both ends of a sound that was cut out.
const fade = 0.03 * voiceSampleRate;
const silence = 0.12 * voiceSampleRate;

/** Weak sounds such as "f" would hardly be heard, but may not be blown up to a hiss either. */
const greatestGain = 6;

const levelled = (samples: Int16Array): Int16Array => {
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 1);
  const gain = Math.min(greatestGain, peak / loudest);
  return samples.map((sample) => sample * gain);
};

/** The voice crackles when it says a sound by itself, so the sound is cut out of a syllable. */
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
  // From letters the voice finds the better melody, but it has to read them rightly.
  return word && readsAs(word, phones) ? spoken({ text: word }) : speakPhones(phones, stretch).samples;
};

export const makeClip = (order: ClipOrder): Uint8Array => {
  const encoder = new Mp3Encoder(1, voiceSampleRate, kilobitsPerSecond);
  const frames = [encoder.encodeBuffer(levelled(spoken(order))), encoder.flush()];
  return Buffer.concat(frames.map((frame) => Uint8Array.from(frame)));
};
