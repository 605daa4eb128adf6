// Turns a take into the one form that is sent for scoring: a WAV of 16 kHz, one channel and 16 bits, as Base64.

import { clamp } from '../../core/values/numbers';
import { isCancelled } from '../../core/session/transport';
import { waitForPhase } from '../phase_waits';

const ASSESSMENT_RATE = 16_000;
const HEADER_BYTES = 44;
const DECODING_LIMIT = 10_000;
/** Each byte of a slice becomes an argument of one call, and the platform limits their number. */
const BASE64_SLICE = 32_768;

export const PROCESSING_TIMED_OUT = '录音处理超时，请重新录制。';

export type DecodedAudio = Pick<AudioBuffer, 'duration' | 'length' | 'sampleRate' | 'numberOfChannels'> & {
  getChannelData: (channel: number) => Float32Array;
};

export const channelsOf = (audio: DecodedAudio): Float32Array[] =>
  Array.from({ length: audio.numberOfChannels }, (_, channel) => audio.getChannelData(channel));

export const encodeAssessmentWav = (samples: ArrayLike<number>, rate = ASSESSMENT_RATE): Blob => {
  const dataBytes = samples.length * 2;
  const file = new DataView(new ArrayBuffer(HEADER_BYTES + dataBytes));
  const writeName = (offset: number, name: string) =>
    name.split('').forEach((letter, index) => file.setUint8(offset + index, letter.charCodeAt(0)));
  writeName(0, 'RIFF');
  file.setUint32(4, 36 + dataBytes, true);
  writeName(8, 'WAVEfmt ');
  file.setUint32(16, 16, true); // The length of the format chunk.
  file.setUint16(20, 1, true); // Integer PCM.
  file.setUint16(22, 1, true); // Channels.
  file.setUint32(24, rate, true);
  file.setUint32(28, rate * 2, true); // Bytes a second.
  file.setUint16(32, 2, true); // Bytes a frame.
  file.setUint16(34, 16, true); // Bits a sample.
  writeName(36, 'data');
  file.setUint32(40, dataBytes, true);
  for (let index = 0; index < samples.length; index += 1) {
    const sample = clamp(samples[index]!, -1, 1);
    // `setInt16` truncates towards zero, and writes 0 for NaN.
    file.setInt16(HEADER_BYTES + index * 2, sample * (sample < 0 ? 32_768 : 32_767), true);
  }
  return new Blob([file.buffer], { type: 'audio/wav' });
};

/** Decodes in an offline context, which leaves the audio session alone and resamples to 16 kHz. */
const decodeRecordingAudio = (blob: Blob, signal = new AbortController().signal): Promise<DecodedAudio> => {
  const decode = async () => {
    if (!window.OfflineAudioContext) throw new Error('当前设备不支持离线录音处理。');
    return new OfflineAudioContext(1, 1, ASSESSMENT_RATE).decodeAudioData(await blob.arrayBuffer());
  };
  return waitForPhase(decode(), signal, DECODING_LIMIT, PROCESSING_TIMED_OUT);
};

const mixToOneChannel = (audio: DecodedAudio): Float32Array => {
  const mixed = new Float32Array(audio.length);
  for (const channel of channelsOf(audio)) {
    for (let frame = 0; frame < mixed.length; frame += 1) mixed[frame]! += channel[frame]! / audio.numberOfChannels;
  }
  return mixed;
};

/** For web views whose offline context keeps the rate of the recording. */
const resample = (samples: Float32Array, rate: number): Float32Array => {
  if (rate === ASSESSMENT_RATE) return samples;
  const last = samples.length - 1;
  return new Float32Array(Math.max(1, Math.round((samples.length * ASSESSMENT_RATE) / rate))).map((_, frame) => {
    const position = frame * (rate / ASSESSMENT_RATE);
    const left = Math.min(Math.floor(position), last);
    const fraction = position - left;
    return samples[left]! * (1 - fraction) + samples[Math.min(left + 1, last)]! * fraction;
  });
};

/** A take that this device cannot decode is sent as it is, because the service may be able to. */
export const recordedBlobToAssessmentWav = async (blob: Blob, signal?: AbortSignal): Promise<Blob> => {
  try {
    const audio = await decodeRecordingAudio(blob, signal);
    return encodeAssessmentWav(resample(mixToOneChannel(audio), audio.sampleRate));
  } catch (failure) {
    if (isCancelled(failure)) throw failure;
    return blob;
  }
};

export const blobToBase64 = async (blob: Blob): Promise<string> => {
  const bytes = new Uint8Array(await blob.arrayBuffer());
  let text = '';
  for (let start = 0; start < bytes.length; start += BASE64_SLICE) {
    text += String.fromCharCode(...bytes.subarray(start, start + BASE64_SLICE));
  }
  return btoa(text);
};
