// What every way of recording needs of the platform: the request for the microphone, a format, a level meter.

import { asRecord, asText } from '../../core/values/outside';

/** The scoring service takes no shorter and no longer recording. */
export const SHORTEST_TAKE = 350;
export const LONGEST_TAKE = 30_000;

/** The learner may take that long to answer the system's question. */
export const GRANT_LIMIT = 45_000;

const RECORDING_TYPES = ['audio/webm;codecs=opus', 'audio/mp4', 'audio/webm'];

export const VOICE_REQUEST: MediaStreamConstraints = {
  audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true },
  video: false,
};

export const failureName = (failure: unknown): string => asText(asRecord(failure).name) || 'UnknownError';

export const isPermissionRefused = (failure: unknown): boolean => failureName(failure) === 'NotAllowedError';

export const isLive = (stream: MediaStream): boolean =>
  stream.getAudioTracks().some((track) => track.readyState === 'live');

/** Records in the first of `types` that the platform supports, else in a type of its own choice. */
export const openRecorder = (stream: MediaStream, types = RECORDING_TYPES, Recorder = window.MediaRecorder) => {
  const mimeType = types.find((type) => Recorder.isTypeSupported?.(type));
  const recorder = new Recorder(stream, mimeType ? { mimeType } : {});
  return { recorder, mimeType };
};

/** Says whether the recorder obeyed. */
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
