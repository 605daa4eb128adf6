// For unit tests: a microphone whose permission the test grants, with a recorder and an audio context to match.

import { afterEach, beforeEach, vi } from 'vitest';
import { settle } from '../../core/test_clock';
import type { DecodedAudio } from './assessment_audio';

// Importing this module registers both hooks. The fake recorder sends its events through
// `setTimeout`, so they arrive only when the faked clock moves on.
beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Each channel has the same value throughout. */
export const steadyAudio = (seconds: number, levels: number[], sampleRate = 16_000): DecodedAudio => {
  // 2 seconds at 16,000 Hz make 32,000 samples. Rounding keeps the length whole for uneven
  // durations.
  const length = Math.round(seconds * sampleRate);
  const getChannelData = (channel: number) => new Float32Array(length).fill(levels[channel]!);
  return { duration: seconds, length, sampleRate, numberOfChannels: levels.length, getChannelData };
};

/**
 * Has to be called anew in each test, since the hook above removes its stubs. Requests for the
 * microphone wait in a queue until `grant` or `refuse` settles the oldest.
 */
export const fakeMicrophone = () => {
  const requests: { resolve: (stream: object) => void; reject: (failure: Error) => void }[] = [];
  const tracks: (EventTarget & { readyState: string })[] = [];
  const contexts: FakeContext[] = [];
  const recorders: FakeRecorder[] = [];
  // Read when a recorder stops or audio is decoded, so a test may change it after the setup. With
  // empty `bytes` the blob has size 0, and createTakeCapture finishes without a take.
  const delivers = { bytes: 'voice', audio: steadyAudio(2, [0.1]) };

  class FakeRecorder extends EventTarget {
    static isTypeSupported = (type: string) => type === 'audio/mp4';
    state = 'inactive';
    mimeType: string;
    constructor(_stream: object, { mimeType = '' }) {
      super();
      this.mimeType = mimeType;
      recorders.push(this);
    }
    /** Like the platform, the fake sends all events later. Its event targets also call the `on…` handlers. */
    tell(type: string, detail = {}) {
      setTimeout(() => this.dispatchEvent(Object.assign(new Event(type), detail)));
    }
    start() {
      this.state = 'recording';
      this.tell('start');
    }
    stop() {
      this.state = 'inactive';
      // Both events wait in timers of equal delay, which fire in the order they were set. The data
      // must come first, because createTakeCapture builds its blob in `onstop`.
      this.tell('dataavailable', { data: new Blob([delivers.bytes]) });
      this.tell('stop');
    }
  }

  class FakeContext {
    state = 'running';
    constructor() {
      contexts.push(this);
    }
    resume = async () => {};
    close = async () => void (this.state = 'closed');
    createAnalyser = () => ({ getFloatTimeDomainData: (samples: Float32Array) => samples.fill(0.05) });
    createMediaStreamSource = () => ({ connect: () => {}, disconnect: () => {} });
    decodeAudioData = async () => delivers.audio;
  }

  const getUserMedia = () => new Promise((resolve, reject) => requests.push({ resolve, reject }));
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } });
  vi.stubGlobal('MediaRecorder', FakeRecorder);
  vi.stubGlobal('AudioContext', FakeContext);

  return {
    delivers,
    tracks,
    recorders,
    grant: async () => {
      const track = Object.assign(new EventTarget(), { readyState: 'live', stop: () => (track.readyState = 'ended') });
      tracks.push(track);
      // A request must be waiting. On an empty queue `shift()` yields undefined, and the call
      // throws.
      requests.shift()!.resolve({ getTracks: () => [track], getAudioTracks: () => [track] });
      await settle();
    },
    refuse: async (name = 'NotAllowedError') => {
      requests.shift()!.reject(Object.assign(new Error('Permission denied'), { name }));
      await settle();
    },
    // Stopping a track sets its state to `ended`, so this turns false once every granted track has
    // been stopped.
    isOpen: () => tracks.some(({ readyState }) => readyState === 'live'),
    openContexts: () => contexts.filter(({ state }) => state !== 'closed').length,
  };
};

export type FakeMicrophone = ReturnType<typeof fakeMicrophone>;
