// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { coverPage } from '../routing/covers';
import { signals } from '../signals';
import { startAppState, state } from '../state';
import { installIdleRedraws, renderWhenIdle } from './idle_redraw';

beforeEach(() => {
  vi.useFakeTimers();
  startAppState({ v3Enabled: true, wideScreen: false });
  // While this is set, `renderWhenIdle` drops the request at once and nothing would be drawn.
  state.v3Booting = false;
  // Vitest runs the returned function after each test.
  return () => vi.useRealTimers();
});

const spyOnRedraws = () => {
  const draw = vi.fn();
  // `listen` returns the function that ends the listening.
  onTestFinished(signals.redrawWanted.listen(draw));
  return draw;
};

test('answers that arrive together are shown by one redraw', () => {
  const draw = spyOnRedraws();
  const receive = () => renderWhenIdle(state.view);
  const draws = () => {
    // Works only without `installIdleRedraws`, whose repeating check would never let the timers
    // run out.
    vi.runAllTimers();
    return draw.mock.calls.length;
  };
  receive();
  receive();
  expect(draws()).toBe(1);
  receive();
  expect(draws()).toBe(2);
});

test("a redraw that comes during a tap waits for the tap's click, which follows the finger's release", () => {
  const draw = spyOnRedraws();
  installIdleRedraws();
  const finger = (type: string) =>
    window.dispatchEvent(new PointerEvent(type, { pointerId: 2, pointerType: 'touch', isPrimary: true }));

  finger('pointerdown');
  renderWhenIdle(state.view);
  finger('pointerup');
  // A touch waits 400 ms after its release. 300 ms is still too early, and the next 300 make it
  // 600.
  vi.advanceTimersByTime(300);
  expect(draw).not.toHaveBeenCalled();
  vi.advanceTimersByTime(300);
  expect(draw).toHaveBeenCalledOnce();
});

test('a redraw waits until the page that is being scrolled has come to rest', () => {
  const draw = spyOnRedraws();
  installIdleRedraws();
  renderWhenIdle(state.view);
  // 60 events, 16 ms apart, keep the page moving for 960 ms. Each one restarts the wait of 200 ms.
  for (let frame = 0; frame < 60; frame += 1) {
    window.dispatchEvent(new Event('scroll'));
    vi.advanceTimersByTime(16);
  }
  expect(draw).not.toHaveBeenCalled();
  vi.advanceTimersByTime(300);
  expect(draw).toHaveBeenCalledOnce();
});

test('a redraw waits until nothing lies over the page', () => {
  const draw = spyOnRedraws();
  installIdleRedraws();
  let isOpen = true;
  coverPage('menu', { isOpen: () => isOpen, close: () => {} });
  renderWhenIdle(state.view);
  // Long enough for six of the checks that come every 10 s. Each finds the menu open.
  vi.advanceTimersByTime(60_000);
  expect(draw).not.toHaveBeenCalled();
  isOpen = false;
  // No event tells of the closing here, so the next regular check has to notice it.
  vi.advanceTimersByTime(10_000);
  expect(draw).toHaveBeenCalledOnce();
});
