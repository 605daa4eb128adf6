// For unit tests: an engine that is bound to a running film, and a microphone whose level the test sets.

import { afterEach, beforeEach, vi } from 'vitest';
import { findAll, partOf } from '../../core/elements';
import { settle } from '../../core/test_clock';
import { addRunningFilm } from '../../player/test_film';
import { createContinuousReading } from './engine';
import type { ContinuousReadingAdapter } from './session';

beforeEach(() => void vi.useFakeTimers());

// The pagehide event goes first, while the page, the fake clock and the stubs are still in place
// for whatever listens to it.
afterEach(() => {
  window.dispatchEvent(new Event('pagehide'));
  document.body.textContent = '';
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Stubs the browser's recording interfaces. Every track and context is kept in a list, so that
 * state() can tell what is still held.
 */
const fakeMicrophone = () => {
  const newTrack = () => {
    const track = Object.assign(new EventTarget(), { enabled: true, readyState: 'live' });
    // As in a browser, stop() ends the track without sending an ended event. A test that wants to
    // lose the device must dispatch one itself.
    return Object.assign(track, { stop: () => (track.readyState = 'ended') });
  };
  const tracks: ReturnType<typeof newTrack>[] = [];
  const contexts: { state: string }[] = [];
  const live = () => tracks.filter(({ readyState }) => readyState === 'live');
  const microphone = {
    level: 0,
    tracks,
    /** Replace it to refuse or delay the grant. */
    permission: () => Promise.resolve(),
    // One live, enabled track means open. Muted live tracks, or a context that was not closed,
    // mean parked. For closed, all tracks must have ended and all contexts must be closed.
    state: () => {
      if (live().some(({ enabled }) => enabled)) return 'open';
      return live().length > 0 || contexts.some(({ state }) => state !== 'closed') ? 'parked' : 'closed';
    },
  };

  // The permission is looked up at each call, so a test can replace it at any time before. A
  // refusal leaves no track behind.
  const getUserMedia = async () => {
    await microphone.permission();
    const track = newTrack();
    tracks.push(track);
    return { getTracks: () => [track], getAudioTracks: () => [track] };
  };

  class Context {
    /**
     * Starts suspended, so the code under test has to resume it before it counts as running.
     */
    state = 'suspended';
    constructor() {
      contexts.push(this);
    }
    resume = async () => (this.state = 'running');
    suspend = async () => (this.state = 'suspended');
    close = async () => (this.state = 'closed');
    createMediaStreamSource = () => ({ connect: () => {}, disconnect: () => {} });
    /**
     * All samples are equal, so their root mean square is the level itself.
     */
    createAnalyser = () => ({ getFloatTimeDomainData: (samples: Float32Array) => samples.fill(microphone.level) });
  }

  class Recorder extends EventTarget {
    state = 'inactive';
    start = () => (this.state = 'recording');
    /**
     * The data and the stop event follow 10 ms later, in that order. A take is therefore complete
     * only after the fake clock has moved on.
     */
    stop = () => {
      this.state = 'inactive';
      setTimeout(() => {
        this.dispatchEvent(Object.assign(new Event('dataavailable'), { data: new Blob(['voice']) }));
        this.dispatchEvent(new Event('stop'));
      }, 10);
    };
  }

  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } });
  vi.stubGlobal('AudioContext', Context);
  vi.stubGlobal('MediaRecorder', Recorder);
  return microphone;
};

/**
 * In seconds: 1 to 3, 11 to 13 and 21 to 23.
 */
const cues = ['One.', 'Two.', 'Three.'].map((en, index) => ({ start: 10 * index + 1, end: 10 * index + 3, en }));

/**
 * The hooks are spread last, so a test's own assess replaces the default one. The assess that is
 * returned is still the default mock, which then sees no calls.
 */
export const bindEngine = (hooks: Partial<ContinuousReadingAdapter> = {}) => {
  const film = addRunningFilm();
  const microphone = fakeMicrophone();
  const assess = vi.fn<ContinuousReadingAdapter['assess']>(async () => ({ scores: { overall: 90 } }));
  const engine = createContinuousReading({ assess, ...hooks });
  const course = { id: 'bees', title: 'Bees', continuousReadingReview: { status: 'ready' } };
  engine.bind({ video: film.video, course, cues, host: document.body });

  const stage = () => document.querySelector<HTMLElement>('.cr-dialog')?.dataset.stage;
  // Moves the fake clock in steps of 10 ms and gives up after 100 seconds of it. A stage that
  // comes and goes within one step can be missed.
  const reach = async (wanted: string) => {
    for (let waited = 0; stage() !== wanted; waited += 10) {
      if (waited > 100_000) throw new Error(`The stage is still ${stage()}, not ${wanted}`);
      await settle(10);
    }
  };

  return {
    engine,
    film,
    video: film.video,
    microphone,
    assess,
    stage,
    reach,
    /** Speaks for a second after the take has begun. */
    speak: async () => {
      // The level must rise only once the take is running. On return the learner has just fallen
      // silent and the take still goes on; the test has to let time pass until it ends.
      await reach('recording');
      microphone.level = 0.1;
      await settle(1000);
      microphone.level = 0;
    },
    press: (action: string) => partOf(document, `[data-cr="${action}"]`).click(),
    escape: () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })),
    text: (selector: string) => partOf(document, selector).textContent,
    marks: () => findAll(document, '.cr-results b').map((mark) => mark.textContent),
  };
};
