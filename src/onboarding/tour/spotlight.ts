// Finds the control that a step talks about, lights it, and puts the card beside it.

import { findAll, partOf, scrollToHeight } from '../../core/elements';
import { isRendered } from '../../core/shell/focus';
import { centredCard, coversLight, placeAround, wantedTop, type Point, type Size } from './placement';

/** The order of the selectors decides, and then the order in the document. */
export const findTarget = (root: ParentNode, selectors: readonly string[]): HTMLElement | undefined => {
  for (const selector of selectors) {
    const found = findAll(root, selector).find(
      (element) => isRendered(element) && getComputedStyle(element).visibility !== 'hidden',
    );
    if (found) return found;
  }
  return undefined;
};

const topOf = (element: Element): number => element.getBoundingClientRect().top;

const moveTo = (element: HTMLElement, { x, y }: Point): void => {
  element.style.transform = `translate(${x}px, ${y}px)`;
};

/** Whether something lies over the target, such as the small player or the player's dock. */
const isCovered = (target: HTMLElement, overlay: HTMLElement): boolean => {
  const { left, right, top, bottom } = target.getBoundingClientRect();
  const uppermost = document
    .elementsFromPoint((left + right) / 2, (top + bottom) / 2)
    .find((element) => !overlay.contains(element));
  return uppermost !== undefined && !uppermost.contains(target) && !target.contains(uppermost);
};

const bringIntoView = (target: HTMLElement, card: Size, viewport: Size, covered: boolean): void => {
  const top = wantedTop(target.getBoundingClientRect(), card, viewport, covered);
  if (top === undefined) return;
  // Scrolls a list around the target first, such as a transcript, and so far that the card has room beside the target.
  target.scrollIntoView({ block: target.offsetHeight > viewport.height / 2 ? 'start' : 'center', behavior: 'instant' });
  for (let holder = target.parentElement; holder; holder = holder.parentElement) {
    const rise = topOf(target) - Math.max(top, topOf(holder));
    if (rise > 0) holder.scrollTop += rise;
  }
  scrollToHeight(target, top);
};

export const createSpotlight = (overlay: HTMLElement) => {
  const light = partOf(overlay, '.first-login-spotlight');
  const arrow = partOf(overlay, '.first-login-arrow');
  const card = partOf(overlay, '.first-login-card');

  /**
   * Where the target was left. It may move on, in a page that is still filling or a transcript that follows its film.
   */
  let restingTop = NaN;

  const show = (shown: boolean) => {
    overlay.classList.toggle('has-spotlight', shown);
    light.hidden = arrow.hidden = !shown;
  };

  /** Without a target the card stands in the centre. */
  const pointAt = (target: HTMLElement | undefined, isNew: boolean) => {
    const viewport = { width: document.documentElement.clientWidth, height: window.innerHeight };
    const cardSize = () => ({ width: card.offsetWidth, height: card.offsetHeight });
    const place = () => target && placeAround(target.getBoundingClientRect(), cardSize(), viewport);
    card.classList.remove('is-brief');
    if (!target) moveTo(card, centredCard(cardSize(), viewport));
    else if (isNew || topOf(target) !== restingTop) {
      bringIntoView(target, cardSize(), viewport, isCovered(target, overlay));
      restingTop = topOf(target);
    }

    let placement = place();
    if (placement && coversLight(placement, cardSize())) {
      card.classList.add('is-brief');
      placement = place();
    }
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
