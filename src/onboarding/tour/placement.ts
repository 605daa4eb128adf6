// Where the spotlight, the card and the arrow between them stand. All in pixels of the viewport.

import { clamp } from '../../core/values/numbers';

const EDGE = 4;
const HALO = 5;
/** Between spotlight and card, where the arrow stands. */
const GAP = 46;
/** What the header and the bottom bar may cover. */
const TOP_BAR = 90;
const BOTTOM_BAR = 80;
const SMALLEST_LIT_PART = 100;

export interface Size {
  width: number;
  height: number;
}

export interface Point {
  x: number;
  y: number;
}

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

interface Placement {
  spotlight: Point & Size;
  card: Point;
  arrow: Point;
  side: 'below' | 'above';
}

const marginOf = (viewport: Size): number => (viewport.width < 440 ? 14 : 22);

export const centredCard = (card: Size, viewport: Size): Point => ({
  x: Math.round((viewport.width - card.width) / 2),
  y: Math.round((viewport.height - card.height) / 2),
});

const roomForCard = (card: Size, viewport: Size): number => HALO + GAP + card.height + marginOf(viewport);

const leavesRoom = (top: number, bottom: number, card: Size, viewport: Size): boolean =>
  Math.max(top, viewport.height - bottom) >= roomForCard(card, viewport);

/**
 * Where the top of a target should be scrolled to, or nothing when it is well where it is. That is the centre, unless
 * the card would cover the target there: then it goes up as far as needed, and at most to the header.
 */
export const wantedTop = ({ top, bottom }: Box, card: Size, viewport: Size, isCovered = false): number | undefined => {
  const isInView = !isCovered && top >= TOP_BAR && bottom <= viewport.height - BOTTOM_BAR;
  if (isInView && leavesRoom(top, bottom, card, viewport)) return undefined;
  const height = bottom - top;
  const centre = (viewport.height - height) / 2;
  if (leavesRoom(centre, centre + height, card, viewport)) return centre;
  return Math.max(TOP_BAR, viewport.height - roomForCard(card, viewport) - height - 1);
};

/** A target that is a whole page is lit only as far down as the card leaves it free. */
const litBottom = ({ top, bottom }: Box, card: Size, viewport: Size): number => {
  const free = viewport.height - roomForCard(card, viewport);
  return leavesRoom(top, bottom, card, viewport) || free - Math.max(0, top) < SMALLEST_LIT_PART ? bottom : free;
};

/** Nothing for a target that lies outside the viewport. */
export const placeAround = (target: Box, card: Size, viewport: Size): Placement | undefined => {
  const x = clamp(Math.round(target.left) - HALO, EDGE, viewport.width - EDGE);
  const y = clamp(Math.round(target.top) - HALO, EDGE, viewport.height - EDGE);
  const width = Math.min(viewport.width - EDGE, Math.round(target.right) + HALO) - x;
  const height = Math.min(viewport.height - EDGE, Math.round(litBottom(target, card, viewport)) + HALO) - y;
  if (width <= 0 || height <= 0) return undefined;

  const margin = marginOf(viewport);
  const centre = x + width / 2;
  const roomBelow = viewport.height - (y + height);
  const needed = card.height + GAP + margin;
  const below = roomBelow >= needed || (y < needed && roomBelow >= y);
  const cardY = below ? y + height + GAP : y - GAP - card.height;
  return {
    spotlight: { x, y, width, height },
    card: {
      x: Math.round(clamp(centre - card.width / 2, margin, viewport.width - card.width - margin)),
      y: Math.round(clamp(cardY, margin, viewport.height - card.height - margin)),
    },
    arrow: {
      x: Math.round(clamp(centre, margin + 14, viewport.width - margin - 14) - 9),
      y: below ? y + height + 7 : y - 38,
    },
    side: below ? 'below' : 'above',
  };
};
