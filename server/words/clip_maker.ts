// Turns a text or a run of phones into a short MP3 clip. The server runs this in a worker.
import { Mp3Encoder } from '@breezystack/lamejs';
import { samplesOfWav, speakPhones, speakText, voiceSampleRate } from './voice';

export type ClipOrder = { text: string } | { phones: readonly string[] };

const kilobitsPerSecond = 32;
const peak = 0.8 * 32_767;

/** A learner wants a word a little slower than the voice would say it. */
const stretch = 1.2;

/** Weak sounds such as "f" would hardly be heard, but may not be blown up to a hiss either. */
const greatestGain = 6;

const levelled = (samples: Int16Array): Int16Array => {
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 1);
  const gain = Math.min(greatestGain, peak / loudest);
  return samples.map((sample) => sample * gain);
};

export const makeClip = (order: ClipOrder): Uint8Array => {
  const wav = 'text' in order ? speakText(order.text, stretch) : speakPhones(order.phones, stretch);
  const encoder = new Mp3Encoder(1, voiceSampleRate, kilobitsPerSecond);
  const frames = [encoder.encodeBuffer(levelled(samplesOfWav(wav))), encoder.flush()];
  return Buffer.concat(frames.map((frame) => Uint8Array.from(frame)));
};
