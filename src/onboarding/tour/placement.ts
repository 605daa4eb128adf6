// Where the spotlight, the card and the arrow between them stand, in pixels of the viewport.

import { clamp } from '../../core/values/numbers';

const EDGE = 4;
const HALO = 5;
/** The distance between spotlight and card, in which the arrow stands. */
const GAP = 46;
/** The heights that the header and the bottom bar may cover. */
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
  /** The side of the spotlight on which the card stands. */
  side: 'below' | 'above' | 'right' | 'left';
}

/** The distance between the card and the screen's edge. A phone has little to spare, also when it is held sideways. */
const marginOf = ({ width, height }: Size): number => (Math.min(width, height) < 440 ? 14 : 22);

export const centredCard = (card: Size, viewport: Size): Point => ({
  x: Math.round((viewport.width - card.width) / 2),
  y: Math.round((viewport.height - card.height) / 2),
});

/**
 * The room that the card leaves for a target: the height if it stands below, and the width if it stands on the right.
 */
const freeOfCard = (card: Size, viewport: Size): Size => {
  const taken = HALO + GAP + marginOf(viewport);
  return { width: viewport.width - card.width - taken, height: viewport.height - card.height - taken };
};

const leavesRoom = ({ left, top, right, bottom }: Box, card: Size, viewport: Size): boolean => {
  const free = freeOfCard(card, viewport);
  return (
    Math.max(top, viewport.height - bottom) >= viewport.height - free.height ||
    Math.max(left, viewport.width - right) >= viewport.width - free.width
  );
};

/** On a phone held sideways there is no room for the card above or below the target. */
const standsBeside = (card: Size, viewport: Size): boolean => {
  const free = freeOfCard(card, viewport);
  return free.height < TOP_BAR + SMALLEST_LIT_PART && free.width >= SMALLEST_LIT_PART;
};

/**
 * The height to which a target's top should be scrolled, or undefined if the target can stay. That is the centre,
 * unless the card would cover it there: then the target goes up as far as needed, at most to the header.
 */
export const wantedTop = (
  { left, top, right, bottom }: Box,
  card: Size,
  viewport: Size,
  isCovered = false,
): number | undefined => {
  const height = bottom - top;
  const centre = (viewport.height - height) / 2;
  const hasRoom = (top: number) =>
    standsBeside(card, viewport) || leavesRoom({ left, top, right, bottom: top + height }, card, viewport);
  const isInView = !isCovered && top >= TOP_BAR && bottom <= viewport.height - BOTTOM_BAR;
  if (isInView && hasRoom(top)) return undefined;
  if (hasRoom(centre)) return Math.max(TOP_BAR, centre);
  return Math.max(TOP_BAR, freeOfCard(card, viewport).height - height - 1);
};

/** Of a target that leaves no room for the card, such as a whole page, only the part beside the card is lit. */
const litPart = (target: Box, card: Size, viewport: Size): Box => {
  const { left, top, right, bottom } = target;
  const free = freeOfCard(card, viewport);
  if (leavesRoom(target, card, viewport)) return target;
  if (free.height - Math.max(0, top) >= SMALLEST_LIT_PART) return { left, top, right, bottom: free.height };
  if (free.width - Math.max(0, left) >= SMALLEST_LIT_PART) return { left, top, right: free.width, bottom };
  return target;
};

export const coversLight = ({ card: { x, y }, spotlight }: Placement, card: Size): boolean =>
  x < spotlight.x + spotlight.width &&
  x + card.width > spotlight.x &&
  y < spotlight.y + spotlight.height &&
  y + card.height > spotlight.y;

/** Undefined for a target outside the viewport. */
export const placeAround = (target: Box, card: Size, viewport: Size): Placement | undefined => {
  const lit = litPart(target, card, viewport);
  const x = clamp(Math.round(lit.left) - HALO, EDGE, viewport.width - EDGE);
  const y = clamp(Math.round(lit.top) - HALO, EDGE, viewport.height - EDGE);
  const width = Math.min(viewport.width - EDGE, Math.round(lit.right) + HALO) - x;
  const height = Math.min(viewport.height - EDGE, Math.round(lit.bottom) + HALO) - y;
  if (width <= 0 || height <= 0) return undefined;

  const margin = marginOf(viewport);
  const centre = { x: x + width / 2, y: y + height / 2 };
  const [right, bottom] = [x + width, y + height];
  const room = { below: viewport.height - bottom, above: y, right: viewport.width - right, left: x };
  const needed = { height: card.height + GAP + margin, width: card.width + GAP + margin };
  const side = (() => {
    if (room.below >= needed.height) return 'below';
    if (room.above >= needed.height) return 'above';
    if (room.right >= needed.width) return 'right';
    if (room.left >= needed.width) return 'left';
    return room.below >= room.above ? 'below' : 'above';
  })();

  const isBeside = side === 'right' || side === 'left';
  const cardAt = {
    below: { x: centre.x - card.width / 2, y: bottom + GAP },
    above: { x: centre.x - card.width / 2, y: y - GAP - card.height },
    right: { x: right + GAP, y: centre.y - card.height / 2 },
    left: { x: x - GAP - card.width, y: centre.y - card.height / 2 },
  }[side];
  const along = isBeside ? centre.y : centre.x;
  const reach = isBeside ? viewport.height : viewport.width;
  const across = Math.round(clamp(along, margin + 14, reach - margin - 14));
  const arrow = {
    below: { x: across - 9, y: bottom + 7 },
    above: { x: across - 9, y: y - 38 },
    right: { x: right + 21, y: across - 23 },
    left: { x: x - 39, y: across - 23 },
  }[side];
  return {
    spotlight: { x, y, width, height },
    card: {
      x: Math.round(clamp(cardAt.x, margin, viewport.width - card.width - margin)),
      y: Math.round(clamp(cardAt.y, margin, viewport.height - card.height - margin)),
    },
    arrow,
    side,
  };
};
