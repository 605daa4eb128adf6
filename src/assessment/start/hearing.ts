// The hearing of a listening question: its controls, and telling the server truthfully how much of it was heard.

import { findAll, partOf } from '../../core/elements';
import { timeLabel2 } from '../../core/values/labels';
import { createSlot, wait } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import { asRecord } from '../../core/values/outside';
import { hasDuration } from '../../player/media_waits';
import { audioOutputIssue } from '../../words/speech';
import { HEARD_SHARE, type AssessmentQuestion } from './attempt';
import type { Playback, RecordingPlayer } from './recording_player';

const STALL_LIMIT = 10_000;
/** Timers may fire a little early by the server's clock. */
const CLOCK_MARGIN = 30;

/** What a hearing needs of the screen around it. */
export interface HearingHost {
  root: HTMLElement;
  player: RecordingPlayer;
  question: () => AssessmentQuestion | null | undefined;
  /** Settles when the step that is under way has ended; nothing when none is. */
  runningStep: () => Promise<void> | undefined;
  runStep: (step: () => Promise<void>) => Promise<void>;
  postAction: (action: string, fields?: object, redraw?: boolean) => Promise<void>;
  showStatus: (text: string) => void;
  /** Stops the sound too. */
  render: () => void;
}

type Outcome = 'listen-end' | 'audio-issue';

const restingStatus = (question: AssessmentQuestion): string => {
  const { playing, heard, firstSelected, supportedSelected, replayedSinceFirst, canReplay } = question;
  if (playing) return '上次播放未结束，请恢复后重试。';
  if (!heard) return '准备好后点击播放。';
  if (firstSelected === null) return '已听完，可以作答。';
  if (canReplay) return '可以再听一次。';
  return replayedSinceFirst && supportedSelected === null ? '已复听，可以再答一次。' : '本题已作答。';
};

export const startAssessmentAudioControls = (question: AssessmentQuestion): Markup => {
  const { firstSelected, supportedSelected, playing, heard, canReplay, interrupted } = question;
  const isAnswered = firstSelected !== null;
  const isSpent = playing || supportedSelected !== null || (isAnswered ? !canReplay : heard);
  return html`
    <section class="v3-assessment-audio">
      <button type="button" class="${isAnswered ? 'v3-secondary' : 'v3-primary'}" data-assessment-play
        ${isSpent && 'disabled'}>${isAnswered ? '再听一次' : '播放原声'}</button>
      <button type="button" class="v3-link"
        data-assessment-unavailable>${isAnswered ? '保留首听并继续' : '声音故障，跳过本题'}</button>
      <p data-audio-status role="status">${restingStatus(question)}</p>
      <progress data-audio-progress aria-label="音频播放进度" max="1" value="0" hidden></progress>
      <p data-audio-timing></p>
      ${playing && html`<button type="button" class="v3-secondary" data-assessment-interrupt>恢复中断播放</button>`}
    </section>
    ${interrupted && html`<p class="v3-assessment-note">本题播放发生中断，会保留练习记录，不用于首听难度判断。</p>`}`;
};

const showAudioStatus = (root: HTMLElement, text: string): void => {
  const line = root.querySelector('[data-audio-status]');
  if (line) line.textContent = text;
};

const showPosition = (root: HTMLElement, audio: HTMLAudioElement): void => {
  if (!hasDuration(audio)) return;
  const { duration } = audio;
  const time = Math.min(audio.currentTime, duration);
  Object.assign(partOf<HTMLProgressElement>(root, '[data-audio-progress]'), {
    hidden: false,
    max: duration,
    value: time,
  });
  partOf(root, '[data-audio-timing]').textContent =
    `${timeLabel2(time)} / ${timeLabel2(duration)} · 还剩约 ${Math.ceil(duration - time)} 秒`;
};

