// Records one take from the microphone, with a level meter and a time limit. A silent take is not returned.

import { tracePractice } from '../../core/diagnostics';
import { createLifetime, createSlot } from '../../core/lifetime';
import { closeAudioContext, openAudioContext } from '../../core/media/audio_context';
import { releaseMediaStream } from '../../core/media/media_elements';
import { failureMessage } from '../../core/session/transport';
import { channelsOf, PROCESSING_TIMED_OUT, type DecodedAudio } from './assessment_audio';
import {
  failureName,
  GRANT_LIMIT,
  isLive,
  LONGEST_TAKE,
  openLevelMeter,
  openRecorder,
  peakOf,
  RECORDING_LIMIT,
  requestMicrophone,
  rootMeanSquare,
  SHORTEST_TAKE,
  tryStop,
} from './microphone';

/**
 * Milliseconds. It applies separately to the start of the recorder, to its stop and to the
 * decoding.
 */
const STEP_LIMIT = 10_000;
const METER_INTERVAL = 100;
const METER_WINDOW = 1024;
/**
 * Speech has a low root mean square. With this factor, 0.125 already fills the meter.
 */
const METER_GAIN = 8;
/**
 * A take must reach both this peak and the mean below, so a single click in silence is not enough.
 */
const QUIETEST_PEAK = 0.006;
const QUIETEST_MEAN = 0.0008;

export type RecordingOutcome =
  | { status: 'valid'; blob: Blob; durationMs: number }
  | { status: 'error'; error: string }
  | { status: 'cancelled' };

interface RecordingOptions {
  onState?: (stage: 'preparing' | 'recording' | 'processing') => void;
  /** From 0 to 1. */
  onLevel?: (level: number) => void;
  /**
   * Milliseconds since the recorder's start event, reported with each reading of the level.
   */
  onTime?: (elapsed: number) => void;
}

export interface PracticeRecording {
  /** Never fails. When it settles, no stream, timer, recorder or audio context of the take is left. */
  done: Promise<RecordingOutcome>;
  /** "user" and "limit" keep the take. Any other reason is an interruption. */
  stop: (reason?: string) => void;
  /**
   * Settles `done` as cancelled at once and drops the take. After another outcome it does nothing.
   */
  cancel: () => void;
}

type Quality = { valid: true; durationMs: number } | { valid: false; error: string };

/**
 * Checks the length before the level, so a short silent take is called too short.
 */
export const recordingQuality = (audio: DecodedAudio | undefined): Quality => {
  // NaN fails every comparison, so without the test for a finite number it would pass both length
  // checks.
  if (!audio || !Number.isFinite(audio.duration) || audio.duration < SHORTEST_TAKE / 1000) {
    return { valid: false, error: '录音过短，请准备好后完整读出这一段。' };
  }
  if (audio.duration > LONGEST_TAKE / 1000) return { valid: false, error: '录音超过 30 秒，请分段练习。' };
  const channels = channelsOf(audio);
  const peak = Math.max(...channels.map(peakOf));
  // The channels are equally long, so the root mean square of their levels is that of all samples
  // together: 0 and 0.01 give about 0.0071.
  const mean = rootMeanSquare(Float32Array.from(channels, rootMeanSquare));
  return peak >= QUIETEST_PEAK && mean >= QUIETEST_MEAN
    ? { valid: true, durationMs: Math.round(audio.duration * 1000) }
    : { valid: false, error: '没有检测到足够清晰的声音，请靠近麦克风后重录。' };
};

/**
 * Recording is requested by the call itself, and `onState` hears "preparing" before the call
 * returns. `setUp` opens the devices, `record` wires the recorder, its start event leads to
 * `beginCapture` and its stop event to `checkTake`. Every outcome passes through `end`.
 */
