// A recorder of raw samples, for web views whose media recorder is missing or delivers nothing.

import { closeAudioContext } from '../../core/media/audio_context';
import { encodeAssessmentWav } from './assessment_audio';
import { LONGEST_TAKE, peakOf } from './microphone';

const BUFFER_FRAMES = 4096;
/** A microphone that the system has muted stays below this level. */
const SILENCE = 0.00001;

/** The part of a media recorder that a take needs. */
export interface TakeRecorder {
  readonly state: string;
  readonly mimeType: string;
  start(timeSlice?: number): void;
  stop(): void;
  ondataavailable: ((event: BlobEvent) => void) | null;
  onstop: ((event: Event) => void) | null;
  onerror?: ((event: ErrorEvent) => void) | null;
}

/** Stopping closes the context. The WAV has the rate of the context. */
export const createCompatibleRecorder = (context: AudioContext, stream: MediaStream): TakeRecorder => {
  const source = context.createMediaStreamSource(stream);
  const processor = context.createScriptProcessor(BUFFER_FRAMES, 1, 1);
  // A processor only runs when it is connected to the output, so it is muted there.
  const mute = context.createGain();
  mute.gain.value = 0;
  const mostFrames = (context.sampleRate * LONGEST_TAKE) / 1000;
  let buffers: Float32Array[] = [];
  let frames = 0;

  const keep = ({ inputBuffer }: AudioProcessingEvent) => {
    if (frames >= mostFrames) return;
    const kept = inputBuffer.getChannelData(0).slice(0, mostFrames - frames);
    buffers.push(kept);
    frames += kept.length;
  };

  const deliver = () => {
    const samples = new Float32Array(frames);
    buffers.forEach((buffer, index) => samples.set(buffer, index * BUFFER_FRAMES));
    buffers = [];
    if (peakOf(samples) > SILENCE) {
      recorder.ondataavailable?.({ data: encodeAssessmentWav(samples, context.sampleRate) } as BlobEvent);
    }
    recorder.onstop?.(new Event('stop'));
  };

  const recorder: TakeRecorder & { state: string } = {
    state: 'inactive',
    mimeType: 'audio/wav',
    ondataavailable: null,
    onstop: null,
    start: () => {
      processor.onaudioprocess = keep;
      source.connect(processor).connect(mute).connect(context.destination);
      recorder.state = 'recording';
    },
    stop: () => {
      recorder.state = 'inactive';
      processor.onaudioprocess = null;
      for (const node of [source, processor, mute]) node.disconnect();
      closeAudioContext(context);
      queueMicrotask(deliver);
    },
  };
  return recorder;
};
