// The tools on the picture, which show for a moment after any activity on it.

import { closestTo, partOf } from '../../../core/elements';
import { createSlot } from '../../../core/lifetime';
import { standsAtExcerpt } from '../../excerpt';
import type { LearnPage } from '../shown_page';

const SHOWN_TIME = 2500;

const hiding = createSlot();

/** The tools were hidden when the current press began. */
let bringsTools = false;

/** Such a press only shows the tools, and does not press the one that appears under the finger. */
export const onlyBringsTools = (): boolean => bringsTools;

/** Measured, because the style sheet decides by several marks, such as a mouse over the picture. */
export const areToolsAway = (player: HTMLElement): boolean =>
  getComputedStyle(partOf(player, '.player-tool-row')).pointerEvents === 'none';

const holdsKeyboardFocus = (player: HTMLElement): boolean =>
  player.contains(document.activeElement) && !document.documentElement.hasAttribute('data-pointer-focus');

export const hidePlayerChrome = ({ player }: LearnPage): void => {
  hiding.clear();
  player.classList.remove('chrome-visible');
};

export const showPlayerChrome = (page: LearnPage): void => {
  const { player, lifetime } = page;
  player.classList.add('chrome-visible');
  hiding.hold(
    lifetime.after(SHOWN_TIME, () => {
      if (!player.classList.contains('settings-open') && !holdsKeyboardFocus(player)) hidePlayerChrome(page);
    }),
  );
};

/** The position of a mouse, a pen or the first finger. */
const pointOf = (event: Event): { clientX: number; clientY: number } => {
  const { touches, changedTouches } = event as Partial<TouchEvent>;
  return touches?.[0] ?? changedTouches?.[0] ?? (event as MouseEvent);
};

/** A touch event keeps the target on which the finger came down, although the finger may be over the player now. */
const eventHitsPlayer = (event: Event): boolean => {
  // The tools push the subtitle up, and the second tap would miss the word.
  if (closestTo(event, '[data-word-pick]')) return false;
  if (closestTo(event, '.study-video')) return true;
  const { clientX, clientY } = pointOf(event);
  return Number.isFinite(clientX + clientY) && !!document.elementFromPoint(clientX, clientY)?.closest('.study-video');
};

export const mountPlayerChrome = (page: LearnPage): void => {
  const { media, player, lifetime } = page;
  const show = () => showPlayerChrome(page);
  lifetime.listen(document, 'pointerdown', () => (bringsTools = areToolsAway(player)), { capture: true });
  const keepFromTools = (event: MouseEvent) => {
    // A key presses a button without any pointer, and is never held back.
    if (bringsTools && event.detail > 0 && closestTo(event, '.player-tool-row')) event.stopPropagation();
  };
  lifetime.listen(player, 'click', keepFromTools, { capture: true });
  lifetime.listen(document, 'pointerdown pointermove touchstart', (event) => eventHitsPlayer(event) && show(), {
    passive: true,
  });
  lifetime.listen(player, 'focusin', (event) => closestTo(event, '[data-word-pick]') ?? show());
  // While the learner drags the platform's own seek bar, the page only hears of the seeks.
  lifetime.listen(media, 'seeking', () => {
    // A short sentence in a loop seeks again and again, and would keep the tools on the picture.
    if (player.classList.contains('chrome-visible') && !standsAtExcerpt(media)) show();
  });
  lifetime.listen(player, 'wheel', (event) => closestTo(event, '.fullscreen-cue-list') && show(), { passive: true });
};