export const createPracticeRecording = ({ onState, onLevel, onTime }: RecordingOptions = {}): PracticeRecording => {
  const lifetime = createLifetime();
  /** Every stage has one time limit, which replaces that of the stage before. */
  const deadline = createSlot();
  const meter = createSlot();
  let recorder: MediaRecorder | undefined;
  // Becomes true with the recorder's start event, not with the call of `start`.
  let started = false;
  // Stays undefined when the recorder stops by itself, which is how `checkTake` recognises an
  // interruption.
  let stopReason: string | undefined;
  let settle: (outcome: RecordingOutcome) => void;
  const done = new Promise<RecordingOutcome>((resolve) => (settle = resolve));

  // The first outcome wins, since timers, events and pending promises may still report later. The
  // recorder is told to stop before the lifetime releases its stream. The listeners go with the
  // lifetime, so the platform's later stop event starts no check.
  const end = (outcome: RecordingOutcome) => {
    if (lifetime.ended) return;
    if (recorder) tryStop(recorder);
    lifetime.end();
    const durationMs = outcome.status === 'valid' ? outcome.durationMs : 0;
    tracePractice('record-finish', { status: outcome.status, durationMs });
    settle(outcome);
  };
  const fail = (error: string) => end({ status: 'error', error });
  const failAfter = (limit: number, error: string) => deadline.hold(lifetime.after(limit, () => fail(error)));

  // The first reason counts, and repeated calls are ignored. Before there is a running recorder no
  // take can be saved, so the attempt fails at once. Otherwise the result comes later, through the
  // recorder's stop event.
  const stop = (reason = 'user') => {
    if (lifetime.ended || stopReason !== undefined) return;
    if (!recorder || recorder.state === 'inactive') return fail('录音准备已中断，请重新开始。');
    // Must be set before the recorder is stopped, because `checkTake` decides by it whether the
    // take is kept.
    stopReason = reason;
    meter.clear();
    failAfter(STEP_LIMIT, '录音结束超时，请重新录制。');
    onState?.('processing');
    tracePractice('record-stop', { reason });
    // A recorder that refuses the command may send no stop event, so there is no point in waiting
    // for the limit.
    if (!tryStop(recorder)) fail('录音未能完成，请重新录制。');
  };

  const beginCapture = (readLevel: () => number) => {
    // A stop can come between `recorder.start()` and the start event. Going on would replace the
    // limit for stopping with the one for recording, and report "recording" after "processing".
    if (stopReason !== undefined) return;
    const startedAt = performance.now();
    const measure = () => {
      onLevel?.(Math.min(1, readLevel() * METER_GAIN));
      onTime?.(performance.now() - startedAt);
    };
    started = true;
    meter.hold(lifetime.every(METER_INTERVAL, measure));
    // Replaces the limit for the start. It calls `stop` and not `fail`, because a take that
    // reaches the limit is kept.
    deadline.hold(lifetime.after(RECORDING_LIMIT, () => stop('limit')));
    onState?.('recording');
    tracePractice('record-start');
  };

  // Needs the context open, so the lifetime must not end before the decoding has.
  const checkTake = async (context: AudioContext, chunks: Blob[], type = '') => {
    meter.clear();
    // Repeated here for a recorder that stops without `stop`. After a regular stop the listener
    // hears "processing" twice.
    onState?.('processing');
    if (!started || (stopReason !== 'user' && stopReason !== 'limit')) {
      return fail('录音已被设备或系统中断，请重新开始；不会自动继续录音。');
    }
    failAfter(STEP_LIMIT, PROCESSING_TIMED_OUT);
    const blob = new Blob(chunks, { type });
    tracePractice('record-data-ready', { bytes: blob.size, chunks: chunks.length });
    try {
      const quality = recordingQuality(await context.decodeAudioData(await blob.arrayBuffer()));
      if (quality.valid) end({ status: 'valid', blob, durationMs: quality.durationMs });
      else fail(quality.error);
    } catch (failure) {
      // Decoding may fail after a cancel or a timeout. That is not traced, and `fail` then has no
      // effect.
      if (!lifetime.ended) tracePractice('record-decode-error', { name: failureName(failure) });
      fail('录音无法回放，请重新录制。');
    }
  };

  const record = (context: AudioContext, stream: MediaStream, releaseStream: () => void): MediaRecorder => {
    const level = openLevelMeter(context, stream, METER_WINDOW);
    lifetime.add(level.close);
    const { recorder: made, mimeType } = openRecorder(stream);
    tracePractice('record-recorder-ready', { mimeType: made.mimeType });
    const chunks: Blob[] = [];
    // The microphone is closed before the decoding begins, so it does not stay open while the take
    // is checked.
    const finish = () => {
      releaseStream();
      void checkTake(context, chunks, made.mimeType || mimeType);
    };
    for (const track of stream.getAudioTracks()) lifetime.listen(track, 'ended', () => stop('track-ended'));
    // The platform delivers the last data before its stop event, so `chunks` is complete when
    // `finish` runs.
    lifetime.listen(made, 'dataavailable', ({ data }: BlobEvent) => data.size > 0 && chunks.push(data));
    lifetime.listen(made, 'error', ({ error }: ErrorEvent) => {
      tracePractice('recorder-error', { name: failureName(error) });
      fail('录音设备发生错误，请重试；已开启权限不代表本次录音成功。');
    });
    lifetime.listen(made, 'start', () => beginCapture(level.read), { once: true });
    lifetime.listen(made, 'stop', finish, { once: true });
    return made;
  };

  // Everything up to the request for the microphone runs inside the caller's call, so a context
  // opened from a tap still counts as opened by the learner.
  const setUp = async () => {
    const context = openAudioContext();
    lifetime.add(() => closeAudioContext(context));
    failAfter(GRANT_LIMIT, '录音准备超时。请确认系统授权后，再点击开始录音。');
    const stream = await requestMicrophone();
    // If the permission comes after the end, this releases the stream at once.
    const releaseStream = lifetime.add(() => releaseMediaStream(stream));
    // The take may have been stopped, cancelled or timed out during the system's question. No
    // recorder may be made then.
    if (lifetime.ended) return;
    tracePractice('record-stream-ready');
    // A track that has already ended sends no further event, so the listener in `record` would
    // miss it.
    if (!isLive(stream)) throw new Error('麦克风连接已中断，请重新录制。');
    // Assigned before the start, so that `stop` and `end` can reach the recorder from then on.
    recorder = record(context, stream, releaseStream);
    failAfter(STEP_LIMIT, '录音未能开始，请重新准备麦克风。');
    recorder.start();
  };

  onState?.('preparing');
  tracePractice('record-request');
  setUp().catch((failure: unknown) => {
    if (!lifetime.ended) tracePractice('record-error', { name: failureName(failure) });
    fail(failureMessage(failure, '暂时无法启用麦克风，请重试。'));
  });
  return { done, stop, cancel: () => end({ status: 'cancelled' }) };
};
