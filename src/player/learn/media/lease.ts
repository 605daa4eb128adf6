// The page's one playback lease: its requests, its heartbeat, and what happens when it is refused or lost.

import { lazy } from '../../../core/values/lazy';
import { createSlot, every } from '../../../core/lifetime';
import { deviceHeaders } from '../../../core/session/device';
import {
  apiJson,
  failureMessage,
  failureStatus,
  fetchJsonPayload,
  uncachedRequest,
} from '../../../core/session/transport';
import { state } from '../../../core/state';
import { shownPage, type LearnPage } from '../shown_page';
import { createPlaybackLease } from './lease_machine';
import { pauseEpisode } from './pausing';
import { OFFLINE, setVideoBuffering, updatePlaybackError } from './playback_line';

const TIME_LIMIT = 8000;
const HEARTBEAT_INTERVAL = 20_000;

const heartbeat = createSlot();

const beat = async (): Promise<void> => {
  const { generation, courseId } = playbackLease().snapshot();
  try {
    await apiJson('/api/playback/heartbeat', { courseId });
  } catch (failure) {
    if (playbackLease().snapshot().generation !== generation || state.videoCourseId !== courseId) return;
    void stopPlaybackLease();
    pauseEpisode();
    updatePlaybackError(failureMessage(failure, '播放授权已失效，请稍后重试'));
  }
};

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
      heartbeat.hold(active ? every(HEARTBEAT_INTERVAL, () => void beat()) : undefined);
    },
  }),
);

/** Says whether the lease is held, and fails with the server's refusal. */
export const startPlaybackLease = (options?: { force?: boolean }): Promise<boolean> =>
  playbackLease().start(state.videoCourseId, options);

export const stopPlaybackLease = (options?: { keepalive?: boolean }): Promise<void> => playbackLease().stop(options);

/** With a request that outlives the page. */
export const abandonPlaybackLease = (): void => void stopPlaybackLease({ keepalive: true });

const refusalText = (failure: unknown): string =>
  failureMessage(failure, failureStatus(failure) ? '当前账号同时播放设备已达 2 台，请先停止其他设备播放' : OFFLINE);

/** The media is playing already, so that the sound begins within the tap; a refusal pauses it again. */
export const leasePlayback = async (page: LearnPage): Promise<void> => {
  try {
    if (!(await startPlaybackLease()) || page.lifetime.ended) return;
    // A status, such as a skip that is about to happen, is newer than the request.
    if (!page.media.error && state.playbackErrorKind === 'error') updatePlaybackError();
    setVideoBuffering(page, false);
  } catch (failure) {
    // After a redraw, the film of the new page waits for this answer too.
    const shown = shownPage();
    if (!shown) return;
    setVideoBuffering(shown, false);
    void stopPlaybackLease();
    pauseEpisode();
    updatePlaybackError(refusalText(failure));
  }
};
