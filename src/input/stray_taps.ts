// Drops the second tap of a double tap when the first one has changed the screen: it was not meant for what is there
// now.

import { openCovers } from '../core/routing/covers';

/** The screen, and what lay over it, at the first tap. */
let tappedScreen: unknown[] = [];

/** For "mousedown", "click" and "dblclick", before all other listeners. */
export const dropStrayTap = (event: MouseEvent): void => {
  const screen = [location.hash, ...openCovers()];
  if (event.detail === 1) tappedScreen = screen;
  // A click that a script has made has the detail 0.
  if (event.detail < 2) return;
  if (screen.length === tappedScreen.length && screen.every((part, place) => part === tappedScreen[place])) return;
  event.preventDefault();
  event.stopImmediatePropagation();
};
