// From a tap to a take: asks for the microphone, records, and releases it.

import { createLifetime, type Lifetime } from '../../core/lifetime';
import { closeAudioContext, openAudioContext } from '../../core/media/audio_context';
import { releaseMediaStream } from '../../core/media/media_elements';
import { failureMessage } from '../../core/session/transport';
import { sameRecordingReference, type RecordingReference } from '../scoring/reference';
import { createCompatibleRecorder, type TakeRecorder } from './compatible_recorder';
import { openRecorder, readingLimit, requestMicrophone } from './microphone';

const TICK = 250;
const DEFAULT_SECONDS = 20;

export const TAKE_READY = '录音已就绪。可以立即回放，再对照原声。';
const TIME_IS_UP = `时间到，${TAKE_READY}`;
export const INVITATION = '先听，再录音。录完可立即回听。';
export const OPENING_MICROPHONE = '正在开启麦克风…';

export type RecorderPhase = 'idle' | 'requesting' | 'recording' | 'finishing' | 'ready';

export interface RecorderTake {
  readonly blob: Blob;
  readonly durationMs: number;
  /** The sentence or word that was current when the recording began. */
  readonly reference: RecordingReference | null;
  readonly takeId: string;
}

interface CaptureOptions {
  /** By default a sentence has as long as a beginner needs. */
  maxSeconds?: number;
  currentReference: () => RecordingReference | null;
  beforeRecord: () => void;
  showStatus: (text: string) => void;
  onPhase: () => void;
  /** The recording could not start. The status says why. */
  onRefused: () => void;
  /** Called without a take if the microphone has delivered nothing. */
  onFinished: (take: RecorderTake | null) => void;
}

/** The phases in which the microphone is, or is about to be, in use. */
export const isCapturing = (phase: RecorderPhase): boolean => phase !== 'idle' && phase !== 'ready';

/** In seconds. */
const limitFor = (reference: RecordingReference | null): number => {
  if (!reference || reference.end === null) return DEFAULT_SECONDS;
  const { start, end } = reference;
  return Math.ceil(readingLimit({ start, end }) / 1000);
};

const openCompatibleContext = (attempt: Lifetime): AudioContext => {
  if (typeof window.AudioContext?.prototype.createScriptProcessor !== 'function') {
    throw new Error('当前设备暂不支持兼容录音。');
  }
  const context = openAudioContext();
  attempt.add(() => closeAudioContext(context));
  return context;
};

export const createTakeCapture = (options: CaptureOptions) => {
  const { currentReference, showStatus, onPhase, onFinished } = options;
  let phase: RecorderPhase = 'idle';
  let take: RecorderTake | null = null;
  let takes = 0;
  /**
   * The lifetime of one try. It owns the stream, the timer and the audio context, and releases at once what arrives
   * after its end.
   */
  let attempt: Lifetime | undefined;
  /** The recorder that is running. Events of all others are ignored. */
  let current: { recorder: TakeRecorder; stoppedAt?: number; ranOut?: boolean } | undefined;

  const enter = (next: RecorderPhase) => {
    phase = next;
    if (next !== 'requesting' && next !== 'recording') attempt?.end();
    onPhase();
  };

  const rest = (status?: string) => {
    current = undefined;
    enter(take ? 'ready' : 'idle');
    if (status) showStatus(status);
  };

  const stop = () => {
    if (phase === 'requesting') return rest(INVITATION);
    if (current?.recorder.state !== 'recording') return;
    current.stoppedAt = performance.now();
    try {
      current.recorder.stop();
      enter('finishing');
    } catch {
      rest('录音中断，请重新录制。');
    }
  };

  const record = (recorder: TakeRecorder, chosenType: string | undefined, reference: RecordingReference | null) => {
    const running: NonNullable<typeof current> = { recorder };
    const startedAt = performance.now();
    const chunks: Blob[] = [];
    recorder.ondataavailable = ({ data }) => data.size > 0 && chunks.push(data);
    recorder.onerror = () => {
      if (current !== running) return;
      stop();
      rest('录音中断，请重新录制。');
    };
    recorder.onstop = () => {
      if (current !== running) return;
      const blob = new Blob(chunks, { type: recorder.mimeType || chosenType || 'audio/webm' });
      const durationMs = Math.round((running.stoppedAt ?? performance.now()) - startedAt);
      if (blob.size > 0) take = Object.freeze({ blob, durationMs, reference, takeId: `take-${(takes += 1)}` });
      const ready = running.ranOut ? TIME_IS_UP : TAKE_READY;
      rest(take ? ready : '未收到录音，请检查麦克风后重试。');
      onFinished(take);
    };
    recorder.start(TICK);
    current = running;
    take = null;

    const limit = options.maxSeconds ?? limitFor(reference);
    enter('recording');
    showStatus(`正在录音 · 最长 ${limit} 秒`);
    attempt?.every(TICK, () => {
      const elapsed = (performance.now() - startedAt) / 1000;
      showStatus(`正在录音 · ${Math.floor(elapsed)} / ${limit} 秒`);
      if (elapsed < limit) return;
      running.ranOut = true;
      stop();
    });
  };

  const open = async (mine: Lifetime, compatible: boolean) => {
    options.beforeRecord();
    const reference = currentReference();
    // The context has to be created within the tap, which counts no longer when the permission has come.
    const context = compatible || !window.MediaRecorder ? openCompatibleContext(mine) : undefined;
    const stream = await requestMicrophone({ needsRecorder: !context });
    mine.add(() => releaseMediaStream(stream));
    if (context && !mine.ended) await context.resume();
    if (mine.ended) return;
    if (reference && !sameRecordingReference(reference, currentReference())) {
      return rest('当前句已改变，请重新点击录音。');
    }
    if (context) return record(createCompatibleRecorder(context, stream), undefined, reference);
    const { recorder, mimeType } = openRecorder(stream);
    record(recorder, mimeType, reference);
  };

  return {
    phase: () => phase,
    take: () => take,
    start: (compatible: boolean) => {
      const mine = (attempt = createLifetime());
      enter('requesting');
      showStatus(OPENING_MICROPHONE);
      open(mine, compatible).catch((failure: unknown) => {
        if (mine.ended) return;
        rest(failureMessage(failure, '录音未能开始，可尝试「兼容模式录音」。'));
        options.onRefused();
      });
    },
    /** A recording that is running still delivers its take. */
    stop,
    dispose: () => {
      stop();
      take = null;
      rest();
    },
  };
};
