// The hearing of a listening question, and telling the server truthfully how much of it was heard.

import { findAll, partOf } from '../../core/elements';
import { timeLabel2 } from '../../core/values/labels';
import { createSlot, wait } from '../../core/lifetime';
import { asRecord } from '../../core/values/outside';
import { hasDuration } from '../../player/media_waits';
import { audioOutputIssue } from '../../words/speech';
import { HEARD_SHARE } from './attempt';
import { render, showStatus } from './drawing';
import type { Playback } from './recording_player';
import { shownQuestion, type AssessmentScreen } from './screen_record';
import { postAction, runStep } from './steps';

/**
 * Plays the recording of the shown question and reports to the server that the hearing began and
 * how it ended. The play function locks the controls and waits for the sound to start; then the
 * report sends "listen-start" while the audio element is being followed, and "listen-end" or
 * "audio-issue" afterwards. Each report is a step of the screen, so the closing one waits until no
 * other step runs. When the playback's lifetime ends from outside, its ending is not reported.
 * This limit, in milliseconds, is how long the sound may stand still before it counts as broken.
 */
const STALL_LIMIT = 10_000;
/** Timers may fire a little early by the server's clock. */
const CLOCK_MARGIN = 30;

/**
 * These are also the names of the actions posted to the server.
 */
type Outcome = 'listen-end' | 'audio-issue';

const showAudioStatus = (root: HTMLElement, text: string, live = 'polite'): void => {
  const line = root.querySelector('[data-audio-status]');
  if (!line) return;
  line.setAttribute('aria-live', live);
  line.textContent = text;
};

/** From the tap to the end of the sound. A screen reader that read the line aloud would talk over the one hearing. */
const showSilently = (root: HTMLElement, text: string): void => showAudioStatus(root, text, 'off');

const showPosition = (root: HTMLElement, audio: HTMLAudioElement): void => {
  if (!hasDuration(audio)) return;
  const { duration } = audio;
  // Keeps the position within the duration, so the time left never turns negative. At 12.3 of 40
  // seconds, 27.7 are left and shown as 28.
  const time = Math.min(audio.currentTime, duration);
  Object.assign(partOf<HTMLProgressElement>(root, '[data-audio-progress]'), {
    hidden: false,
    max: duration,
    value: time,
  });
  partOf(root, '[data-audio-timing]').textContent =
    `${timeLabel2(time)} / ${timeLabel2(duration)} · 还剩约 ${Math.ceil(duration - time)} 秒`;
};

/** Resolves with how the playback came to its end, or with nothing when it was stopped from outside. */
const followPlayback = (root: HTMLElement, { audio, lifetime }: Playback, length: number) =>
  new Promise<Outcome | undefined>((resolve) => {
    const stall = createSlot();
    let furthest = 0;
    let isFinished = false;
    // A promise settles only once, so a second call, such as the one when the lifetime ends later,
    // changes nothing.
    const finish = (outcome?: Outcome) => {
      isFinished = true;
      stall.clear();
      resolve(outcome);
    };
    const expectProgress = () => stall.hold(lifetime.after(STALL_LIMIT, () => finish('audio-issue')));
    // The listeners belong to the lifetime and may outlast the outcome, so events after it are
    // ignored.
    const whileRunning = (types: string, handler: () => void) =>
      lifetime.listen(audio, types, () => isFinished || handler());
    const showPlaying = () => {
      showSilently(root, '正在播放，请听完后作答。');
      expectProgress();
    };

    lifetime.add(finish);
    whileRunning('timeupdate loadedmetadata', () => {
      // Only a new furthest position restarts the stall limit. Events that repeat an old position
      // do not hide a sound that is stuck.
      if (audio.currentTime > furthest) expectProgress();
      furthest = Math.max(furthest, audio.currentTime);
      showPosition(root, audio);
    });
    whileRunning('playing', showPlaying);
    whileRunning('waiting', () => showSilently(root, '正在缓冲原声…'));
    // Measured against the declared length, not the file's own duration. With 50 seconds declared,
    // an end at 40 or later is a full hearing, while a file that stops at 30 is an audio issue.
    whileRunning('ended', () => finish(audio.currentTime >= length * HEARD_SHARE ? 'listen-end' : 'audio-issue'));
    whileRunning('error', () => finish('audio-issue'));
    // Browsers also fire "pause" at the natural end, just before "ended". There audio.ended is
    // already true, so only a pause midway counts as an issue.
    whileRunning('pause', () => audio.ended || finish('audio-issue'));
    showPosition(root, audio);
    // The sound has started before this is called, so its first "playing" event may have passed
    // already. The line and the stall limit are therefore set going by hand.
    showPlaying();
  });

