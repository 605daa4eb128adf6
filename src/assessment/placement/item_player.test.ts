// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { createLifetime } from '../../core/lifetime';
import { newHearing } from './hearing';
import { createItemPlayer } from './item_player';

test('a recording that hangs can be continued, and one that goes on is left alone', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const load = vi.fn();
  // `play` resolves without any sound, and `load` is a spy that shows whether the download was
  // begun anew.
  const audio = Object.assign(document.createElement('audio'), { play: async () => {}, load });
  const hearing = newHearing();
  const player = createItemPlayer(audio, { hearing, duration: 20, lifetime: createLifetime(), onChange: () => {} });
  player.play();
  // Just short of the limit of 10,000 ms, so the progress reported next has to restart the wait.
  vi.advanceTimersByTime(9000);
  Object.assign(audio, { currentTime: 4 }).dispatchEvent(new Event('timeupdate'));
  // Now 18,999 ms after the start but 9,999 ms after the last progress. A wait that had not been
  // restarted would have run out long before.
  vi.advanceTimersByTime(9999);
  expect(hearing.pass).toBe('playing');
  vi.advanceTimersByTime(1);
  // The interrupted pass still counts as the first, and the 4 seconds captured at the last
  // progress are kept for continuing it.
  expect(hearing).toMatchObject({ pass: 'interrupted', playCount: 1, listenSeconds: { first: 4 } });
  expect(load).toHaveBeenCalledTimes(1);
});

test('only a pass after another one begins with a seek', () => {
  const seeks: number[] = [];
  const audio = Object.assign(document.createElement('audio'), { play: async () => {} });
  let time = 0;
  const seek = (to: number) => {
    time = to;
    seeks.push(to);
  };
  // An own property hides the element's position, so each write to it is recorded.
  Object.defineProperty(audio, 'currentTime', { get: () => time, set: seek });
  const hearing = newHearing();
  const player = createItemPlayer(audio, { hearing, duration: 20, lifetime: createLifetime(), onChange: () => {} });
  player.play();
  expect(seeks).toEqual([]);

  // The finished pass leaves the position at its end, which is what makes the second one seek to
  // 0.
  time = 20;
  audio.dispatchEvent(new Event('ended'));
  hearing.firstLocked = true;
  player.play();
  expect([hearing.playCount, seeks]).toEqual([2, [0]]);
});
