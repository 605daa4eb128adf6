// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createLifetime } from '../../core/lifetime';
import { listenToZoomGestures } from './gestures';
import { clampZoom } from './position';

/**
 * The page records every zoom it is asked for, clamped as in the reader, and reports the last one
 * as its current zoom. A second gesture therefore starts where the first one ended.
 */
const pageAt = (zoom: number, doubleTap = true) => {
  const viewport = document.createElement('div');
  const zooms: number[] = [];
  const page = {
    zoom: () => zooms.at(-1) ?? zoom,
    anchorAt: () => undefined,
    zoomTo: (to: number) => zooms.push(clampZoom(to)),
  };
  listenToZoomGestures(viewport, page, { doubleTap }, createLifetime());
  const send = (type: string, ...fingers: number[]) =>
    viewport.dispatchEvent(
      Object.assign(new Event(type), { touches: fingers.map((clientX) => ({ clientX, clientY: 0 })) }),
    );
  // The gestures read Date.now(), so a tap lasts as long as the fake clock is moved on between its
  // two events.
  const tap = (x: number, lasts = 50) => {
    send('touchstart', x);
    vi.advanceTimersByTime(lasts);
    send('touchend');
  };
  return { zooms, send, tap };
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// From 100 to 133 pixels is 1.33, which the steps of 0.05 turn into 1.35. From 100 to 10 would be
// 0.1, which clampZoom raises to 0.8.
test.for([
  [1, 200, 2],
  [1.5, 300, 3],
  [1, 133, 1.35],
  [1, 10, 0.8],
] as const)('a pinch at zoom %d from 100 to %d pixels gives %d, once a finger lifts', ([zoom, spread, result]) => {
  const { zooms, send } = pageAt(zoom, false);
  send('touchstart', 0, 100);
  send('touchmove', 0, spread);
  expect(zooms).toEqual([]);
  send('touchend', 0);
  send('touchend');
  expect(zooms).toEqual([result]);
});

// A zoom of 1.05 still counts as fitted, 1.1 no longer does. In the last two rows the taps lie too
// far apart, or the first was held too long to count.
test.for([
  { zoom: 1.05, apart: 10, lasts: 50, zooms: [2] },
  { zoom: 1.1, apart: 10, lasts: 50, zooms: [1] },
  { zoom: 1, apart: 30, lasts: 50, zooms: [] },
  { zoom: 1, apart: 10, lasts: 310, zooms: [] },
])('two taps at zoom $zoom, $apart pixels apart and $lasts ms long, give $zooms', ({ zoom, apart, lasts, zooms }) => {
  const page = pageAt(zoom);
  page.tap(0, lasts);
  page.tap(apart);
  expect(page.zooms).toEqual(zooms);
});

test('the double click that follows a double tap does not undo it', () => {
  const { zooms, send, tap } = pageAt(1);
  tap(0);
  tap(0);
  send('dblclick');
  // 700 ms are longer than the echo of a double tap can take, so the second double click counts
  // and goes back from 2 to 1.
  vi.advanceTimersByTime(700);
  send('dblclick');
  expect(zooms).toEqual([2, 1]);
});
