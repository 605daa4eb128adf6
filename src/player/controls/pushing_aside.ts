// A sheet over the film that the learner can push aside by its handle, to see the picture meanwhile.

import { closestTo } from '../../core/elements';
import type { Lifetime } from '../../core/lifetime';
import { clamp } from '../../core/values/numbers';

interface Bounds {
  /** Pixels that stay free at the edges of the screen. Where it is too small for both margins, the near one wins. */
  margin?: number;
  /** Pixels of the sheet's height that stay on the screen; the whole sheet unless told otherwise. */
  visibleHeight?: number;
}

/** Returns the question whether a drag is under way. */
export const letPushAside = (
  sheet: HTMLElement,
  handle: HTMLElement,
  lifetime: Lifetime,
  { margin = 0, visibleHeight }: Bounds = {},
): (() => boolean) => {
  const within = (offset: number, size: number, screenSize: number): string =>
    `${clamp(offset, margin, screenSize - size - margin)}px`;
  let grip: { x: number; y: number } | undefined;

  lifetime.listen(handle, 'pointerdown', (event: PointerEvent) => {
    if (event.button !== 0 || closestTo(event, 'button')) return;
    const { left, top } = sheet.getBoundingClientRect();
    grip = { x: event.clientX - left, y: event.clientY - top };
    handle.setPointerCapture(event.pointerId);
    event.preventDefault();
  });
  lifetime.listen(handle, 'pointermove', ({ clientX, clientY }: PointerEvent) => {
    if (!grip) return;
    Object.assign(sheet.style, {
      left: within(clientX - grip.x, sheet.offsetWidth, innerWidth),
      top: within(clientY - grip.y, visibleHeight ?? sheet.offsetHeight, innerHeight),
      right: 'auto',
      bottom: 'auto',
    });
  });
  lifetime.listen(handle, 'pointerup pointercancel', () => (grip = undefined));
  // After a turn of the device the old place may lie off the screen.
  lifetime.listen(window, 'resize', () => sheet.removeAttribute('style'));
  return () => grip !== undefined;
};
