// Practising one sentence of the learn page: opening the panel, recording a take, and having it scored.

import type { ClickRule, Commands } from '../../core/clicks';
import { tracePractice } from '../../core/diagnostics';
import { focusQuietly } from '../../core/elements';
import { lazy } from '../../core/values/lazy';
import { createLifetime, createSlot } from '../../core/lifetime';
import { coverPage, uncoverPage } from '../../core/routing/covers';
import { failureCode, failureMessage } from '../../core/session/transport';
import { trapModalFocus } from '../../core/shell/focus';
import { showToast } from '../../core/shell/toast';
import { state } from '../../core/state';
import { isOneOf } from '../../core/values/outside';
import { standsAtExcerpt } from '../../player/excerpt';
import { refreshSentenceActive } from '../../player/learn/cue_following';
import { getCurrentCues } from '../../player/learn/cues';
import { returnToFilm } from '../../player/learn/media/progress_recorder';
import { clearMiniPlayer } from '../../player/learn/picture/mini_player';
import { selectPracticeCue } from '../../player/learn/practice_selection';
import { learningVideo, shownPage } from '../../player/learn/shown_page';
import { createPracticeRecording, type PracticeRecording } from '../recording/microphone_take';
import { refusedTakeCodes } from '../scoring/assessment_failures';
import { assessLegacyTake } from '../scoring/legacy_assessment';
import {
  focusPanel,
  refreshPronunciationPanel,
  setPronunciationPlayback,
  showElapsed,
  showLevel,
} from './panel_drawing';
import { playOriginal, playTake, silencePage, stopPronunciationSourcePlayback } from './panel_playback';
import { panelIsBusy, pronunciationRecordForCue, type PronunciationStage } from './panel_view';

/**
 * The last valid take. `stage` is the stage to which the panel returns when a later recording or
 * scoring ends without a result, so a refusal is remembered with the take it concerns.
 */
interface HeldTake {
  blob: Blob;
  durationMs: number;
  audio: () => HTMLAudioElement;
  stage: 'recorded' | 'refused';
}

/** The recording or scoring that is under way. Once it is cleared, its results are dropped. */
const attempt = createSlot();
/**
 * Holds the function that revokes the object URL of the current take, so the URL lives as long as
 * the take can be played.
 */
const takeAddress = createSlot();
/**
 * Set only while a recorder runs. The stop command and interruptSentencePanel reach the recorder
 * through it.
 */
let recording: PracticeRecording | undefined;
let take: HeldTake | undefined;
let focusBefore: HTMLElement | null = null;

/**
 * Changes the state and redraws in one step. Leaving out `error` clears the message of the stage
 * before.
 */
const enterStage = (stage: PronunciationStage, error = ''): void => {
  Object.assign(state, { pronunciationStage: stage, pronunciationError: error });
  refreshPronunciationPanel();
};

/**
 * A new take starts as 'recorded', so the refusal of an earlier one does not carry over. The audio
 * element is created on first playback. The flag in the state tells the view that a take exists,
 * as `take` itself is private to this module.
 */
const holdTake = ({ blob, durationMs }: Pick<HeldTake, 'blob' | 'durationMs'>): void => {
  const address = URL.createObjectURL(blob);
  takeAddress.hold(() => URL.revokeObjectURL(address));
  take = { blob, durationMs, audio: lazy(() => new Audio(address)), stage: 'recorded' };
  state.pronunciationRecordingValid = true;
};

/**
 * The attempt is cleared first, so that a recording or scoring still under way does not write into
 * the state that is reset below. Nothing is redrawn here; both callers do that after setting the
 * cue index.
 */
const resetPronunciationAttempt = (): void => {
  attempt.clear();
  stopPronunciationSourcePlayback();
  takeAddress.clear();
  take = undefined;
  Object.assign(state, {
    pronunciationStage: 'idle',
    pronunciationError: '',
    pronunciationResult: null,
    pronunciationRecordingValid: false,
  });
};

/**
 * A cue without English text, an index outside the list and NaN all end in the toast, before
 * anything has been changed.
 */
export const openPronunciationPanel = (cueIndex: number): void => {
  if (!getCurrentCues()[cueIndex]?.en) return showToast('当前句子暂无可用英文字幕');
  resetPronunciationAttempt();
  silencePage();
  // Must be read before focusPanel moves the focus, since closePronunciationPanel returns it to
  // this element.
  focusBefore = document.querySelector(':focus');
  selectPracticeCue(cueIndex);
  Object.assign(state, { pronunciationCueIndex: cueIndex, activeCue: cueIndex, miniPlayerAutoFollowSuppressed: true });
  clearMiniPlayer();
  refreshSentenceActive();
  refreshPronunciationPanel();
  focusPanel();
  coverPage(focusPanel, { isOpen: () => state.pronunciationCueIndex >= 0, close: closePronunciationPanel });
};

/**
 * Does nothing when the panel is already closed, so repeated calls neither move the focus nor
 * uncover the page twice.
 */
export const closePronunciationPanel = (): void => {
  if (state.pronunciationCueIndex < 0) return;
  resetPronunciationAttempt();
  const media = learningVideo();
  if (media && standsAtExcerpt(media)) returnToFilm(media);
  // The index -1 makes the view return false. The redraw comes before the focus is given back, so
  // that the focus goes to the page after the panel has been taken away.
  Object.assign(state, { pronunciationCueIndex: -1, miniPlayerAutoFollowSuppressed: false });
  refreshPronunciationPanel();
  focusQuietly(focusBefore);
  focusBefore = null;
  uncoverPage();
};

