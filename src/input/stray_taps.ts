// Drops the second tap of a double tap when the first one has changed the screen: it was not meant for what is there
// now.

import { openOverlays } from '../core/elements';

/** The screen and the dialogs at the first tap. */
let tappedScreen: unknown[] = [];

/** For "mousedown", "click" and "dblclick", before all other listeners. */
export const dropStrayTap = (event: MouseEvent): void => {
  const screen = [location.hash, ...openOverlays()];
  if (event.detail === 1) tappedScreen = screen;
  // A click that a script has made has the detail 0.
  if (event.detail < 2) return;
  if (screen.length === tappedScreen.length && screen.every((part, place) => part === tappedScreen[place])) return;
  event.preventDefault();
  event.stopImmediatePropagation();
};
