// Two watches for media that fails without an error: one for a start that gets nowhere, one for a local film that
// stops.

import { refreshCourseMedia } from '../../../accounts/course_media';
import { alternatePlaybackUrl, preferredPlaybackUrl } from '../../../catalogue/media_address';
import { createSlot } from '../../../core/lifetime';
import { state } from '../../../core/state';
import { HAS_METADATA } from '../../media_waits';
import { isLent, isPlaying, waitsToPlayOn, type LearnPage } from '../shown_page';
import { setVideoBuffering, updatePlaybackError } from './playback_line';
import {
  localPlaybackFailedCourseIds,
  prepareVideoRecovery,
  recoveryStage,
  resumeTime,
  scheduleLocalPlaybackSkip,
  setRecoveryStage,
  stages,
} from './recovery';

/**
 * The checks run every 2 s, so a stall of 8 s is noticed between 8 and about 10 s after the last
 * progress. STARTUP_LIMIT and the others ending in LIMIT, INTERVAL or TIME are milliseconds;
 * STEP_FORWARD and JUMP_BACK are seconds of film.
 */
const STARTUP_LIMIT = 35_000;
const CHECK_INTERVAL = 2000;
const STALL_LIMIT = 8000;
const STEADY_TIME = 15_000;
const MOST_RELOADS = 2;
const STEP_FORWARD = 0.12;
const JUMP_BACK = 0.5;

const startupWatchdog = createSlot();

const videoPlaybackHealth = {
  courseId: '',
  /** The position of the last progress, and its time. */
  mediaTime: 0,
  progressAt: 0,
  /** 0 from a reload until the film moves again. */
  stableSince: 0,
  recoveryAttempts: 0,
};

export const clearVideoStartupWatchdog = (): void => startupWatchdog.clear();

export const scheduleVideoStartupWatchdog = (page: LearnPage): void => {
  const { media, course, lifetime } = page;
  const isWanted = () => !lifetime.ended && !media.paused && !isLent(page);
  // Asked both when the time is up and again after the refresh, because the learner may pause or
  // leave, or the metadata may arrive, during that wait. Without the second test a film that has
  // just begun would be reloaded.
  const hangs = () => isWanted() && media.readyState < HAS_METADATA;
  const reload = async () => {
    if (!hangs()) return;
    setRecoveryStage(media, stages.alternate);
    await refreshCourseMedia(course);
    if (hangs()) prepareVideoRecovery(media, alternatePlaybackUrl(course.videoPath), state.videoTime);
  };
  // The timer belongs to the page's lifetime as well as to the slot, so a retired page cannot
  // reload its old element.
  startupWatchdog.hold(isWanted() ? lifetime.after(STARTUP_LIMIT, () => void reload()) : undefined);
};

const countFrom = (mediaTime: number): void =>
  void Object.assign(videoPlaybackHealth, { mediaTime, progressAt: Date.now(), stableSince: Date.now() });

/**
 * Compares with the last position that counted, not with the previous call. Small steps therefore
 * add up: two moves of 0.07 s make 0.14 and count, while a film that trembles in place leaves
 * progressAt to grow old.
 */
export const noteVideoProgress = ({ media, course }: LearnPage): void => {
  const health = videoPlaybackHealth;
  const moved = media.currentTime - health.mediaTime;
  if (moved < -JUMP_BACK) return countFrom(media.currentTime);
  if (moved <= STEP_FORWARD) return;

  const now = Date.now();
  Object.assign(health, { mediaTime: media.currentTime, progressAt: now, stableSince: health.stableSince || now });
  // Right after a reload stableSince is 0 and has just become now, so the difference is 0 and the
  // attempts stand. They are forgiven only after 15 s without another stall or restart of the
  // count.
  if (now - health.stableSince < STEADY_TIME) return;
  health.recoveryAttempts = 0;
  if (recoveryStage(media) !== stages.none) setRecoveryStage(media, stages.none);
  localPlaybackFailedCourseIds.delete(course.id);
};

const recoverFromStall = (page: LearnPage, attempt: number): void => {
  const { media, course } = page;
  // Attempt 1 reloads the address in use, attempt 2 the alternate one, and attempt 3 gives up: it
  // skips on if that can be scheduled, else leaves a message.
  if (attempt > MOST_RELOADS) {
    setVideoBuffering(page, false);
    if (scheduleLocalPlaybackSkip('该本地视频多次停止推进')) return;
    return updatePlaybackError('该本地视频多次停止推进，请切换其他课程后检查文件。');
  }
  const ownAddress = media.getAttribute('src') || preferredPlaybackUrl(course.videoPath);
  // The stage may already be higher than the attempt, since the startup watch sets it too; the
  // maximum keeps it from falling back.
  setRecoveryStage(media, Math.max(recoveryStage(media), attempt));
  prepareVideoRecovery(media, attempt === 1 ? ownAddress : alternatePlaybackUrl(course.videoPath), resumeTime(media));
  updatePlaybackError(`检测到本地视频停止推进，正在自动恢复（${attempt}/${MOST_RELOADS}）…`, 'status');
};

const checkVideoProgress = (page: LearnPage): void => {
  const { media } = page;
  const health = videoPlaybackHealth;
  const shouldMove = isPlaying(media) && !media.seeking && media.dataset.restorePending !== 'true';
  // Time spent hidden, paused or seeking must not count as a stall, so the clock starts again at
  // each such check. A film that waits to play on is let through, and its clock runs.
  if (document.hidden || !(shouldMove || waitsToPlayOn(media))) return countFrom(media.currentTime);

  if (shouldMove) noteVideoProgress(page);
  // Outside live local mode the progress is still noted, but nothing is reloaded here.
  if (!state.liveLocalMode || Date.now() - health.progressAt < STALL_LIMIT) return;
  // Starts the clock again, so that no reload overlaps the next.
  Object.assign(health, { progressAt: Date.now(), stableSince: 0, recoveryAttempts: health.recoveryAttempts + 1 });
  recoverFromStall(page, health.recoveryAttempts);
};

export const scheduleVideoProgressWatchdog = (page: LearnPage): void => {
  const health = videoPlaybackHealth;
  // A redraw of the same course keeps the count, else a film that stalls after each redraw would
  // be reloaded without end.
  if (health.courseId !== page.course.id) Object.assign(health, { courseId: page.course.id, recoveryAttempts: 0 });
  // Counts from the place to resume at. Were it 0, arriving at second 41 would pass for 41 s of
  // progress.
  countFrom(resumeTime(page.media));
  page.lifetime.every(CHECK_INTERVAL, () => checkVideoProgress(page));
};

/** The attempts outlast a redraw, but not the visit. */
export const forgetPlaybackHealth = (): void => {
  videoPlaybackHealth.courseId = '';
};
