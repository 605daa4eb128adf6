// Records the learner's version of one sentence, until the voice rule, the time limit or the learner ends it.

import { createSlot } from '../../../core/lifetime';
import { spokenText } from '../../../player/cue_lists';
import { openLevelMeter, openRecorder, readingLimit, tryStop } from '../../recording/microphone';
import { setMuted, type Capture } from './microphone';
import { waitWithin } from '../../phase_waits';
import type { PracticeCue } from '../practice_cues';
import type { ShadowingTake } from '../session';
import { advanceVoice, type VoiceActivity } from './voice_activity';

const POLL = 50;
/**
 * Milliseconds of sound in each piece that the recorder hands over while it runs.
 */
const CHUNK_LENGTH = 200;
const LEVEL_WINDOW = 2048;
/**
 * For the display only; the voice rule gets the level as measured. A level of 0.018 shows as
 * 0.216, and the meter is full from about 0.083.
 */
const METER_GAIN = 12;
const SAVING_LIMIT = 8000;
const SHORTEST_HEARD = 300;
/** Just below the length that the scoring service refuses, even if the recorder reports its stop late. */
const LONGEST_REPORTED = 29_900;

export interface TakeOptions extends Capture {
  /** Gets the function that ends the take. */
  onStart: (endTake: () => void) => void;
  /** From 0 to 1. */
  onLevel: (level: number) => void;
  onSaving: () => void;
}

/** The take is dropped if its phase ends. */
export const recordTake = (cue: PracticeCue, signal: AbortSignal, options: TakeOptions): Promise<ShadowingTake> =>
  waitWithin(signal, (wait) => {
    const { stream, context, onStart, onLevel, onSaving } = options;
    const { recorder } = openRecorder(stream);
    const input = openLevelMeter(context, stream, LEVEL_WINDOW);
    const chunks: Blob[] = [];
    const limit = readingLimit(cue);
    const sentence = { text: spokenText(cue.en), limitMs: limit };
    const startedAt = performance.now();
    const meter = createSlot();
    let voice: Partial<VoiceActivity> = {};
    // Tells a stop that was asked for here from one that the system caused; assemble rejects the
    // latter.
    let stopping = false;

    const fail = (text: string) => wait.reject(new Error(text));

    // The time limit, the voice rule and the learner can all call this, and only the first call
    // counts. It does not settle the take itself: the recorder's stop event does that through
    // assemble, or the saving limit rejects it.
    const stop = () => {
      if (stopping || wait.isSettled()) return;
      stopping = true;
      setMuted(stream, true);
      meter.clear();
      onSaving();
      wait.after(SAVING_LIMIT, () => fail('录音结束超时，请点击继续重试；上一条有效录音仍保留。'));
      if (!tryStop(recorder)) fail('录音未能保存，请点击继续重试。');
    };

    const measure = () => {
      const level = input.read();
      voice = advanceVoice(voice, level, performance.now() - startedAt, sentence);
      onLevel(Math.min(1, level * METER_GAIN));
      if (voice.stop) stop();
    };

    // A recorder sends its last data before its stop event, so the chunks are complete here.
    const assemble = () => {
      if (!stopping) return fail('录音被系统中断，请点击继续重试。');
      const blob = new Blob(chunks, { type: recorder.mimeType });
      const durationMs = Math.min(LONGEST_REPORTED, Math.round(performance.now() - startedAt));
      // Speech alone is not enough: a take of 250 ms, or one without data, resolves with heard set
      // to false instead of failing.
      wait.resolve({ blob, durationMs, heard: voice.heard === true && blob.size > 0 && durationMs >= SHORTEST_HEARD });
    };

    wait.listen(recorder, 'dataavailable', ({ data }: BlobEvent) => data.size > 0 && chunks.push(data));
    wait.listen(recorder, 'error', () => fail('录音中断，请重新连接麦克风后继续。'));
    wait.listen(recorder, 'stop', assemble);
    // Also covers a take that is given up midway: the recorder must not run on, and the shared
    // stream goes back to being muted.
    wait.add(() => {
      tryStop(recorder);
      input.close();
      setMuted(stream, true);
    });
    try {
      setMuted(stream, false);
      recorder.start(CHUNK_LENGTH);
    } catch {
      return fail('录音未能开始，请检查麦克风后继续。');
    }
    wait.after(limit, stop);
    meter.hold(wait.every(POLL, measure));
    // Comes last, so that the function handed out finds a running recorder and a meter to clear.
    onStart(stop);
  });
