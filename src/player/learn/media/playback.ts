// What the learner asks of the media: play, pause, one sentence, on from a sentence, from the start, another speed.

import { showText, showValue } from '../../../core/controls';
import { findAll, partOf } from '../../../core/elements';
import { asRecord, asText } from '../../../core/values/outside';
import { state } from '../../../core/state';
import { trySaveLocal } from '../../../core/storage/persistence';
import { cueRange, forgetExcerpt } from '../../excerpt';
import { refreshSentenceActive } from '../cue_following';
import { getCurrentCues } from '../cues';
import { showPlaying } from '../picture/mini_player';
import { selectPracticeCue } from '../practice_selection';
import { isPlaying, shownPage, waitsToPlayOn, type LearnPage } from '../shown_page';
import { lineWait, pauseEpisode } from './pausing';
import { updatePlaybackError } from './playback_line';
import { endSentenceVisit } from './progress_recorder';
import { prepareVideoRecovery, resumeTime, setRecoveryStage, stages } from './recovery';
import { stopReader } from './speech_reader';

const CUT_SHORT =
  /play\(\) request was interrupted|interrupted by a call to pause|play\(\)\s*请求被\s*pause\(\)\s*调用中断/i;

/** The request to play was cut short by a pause or a newer load. */
const isBenignPlayInterruption = (failure: unknown): boolean => {
  const { name, message } = asRecord(failure);
  return name === 'AbortError' || CUT_SHORT.test(asText(message));
};

/**
 * `onRefusal` is only called when the browser refuses, not for a request that was cut short or an element that has been
 * replaced.
 */
export const requestPlay = ({ media, lifetime }: LearnPage, onRefusal?: () => void): void => {
  stopReader();
  media.preload = 'auto';
  media.dataset.userRequestedPlay = 'true';
  // An element that has failed plays nothing until it is loaded again.
  if (media.error) {
    setRecoveryStage(media, stages.none);
    if (prepareVideoRecovery(media, media.getAttribute('src'), resumeTime(media))) return showPlaying(true);
  }
  media.play().catch((failure: unknown) => {
    // An error of the element is mended and reported elsewhere.
    if (lifetime.ended || media.error) return;
    showPlaying(isPlaying(media) || waitsToPlayOn(media));
    if (!isBenignPlayInterruption(failure)) onRefusal?.();
  });
};

export const togglePlay = (page = shownPage()): void => {
  if (!page) return;
  if (!page.media.paused || waitsToPlayOn(page.media) || lineWait.filled) return pauseEpisode();
  requestPlay(page, () => updatePlaybackError('浏览器未能开始播放，请重试'));
};

const playFrom = (page: LearnPage, time: number, cueIndex: number): void => {
  forgetExcerpt(page.media);
  state.activeCue = cueIndex;
  state.videoTime = time;
  page.media.currentTime = time;
  if (page.media.dataset.recoveryResumeAt) page.media.dataset.recoveryResumeAt = String(time);
  requestPlay(page);
  refreshSentenceActive();
};

export const replayVideo = (page: LearnPage): void => playFrom(page, 0, 0);

export const continueFromCue = (page: LearnPage, index: number): void => {
  const cue = getCurrentCues()[index];
  if (!cue) return;
  endSentenceVisit();
  playFrom(page, cue.start, index);
};

/** Plays the sentence once, and selects it for practice. */
export const playCue = ({ ports }: LearnPage, index: number): void => {
  const cue = getCurrentCues()[index];
  selectPracticeCue(index);
  state.activeCue = index;
  ports.lesson.playExcerpt(cueRange(cue));
  refreshSentenceActive();
};

/** A reload sets the element back to its default rate. */
export const applySpeed = (media: HTMLMediaElement): void => {
  media.defaultPlaybackRate = state.speed;
  media.playbackRate = state.speed;
};

export const chooseSpeed = ({ media, shell }: LearnPage, speed: number): void => {
  state.speed = speed;
  applySpeed(media);
  trySaveLocal();
  showText(partOf(shell, '.speed-current'), `${speed}x`);
  for (const option of findAll(shell, '[data-speed-option]')) {
    option.classList.toggle('active', Number(option.dataset.speedOption) === speed);
  }
  for (const select of findAll<HTMLSelectElement>(document, '[data-practice-rate]')) showValue(select, String(speed));
};
