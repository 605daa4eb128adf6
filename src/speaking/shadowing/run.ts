// A running session. For each sentence it plays the original, records the learner and sends the take to be scored. All
// of that belongs to the current phase. A pause, a skip or a restart ends the phase and cancels its waits and timers,
// so its loop never changes the session again.

import { tracePractice } from '../../core/diagnostics';
import { createLifetime, createSlot, every, type Lifetime } from '../../core/lifetime';
import { releaseMediaElement, suspendMediaTransfer } from '../../core/media/media_elements';
import { cancellation, isCancelled } from '../../core/session/transport';
import { createAssessmentQueue } from './assessment_queue';
import { scoredAttempts, type PracticeAttempt } from './attempts';
import { sleep, waitWithin } from '../phase_waits';
import type { PracticeCue } from './practice_cues';
import { createMicrophone, recordingFailureLine } from './sentence/microphone';
import { playOriginal } from './sentence/original';
import { createPictureSwitch } from './sentence/picture_tracks';
import { recordTake } from './sentence/take';
import {
  openRound,
  type ContinuousReadingAdapter,
  type ContinuousReadingSession,
  type ContinuousReadingStage,
  type ShadowingTake,
} from './session';

const ACCESS_POLL = 100;
const BETWEEN_SENTENCES = 120;
const MANUAL_IDLE = 30_000;
const SLOW_RATE = 0.75;

export const ACCESS_REFUSED = '播放授权已失效，请返回播放器重新连接。';
const ACCESS_LOST = '播放授权已失效，麦克风已关闭。请返回播放器重新连接。';

interface RunOptions {
  adapter: ContinuousReadingAdapter;
  video: HTMLMediaElement;
  permitted: () => boolean;
  /** Draws the session in its current state. */
  draw: () => void;
  showLevel: (level: number) => void;
}

