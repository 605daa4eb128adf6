// What the learn page does when its media element speaks up. A replaced element is no longer heard.

import { courseCompletion } from '../../../accounts/progress/completion';
import { partOf } from '../../../core/elements';
import { saveSoon } from '../../../core/lifetime';
import { state } from '../../../core/state';
import { forgetExcerpt, standsAtExcerpt } from '../../excerpt';
import { HAS_PICTURE } from '../../media_waits';
import { followFilm, refreshSentenceActive } from '../cue_following';
import { findCueIndexAtTime } from '../cues';
import { centerCueIfFullscreen } from '../picture/fullscreen';
import { clearMiniPlayer, showPlaying } from '../picture/mini_player';
import { prepareNativeFullscreenTrack } from '../picture/native_track';
import { refreshVideoSubtitle } from '../picture/subtitle_overlay';
import { resumeFollowing } from '../practice_selection';
import { isLent, isPlaying, waitsToPlayOn, type LearnPage } from '../shown_page';
import { leasePlayback, stopPlaybackLease } from './lease';
import { pauseEpisode } from './pausing';
import { replayVideo } from './playback';
import { setVideoBuffering, updatePlaybackError } from './playback_line';
import { isFindingPlace, noteWatchedTime, recordCourseProgress } from './progress_recorder';
import { clearLocalPlaybackSkip, completeVideoRecovery, playQueued, recoverFromError, returnToPlace } from './recovery';
import { clearVideoStartupWatchdog, noteVideoProgress, scheduleVideoStartupWatchdog } from './watchdogs';

const endedOverlay = ({ player }: LearnPage) => partOf(player, '.video-ended-overlay');

const saveTime = (page: LearnPage): void => {
  if (!isFindingPlace(page.media)) recordCourseProgress({ page });
};

/** At a jump, too: the sentence of its target need not wait for the picture. */
const followTime = (page: LearnPage): void => {
  if (isLent(page) || isFindingPlace(page.media)) return;
  noteWatchedTime(page.media);
  const index = findCueIndexAtTime(page.media.currentTime);
  if (index !== state.activeCue) {
    state.activeCue = index;
    followFilm(page);
  }
};

const handleVideoTime = (page: LearnPage): void => {
  if (isLent(page) || isFindingPlace(page.media)) return;
  noteVideoProgress(page);
  followTime(page);
  saveSoon(page.lifetime, () => saveTime(page));
};

const handlePlay = (page: LearnPage): void => {
  const { media } = page;
  if (!media.paused) forgetExcerpt(media);
  media.preload = 'auto';
  endedOverlay(page).hidden = true;
  scheduleVideoStartupWatchdog(page);
  if (!standsAtExcerpt(media) && !isLent(page)) {
    resumeFollowing();
    refreshSentenceActive();
  }
  showPlaying(isPlaying(media));
  if (state.playbackLeaseActive || media.paused) return;

  state.miniPlayerDismissed = false;
  media.dataset.userRequestedPlay = 'true';
  if (state.playbackLeasePending) return;
  updatePlaybackError();
  void leasePlayback(page);
};

const handlePause = ({ media }: LearnPage): void => {
  showPlaying(isPlaying(media));
  // The event comes late, and an excerpt pauses and plays in one go.
  if (!media.paused) return;
  delete media.dataset.recoveryShouldPlay;
  clearVideoStartupWatchdog();
  if (!isFindingPlace(media)) media.preload = 'none';
  recordCourseProgress({ force: true });
  void stopPlaybackLease();
};

const handleVideoEnded = (page: LearnPage): void => {
  const { media, course, ports } = page;
  if (ports.shadowing.handleEnded(media)) return;
  media.dataset.userRequestedPlay = 'false';
  void stopPlaybackLease();
  showPlaying(false);
  clearMiniPlayer();
  recordCourseProgress({ force: true });

  const nextId = ports.queue.nextCourseId();
  // The queue may have been emptied since the page was drawn.
  if (!nextId) endedOverlay(page).querySelector('[data-action="playNextInQueue"]')?.remove();
  if (nextId === course.id) replayVideo(page);
  // The button that completes the episode would go with the page.
  else if (!nextId || courseCompletion(course).isReady) endedOverlay(page).hidden = false;
  else playQueued(page, nextId);
};

const handleWaiting = (page: LearnPage): void => {
  // A download may stall far ahead of what is being played, and nothing would take the mark away again.
  if (!isPlaying(page.media) || page.media.readyState > HAS_PICTURE) return;
  setVideoBuffering(page, true);
  if (state.playbackErrorKind === 'status') updatePlaybackError();
};

const handleData = (page: LearnPage): void => {
  setVideoBuffering(page, false);
  clearVideoStartupWatchdog();
  // A refused lease has paused the media, and its message must outlast the data that was already on its way.
  if (!page.media.paused || state.playbackErrorKind === 'status') updatePlaybackError();
};

const handleVideoError = async (page: LearnPage): Promise<void> => {
  const { media } = page;
  if (isLent(page)) return;
  const isWanted = !media.paused || waitsToPlayOn(media) || media.dataset.userRequestedPlay === 'true';
  if (!isWanted) return setVideoBuffering(page, false);
  clearVideoStartupWatchdog();
  // An excerpt ends with the error, and the mended film must not play on in its place.
  if (media.dataset.lessonExcerpt === 'true') pauseEpisode();
  if (await recoverFromError(page)) return;
  // A failed element may still call itself playing, and would keep one of the account's places.
  pauseEpisode();
  void stopPlaybackLease();
};

const handlers: [types: string, handler: (page: LearnPage) => unknown][] = [
  ['timeupdate', handleVideoTime],
  ['play', handlePlay],
  ['pause', handlePause],
  ['ended', handleVideoEnded],
  ['waiting stalled', handleWaiting],
  ['loadedmetadata canplay playing', handleData],
  ['loadedmetadata', ({ media }) => returnToPlace(media)],
  ['canplay', ({ media }) => completeVideoRecovery(media)],
  ['playing', clearLocalPlaybackSkip],
  ['seeking', ({ media }) => forgetExcerpt(media)],
  ['seeking', followTime],
  // The same sentence may have been out of sight in the pause that followed it.
  ['seeking seeked', refreshVideoSubtitle],
  ['loadedmetadata seeked canplay', centerCueIfFullscreen],
  ['error', handleVideoError],
  ['webkitendfullscreen', ({ media }) => prepareNativeFullscreenTrack(media)],
];

export const listenToMedia = (page: LearnPage): void => {
  for (const [types, handler] of handlers) page.lifetime.listen(page.media, types, () => void handler(page));
};
