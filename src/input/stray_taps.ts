// The second tap of a double tap is meant for what the first one has met, and may find another screen or dialog there.

import { openOverlays } from '../core/elements';

/** What was shown when the first tap came. */
let tappedScreen: unknown[] = [];

/** For "mousedown", "click" and "dblclick", before anybody else hears of them. */
export const dropStrayTap = (event: MouseEvent): void => {
  const screen = [location.hash, ...openOverlays()];
  if (event.detail === 1) tappedScreen = screen;
  // A click that a script has made has no detail.
  if (event.detail < 2) return;
  if (screen.length === tappedScreen.length && screen.every((part, place) => part === tappedScreen[place])) return;
  event.preventDefault();
  event.stopImmediatePropagation();
};
