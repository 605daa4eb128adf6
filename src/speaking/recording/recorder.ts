// The recorder widget: one take of a sentence or a word, which can be heard at once and, if the host offers it, scored.

import { answerClicks, onFirstTap } from '../../core/clicks';
import { focusQuietly, partOf } from '../../core/elements';
import type { PracticeKind, PronunciationReply } from '../../core/learning/pronunciation';
import { createLifetime, createSlot, type Dispose } from '../../core/lifetime';
import { elementFrom } from '../../core/markup';
import { claimForeground } from '../../core/media/audio_runtime';
import { joinPage, releaseMediaElement } from '../../core/media/media_elements';
import { audioOutputIssue, stopEnglishAudio } from '../../words/speech';
import { createAssessmentCelebration } from '../results/celebration';
import { createRecordingAssessment, type AssessmentState } from '../scoring/assessment_controller';
import { assessmentServiceFailure, GAP_LIFETIME } from '../scoring/assessment_failures';
import { recordingReference, sameRecordingReference, type RecordingReference } from '../scoring/reference';
import type { Assess } from '../scoring/source_assessment';
import { drawRecorder, takeAudio, type RecorderState } from './recorder_view';
import { createTakeCapture, INVITATION, isCapturing, TAKE_READY, type RecorderTake } from './take_capture';

export interface RecorderOptions {
  kind?: PracticeKind;
  /** By default a sentence has as long as a beginner needs. */
  maxSeconds?: number;
  /** The current sentence or word of the host. */
  getReference?: () => Partial<RecordingReference> | undefined;
  assess?: Assess;
  /** The reason why scoring is unavailable. Empty if it is available. */
  assessmentUnavailable?: () => string;
  assessmentTimeoutMs?: number;
  /** The way to the host's next sentence. Undefined on the last one. */
  next?: () => (() => void) | undefined;
  /** Called so that the host can silence its own sounds. */
  beforeRecord?: () => void;
  /** Also called before a scoring request. */
  beforeReplay?: () => void;
  onRecorded?: (audio: HTMLAudioElement, take: RecorderTake) => void;
  onAssessment?: (reply: PronunciationReply, reference: RecordingReference) => void;
  onAssessmentState?: (state: AssessmentState) => void;
  onState?: (state: RecorderState) => void;
}

/** Calling it ends the widget. */
export interface Recorder extends Dispose {
  start: () => void;
  /** Ends a recording and keeps its take, or cancels a start. */
  stop: () => void;
  replay: () => void;
  pauseReplay: () => void;
  take: () => RecorderTake | null;
  assess: () => Promise<PronunciationReply | null>;
  /** Call it when the current sentence or word changes. Says whether the take belongs to it. */
  syncReference: () => boolean;
  referenceMatches: () => boolean;
}

const OUTDATED = '上次录音已保留；测评当前内容需重新录音。';

const createTakePlayer = (root: HTMLElement, audio: HTMLAudioElement, showStatus: (text: string) => void) => {
  const source = createSlot();
  let plays = 0;
  return {
    /** Without a take, the element releases the last one. */
    load: (take?: RecorderTake) => {
      source.clear();
      if (!take) return releaseMediaElement(audio);
      const address = URL.createObjectURL(take.blob);
      source.hold(() => URL.revokeObjectURL(address));
      joinPage(audio, root);
      audio.src = address;
      audio.load();
    },
    play: async () => {
      const mine = (plays += 1);
      const playing = audioOutputIssue() ? '正在回放 · 媒体音量为 0，调高音量即可听到。' : '正在播放你的录音…';
      audio.volume = 1;
      audio.muted = false;
      window.__qlwAudioRuntime?.preparePlayback();
      if (audio.readyState >= audio.HAVE_METADATA) audio.currentTime = 0;
      const status = await audio.play().then(
        () => playing,
        () => '回放失败，请检查媒体音量后重试；录音仍在本页。',
      );
      if (mine === plays) showStatus(status);
    },
    pause: () => {
      plays += 1;
      // The code that asks for quiet shows a message of its own, but the recorder must no longer say that the take
      // plays.
      if (!audio.paused) showStatus(TAKE_READY);
      audio.pause();
    },
  };
};

