// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { installAppRuntime } from './audio_runtime';
import { releaseMediaStream } from './media_elements';

const askPlatform = vi.fn<() => Promise<object>>();
const notices = vi.fn<(notice: unknown) => void>();
const audioSession = { type: 'auto' };

Object.defineProperty(navigator, 'mediaDevices', { value: { getUserMedia: askPlatform } });
Object.assign(navigator, { audioSession });
window.webkit = { messageHandlers: { quillonAudio: { postMessage: notices } } };
/**
 * The mocks above have to be in place first, because the runtime binds the platform's
 * `getUserMedia` once, when it is created.
 */
const runtime = installAppRuntime();

const grantNextRequest = () => {
  // As in a browser, `stop` ends the track without sending "ended", so a test that imitates a lost
  // device has to dispatch that event itself.
  const track = Object.assign(new EventTarget(), { readyState: 'live', stop: () => void (track.readyState = 'ended') });
  askPlatform.mockResolvedValueOnce({ getTracks: () => [track] });
  return track;
};

const openMicrophone = () => navigator.mediaDevices.getUserMedia({ audio: true });

// Suspending releases streams left over from the test before, and resuming lets the microphone
// open again. The notices are cleared last, since the suspension itself posts "stop".
beforeEach(() => {
  runtime.suspend();
  runtime.resume();
  notices.mockClear();
});

test('the session records until the last of two captures is over', async () => {
  grantNextRequest();
  const unplugged = grantNextRequest();
  const [first] = await Promise.all([openMicrophone(), openMicrophone()]);
  // The second stream is still live, so this release posts no "stop", and `preparePlayback` leaves
  // the session type alone.
  releaseMediaStream(first);
  runtime.preparePlayback();
  expect(audioSession.type).toBe('play-and-record');

  // The state has to change before the event, because the runtime's listener drops a stream only
  // when all its tracks have ended.
  unplugged.stop();
  unplugged.dispatchEvent(new Event('ended'));
  expect(audioSession.type).toBe('playback');
  expect(notices.mock.calls.flat()).toEqual(['prepare-recording', 'prepare-recording', 'start', 'start', 'stop']);
});

test("a refusal reaches the caller as the platform's own error, and playback is possible again", async () => {
  const refusal = new Error('Permission denied');
  askPlatform.mockRejectedValueOnce(refusal);
  await expect(openMicrophone()).rejects.toBe(refusal);
  expect(audioSession.type).toBe('playback');
});

test('a stream that is granted after a route change is stopped', async () => {
  const track = grantNextRequest();
  const request = openMicrophone();
  // The page is visible, so the route change suspends and resumes at once. When the stream arrives
  // the runtime is no longer suspended, and only the count of suspensions shows that the request
  // is out of date.
  window.dispatchEvent(new Event('hashchange'));
  await expect(request).rejects.toMatchObject({ name: 'AbortError' });
  expect(track.readyState).toBe('ended');
});

test('the bedtime audio keeps its session between two items, until the app is paused', () => {
  const audio = document.body.appendChild(document.createElement('audio'));
  window.__bcnRetainedAudio = () => audio;
  // The element is paused, yet as the retained audio it counts as listening. The later pause event
  // passes no allowances, so the element is not asked for and the session falls back to "auto".
  window.dispatchEvent(new Event('qlw:native-listening-background'));
  expect(audioSession.type).toBe('playback');
  window.dispatchEvent(new Event('qlw:native-pause'));
  expect(audioSession.type).toBe('auto');
});

// A second wrapper around `getUserMedia` would post each notice twice.
test('a second installation does not guard the microphone twice', async () => {
  installAppRuntime();
  grantNextRequest();
  await openMicrophone();
  expect(notices.mock.calls.flat()).toEqual(['prepare-recording', 'start']);
});

test.each([
  [{ key: 'a' }, false],
  [{ key: 'c', ctrlKey: true }, true],
  [{ key: 'Tab', ctrlKey: true }, false],
])('after a tap and the key %o, focus rings are hidden: %s', (key, hidden) => {
  // Each row starts with a tap, so the key alone decides the outcome, whatever the row before left
  // behind.
  document.dispatchEvent(new Event('pointerdown'));
  document.dispatchEvent(new KeyboardEvent('keydown', key));
  expect(document.documentElement.hasAttribute('data-pointer-focus')).toBe(hidden);
});