/** How a playback that has begun comes to its end. Nothing when it is stopped from outside. */
const followPlayback = (root: HTMLElement, { audio, lifetime }: Playback, length: number) =>
  new Promise<Outcome | undefined>((resolve) => {
    const stall = createSlot();
    let furthest = 0;
    let isFinished = false;
    const finish = (outcome?: Outcome) => {
      isFinished = true;
      stall.clear();
      resolve(outcome);
    };
    const expectProgress = () => stall.hold(lifetime.after(STALL_LIMIT, () => finish('audio-issue')));
    const whileRunning = (types: string, handler: () => void) =>
      lifetime.listen(audio, types, () => isFinished || handler());
    const showPlaying = () => {
      showAudioStatus(root, '正在播放，请听完后作答。');
      expectProgress();
    };

    lifetime.add(finish);
    whileRunning('timeupdate loadedmetadata', () => {
      if (audio.currentTime > furthest) expectProgress();
      furthest = Math.max(furthest, audio.currentTime);
      showPosition(root, audio);
    });
    whileRunning('playing', showPlaying);
    whileRunning('waiting', () => showAudioStatus(root, '正在缓冲原声…'));
    whileRunning('ended', () => finish(audio.currentTime >= length * HEARD_SHARE ? 'listen-end' : 'audio-issue'));
    whileRunning('error', () => finish('audio-issue'));
    whileRunning('pause', () => audio.ended || finish('audio-issue'));
    showPosition(root, audio);
    showPlaying();
  });

/** A report of the hearing, unlike a click, waits for its turn. */
const untilIdle = async ({ runningStep }: HearingHost): Promise<void> => {
  for (let step = runningStep(); step; step = runningStep()) await step;
};

const reportHearing = async (host: HearingHost, playback: Playback, length: number): Promise<void> => {
  const { root, runStep, postAction } = host;
  const { lifetime } = playback;
  const ending = followPlayback(root, playback, length);
  let acknowledgedAt: number | undefined;
  await runStep(async () => {
    // A redraw for this reply would stop the sound.
    await postAction('listen-start', {}, false).catch((failure: unknown) => {
      if (!lifetime.ended) host.render();
      throw failure;
    });
    acknowledgedAt = performance.now();
  });
  const outcome = await ending;
  if (!outcome || acknowledgedAt === undefined) return;
  showAudioStatus(root, '正在保存进度…');

  const tooEarlyBy = acknowledgedAt + length * HEARD_SHARE * 1000 - performance.now();
  if (outcome === 'listen-end' && tooEarlyBy > 0) await wait(tooEarlyBy + CLOCK_MARGIN);
  await untilIdle(host);
  if (lifetime.ended) return;
  await runStep(async () => {
    await postAction(outcome).catch((failure: unknown) => {
      showAudioStatus(root, '播放已结束，进度尚未保存。');
      throw failure;
    });
    if (outcome === 'audio-issue') showAudioStatus(root, '原声播放中断。可以重试，也可跳过本题。');
  });
};

export const playQuestionAudio = async (host: HearingHost): Promise<void> => {
  const { root, player } = host;
  const recording = host.question()?.audio;
  if (!recording || host.runningStep()) return;
  const outputIssue = audioOutputIssue();
  if (outputIssue) return showAudioStatus(root, outputIssue);

  host.showStatus('');
  const controls =
    '[data-assessment-play], [data-assessment-option], [data-assessment-next], [data-assessment-familiar]';
  for (const control of findAll<HTMLButtonElement>(root, controls)) control.disabled = true;
  showAudioStatus(root, '正在加载原声…');
  const playback = player.play(recording.src, () => showAudioStatus(root, '正在重新载入原声…'));
  try {
    await playback.started;
  } catch (failure) {
    if (playback.lifetime.ended) return;
    const needsTap = asRecord(failure).name === 'NotAllowedError';
    if (!needsTap) player.forget();
    host.render();
    return showAudioStatus(
      root,
      needsTap ? '原声已准备好，请再次点击播放。' : '原声暂时无法播放。可以重试，也可跳过本题。',
    );
  }
  if (!playback.lifetime.ended) await reportHearing(host, playback, recording.durationSeconds);
};

/** Waits for a step that is under way, and is dropped when that step has led to another question. */
export const skipUnavailableAudio = async (host: HearingHost): Promise<void> => {
  const { root } = host;
  const asked = host.question();
  if (!asked?.audio) return;
  host.player.stop();
  if (host.runningStep()) {
    showAudioStatus(root, '正在保存进度，随后进入下一题。');
    await host.runningStep();
  }
  const question = host.question();
  if (question?.id !== asked.id || host.runningStep()) return;
  host.showStatus('');
  host.render();
  showAudioStatus(root, '正在保存进度…');
  await host.runStep(async () => {
    await host.postAction('unavailable').catch((failure: unknown) => {
      showAudioStatus(root, '本题尚未跳过。');
      throw failure;
    });
    host.showStatus(question.firstSelected === null ? '已跳过声音故障题，未计为错题。' : '已保留本题首听答案。');
  });
};
