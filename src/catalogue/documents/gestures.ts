// Zooming the PDF reader by hand: a pinch, a double tap, a double click. Nothing is drawn until the fingers lift.

import type { Lifetime } from '../../core/lifetime';
import type { Point, ZoomAnchor } from './sheet';

/**
 * Milliseconds from touching to lifting. A longer press is no tap.
 */
const TAP_LASTS = 300;
/**
 * Milliseconds between the starts of the two taps.
 */
const DOUBLE_TAP_WITHIN = 350;
/** After a double tap the browser also sends a double click. */
const ECHO_WITHIN = 650;
/** Pixels. */
const TAP_SLACK = 12;
/**
 * Wider than the slack of a single tap, since a finger rarely lands twice on the same spot.
 */
const DOUBLE_TAP_SLACK = 24;

const PINCH_STEP = 0.05;
/** Up to this zoom a page counts as fitted, and a double tap enlarges it. */
const FITTED = 1.05;

interface Zoomable {
  zoom: () => number;
  anchorAt: (point: Point) => ZoomAnchor | undefined;
  zoomTo: (zoom: number, anchor: ZoomAnchor | undefined) => void;
}

interface Tap extends Point {
  time: number;
}

const pointOf = ({ clientX, clientY }: Touch | MouseEvent): Point => ({ x: clientX, y: clientY });

const distance = (one: Point, other: Point): number => Math.hypot(one.x - other.x, one.y - other.y);

const fingersOf = ({ touches }: TouchEvent): Point[] => Array.from(touches, pointOf);

export const listenToZoomGestures = (
  viewport: HTMLElement,
  page: Zoomable,
  { doubleTap }: { doubleTap: boolean },
  lifetime: Lifetime,
): void => {
  // The distances between the fingers at the start and now, with the zoom and anchor of the start.
  // The zoom is worked out from these once, when a finger lifts.
  let pinch: { from: number; to: number; zoom: number; anchor: ZoomAnchor | undefined } | undefined;
  // The touch in progress. It becomes previousTap once it has ended as a single tap.
  let tap: Tap | undefined;
  let previousTap: Tap | undefined;
  // So far in the past that a double click before any touch is never taken for an echo.
  let touchZoomedAt = -Infinity;

  // Returns undefined, which forgetTouches uses to clear the pinch in the same step.
  const forgetTaps = () => (tap = previousTap = undefined);
  const forgetTouches = () => (pinch = forgetTaps());
  const toggleZoom = (point: Point) => page.zoomTo(page.zoom() > FITTED ? 1 : 2, page.anchorAt(point));

  // A second finger turns a tap into a pinch, and the taps before it no longer count towards a
  // double tap.
  const start = (event: TouchEvent) => {
    const [first, second] = fingersOf(event);
    if (first && second) {
      forgetTaps();
      const anchor = page.anchorAt({ x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 });
      pinch = { from: distance(first, second), to: distance(first, second), zoom: page.zoom(), anchor };
    } else if (first && doubleTap) {
      tap = { ...first, time: Date.now() };
    }
  };

  const move = (event: TouchEvent) => {
    const [first, second] = fingersOf(event);
    if (pinch && first && second) {
      // Keeps the browser from scrolling or zooming by itself. Once it has begun to scroll, the
      // event can't be cancelled any more.
      if (event.cancelable) event.preventDefault();
      pinch.to = distance(first, second);
    } else if (tap && first && distance(tap, first) > TAP_SLACK) {
      // This forgets the earlier tap as well, so a drag between two taps keeps them from counting
      // as a pair.
      forgetTaps();
    }
  };

  const finishTap = (finished: Tap, event: TouchEvent) => {
    // Has to be read before forgetTaps clears it. After a double tap nothing is remembered, so a
    // quick third tap begins a new pair instead of zooming back.
    const earlier = previousTap;
    forgetTaps();
    if (Date.now() - finished.time > TAP_LASTS) return;
    if (earlier && finished.time - earlier.time < DOUBLE_TAP_WITHIN && distance(earlier, finished) < DOUBLE_TAP_SLACK) {
      event.preventDefault();
      touchZoomedAt = Date.now();
      toggleZoom(finished);
    } else {
      previousTap = finished;
    }
  };

  const end = (event: TouchEvent) => {
    // The first finger to lift ends the pinch. The one that remains has no tap to finish, so
    // lifting it does nothing.
    if (pinch && event.touches.length < 2) {
      const { from, to, zoom, anchor } = pinch;
      forgetTouches();
      touchZoomedAt = Date.now();
      // Fingers that spread from 200 to 317 pixels at zoom 1 give 1.585, rounded to 1.6. If both
      // began on the same point, the zoom stays as it was, which avoids dividing by zero.
      page.zoomTo(from > 0 ? Math.round((zoom * to) / from / PINCH_STEP) * PINCH_STEP : zoom, anchor);
    } else if (tap && event.touches.length === 0) {
      finishTap(tap, event);
    }
  };

  lifetime.listen(viewport, 'touchstart', start, { passive: true });
  // Moves and ends may call preventDefault, which a passive listener can't do.
  lifetime.listen(viewport, 'touchmove', move, { passive: false });
  lifetime.listen(viewport, 'touchend', end, { passive: false });
  // A touch that the system takes away drops the pinch without zooming.
  lifetime.listen(viewport, 'touchcancel', forgetTouches);
  lifetime.listen(viewport, 'dblclick', (event: MouseEvent) => {
    if (!doubleTap || Date.now() - touchZoomedAt < ECHO_WITHIN) return;
    event.preventDefault();
    toggleZoom(pointOf(event));
  });
};
