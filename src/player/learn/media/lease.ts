// The page's one playback lease: its requests, its heartbeat, and what happens when it is refused or lost.

import { syncProgressFromServer } from '../../../accounts/progress/progress_sync';
import { lazy } from '../../../core/values/lazy';
import { after, createSlot } from '../../../core/lifetime';
import { deviceHeaders } from '../../../core/session/device';
import {
  apiJson,
  failureMessage,
  failureStatus,
  fetchJsonPayload,
  uncachedRequest,
} from '../../../core/session/transport';
import { state } from '../../../core/state';
import { standsAtExcerpt } from '../../excerpt';
import { heartbeatRetry, refreshedLease, type LeaseHealth } from '../../lease_health';
import { AWAITING_LINE, awaitLine, LINE_STAYS_LOST } from '../../line_return';
import { showPlaying } from '../picture/mini_player';
import { isLent, shownPage, type LearnPage } from '../shown_page';
import { createPlaybackLease } from './lease_machine';
import { lineWait, pauseEpisode } from './pausing';
import { requestPlay } from './playback';
import { setVideoBuffering, updatePlaybackError } from './playback_line';

const TIME_LIMIT = 8000;
const HEARTBEAT_INTERVAL = 20_000;

const heartbeat = createSlot();

const sendHeartbeat = (courseId: string) => apiJson('/api/playback/heartbeat', { courseId }, TIME_LIMIT);

const fallSilent = (page: LearnPage, reason: string): void => {
  setVideoBuffering(page, false);
  void stopPlaybackLease();
  pauseEpisode();
  updatePlaybackError(reason);
};

/** Silences the film until the line is back. A sentence that was played for practice does not go on as the film. */
export const pauseForLine = (page: LearnPage): void => {
  if (isLent(page) || standsAtExcerpt(page.media)) return fallSilent(page, LINE_STAYS_LOST);
  fallSilent(page, AWAITING_LINE);
  const goOn = () => {
    lineWait.clear();
    updatePlaybackError();
    const shown = shownPage();
    if (shown) requestPlay(shown, () => updatePlaybackError(LINE_STAYS_LOST));
  };
  const stop = awaitLine({
    call: () => sendHeartbeat(page.course.id),
    readPlace: syncProgressFromServer,
    goOn,
    giveUp: lineWait.clear,
  });
  lineWait.hold(() => {
    stop();
    showPlaying(false);
    updatePlaybackError(LINE_STAYS_LOST);
  });
  showPlaying(true);
};

/** For a lease that is refused or lost. After a redraw, this pauses the film of the new page. */
const pauseFor = (failure: unknown, refusal: string): void => {
  const shown = shownPage();
  if (!shown) return;
  if (failureStatus(failure) === 0) pauseForLine(shown);
  else fallSilent(shown, failureMessage(failure, refusal));
};

const beat = async (health: LeaseHealth): Promise<void> => {
  const { generation, courseId } = playbackLease().snapshot();
  const isHeld = () => playbackLease().snapshot().generation === generation && state.videoCourseId === courseId;
  try {
    await sendHeartbeat(courseId);
    if (isHeld()) beatAfter(HEARTBEAT_INTERVAL);
  } catch (failure) {
    if (!isHeld()) return;
    const now = performance.now();
    const retry = heartbeatRetry(failure, health, now);
    if (retry) beatAfter(retry.retryAt - now, retry);
    else pauseFor(failure, '播放授权已失效，请稍后重试');
  }
};

const beatAfter = (delay: number, health = refreshedLease(performance.now())): void =>
  heartbeat.hold(after(delay, () => void beat(health)));

const playbackLease = lazy(() =>
  createPlaybackLease({
    endOthers: () => shownPage()?.ports.endOtherPlayers(),
    request: (operation, courseId, { keepalive }) => {
      const request = { ...uncachedRequest(deviceHeaders(), { courseId }), keepalive };
      return fetchJsonPayload(`/api/playback/${operation}`, request, TIME_LIMIT);
    },
    onChange: ({ active, pending }) => {
      state.playbackLeaseActive = active;
      state.playbackLeasePending = pending;
      if (active) beatAfter(HEARTBEAT_INTERVAL);
      else heartbeat.clear();
    },
  }),
);

/** Says whether the lease is held. Fails when the server refuses it. */
export const startPlaybackLease = (options?: { force?: boolean }): Promise<boolean> =>
  playbackLease().start(state.videoCourseId, options);

export const stopPlaybackLease = (options?: { keepalive?: boolean }): Promise<void> => playbackLease().stop(options);

/** The request outlives the page. */
export const abandonPlaybackLease = (): void => void stopPlaybackLease({ keepalive: true });

/** Called when the media plays already, so that the sound could begin within the tap. A refusal pauses it again. */
export const leasePlayback = async (page: LearnPage): Promise<void> => {
  try {
    if (!(await startPlaybackLease()) || page.lifetime.ended) return;
    // Any other message, such as that of a skip, is newer than this request.
    if (!page.media.error && state.playbackErrorKind === 'error') updatePlaybackError();
    setVideoBuffering(page, false);
  } catch (failure) {
    pauseFor(failure, '当前账号同时播放设备已达 2 台，请先停止其他设备播放');
  }
};
