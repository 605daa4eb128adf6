// A pause that lasts: neither a reload that is under way, nor a later error, nor a line that comes back starts the episode
// again.

import { createSlot } from '../../../core/lifetime';
import { showPlaying } from '../picture/mini_player';
import { learningVideo, waitsToPlayOn } from '../shown_page';

/** Filled while the episode waits for a lost connection. For the learner it still plays. */
export const lineWait = createSlot();

/** Filled while the episode is to play as soon as its address has come. */
export const addressWait = createSlot();

export const pauseEpisode = (): void => {
  lineWait.clear();
  addressWait.clear();
  const media = learningVideo();
  if (!media) return;
  const isReloading = media.paused && waitsToPlayOn(media);
  media.dataset.userRequestedPlay = 'false';
  delete media.dataset.recoveryShouldPlay;
  media.pause();
  showPlaying(false);
  // The element is paused already, and would send no event.
  if (isReloading) media.dispatchEvent(new Event('pause'));
};
