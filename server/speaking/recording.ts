// Checks a recording that is to be scored: whether it is a WAV of the right form, and whether and when somebody speaks
// in it.

import { Refusal } from '../core/failures';

export const sampleRate = 16_000;

const headerBytes = 44;
const shortestSeconds = 0.2;
const longestSeconds = 30;
const frameSamples = sampleRate / 50;
/** Decibels below full scale. */
const quietestSpeech = -50;
/** How many decibels speech is louder than the room. */
const leastRise = 10;
/** How many decibels a weak word is quieter than the loud ones. A television across the room is quieter still. */
const greatestFall = 14;
/** How many decibels the noises of a quiet room are above its usual level. */
const roomRise = 12;
/** Frames. A click is shorter than any vowel. */
const shortestSound = 5;
const framesAround = 25;
/** From 0 to 1. Vowels reach 0.8 in a noisy room, and noise stays below 0.45. */
const leastLikeness = 0.6;
/** Frames. In a noisy room, a quick "it" has hardly more. */
const shortestVoice = 2;

// After a code that contains NOT_CONFIGURED or UNSUPPORTED, and after a 404 for a word, the app switches scoring off
// for five minutes. So the refusal of a single recording must have none of these.
export const noSpeech = () =>
  new Refusal(422, 'NO_SPEECH', '没有听清你读的内容，本次不计分。请靠近麦克风，在安静处重新录音。');

const isAgreedWav = (file: Buffer) =>
  file.length >= headerBytes &&
  file.toString('latin1', 0, 4) === 'RIFF' &&
  file.toString('latin1', 8, 16) === 'WAVEfmt ' &&
  file.readUInt16LE(20) === 1 && // Integer PCM.
  file.readUInt16LE(22) === 1 && // Channels.
  file.readUInt32LE(24) === sampleRate &&
  file.readUInt16LE(34) === 16 && // Bits a sample.
  file.toString('latin1', 36, 40) === 'data' &&
  file.readUInt32LE(40) <= file.length - headerBytes;

/** The samples, from -1 to 1. If the app cannot convert a take, it sends the original form, which is refused here. */
export const readRecording = (file: Buffer): Float32Array => {
  if (!isAgreedWav(file)) {
    throw new Refusal(422, 'AUDIO_INVALID', '这段录音的格式无法评分，仍可回放。请用「兼容模式录音」重录。');
  }
  const count = Math.floor(file.readUInt32LE(40) / 2);
  if (count < shortestSeconds * sampleRate) {
    throw new Refusal(422, 'AUDIO_TOO_SHORT', '录音时间太短，请完整读出后再测评。');
  }
  if (count > longestSeconds * sampleRate) {
    throw new Refusal(422, 'AUDIO_TOO_LONG', '单次录音不能超过 30 秒，请重新录制。');
  }
  const samples = new Float32Array(count);
  for (let index = 0; index < count; index += 1) samples[index] = file.readInt16LE(headerBytes + index * 2) / 32_768;
  return samples;
};

const frameLevel = (samples: Float32Array, frame: number): number => {
  let energy = 0;
  for (let index = frame * frameSamples; index < (frame + 1) * frameSamples; index += 1) energy += samples[index]! ** 2;
  return 10 * Math.log10(energy / frameSamples + 1e-12);
};

const frameLevels = (samples: Float32Array): Float32Array =>
  Float32Array.from({ length: Math.floor(samples.length / frameSamples) }, (_, frame) => frameLevel(samples, frame));

/** The aligner finds short words even in silence, so it must never get silence or steady noise. */
export const holdsSpeech = (samples: Float32Array): boolean => {
  const levels = frameLevels(samples).sort();
  // The four loudest frames may be the click of the button.
  const loud = levels.at(-5) ?? -Infinity;
  return loud >= quietestSpeech && loud - levels[Math.floor(levels.length / 10)]! >= leastRise;
};

/** Whether the samples from `start` on repeat themselves, 70 to 500 times a second, as in a vowel. */
const hasPitch = (samples: Float32Array, start: number): boolean => {
  const alike = (period: number) => {
    let [product, energy, laterEnergy] = [0, 0, 0];
    for (let index = start; index < start + 2 * frameSamples; index += 2) {
      const [sample, later] = [samples[index]!, samples[index + period] ?? 0];
      product += sample * later;
      energy += sample ** 2;
      laterEnergy += later ** 2;
    }
    return product / Math.sqrt(energy * laterEnergy + 1e-12);
  };
  // In a rumble, too, neighbouring samples are alike. But a voice is unlike itself before it repeats itself.
  let least = 1;
  for (let period = sampleRate / 1000; period <= sampleRate / 70; period += 2) {
    const likeness = Math.max(0, alike(period));
    least = Math.min(least, likeness);
    if (period >= sampleRate / 500 && likeness - least > leastLikeness) return true;
  }
  return false;
};

/** A voice is heard in every vowel, however quiet or high it is. Noise has none, and neither has a whisper. */
export const holdsVoice = (samples: Float32Array): boolean => {
  const levels = frameLevels(samples);
  // Some of the frames are enough for a long recording, and the server's other requests are waiting.
  const step = Math.ceil(levels.length / 400);
  let voiced = 0;
  for (let frame = 0; frame < levels.length && voiced < shortestVoice; frame += step) {
    if (levels[frame]! >= quietestSpeech - greatestFall && hasPitch(samples, frame * frameSamples)) voiced += 1;
  }
  return voiced === shortestVoice;
};

/**
 * The reading of so many letters, with half a second around it. In the noise of a longer wait the aligner would find
 * words, and then miss them where they are spoken.
 */
export const cutToSpeech = (samples: Float32Array, letters: number): Float32Array => {
  const levels = frameLevels(samples);
  const sorted = levels.slice().sort();
  // A reading is loud for longer than a cough or a slammed door, and a long one for longer still.
  const loud = sorted.at(-20 - letters) ?? -Infinity;
  // After something much louder, a weak voice still stands out from a quiet room, which is most of a long wait.
  const quietest = Math.min(loud - greatestFall, sorted[levels.length >> 1]! + roomRise);
  const isSpeech = (_: number, frame: number) => {
    const sound = levels.subarray(frame, frame + shortestSound);
    return sound.length === shortestSound && sound.every((level) => level >= quietest);
  };
  const first = levels.findIndex(isSpeech);
  if (first < 0) return samples;
  const end = levels.findLastIndex(isSpeech) + shortestSound;
  return samples.slice(Math.max(0, first - framesAround) * frameSamples, (end + framesAround) * frameSamples);
};
