// The common ground of all recording: the request for the microphone, a format, and a level meter.

import { releaseMediaStream } from '../../core/media/media_elements';
import { clamp } from '../../core/values/numbers';
import { asRecord, asText } from '../../core/values/outside';
import type { ExcerptRange } from '../../player/excerpt';

/** Milliseconds. The scoring service refuses shorter and longer recordings. */
export const SHORTEST_TAKE = 350;
export const LONGEST_TAKE = 30_000;

/** A recorder ends a moment later than it is told to, and the whole take would be refused. */
export const RECORDING_LIMIT = LONGEST_TAKE - 1000;

/** The learner may need so long to answer the system's question. */
export const GRANT_LIMIT = 45_000;

/** The first supported type is used. If there is none, the platform chooses. */
const RECORDING_TYPES = [
  'audio/webm;codecs=opus',
  'audio/mp4;codecs=mp4a.40.2',
  'audio/mp4',
  'audio/webm',
  'audio/ogg;codecs=opus',
];

const VOICE_REQUEST: MediaStreamConstraints = {
  audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true },
  video: false,
};

const NO_MICROPHONE = '当前设备暂不支持录音，可先听原声跟读。';

const refusals: Record<string, string> = {
  NotAllowedError: '麦克风权限未开启，请在系统权限设置中允许后重试。',
  NotFoundError: NO_MICROPHONE,
};

/** Milliseconds for reading a sentence aloud. A beginner takes up to three times as long as the original. */
export const readingLimit = ({ start, end }: ExcerptRange): number =>
  clamp((end - start) * 3000 + 5000, 12_000, RECORDING_LIMIT);

export const failureName = (failure: unknown): string => asText(asRecord(failure).name) || 'UnknownError';

export const isPermissionRefused = (failure: unknown): boolean => failureName(failure) === 'NotAllowedError';

const microphoneMissing = (): Error => Object.assign(new Error(NO_MICROPHONE), { name: 'NotSupportedError' });

const hasMicrophone = ({ needsRecorder = true } = {}): boolean => {
  const canRecord = window.AudioContext && (window.MediaRecorder || !needsRecorder);
  return Boolean(canRecord && navigator.mediaDevices?.getUserMedia);
};

/**
 * A refusal tells the learner what to do. `needsRecorder` is false for the compatibility mode, which records without
 * the platform's recorder.
 */
export const requestMicrophone = async (needs?: { needsRecorder: boolean }): Promise<MediaStream> => {
  if (!hasMicrophone(needs)) throw microphoneMissing();
  try {
    return await navigator.mediaDevices.getUserMedia(VOICE_REQUEST);
  } catch (failure) {
    const name = failureName(failure);
    throw name in refusals ? Object.assign(new Error(refusals[name]), { name }) : failure;
  }
};

/** The failure that a recording would end in, as far as that is known without asking the learner. */
export const recordingObstacle = async (): Promise<unknown> => {
  if (!hasMicrophone()) return microphoneMissing();
  // Some browsers have no such question, or do not know it for the microphone.
  const permission = await navigator.permissions?.query({ name: 'microphone' }).catch(() => undefined);
  if (permission?.state !== 'denied') return undefined;
  // A web view may answer so although its host grants every request. Where it is true, the request fails at once.
  try {
    releaseMediaStream(await requestMicrophone());
    return undefined;
  } catch (failure) {
    return isPermissionRefused(failure) ? failure : undefined;
  }
};

export const isLive = (stream: MediaStream): boolean =>
  stream.getAudioTracks().some((track) => track.readyState === 'live');

export const openRecorder = (stream: MediaStream) => {
  const mimeType = RECORDING_TYPES.find((type) => MediaRecorder.isTypeSupported?.(type));
  const recorder = new MediaRecorder(stream, mimeType ? { mimeType } : {});
  return { recorder, mimeType };
};

/** Says whether the recorder has accepted the command. */
export const tryStop = (recorder: MediaRecorder): boolean => {
  try {
    if (recorder.state !== 'inactive') recorder.stop();
    return true;
  } catch {
    return false;
  }
};

export const rootMeanSquare = (samples: Float32Array): number =>
  Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length);

/** `read` gives the level of the latest `windowSize` samples, from 0 to 1. */
export const openLevelMeter = (context: AudioContext, stream: MediaStream, windowSize: number) => {
  const analyser = Object.assign(context.createAnalyser(), { fftSize: windowSize });
  const source = context.createMediaStreamSource(stream);
  const samples = new Float32Array(windowSize);
  source.connect(analyser);
  return {
    read: () => {
      analyser.getFloatTimeDomainData(samples);
      return rootMeanSquare(samples);
    },
    close: () => source.disconnect(),
  };
};

export const peakOf = (samples: Float32Array): number =>
  samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);
