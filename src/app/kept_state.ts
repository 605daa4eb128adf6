// A redraw replaces all markup, yet has to look like an update. Each keeper notes one thing that the learner has
// opened, typed or scrolled to, and returns the function that puts it back.

import { findAll, focusQuietly, jumpTo } from '../core/elements';
import { keepFocusedControl, keepFocusedTitle } from '../core/shell/focus';
import { state } from '../core/state';
import { captureLearningPosition, restoreLearningPosition } from '../learning_home/centre/centre_state';

type Keeper = (surface: HTMLElement) => (() => void) | undefined;

/** Puts the live element in place of the one that was just drawn. */
const keepThemePicker: Keeper = (surface) => {
  const picker = surface.querySelector('.v3-theme-picker[open]');
  if (!picker) return undefined;
  const focused = picker.querySelector<HTMLElement>(':focus');
  return () => {
    surface.querySelector('.v3-theme-picker')?.replaceWith(picker);
    focusQuietly(focused);
  };
};

/** Disclosures have no ids, so they are recognised by their position. */
const keepDisclosures =
  (selector: string): Keeper =>
  (surface) => {
    const wereOpen = findAll<HTMLDetailsElement>(surface, selector).map((disclosure) => disclosure.open);
    return () =>
      findAll<HTMLDetailsElement>(surface, selector).forEach((disclosure, index) => {
        if (wereOpen[index]) disclosure.open = true;
      });
  };

const keepLibraryScroll: Keeper = () => {
  if (state.view !== 'library') return undefined;
  const top = window.scrollY;
  const { libraryPageKey } = state;
  return () => {
    // Scrolling makes the browser lay out the new list at once. At the top of the page that can be avoided.
    if (top > 0 && state.libraryPageKey === libraryPageKey) jumpTo(top);
  };
};

const keepReaderScroll: Keeper = (surface) => {
  const top = surface.querySelector('.immersive-reader') ? window.scrollY : 0;
  return top > 0 ? () => jumpTo(top) : undefined;
};

const keepLearningPosition: Keeper = () => {
  const position = captureLearningPosition();
  return () => restoreLearningPosition(position);
};

const keepers: Keeper[] = [
  keepThemePicker,
  keepDisclosures('[data-weather]'),
  keepDisclosures('.learner-disclosure'),
  keepDisclosures('.product-report-note'),
  keepDisclosures('.v3-personal-menu details'),
  keepDisclosures('.transcript-reading-settings'),
  keepDisclosures('.v3-main > .lc-courses details'),
  keepFocusedTitle,
  keepFocusedControl,
  // Has to be last, because the others change the height of the page.
  keepLibraryScroll,
  keepLearningPosition,
  keepReaderScroll,
];

/** Call it while the body still names the last screen, and call its result when the new markup is in place. */
export const captureScreen = (surface: HTMLElement): (() => void) => {
  const sameScreen = document.body.dataset.view === state.view;
  const restorers = sameScreen ? keepers.map((keep) => keep(surface)) : [];
  return () => restorers.forEach((restore) => restore?.());
};
