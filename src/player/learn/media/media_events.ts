// What the learn page does on the events of its media element. A replaced element is ignored.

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
import { leasePlayback, pauseForLine, stopPlaybackLease } from './lease';
import { lineWait, pauseEpisode } from './pausing';
import { replayVideo } from './playback';
import { setVideoBuffering, updatePlaybackError } from './playback_line';
import { isFindingPlace, noteWatchedTime, playOnFromExcerpt, recordCourseProgress } from './progress_recorder';
import { clearLocalPlaybackSkip, completeVideoRecovery, recoverFromError, returnToPlace } from './recovery';
import { clearVideoStartupWatchdog, noteVideoProgress, scheduleVideoStartupWatchdog } from './watchdogs';

const endedOverlay = ({ player }: LearnPage) => partOf(player, '.video-ended-overlay');

const saveTime = (page: LearnPage): void => {
  if (!isFindingPlace(page.media)) recordCourseProgress({ page });
};

/** Also called at a jump: the sentence there can be shown before the picture has arrived. */
const followTime = (page: LearnPage): void => {
  if (isLent(page) || isFindingPlace(page.media)) return;
  noteWatchedTime(page);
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
  if (!media.paused) {
    playOnFromExcerpt(page);
    lineWait.clear();
  }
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
  showPlaying(isPlaying(media) || lineWait.filled);
  // The event comes late, and an excerpt may be playing again by then.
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
  // The queue may have come, or been emptied, since the page was drawn.
  partOf(endedOverlay(page), '[data-action="playNextInQueue"]').hidden = !nextId;
  if (nextId === course.id) replayVideo(page);
  // The learner may still confirm that the episode is complete, which needs this page.
  else if (!nextId || courseCompletion(course).isReady) endedOverlay(page).hidden = false;
  else ports.queue.play(nextId);
};

const handleWaiting = (page: LearnPage): void => {
  // A download may stall far ahead of the playhead. The mark of waiting must not appear then, since no event would
  // remove it.
  if (!isPlaying(page.media) || page.media.readyState > HAS_PICTURE) return;
  setVideoBuffering(page, true);
  if (state.playbackErrorKind === 'status') updatePlaybackError();
};

const handleData = (page: LearnPage): void => {
  setVideoBuffering(page, false);
  clearVideoStartupWatchdog();
  // A refused lease has paused the media. Its message must stay when the last data arrives.
  if (!page.media.paused || state.playbackErrorKind === 'status') updatePlaybackError();
};

const handleVideoError = async (page: LearnPage): Promise<void> => {
  const { media } = page;
  if (isLent(page)) return;
  const isWanted = !media.paused || waitsToPlayOn(media) || media.dataset.userRequestedPlay === 'true';
  if (!isWanted) return setVideoBuffering(page, false);
  clearVideoStartupWatchdog();
  // The error ends the excerpt. After a reload the film must not play on in its place.
  if (media.dataset.lessonExcerpt === 'true') pauseEpisode();
  if (!navigator.onLine) return pauseForLine(page);
  if (await recoverFromError(page)) return;
  // A failed element may still report that it plays, and would keep a lease that the account needs elsewhere.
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
  // The picture has come, or shows the same sentence again after a pause between two.
  ['loadedmetadata seeking seeked', refreshVideoSubtitle],
  ['loadedmetadata seeked canplay', centerCueIfFullscreen],
  ['error', handleVideoError],
  ['webkitendfullscreen', ({ media }) => prepareNativeFullscreenTrack(media)],
];

export const listenToMedia = (page: LearnPage): void => {
  for (const [types, handler] of handlers) page.lifetime.listen(page.media, types, () => void handler(page));
};
