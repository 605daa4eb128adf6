// When the media fails, other addresses are tried one after another, each at the same second. In the end the next
// course is played.

import { refreshCourseMedia } from '../../../accounts/course_media';
import { alternatePlaybackUrl, preferredPlaybackUrl } from '../../../catalogue/media_address';
import { after, createSlot } from '../../../core/lifetime';
import { clearMediaResume } from '../../../core/media/media_elements';
import { clamp } from '../../../core/values/numbers';
import { asNumber } from '../../../core/values/outside';
import { state } from '../../../core/state';
import { standsAtExcerpt } from '../../excerpt';
import { hasDuration } from '../../media_waits';
import { isLent, shownPage, waitsToPlayOn, type LearnPage } from '../shown_page';
import { setVideoBuffering, updatePlaybackError } from './playback_line';

const SKIP_DELAY = 1500;
const BEFORE_THE_END = 0.25;

/** The attempts so far on an element. The next failure goes on from there. */
export const stages = { none: 0, preferred: 1, alternate: 2, sameAgain: 3 };

const pendingSkip = createSlot();
let skippedCourseId = '';
export const localPlaybackFailedCourseIds = new Set<string>();

export const recoveryStage = ({ dataset }: HTMLMediaElement): number => asNumber(dataset.recoveryStage);

export const setRecoveryStage = ({ dataset }: HTMLMediaElement, stage: number): void => {
  dataset.recoveryStage = String(stage);
};

export const resumeTime = (media: HTMLMediaElement): number =>
  (!standsAtExcerpt(media) && media.currentTime) || state.videoTime;

/** Says whether a reload was started. */
export const prepareVideoRecovery = (media: HTMLMediaElement, source: string | null, time: number): boolean => {
  if (!source) return false;
  clearMediaResume(media);
  const shouldPlay = media.dataset.userRequestedPlay === 'true' || state.videoPlaying || !media.paused;
  Object.assign(media.dataset, { recoveryResumeAt: String(Math.max(0, time)), recoveryShouldPlay: String(shouldPlay) });
  updatePlaybackError('', 'status');
  // A pause may have told the element to load nothing.
  media.preload = 'auto';
  if (media.getAttribute('src') !== source) media.setAttribute('src', source);
  media.load();
  return true;
};

/** Call it when the length of the reloaded media is known. A place that the learner chooses afterwards stays. */
export const returnToPlace = (media: HTMLMediaElement): void => {
  const time = asNumber(media.dataset.recoveryResumeAt);
  delete media.dataset.recoveryResumeAt;
  if (time > 0 && hasDuration(media)) media.currentTime = clamp(time, 0, media.duration - BEFORE_THE_END);
};

/** Call it when the reloaded media can play. */
export const completeVideoRecovery = (media: HTMLMediaElement): void => {
  const shouldPlay = waitsToPlayOn(media);
  delete media.dataset.recoveryShouldPlay;
  if (!shouldPlay) return;
  media.play().catch(() => media.isConnected && updatePlaybackError('视频已恢复，请点击播放继续。', 'status'));
};

export const clearLocalPlaybackSkip = (): void => {
  pendingSkip.clear();
  skippedCourseId = '';
};

/** Says whether a skip is planned. Only a server that plays its own files has broken ones to skip. */
export const scheduleLocalPlaybackSkip = (reason = '本地视频无法播放'): boolean => {
  const page = shownPage();
  if (!page || !state.liveLocalMode) return false;
  const { id } = page.course;
  if (skippedCourseId === id) return true;
  localPlaybackFailedCourseIds.add(id);
  const nextId = page.ports.queue.nextCourseId(localPlaybackFailedCourseIds);
  if (!nextId || nextId === id) return false;

  skippedCourseId = id;
  updatePlaybackError(`${reason}，即将跳过并播放下一集。`, 'status');
  pendingSkip.hold(
    after(SKIP_DELAY, () => {
      clearLocalPlaybackSkip();
      if (shownPage()?.course.id === id) page.ports.queue.play(nextId);
    }),
  );
  return true;
};

/** Says whether the element is loading again, or is no longer this page's concern. */
const reloadAtNextStage = async (page: LearnPage): Promise<boolean> => {
  const { media, course, lifetime } = page;
  const enters = (stage: number): boolean => {
    if (recoveryStage(media) >= stage) return false;
    setRecoveryStage(media, stage);
    return true;
  };
  const loadFrom = (source: string | null) => prepareVideoRecovery(media, source, resumeTime(media));

  if (enters(stages.preferred)) {
    const isRefreshed = await refreshCourseMedia(course);
    // If the error has gone, the learner's next tap has loaded the element again.
    if (lifetime.ended || isLent(page) || !media.error) return true;
    if (isRefreshed && loadFrom(preferredPlaybackUrl(course.videoPath))) return true;
  }
  if (enters(stages.alternate) && loadFrom(alternatePlaybackUrl(course.videoPath))) return true;
  return enters(stages.sameAgain) && loadFrom(media.getAttribute('src'));
};

/** Says whether the film may still play on by itself. */
export const recoverFromError = async (page: LearnPage): Promise<boolean> => {
  setVideoBuffering(page, true);
  if (await reloadAtNextStage(page)) return true;
  setVideoBuffering(page, false);
  if (!scheduleLocalPlaybackSkip('该本地视频文件异常或无法解码'))
    updatePlaybackError('视频加载失败，请稍后重试或联系客服。');
  return false;
};
