// Finds the control that a step talks about, lights it, and puts the card beside it.

import { findAll, partOf, scrollToHeight } from '../../core/elements';
import { isRendered } from '../../core/shell/focus';
import { centredCard, placeAround, wantedTop, type Point, type Size } from './placement';

/** The order of the selectors decides, then that of the document. */
export const findTarget = (root: ParentNode, selectors: readonly string[]): HTMLElement | undefined => {
  for (const selector of selectors) {
    const found = findAll(root, selector).find(
      (element) => isRendered(element) && getComputedStyle(element).visibility !== 'hidden',
    );
    if (found) return found;
  }
  return undefined;
};

const moveTo = (element: HTMLElement, { x, y }: Point): void => {
  element.style.transform = `translate(${x}px, ${y}px)`;
};

const bringIntoView = (target: HTMLElement, card: Size, viewport: Size): void => {
  const top = wantedTop(target.getBoundingClientRect(), card, viewport);
  if (top === undefined) return;
  // The first also moves the lists that scroll by themselves, such as a transcript.
  target.scrollIntoView({ block: target.offsetHeight > viewport.height / 2 ? 'start' : 'center', behavior: 'instant' });
  scrollToHeight(target, top);
};

export const createSpotlight = (overlay: HTMLElement) => {
  const light = partOf(overlay, '.first-login-spotlight');
  const arrow = partOf(overlay, '.first-login-arrow');
  const card = partOf(overlay, '.first-login-card');

  const show = (shown: boolean) => {
    overlay.classList.toggle('has-spotlight', shown);
    light.hidden = arrow.hidden = !shown;
  };

  /** Without a target the card stands in the centre. Only a new target is scrolled to. */
  const pointAt = (target: HTMLElement | undefined, isNew: boolean) => {
    const viewport = { width: document.documentElement.clientWidth, height: window.innerHeight };
    const cardSize = { width: card.offsetWidth, height: card.offsetHeight };
    if (!target) moveTo(card, centredCard(cardSize, viewport));
    else if (isNew) bringIntoView(target, cardSize, viewport);

    const placement = target && placeAround(target.getBoundingClientRect(), cardSize, viewport);
    show(placement !== undefined);
    if (!placement) return;
    moveTo(light, placement.spotlight);
    light.style.width = `${placement.spotlight.width}px`;
    light.style.height = `${placement.spotlight.height}px`;
    moveTo(card, placement.card);
    moveTo(arrow, placement.arrow);
    arrow.dataset.side = placement.side;
  };

  return { pointAt, hide: () => show(false) };
};