/** `root` is the element with the attribute `data-voice-practice`. */
export const mountRecorder = (root: HTMLElement, options: RecorderOptions = {}): Recorder => {
  const { kind = 'sentence', getReference } = options;
  const lifetime = createLifetime();
  const audio = elementFrom<HTMLAudioElement>(takeAudio());
  const statusLine = partOf(root, '[data-voice-status]');
  const gapTimer = createSlot();
  let rememberedGap = '';
  let scoredTake: string | undefined;
  let outdatedLine = OUTDATED;

  const showStatus = (text: string) => {
    if (!lifetime.ended) statusLine.textContent = text;
  };
  // On a small screen the lines under the buttons are out of sight, and after a failure the button would seem dead.
  const reveal = (line: string) => root.querySelector(line)?.scrollIntoView({ block: 'nearest' });
  const currentReference = () => recordingReference(getReference?.());
  const referenceMatches = () => sameRecordingReference(capture.take()?.reference, currentReference());
  const gapReason = () => rememberedGap || (options.assessmentUnavailable?.() ?? '');

  /** Without references, no take can be outdated. */
  const isOutdated = () => {
    const take = capture.take();
    return take !== null && (take.reference ?? currentReference()) !== null && !referenceMatches();
  };

  const refresh = () => {
    if (lifetime.ended) return;
    const take = capture.take();
    const state = {
      phase: capture.phase(),
      busy: assessment.busy(),
      hasTake: take !== null,
      matches: referenceMatches(),
    };
    drawRecorder(root, {
      ...state,
      kind,
      outdated: isOutdated(),
      scored: state.matches && !isCapturing(state.phase) && take?.takeId === scoredTake,
      hasNext: options.next?.() !== undefined,
      gap: gapReason(),
      assessment: assessment.state(),
    });
    options.onState?.(state);
  };

  const syncReference = () => {
    const matches = assessment.syncReference();
    if (isOutdated()) showStatus(outdatedLine);
    else if (statusLine.textContent === outdatedLine) showStatus(TAKE_READY);
    refresh();
    return matches;
  };

  const rememberGap = (failed: AssessmentState) => {
    const gap = assessmentServiceFailure(failed, kind);
    if (!gap) return;
    rememberedGap = gap.message;
    const forget = () => {
      rememberedGap = '';
      refresh();
    };
    gapTimer.hold(lifetime.after(GAP_LIFETIME, forget));
  };

  const start = (compatible = false) => {
    if (lifetime.ended || isCapturing(capture.phase()) || assessment.busy()) return;
    assessment.invalidate();
    player.pause();
    capture.start(compatible);
  };

  const makeRoom = (hook?: () => void) => {
    hook?.();
    stopEnglishAudio();
  };

  const replay = () => {
    if (lifetime.ended || !capture.take() || isCapturing(capture.phase())) return;
    claimForeground();
    makeRoom(options.beforeReplay);
    void player.play();
  };

  /** Whoever follows the large button has to record anew anyway, and needs no warning that the take is outdated. */
  const goOn = () => {
    assessment.invalidate();
    outdatedLine = INVITATION;
    options.next?.()?.();
  };

  const assess = async () => {
    if (lifetime.ended || assessment.busy()) return null;
    celebration.dismiss();
    player.pause();
    makeRoom(options.beforeReplay);
    // Done within the tap. Otherwise the fanfare could not play when the score arrives.
    celebration.prepare();
    const reply = await assessment.assess();
    if (!reply) celebration.stopSound();
    return reply;
  };

  const player = createTakePlayer(root, audio, showStatus);

  const capture = createTakeCapture({
    maxSeconds: options.maxSeconds,
    currentReference,
    showStatus,
    beforeRecord: () => makeRoom(options.beforeRecord),
    onPhase: refresh,
    onRefused: () => reveal('[data-voice-status]'),
    onFinished: (take) => {
      player.load(take ?? undefined);
      outdatedLine = OUTDATED;
      syncReference();
      if (take) options.onRecorded?.(audio, take);
    },
  });

  const celebration = createAssessmentCelebration({
    host: root,
    onClosed: () => focusQuietly(partOf(root, '[data-primary="true"]')),
    onReplay: replay,
    onRetry: start,
  });

  const assessment = createRecordingAssessment({
    getTake: capture.take,
    getReference,
    assess: options.assess,
    unavailable: gapReason,
    timeoutMs: options.assessmentTimeoutMs,
    onResult: (reply, reference) => {
      scoredTake = capture.take()?.takeId;
      options.onAssessment?.(reply, reference);
      celebration.show(reply, reference);
    },
    onState: (state) => {
      if (state.status === 'idle' || state.status === 'error') celebration.dismiss();
      if (state.status === 'error') rememberGap(state);
      // No take of such a text can be scored, so this one leads on as if it were.
      if (state.code === 'TEXT_UNFIT') scoredTake = state.takeId;
      options.onAssessmentState?.(state);
      refresh();
      if (state.status === 'error') reveal('[data-voice-assessment-status]');
    },
  });

  answerClicks(root, lifetime, {
    '[data-voice-stop]': onFirstTap(capture.stop),
    '[data-voice-replay]': replay,
    '[data-voice-assess]': assess,
    '[data-voice-next]': onFirstTap(goOn),
    '[data-voice-record-compatible]': () => start(true),
    '[data-voice-record]': onFirstTap(() => start()),
  });
  lifetime.listen(audio, 'ended', () => showStatus('回放结束，可以对照原声再练一遍。'));
  const interrupt = () => {
    const unused = capture.phase() === 'idle';
    capture.stop();
    player.pause();
    if (!unused) showStatus('录音已暂停，请回放检查或重新录制。');
  };
  lifetime.listen(window, 'qlw:media-interrupted', interrupt);
  // The microphone would also record another voice.
  lifetime.listen(window, 'bcn:foreground-audio', () => (isCapturing(capture.phase()) ? interrupt() : player.pause()));
  for (const stop of [celebration.dispose, assessment.dispose, capture.dispose, player.load]) lifetime.add(stop);
  refresh();

  return Object.assign(() => lifetime.end(), {
    start: () => start(),
    stop: capture.stop,
    replay,
    pauseReplay: player.pause,
    take: capture.take,
    assess,
    syncReference,
    referenceMatches,
  });
};
