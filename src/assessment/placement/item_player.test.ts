// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { createLifetime } from '../../core/lifetime';
import { newHearing } from './hearing';
import { createItemPlayer } from './item_player';

test('a recording that hangs can be continued, and one that goes on is left alone', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const load = vi.fn();
  const audio = Object.assign(document.createElement('audio'), { play: async () => {}, load });
  const hearing = newHearing();
  const player = createItemPlayer(audio, { hearing, duration: 20, lifetime: createLifetime(), onChange: () => {} });
  player.play();
  vi.advanceTimersByTime(9000);
  Object.assign(audio, { currentTime: 4 }).dispatchEvent(new Event('timeupdate'));
  vi.advanceTimersByTime(9999);
  expect(hearing.pass).toBe('playing');
  vi.advanceTimersByTime(1);
  expect(hearing).toMatchObject({ pass: 'interrupted', playCount: 1, listenSeconds: { first: 4 } });
  expect(load).toHaveBeenCalledTimes(1);
});
