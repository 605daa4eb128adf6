// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { settle } from '../core/test_clock';
import { cueRange, forgetExcerpt, playExcerpt, standsAtExcerpt } from './excerpt';
import { addRunningFilm } from './test_film';

// The stall test below spans 16 seconds. Fake timers let such spans pass without real waiting.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// `sourceEnd` wins over `end`, so the first cue stops at 7.5 and not at 9. A stretch without
// length, a start that is no number and a missing cue all give null.
test.each([
  [
    { start: 5, end: 9, sourceEnd: 7.5 },
    { start: 5, end: 7.5 },
  ],
  [{ start: 5, end: 5 }, null],
  [{ start: NaN, end: 5 }, null],
  [undefined, null],
])('the range of the cue %j', (cue, range) => {
  expect(cueRange(cue)).toEqual(range);
});

test('an excerpt plays its stretch, marks the element meanwhile, and stops at its end', async () => {
  const { video } = addRunningFilm();
  const onState = vi.fn();
  const excerpt = playExcerpt(video, { start: 5, end: 7 }, { onState });
  await settle(1000);
  expect([video.dataset.lessonExcerpt, excerpt.phase]).toEqual(['true', 'playing']);
  // Six seconds in all, well past the two that the stretch lasts.
  await settle(5000);
  expect(await excerpt.done).toBe('ended');
  expect(video.currentTime).toBeCloseTo(7, 1);
  expect([video.paused, standsAtExcerpt(video)]).toEqual([true, true]);
  // This removes the mark only because the excerpt is over. While one plays, the call leaves the
  // mark alone.
  forgetExcerpt(video);
  expect(standsAtExcerpt(video)).toBe(false);
  // No "cancelled" follows "ended", since the excerpt drops its listeners before it pauses the
  // element.
  expect(onState.mock.calls.map(([phase]) => phase)).toEqual(['loading', 'playing', 'ended']);
});

test('a loop goes on across the end of the film, unknown to the page, until somebody pauses', async () => {
  const { video } = addRunningFilm();
  const onEnded = vi.fn();
  video.addEventListener('ended', onEnded);
  const excerpt = playExcerpt(video, { start: 58, end: 61 }, { repeat: true });
  // The film ends before second 61, so each round lasts two seconds, from 58 to 60. Ten rounds and
  // one more second leave the playhead near 59.
  await settle(21_000);
  expect([excerpt.phase, Math.round(video.currentTime), onEnded.mock.calls]).toEqual(['playing', 59, []]);
  video.pause();
  await settle(10);
  expect(await excerpt.done).toBe('cancelled');
});

test('an excerpt outlasts the arrival of its film, at which WebKit cuts the request to play short', async () => {
  const { video } = addRunningFilm();
  const play = video.play.bind(video);
  // The film really starts before the promise fails. An AbortError counts as a failure only if the
  // element is paused.
  video.play = () => play().then(() => Promise.reject({ name: 'AbortError' }));
  const excerpt = playExcerpt(video, { start: 5, end: 7 });
  await settle(5000);
  expect(await excerpt.done).toBe('ended');
});

test.each<[string, (film: ReturnType<typeof addRunningFilm>) => unknown]>([
  ['原声加载超时，请检查网络后重试。', (film) => (film.stalled = true)],
  ['系统未允许播放，请再次点击原声。', ({ video }) => (video.play = () => Promise.reject({ name: 'NotAllowedError' }))],
  ['原声加载失败，请重试或稍后返回。', ({ video }) => setTimeout(() => video.dispatchEvent(new Event('error')))],
])('a failure is reported: %s', async (text, spoil) => {
  const film = addRunningFilm();
  const onState = vi.fn();
  // The film has to be spoiled before the excerpt asks it to play. The error event waits for a
  // timer, so that the excerpt is listening by then.
  spoil(film);
  playExcerpt(film.video, { start: 5, end: 7 }, { onState });
  // Just beyond the 15 seconds after which an excerpt without progress gives up.
  await settle(16_000);
  expect(onState).toHaveBeenLastCalledWith('error', text);
});
