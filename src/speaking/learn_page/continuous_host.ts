// The learn page as a host of continuous shadowing. Unlike the source player, it sends every take to be scored.

import { refreshCourseMedia } from '../../accounts/course_media';
import { noteCourseHeard } from '../../accounts/progress/progress_sync';
import { takePendingPreparation } from '../../catalogue/continuous/library';
import type { Course } from '../../catalogue/course';
import { currentCourse } from '../../catalogue/legacy_library';
import { preferredPlaybackUrl } from '../../catalogue/media_address';
import { focusQuietly } from '../../core/elements';
import { lazy } from '../../core/values/lazy';
import { listen } from '../../core/lifetime';
import { cancellation, failureMessage } from '../../core/session/transport';
import { showToast } from '../../core/shell/toast';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { startPlaybackLease, stopPlaybackLease } from '../../player/learn/media/lease';
import { stopReader } from '../../player/learn/media/speech_reader';
import { clearVideoStartupWatchdog } from '../../player/learn/media/watchdogs';
import { aiChatContext, requestAiChat } from '../../study/chat_request';
import { assessLegacyTake } from '../scoring/legacy_assessment';
import { createContinuousReading, START_FAILED } from '../shadowing/engine';
import type { ContinuousReadingAdapter, HelpKind, ShadowingCourse } from '../shadowing/session';
import { closePronunciationPanel } from './sentence_panel';

/**
 * Each question forbids claims about sound, because the request carries only the text of the
 * sentence and its translation, no recording.
 */
const helpQuestions: Record<HelpKind, string> = {
  linking: '请简洁解释本句可能出现的连读、弱读和重音。你没有听到原音，不要声称已分析原音。',
  practice: '请为本句提供简洁的意群划分和跟读步骤，不要虚构我的发音问题。',
};

/**
 * Gives the open course, and fails if it is not the shadowed one any more. It is called again
 * after a wait, because the learner may have moved on meanwhile.
 */
const requireOpen = ({ id }: ShadowingCourse): Course => {
  const course = currentCourse();
  if (course?.id !== id) throw new Error('课程已切换，请重新进入跟读。');
  return course;
};

/**
 * Renews the media of the course, then the playback lease, and gives the address to play from.
 * Each step that fails throws, so an address is returned only for a course that is still open.
 */
const recoverOriginal = async (shadowed: ShadowingCourse, signal: AbortSignal): Promise<string> => {
  const renewed = await refreshCourseMedia(requireOpen(shadowed), { background: true });
  // The renewal is not given the signal, so a cancellation during it is noticed only here.
  if (signal.aborted) throw cancellation('Cancelled');
  if (!renewed) throw new Error('原声连接恢复失败，请检查网络后重试。');
  // Read afresh after the wait, so that the address below comes from the course as it is now.
  const course = requireOpen(shadowed);
  // Listens only while the lease is being started. It is removed on success and on failure alike,
  // so a later abort does not end a lease already in use through this listener.
  const unlisten = listen(signal, 'abort', () => void stopPlaybackLease());
  const leased = await startPlaybackLease({ force: true }).finally(unlisten);
  if (!leased) throw new Error('播放已取消，请重新进入跟读。');
  return preferredPlaybackUrl(course.videoPath);
};

const adapter: ContinuousReadingAdapter = {
  notify: showToast,
  recoverOriginal,
  onCueChange: (_cue, { stage }) => {
    // A sentence counts towards progress when its recording stage begins, not when it is merely
    // shown or played.
    if (stage === 'recording') noteCourseHeard(state.currentId);
  },
  // Clears the page for shadowing: the start-up watchdog, the sentence panel and the reading voice
  // must not go on beside it.
  prepare: () => {
    clearVideoStartupWatchdog();
    closePronunciationPanel();
    stopReader();
  },
  restorePlayer: (videoTime, speed) => {
    // Must be asked before the redraw, which replaces the entry button and loses its focus.
    const cameFromEntry = document.querySelector('[data-cr-start]:focus') !== null;
    // Takes over the position and speed of the shadowing, with the video paused.
    Object.assign(state, { videoTime, speed, videoPlaying: false });
    render();
    // The pressed entry has gone when the redraw notes the focus, so the new one gets it here.
    if (cameFromEntry) focusQuietly(document.querySelector<HTMLElement>('[data-cr-start]'));
  },
  // A missing translation is sent as an empty text and a missing duration as 0. The signal goes
  // along, so the scoring can be cancelled.
  assess: async ({ id: courseId }, { cueIndex, en, zh = '', start, durationMs = 0 }, blob, signal) => {
    const take = { courseId, cueIndex, referenceText: en, translation: zh, start, durationMs, blob };
    return (await assessLegacyTake(take, signal)).result;
  },
  sentenceHelp: async (course, { en, zh }, kind) => {
    const { message } = await requestAiChat(helpQuestions[kind], aiChatContext(course, en, zh));
    // An answer of nothing but spaces counts as a failure instead of being shown as empty help.
    if (!message.trim()) throw new Error('AI 未返回内容');
    return message;
  },
};

/**
 * The engine is made on first use, and every entry below shares the same one.
 */
export const continuousReading = lazy(() => createContinuousReading(adapter));

/** Starts with the sentence at the present position. */
export const startContinuousReading = (): void => {
  continuousReading()
    .start(false)
    .catch((failure: unknown) => showToast(failureMessage(failure, START_FAILED)));
};

/**
 * The pending preparation is taken only if the entry is on the page. The order of the test
 * matters: otherwise it could be used up on a page that cannot open it.
 */
export const openPendingContinuousPreparation = (): void => {
  const canStart = state.view === 'learn' && document.querySelector('[data-cr-start]') !== null;
  if (canStart && takePendingPreparation(state.currentId)) continuousReading().prepare();
};
