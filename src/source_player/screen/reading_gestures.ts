// Notices by wheel, finger, mouse and keys when the learner reads elsewhere in the transcript, and when that ends.

import type { Lifetime } from '../../core/lifetime';

/** Pixels. */
const DRAG_DISTANCE = 10;
/** Milliseconds. A list that glides on after a gesture moves in every frame. */
const GLIDE_GAP = 250;
const MOVING_KEYS = /^(Tab|Arrow(Up|Down)|Page(Up|Down)|Home|End)$/;

type Point = Pick<Touch, 'clientX' | 'clientY'>;

interface GestureOptions {
  lifetime: Lifetime;
  /** Whether gestures count at the moment. */
  counts: () => boolean;
  onMove: () => void;
  /** A finger or button was pressed or lifted, or the list has scrolled on. */
  onActivity: () => void;
}

const isVerticalDrag = (from: Point, to: Point): boolean => {
  const down = Math.abs(to.clientY - from.clientY);
  return down >= DRAG_DISTANCE && down > Math.abs(to.clientX - from.clientX);
};

/** Returns a function that says whether the learner still holds the list. */
export const watchReadingGestures = (pane: HTMLElement, list: HTMLElement, options: GestureOptions) => {
  const { lifetime, counts } = options;
  let fingersDown = false;
  let touchStart: Point | undefined;
  let press: PointerEvent | undefined;
  let lastActiveAt = -Infinity;

  const noting = (report: () => void) => () => {
    lastActiveAt = performance.now();
    report();
  };
  const onMove = noting(options.onMove);
  const onActivity = noting(options.onActivity);

  const hear = <Heard extends Event>(target: EventTarget, types: string, handler: (event: Heard) => void) =>
    lifetime.listen(target, types, handler, { passive: true });

  hear(list, 'wheel', ({ deltaY }: WheelEvent) => {
    if (deltaY !== 0 && counts()) onMove();
  });

  hear(list, 'touchstart', ({ touches }: TouchEvent) => {
    if (!counts()) return;
    fingersDown = true;
    touchStart = touches.length === 1 ? touches[0] : undefined;
    onActivity();
  });
  hear(list, 'touchmove', ({ touches }: TouchEvent) => {
    if (touchStart && touches.length === 1 && counts() && isVerticalDrag(touchStart, touches[0]!)) onMove();
  });
  hear(window, 'touchend touchcancel', ({ touches }: TouchEvent) => {
    if (!fingersDown) return;
    fingersDown = touches.length > 0;
    touchStart = undefined;
    onActivity();
  });

  // The browser cancels a finger's pointer as soon as the list scrolls, so touches are followed separately.
  hear(list, 'pointerdown', (event: PointerEvent) => {
    if (event.pointerType === 'touch' || event.button !== 0 || !counts()) return;
    press = event;
    onActivity();
  });
  hear(window, 'pointermove', (event: PointerEvent) => {
    if (press?.pointerId === event.pointerId && counts() && isVerticalDrag(press, event)) onMove();
  });
  hear(window, 'pointerup pointercancel', ({ pointerId }: PointerEvent) => {
    if (press?.pointerId !== pointerId) return;
    press = undefined;
    onActivity();
  });

  // The browser also scrolls by itself, to keep the text in place when a row above has changed its height.
  const noteGliding = () => performance.now() - lastActiveAt < GLIDE_GAP && onActivity();
  for (const host of [pane, list]) hear(host, 'scroll', noteGliding);
  hear(list, 'keydown', ({ key }: KeyboardEvent) => (MOVING_KEYS.test(key) && counts() ? onMove() : onActivity()));

  return (): boolean => fingersDown || press !== undefined;
};
