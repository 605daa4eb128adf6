// The phone's "back" on the word page: it does what the way back on the screen does, up to the screen with which the
// learner came to the page.

import type { Lifetime } from '../../core/lifetime';
import { coverPage, uncoverPage } from '../../core/routing/covers';

const WAYS_BACK = '.vw-back, [data-ws="pause"], [data-ws="finish"], [data-vw="pause"], [data-vw="finish"]';

/** Call the result after each redraw, with the number of screens that lie over the page's home. */
export const followScreens = (root: HTMLElement, lifetime: Lifetime) => {
  let open = 0;
  let openAtEntry = 0;
  /** Until the first tap, what opens was asked for on the page before. */
  let isTapped = false;
  lifetime.listen(document, 'click', () => (isTapped = true), { capture: true });

  return (screens: number): void => {
    const covered = open;
    open = screens;
    openAtEntry = isTapped ? Math.min(openAtEntry, screens) : screens;
    // Only what has just opened is named, because that puts it on top of an open dialog.
    for (let place = Math.max(openAtEntry, covered) + 1; place <= screens; place += 1) {
      const isOpen = () => root.isConnected && place > openAtEntry && place <= open;
      coverPage(`word screen ${place}`, { isOpen, close: () => root.querySelector<HTMLElement>(WAYS_BACK)?.click() });
    }
    uncoverPage();
  };
};
