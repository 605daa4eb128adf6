// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import {
  clearMediaResume,
  mediaPosition,
  mediaProgressTimeout,
  releaseMediaElement,
  suspendMediaTransfer,
} from './media_elements';

/**
 * Own properties hide the element's built-in ones, and they are writable because the code under
 * test assigns `currentTime`. The replaced `load` goes back to 0, as a reload does.
 */
const videoWith = (facts: Record<string, unknown>): HTMLVideoElement => {
  const video = document.createElement('video');
  video.load = () => (video.currentTime = 0);
  for (const [name, value] of Object.entries(facts)) Object.defineProperty(video, name, { value, writable: true });
  return video;
};

// The place is capped 0.01 s before the end, so 120 in a film of 100 s becomes 99.99. An unknown
// duration (NaN) sets no upper limit, and 120 stays.
test.each([
  [300, 120],
  [100, 99.99],
  [NaN, 120],
])('a video of %d s that was parked at 120 s returns to %d s', (duration, position) => {
  const video = videoWith({ duration, currentTime: 120 });
  suspendMediaTransfer(video);
  // Parked again, the reloaded element stands at 0, which must not become its place.
  suspendMediaTransfer(video);
  // The second parking takes its time from the stored entry, 120, and not from the element, which
  // `load` has put at 0.
  expect([video.currentTime, mediaPosition(video), video.dataset.restorePending]).toEqual([0, 120, 'true']);

  video.dispatchEvent(new Event('loadedmetadata'));
  expect([video.currentTime, mediaPosition(video), video.dataset.restorePending]).toEqual([
    position,
    position,
    'false',
  ]);
});

test('a parked video that is sought elsewhere does not jump back', () => {
  const video = videoWith({ currentTime: 40 });
  suspendMediaTransfer(video);
  // This cancels the waiting "loadedmetadata" listener, which would otherwise set the time back to
  // 40.
  clearMediaResume(video);
  video.currentTime = 5;
  video.dispatchEvent(new Event('loadedmetadata'));
  expect([video.currentTime, mediaPosition(video)]).toEqual([5, 5]);
});

test('a released video keeps neither its sources nor its parked position', () => {
  const video = videoWith({ currentTime: 40 });
  video.appendChild(document.createElement('source')).setAttribute('src', '/episode.mp4');
  suspendMediaTransfer(video);
  releaseMediaElement(video);
  video.dispatchEvent(new Event('loadedmetadata'));
  // The child's `src` has to go as well as the element's own. With the stored entry cleared, the
  // position is read from the reloaded element and is 0.
  expect([video.querySelector('[src]'), mediaPosition(video)]).toEqual([null, 0]);
});

// The first three rows each meet one condition of waiting for data, which outweighs `recovered`.
// Only when none holds does that flag choose between 5000 and 8000.
test.each([
  [{ readyState: 1 }, false, 35_000],
  [{ readyState: 4, seeking: true }, true, 35_000],
  [{ readyState: 4, networkState: 2 }, false, 35_000],
  [{ readyState: 2 }, false, 5000],
  [{ readyState: 2 }, true, 8000],
])('%o, recovered: %s, may stand still for %i ms', (facts, recovered, timeout) => {
  expect(mediaProgressTimeout(videoWith(facts), recovered)).toBe(timeout);
});
