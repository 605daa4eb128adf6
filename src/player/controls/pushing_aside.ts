// Lets the learner push a sheet aside by its handle, to see the film under it.

import { closestTo } from '../../core/elements';
import type { Lifetime } from '../../core/lifetime';
import { clamp } from '../../core/values/numbers';

interface Bounds {
  /**
   * Pixels that stay free at the edges of the screen. If there is no room for both margins, the left or upper one wins.
   */
  margin?: number;
  /** How many pixels of the sheet's height stay on the screen. By default the whole sheet does. */
  visibleHeight?: number;
}

/** Returns a function that says whether a drag is under way. */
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
  // After the device was turned, the old place may lie off the screen.
  lifetime.listen(window, 'resize', () => sheet.removeAttribute('style'));
  return () => grip !== undefined;
};
