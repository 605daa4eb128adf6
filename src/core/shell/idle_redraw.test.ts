// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { signals } from '../signals';
import { startAppState, state } from '../state';
import { renderWhenIdle } from './idle_redraw';

beforeEach(() => {
  vi.useFakeTimers();
  startAppState({ v3Enabled: true, wideScreen: false });
  state.v3Booting = false;
  return () => vi.useRealTimers();
});

test('answers that arrive together are shown by one redraw', () => {
  const draw = vi.fn();
  signals.redrawWanted.listen(draw);
  const receive = () => renderWhenIdle([state.view]);
  const draws = () => {
    vi.runAllTimers();
    return draw.mock.calls.length;
  };
  receive();
  receive();
  expect(draws()).toBe(1);
  receive();
  expect(draws()).toBe(2);
});