export const createRun = (session: ContinuousReadingSession, options: RunOptions) => {
  const { adapter, video, permitted, draw, showLevel } = options;
  const microphone = createMicrophone(permitted, () => pause('麦克风连接已中断，请检查后继续。'));
  const picture = createPictureSwitch(video);
  const accessPoll = createSlot();
  const idleRelease = createSlot();
  let phase = createLifetime();
  /** Leads on when the stage waits for the learner: to start the take, to end it, or to go to the next sentence. */
  let proceed: (() => void) | undefined;

  const openQueue = () =>
    createAssessmentQueue(
      (attempt, audio, signal) => adapter.assess(session.course, attempt, audio, signal),
      () => session.stage === 'report' && draw(),
    );
  let queue = openQueue();

  const scheduleManualIdle = () => {
    const waits = session.manual && (session.stage === 'waiting' || session.stage === 'done');
    if (!waits || !microphone.isHeld()) return idleRelease.clear();
    const release = () => {
      microphone.release();
      tracePractice('continuous-manual-idle-release');
    };
    idleRelease.hold(phase.after(MANUAL_IDLE, release));
  };

  const setStage = (stage: ContinuousReadingStage, label?: string) => {
    const { cues, index } = session;
    Object.assign(session, { stage, label, replaying: false });
    tracePractice('continuous-stage', { stage, index, time: video.currentTime, ready: video.readyState });
    scheduleManualIdle();
    draw();
    const cue = cues[index];
    if (cue) adapter.onCueChange?.({ ...cue }, { stage, index, total: cues.length });
  };

  const stopPhase = ({ keepMicrophone = false } = {}) => {
    phase.end();
    phase = createLifetime();
    proceed = undefined;
    microphone.mute();
    video.pause();
    if (!keepMicrophone) microphone.release();
  };

  /** The scoring goes on. The sentence will begin again with its original. */
  const pause = (notice = '已暂停，继续时从本句原声重新开始。') => {
    if (session.stage === 'report') return;
    stopPhase();
    suspendMediaTransfer(video);
    session.notice = notice;
    setStage('paused');
  };

  /** Downloads nothing while the learner reads the report. */
  const finish = () => {
    accessPoll.clear();
    stopPhase();
    picture.switchOn();
    session.stage = 'report';
    session.elapsedMs = Date.now() - session.startedAt;
    session.parkedSource = video.getAttribute('src') || session.parkedSource;
    Object.assign(video.dataset, { userRequestedPlay: 'false', restorePending: 'true' });
    releaseMediaElement(video);
    draw();
  };

  const holdReplay = (take?: Blob) => {
    if (session.replayAddress) URL.revokeObjectURL(session.replayAddress);
    session.replayAddress = take ? URL.createObjectURL(take) : '';
  };

  const offerToHost = async (cue: PracticeCue, take: ShadowingTake) => {
    try {
      await adapter.onRecorded?.({ ...cue }, take);
    } catch {
      adapter.notify?.('录音作品未能保存，连续练习仍可继续。');
    }
  };

  const keepTake = (cue: PracticeCue, take: ShadowingTake) => {
    const attempt: PracticeAttempt = { ...cue, durationMs: take.durationMs, status: 'silent' };
    session.attempts.push(attempt);
    if (!take.heard) return;
    holdReplay(take.blob);
    void offerToHost(cue, take);
    if (session.canScore) queue.add(attempt, take.blob);
    else Object.assign(attempt, { status: 'unscored', error: '本轮未启用评分。' });
  };

  const assertPermission = () => {
    if (!permitted()) throw new Error(ACCESS_REFUSED);
  };

  const listenTo = (cue: PracticeCue, signal: AbortSignal): Promise<void> => {
    const { recoverOriginal } = adapter;
    assertPermission();
    if (!video.getAttribute('src') && session.parkedSource) video.src = session.parkedSource;
    return playOriginal(cue, signal, {
      media: video,
      rate: session.slow ? SLOW_RATE : session.returnRate,
      index: session.index,
      picture,
      freshAddress: recoverOriginal && (() => recoverOriginal(session.course, signal)),
      onLabel: (label) => setStage('original', label),
    });
  };

  const waitForLearner = (signal: AbortSignal): Promise<void> =>
    waitWithin(signal, (wait) => {
      proceed = wait.resolve;
      wait.add(() => (proceed = undefined));
    });

  const practise = async (cue: PracticeCue, { signal }: Lifetime) => {
    // The phase may end just after the wait is over and before the loop goes on.
    const step = async <Result>(work: Promise<Result>): Promise<Result> => {
      const result = await work;
      if (signal.aborted) throw cancellation();
      return result;
    };

    Object.assign(session, { advanceAfterRecording: false, completedIndex: -1, notice: '', help: undefined });
    setStage('original', '正在准备原声…');
    // If the microphone is parked already there is no wait, and the request to play still counts as the learner's tap.
    if (microphone.isAwake()) await step(microphone.park(signal));
    await step(listenTo(cue, signal));

    if (session.manual) {
      setStage('waiting');
      await step(waitForLearner(signal));
    }
    assertPermission();
    setStage(microphone.isHeld() ? 'gap' : 'preparing');
    const capture = await step(microphone.take(signal));

    assertPermission();
    setStage('recording');
    const take = await step(
      recordTake(cue, signal, {
        ...capture,
        onStart: (endTake) => (proceed = endTake),
        onLevel: showLevel,
        onSaving: () => setStage('saving', '正在保存本句录音…'),
      }),
    );
    proceed = undefined;
    keepTake(cue, take);
    await step(microphone.park(signal));

    session.completedIndex = session.index;
    session.notice = take.heard ? '录音已保存，可回听、重录或进入下一句。' : '未录到有效声音，可重录或进入下一句。';
    setStage('done', take.heard ? '本句录音已完成' : '未录到有效声音');
    const waitsForLearner = session.manual && !session.advanceAfterRecording;
    await step(waitsForLearner ? waitForLearner(signal) : sleep(BETWEEN_SENTENCES, signal));
  };

  const checkAccess = () => {
    if (session.stage !== 'paused' && !permitted()) pause(ACCESS_LOST);
  };

  /** Starts the current sentence with its original. Never fails. Settles when this pass stops. */
  const resume = async (): Promise<void> => {
    if (session.stage === 'report') return;
    if (!permitted()) return pause(ACCESS_LOST);
    if (adapter.canPractice && !accessPoll.filled) accessPoll.hold(every(ACCESS_POLL, checkAccess));
    stopPhase({ keepMicrophone: true });
    const ownPhase = phase;
    try {
      for (let cue = session.cues[session.index]; cue; cue = session.cues[(session.index += 1)]) {
        await practise(cue, ownPhase);
        if (ownPhase.ended) return;
      }
      finish();
    } catch (failure) {
      if (!ownPhase.ended && !isCancelled(failure)) pause(recordingFailureLine(failure));
    }
  };

  return {
    session,
    resume,
    pause,
    finish,
    setStage,
    stopPhase,
    prepareAudioContext: microphone.prepareAudioContext,
    /** For work that has to stop at the next pause, skip or restart. */
    phase: () => phase,
    awaitsLearner: () => proceed !== undefined,
    proceed: () => proceed?.(),
    /** Begins a new round with some sentences of this one. Takes without a score yet will get none. */
    retry: (cueIndexes: readonly number[]) => {
      const cues = cueIndexes.flatMap((wanted) => session.cues.filter(({ cueIndex }) => cueIndex === wanted));
      if (cues.length === 0) return;
      const scored = scoredAttempts(session.attempts);
      const previousScores = new Map(scored.map(({ attempt, scores }) => [attempt.cueIndex, scores.overall]));
      queue.close();
      queue = openQueue();
      Object.assign(session, openRound(cues, previousScores), { stage: 'paused', completedIndex: -1 });
      void resume();
    },
    dispose: () => {
      accessPoll.clear();
      stopPhase();
      picture.switchOn();
      queue.close();
      holdReplay();
    },
  };
};

export type Run = ReturnType<typeof createRun>;