/** A click during a step is dropped, but a report of the hearing waits for its turn. */
const untilIdle = async (screen: AssessmentScreen): Promise<void> => {
  // A loop, because another step may have begun by the time this one resumes.
  while (screen.runningStep) await screen.runningStep;
};

const reportHearing = async (screen: AssessmentScreen, playback: Playback, length: number): Promise<void> => {
  const { root } = screen;
  const { lifetime } = playback;
  // Following begins before the request, so that an end or an error during it is not missed.
  const ending = followPlayback(root, playback, length);
  let acknowledgedAt: number | undefined;
  await runStep(screen, async () => {
    // A redraw for this reply would stop the sound.
    await postAction(screen, 'listen-start', {}, false).catch((failure: unknown) => {
      // Draws the question again to undo the locked controls, unless the playback was already
      // stopped from outside. The failure is passed on to the step.
      if (!lifetime.ended) render(screen);
      throw failure;
    });
    acknowledgedAt = performance.now();
  });
  const outcome = await ending;
  // Without an acknowledged start there is no hearing to close.
  if (!outcome || acknowledgedAt === undefined) return;
  showAudioStatus(root, '正在保存进度…');

  // The sound may run ahead of the acknowledgement. For 50 seconds declared, 40 must pass after
  // it; if the end comes at 39.5, the report waits 500 ms plus the margin.
  const tooEarlyBy = acknowledgedAt + length * HEARD_SHARE * 1000 - performance.now();
  if (outcome === 'listen-end' && tooEarlyBy > 0) await wait(tooEarlyBy + CLOCK_MARGIN);
  await untilIdle(screen);
  // The learner may have skipped or left during the waits above.
  if (lifetime.ended) return;
  await runStep(screen, async () => {
    await postAction(screen, outcome).catch((failure: unknown) => {
      showAudioStatus(root, '播放已结束，进度尚未保存。');
      throw failure;
    });
    if (outcome === 'audio-issue') showAudioStatus(root, '原声播放中断。可以重试，也可跳过本题。');
  });
};

export const playQuestionAudio = async (screen: AssessmentScreen): Promise<void> => {
  const { root, player } = screen;
  const recording = shownQuestion(screen)?.audio;
  if (!recording || screen.runningStep) return;
  const outputIssue = audioOutputIssue();
  if (outputIssue) return showAudioStatus(root, outputIssue);

  showStatus(screen, '');
  const controls =
    '[data-assessment-play], [data-assessment-option], [data-assessment-next], [data-assessment-familiar]';
  for (const control of findAll<HTMLButtonElement>(root, controls)) control.disabled = true;
  showSilently(root, '正在加载原声…');
  const playback = player.play(recording.src, () => showSilently(root, '正在重新载入原声…'));
  try {
    await playback.started;
  } catch (failure) {
    if (playback.lifetime.ended) return;
    // Browsers reject play with this name when they want a tap first. The recording is then kept
    // for the next tap; after any other failure it is forgotten.
    const needsTap = asRecord(failure).name === 'NotAllowedError';
    if (!needsTap) player.forget();
    // Comes before the message, because drawing writes the resting status into the same line.
    render(screen);
    return showAudioStatus(
      root,
      needsTap ? '原声已准备好，请再次点击播放。' : '原声暂时无法播放。可以重试，也可跳过本题。',
    );
  }
  if (!playback.lifetime.ended) await reportHearing(screen, playback, recording.durationSeconds);
};

/** Waits for a step that is under way, and is dropped when that step has led to another question. */
export const skipUnavailableAudio = async (screen: AssessmentScreen): Promise<void> => {
  const { root } = screen;
  const asked = shownQuestion(screen);
  if (!asked?.audio) return;
  // Ends a hearing under way, so that it sends no closing report of its own beside the skip.
  screen.player.stop();
  if (screen.runningStep) {
    showAudioStatus(root, '正在保存进度，随后进入下一题。');
    await screen.runningStep;
  }
  // Read again, since the step waited for may have changed the attempt.
  const question = shownQuestion(screen);
  if (question?.id !== asked.id || screen.runningStep) return;
  showStatus(screen, '');
  render(screen);
  showAudioStatus(root, '正在保存进度…');
  await runStep(screen, async () => {
    await postAction(screen, 'unavailable').catch((failure: unknown) => {
      showAudioStatus(root, '本题尚未跳过。');
      throw failure;
    });
    // Uses the question as it was before the request: a first answer already given is kept, and
    // otherwise the question counts as skipped.
    showStatus(screen, question.firstSelected === null ? '已跳过声音故障题，未计为错题。' : '已保留本题首听答案。');
  });
};