/** The earlier take stays until the new one has a valid sound. */
const startPronunciationRecording = async (): Promise<void> => {
  // Each attempt has its own lifetime, whose end is held in the slot. Clearing the slot cancels
  // the recorder and makes the checks of `ended` below drop what still arrives.
  const lifetime = createLifetime();
  attempt.hold(lifetime.end);
  silencePage();
  // The old score goes at once, but `take` and its valid flag are left alone, so a failed
  // recording does not cost the learner the earlier one.
  Object.assign(state, { pronunciationResult: null, pronunciationElapsedMs: 0 });
  const started = createPracticeRecording({
    onState: (stage) => lifetime.ended || enterStage(stage),
    onLevel: showLevel,
    onTime: showElapsed,
  });
  recording = started;
  lifetime.add(started.cancel);

  const outcome = await started.done;
  // Another recording may have taken the variable during the wait, so only the own one is removed.
  // This comes before the check of the lifetime, because a cancelled recorder must be forgotten
  // too.
  if (recording === started) recording = undefined;
  if (lifetime.ended) return;
  if (outcome.status === 'valid') holdTake(outcome);
  // A valid outcome has just replaced `take`, which gives 'recorded'. After an error the stage
  // comes from the earlier take: 'refused' if that one was refused, or 'idle' if there is none.
  enterStage(take?.stage ?? 'idle', outcome.status === 'error' ? outcome.error : '');
};

/**
 * The take is passed in, so a refusal is noted on the very take that was sent. Course, cue and
 * index are read before the wait; if course or cue is missing, the stage stays as it was.
 */
const submitPronunciation = async (held: HeldTake): Promise<void> => {
  const { blob, durationMs } = held;
  const course = shownPage()?.course;
  const cueIndex = state.pronunciationCueIndex;
  const cue = getCurrentCues()[cueIndex];
  if (!course || !cue) return;
  const lifetime = createLifetime();
  attempt.hold(lifetime.end);
  stopPronunciationSourcePlayback();
  // Read before the request, so it is the best score from before this attempt. 0 stands for no
  // earlier score.
  state.pronunciationPreviousBest = pronunciationRecordForCue(course, cueIndex)?.bestScore ?? 0;
  enterStage('assessing');

  const sentence = { courseId: course.id, cueIndex, referenceText: cue.en, translation: cue.zh, start: cue.start };
  try {
    const { result } = await assessLegacyTake({ ...sentence, durationMs, blob }, lifetime.signal);
    state.pronunciationResult = result;
    enterStage('result');
  } catch (failure) {
    // Ending the attempt also aborts the signal, and the failure this causes must not be drawn as
    // an error in a panel that was closed or reset.
    if (lifetime.ended) return;
    // A refusal code marks the take for good, which removes the submit button. After other
    // failures the stage stays 'recorded', and the same take can be sent again.
    if (isOneOf(refusedTakeCodes, failureCode(failure))) held.stage = 'refused';
    enterStage(held.stage, failureMessage(failure, '发音评分暂时失败，可先回放录音或稍后重试。'));
  }
};

/**
 * The test runs at each click, not when the command table is built. A click in a busy stage does
 * nothing.
 */
const whenIdle = (act: () => unknown) => () => !panelIsBusy() && act();

const withTake = (act: (held: HeldTake) => unknown) => whenIdle(() => take && act(take));

/**
 * Closing and stopping the recording are not wrapped in whenIdle, because they must work in busy
 * stages. The comparison plays the take only if playOriginal resolves to a truthy value.
 */
export const sentencePanelCommands: Commands = {
  closePronunciation: closePronunciationPanel,
  playPronunciationOriginal: whenIdle(playOriginal),
  startPronunciationRecording: whenIdle(startPronunciationRecording),
  stopPronunciationRecording: () => recording?.stop('user'),
  playPronunciationRecording: withTake(({ audio }) => playTake(audio())),
  comparePronunciation: withTake(async ({ audio }) => (await playOriginal()) && playTake(audio())),
  submitPronunciation: withTake(submitPronunciation),
};

export const sentencePanelRules: ClickRule[] = [
  {
    name: 'pronunciation-stop-playback',
    selector: '[data-action="stopPronunciationPlayback"]',
    act: () => {
      stopPronunciationSourcePlayback();
      setPronunciationPlayback('播放已停止');
    },
  },
  {
    name: 'cue-shadow',
    selector: '[data-cue-shadow]',
    // The click is kept from its default action and from handlers further out, so it only opens
    // the panel.
    act: ({ dataset }, event) => {
      event.preventDefault();
      event.stopPropagation();
      openPronunciationPanel(Number(dataset.cueShadow));
    },
  },
];

/**
 * Called for keys whether or not the panel is open, hence the first check. Keys other than Escape
 * go to the focus trap.
 */
export const handlePronunciationDialogKey = (event: KeyboardEvent): void => {
  if (state.pronunciationCueIndex < 0) return;
  if (event.key !== 'Escape') return void trapModalFocus(event, '.pronunciation-panel');
  event.preventDefault();
  closePronunciationPanel();
};

/**
 * The recorder is stopped, not cancelled. The attempt lives on, so startPronunciationRecording
 * still receives an outcome and leaves the busy stage. A scoring under way is not touched.
 */
export const interruptSentencePanel = (): void => {
  stopPronunciationSourcePlayback();
  tracePractice('media-interrupted');
  recording?.stop('interrupted');
};
