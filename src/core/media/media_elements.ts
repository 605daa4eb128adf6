// Letting go of media elements and microphone streams, and parking an element so that it finds its place again.

import { listen, type Dispose } from '../lifetime';
import { clamp } from '../values/numbers';

/** From the shared registry, so that a script loaded apart from this one finds the same hook. */
export const releaseKey = Symbol.for('quillon.releaseMediaStream');

export type CaptureStream = MediaStream & { [releaseKey]?: () => void };

type Media = HTMLMediaElement | null | undefined;

const HAVE_CURRENT_DATA = 2;
const NETWORK_LOADING = 2;

const mediaResumes = new WeakMap<HTMLMediaElement, { time: number; cancel: Dispose }>();

/** Stopping the tracks is not enough: only the hook tells the audio runtime that the capture is over. */
export const releaseMediaStream = (stream: CaptureStream | null | undefined): void => {
  if (!stream) return;
  for (const track of stream.getTracks()) track.stop();
  stream[releaseKey]?.();
  delete stream[releaseKey];
};

export const clearMediaResume = (media: Media): void => {
  if (!media) return;
  mediaResumes.get(media)?.cancel();
  mediaResumes.delete(media);
};

/** For a parked element, the position that it will return to. */
export const mediaPosition = (media: Media): number =>
  media ? (mediaResumes.get(media)?.time ?? Math.max(0, media.currentTime || 0)) : 0;

/** Frees the element's buffer and connection. It returns to `time` when it is played again. */
export const suspendMediaTransfer = (media: Media, time = mediaPosition(media)): void => {
  if (!media) return;
  clearMediaResume(media);
  media.pause();
  media.preload = 'none';
  Object.assign(media.dataset, { userRequestedPlay: 'false', restorePending: 'true' });
  delete media.dataset.recoveryResumeAt;
  delete media.dataset.recoveryShouldPlay;

  const restore = () => {
    clearMediaResume(media);
    const lastMoment = Number.isFinite(media.duration) ? media.duration - 0.01 : Infinity;
    media.currentTime = clamp(time, 0, lastMoment);
    media.dataset.restorePending = 'false';
  };
  mediaResumes.set(media, { time, cancel: listen(media, 'loadedmetadata', restore) });
  media.load();
};

/** How many milliseconds a playing element may stand still before it counts as stalled. */
export const mediaProgressTimeout = (media: Media, recovered = false): number => {
  const awaitsData =
    !media || media.readyState < HAVE_CURRENT_DATA || media.seeking || media.networkState === NETWORK_LOADING;
  if (awaitsData) return 35_000;
  return recovered ? 8000 : 5000;
};

/**
 * Puts a hidden element into the page when it is first to sound. The browser builds controls for every media element in
 * the page, even for a hidden one, and that costs an old phone a whole frame.
 */
export const joinPage = (media: HTMLMediaElement, host: Element): void => {
  if (!media.isConnected) host.append(media);
};

/** An element that is merely removed from the document goes on downloading. */
export const releaseMediaElement = (media: Media): void => {
  if (!media) return;
  clearMediaResume(media);
  media.pause();
  for (const holder of [media, ...media.querySelectorAll('source')]) holder.removeAttribute('src');
  media.load();
};
