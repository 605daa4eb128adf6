/*
 * Tests the two media waits against a plain event target whose state is set by hand, with the
 * clock faked. Each test starts a wait, wraps its promise in `outcomeOf`, then sends events or
 * moves the clock and reads how the wait stands at that moment. Every wait a test starts has to
 * end within it, because the check after each test counts the timers that are still pending.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { playMediaWithTimeout, waitForMediaReady, type LoadRequest } from './media_waits';

/**
 * The given facts are assigned last, so a test may override the `readyState` of 0. Anything not
 * given, such as `paused` or `error`, is undefined and reads as false.
 */
const mediaWith = (facts: object) => Object.assign(new EventTarget(), { readyState: 0 }, facts) as HTMLMediaElement;

/**
 * The facts change before the event goes out, because listeners run during the dispatch and read
 * the state of the element there.
 */
const tell = (media: HTMLMediaElement, event: string, facts: object = {}) =>
  Object.assign(media, facts).dispatchEvent(new Event(event));

/** "waiting", "done" or the failure, once `delay` has passed. */
const outcomeOf = (wait: Promise<void>) => {
  let outcome: unknown = 'waiting';
  wait.then(
    () => (outcome = 'done'),
    (failure: unknown) => (outcome = failure),
  );
  // Even a delay of 0 lets pending promise callbacks run before the outcome is read, so a wait
  // that has just settled isn't mistaken for one still waiting.
  return (delay = 0) => vi.advanceTimersByTimeAsync(delay).then(() => outcome);
};

beforeEach(() => void vi.useFakeTimers());

afterEach(() => {
  // Counted before the real clock returns, since the count exists only for fake timers. A wait
  // that settles but keeps its time limit running fails here.
  const timersLeft = vi.getTimerCount();
  vi.useRealTimers();
  expect(timersLeft).toBe(0);
});

test('play is asked for at once, inside the tap, and its answer passes through', async () => {
  const refusal = new DOMException('A gesture is needed', 'NotAllowedError');
  const play = vi.fn().mockResolvedValueOnce(undefined).mockRejectedValueOnce(refusal);
  const started = outcomeOf(playMediaWithTimeout(mediaWith({ play })));
  const refused = outcomeOf(playMediaWithTimeout(mediaWith({ play })));
  // Checked before the first `await`: a `play` put off even by one microtask would not have been
  // called yet.
  expect(play).toHaveBeenCalledTimes(2);
  expect([await started(), await refused()]).toEqual(['done', refusal]);
});

test('a start that takes 21 s has failed after 20', async () => {
  const play = () => new Promise((resolve) => setTimeout(resolve, 21_000));
  const outcome = outcomeOf(playMediaWithTimeout(mediaWith({ play })));
  expect(await outcome(19_999)).toBe('waiting');
  // Now at 21,999 ms, past both the limit at 20,000 and the late answer at 21,000. The late answer
  // can't change a promise that has already failed, and its timer is used up too.
  expect(await outcome(2000)).toMatchObject({ code: 'MEDIA_START_TIMEOUT' });
});

test('a start that is never answered is over when the media plays, but not when it played before a jump', async () => {
  const media = mediaWith({ play: () => new Promise(() => {}), seeking: true });
  const outcome = outcomeOf(playMediaWithTimeout(media));
  tell(media, 'playing');
  expect(await outcome()).toBe('waiting');
  tell(media, 'playing', { seeking: false });
  expect(await outcome()).toBe('done');
});

test('a wait for metadata ignores what was loaded before it began', async () => {
  const media = mediaWith({ readyState: 4 });
  const outcome = outcomeOf(waitForMediaReady(media, {}));
  expect(await outcome()).toBe('waiting');
  tell(media, 'loadedmetadata', { readyState: 1 });
  expect(await outcome()).toBe('done');
});

test('a wait for a position needs a picture and no seek, which may hold from the start', async () => {
  const media = mediaWith({ readyState: 4, seeking: true });
  const outcome = outcomeOf(waitForMediaReady(media, {}, true));
  tell(media, 'seeked', { readyState: 1, seeking: false });
  expect(await outcome()).toBe('waiting');
  tell(media, 'loadeddata', { readyState: 2 });
  expect(await outcome()).toBe('done');
  // This wait gets no event at all. It ends only because a wait for a position checks the state
  // once when it begins.
  expect(await outcomeOf(waitForMediaReady(media, {}, true))()).toBe('done');
});

test('a wait fails with an error of the element, or when its time is up', async () => {
  const media = mediaWith({});
  const broken = outcomeOf(waitForMediaReady(media, {}));
  const silent = outcomeOf(waitForMediaReady(mediaWith({}), {}));
  // An error event while `media.error` is not set does not end the wait.
  tell(media, 'error');
  expect(await broken()).toBe('waiting');
  tell(media, 'error', { error: { code: 2 } });
  expect(await broken()).toMatchObject({ message: '视频暂时无法载入，请重试。' });
  expect(await silent(20_000)).toMatchObject({ message: '视频载入超时，请检查网络后重试。' });
});

test('the request cancels its newest wait, also after an older one has ended', async () => {
  const request: LoadRequest = {};
  const media = mediaWith({});
  const older = outcomeOf(waitForMediaReady(media, request));
  const newer = outcomeOf(waitForMediaReady(media, request, true));
  // Ends only the older wait, as the newer one doesn't listen for this event. The older one's
  // clean-up must leave `cancelLoad` alone, because it holds the newer one's cancel function by
  // now.
  tell(media, 'loadedmetadata', { readyState: 1 });
  request.cancelLoad?.();
  expect([await older(), await newer()]).toMatchObject(['done', { name: 'AbortError' }]);
  expect(request.cancelLoad).toBeUndefined();
});
