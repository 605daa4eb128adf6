// The icons of player and navigation buttons: plain ones, and those in the shape of the cat.

import { renderV4Icon, strokeDrawing, type IconName } from './icons';
import { classes, html, type Markup } from '../markup';
import { hasKey } from '../values/outside';

/**
 * The outline of the head with its two ears, on the same grid of 40 as the signs: it reaches from
 * 4 to 36 across, and the signs are placed to lie inside it.
 */
const CAT_FRAME =
  'M4 22.5c0-6 .2-11.4 1-15.6.2-1.6 2-2.2 3.2-1.2L14 10.5c4-.8 8-.8 12 0l5.8-4.8c1.2-1 3-.4 3.2 1.2.8 4.2 1 9.6 1 15.6 0 8-6.8 12-16 12s-16-4-16-12z';

/** Path data on a grid of 40. */
const catSigns = {
  back: 'M22.5 16.5 16.5 22.5l6 6',
  previous: 'M25 17.5v10l-7.5-5zM14.5 17.5v10',
  next: 'M15 17.5v10l7.5-5zM25.5 17.5v10',
  rewind: 'M14.5 19.5a7 7 0 1 1-1 5M14 15.5v4.5h4.5',
  forward: 'M25.5 19.5a7 7 0 1 0 1 5M26 15.5v4.5h-4.5',
  play: 'M17 17v11l8.5-5.5z',
  pause: 'M16.8 17.5v10M23.2 17.5v10',
  close: 'M15.5 18l9 9M24.5 18l-9 9',
  expand: 'M14.5 20.5l5.5 5 5.5-5',
  collapse: 'M14.5 25l5.5-5 5.5 5',
  favorite: 'M20 28c-4-2.8-6.3-5-6.3-7.7a3.3 3.3 0 0 1 6.3-1.4 3.3 3.3 0 0 1 6.3 1.4C26.3 23 24 25.2 20 28z',
  repeat: 'M14.5 23a5.8 5.8 0 1 0 1.9-4.3L14.5 20.5M14.5 16.5v4h4',
  loop: 'M13.5 22.5v-1a3 3 0 0 1 3-3h9M23 16l2.5 2.5L23 21M26.5 23.5v1a3 3 0 0 1-3 3h-9M17 30l-2.5-2.5L17 25',
  up: 'M20 28.5v-11M15.5 22l4.5-4.5 4.5 4.5',
  down: 'M20 17v11M15.5 23.5 20 28l4.5-4.5',
  add: 'M20 17v11M14.5 22.5h11',
  remove: 'M14.5 22.5h11',
  fullscreen:
    'M14 20.5v-2a1.5 1.5 0 0 1 1.5-1.5h2M22.5 17h2a1.5 1.5 0 0 1 1.5 1.5v2M26 24.5v2a1.5 1.5 0 0 1-1.5 1.5h-2M17.5 28h-2a1.5 1.5 0 0 1-1.5-1.5v-2',
  restore:
    'M17.5 16.5V19a1.5 1.5 0 0 1-1.5 1.5h-2.5M22.5 16.5V19a1.5 1.5 0 0 0 1.5 1.5h2.5M26.5 24.5H24a1.5 1.5 0 0 0-1.5 1.5v2.5M13.5 24.5H16a1.5 1.5 0 0 1 1.5 1.5v2.5',
  transcript: 'M14 18.5h12M14 22.7h12M14 27h7',
  sleep: 'M32 24.5A13 13 0 0 1 15.5 8a13 13 0 1 0 16.5 16.5zM25 9h6l-6 7h6',
};

/**
 * Derived from the table, so a new sign becomes a valid kind for the types and for the check at
 * run time alike.
 */
export type CatControlKind = keyof typeof catSigns;

/**
 * The kinds that have a picture of a pointing cat. A kind missing here is drawn in lines, whatever
 * variant is asked for. `as const` keeps each direction a literal, which lets it index
 * `pointingAssets`.
 */
const pointing = {
  back: { direction: 'left', guide: '←' },
  previous: { direction: 'left', guide: '←' },
  next: { direction: 'right', guide: '→' },
  rewind: { direction: 'left', guide: '↶' },
  forward: { direction: 'right', guide: '↷' },
} as const;

const pointingAssets = {
  left: 'assets/v3/controls/cat-point-left-v1.png',
  right: 'assets/v3/controls/cat-point-right-v1.png',
};

interface CatControlOptions {
  /** How far the buttons for rewind and forward go. No other kind takes it. */
  seconds?: number;
  /**
   * Only adds the class `is-active`; the drawing itself stays the same.
   */
  active?: boolean;
  /**
   * `auto`, also meant by leaving it out, takes the illustration where the kind has one. `line`
   * forces the line drawing.
   */
  variant?: 'auto' | 'line';
}

export const playerIcon = (name: IconName): Markup => renderV4Icon(name);

/**
 * The arrow is drawn for forward and mirrored for back: the matrix turns x into 32 - x, so its
 * start at 23.7 moves to 8.3. The transform sits on the path alone, because the number would
 * otherwise be mirrored too. The 10 is fixed, so the icon fits only a skip of ten seconds.
 */
export const skipIcon = (forward: boolean): Markup =>
  strokeDrawing(
    html`<path ${!forward && html`transform="matrix(-1 0 0 1 32 0)"`}
      d="M23.7 6.8A12 12 0 1 1 16 4M12.6.8 16 4l-3.4 3.2"/><text x="16" y="20.3" text-anchor="middle"
      font-family="Arial, sans-serif" font-size="12" font-weight="700" fill="currentColor" stroke="none">10</text>`,
    { grid: 32, stroke: 2.2 },
  );

/**
 * Reads what `applyV3Theme` has marked on the root, so it is false until that has run. In the
 * legacy interface the theme mark is taken off, which is enough to make it false. The `typeof`
 * test lets the function be called where there is no document.
 */
export const catControlsEnabled = (): boolean => {
  if (typeof document === 'undefined') return false;
  const { product, client, v3Theme } = document.documentElement.dataset;
  return product === 'summit' && client !== 'web' && (v3Theme === 'C' || v3Theme === 'D');
};

/**
 * The sleep sign goes without the frame: its moon, with a radius of 13, is nearly as large as the
 * head.
 */
const lineIcon = (kind: CatControlKind): Markup =>
  strokeDrawing([kind !== 'sleep' && html`<path d="${CAT_FRAME}"/>`, html`<path d="${catSigns[kind]}"/>`], {
    grid: 40,
    stroke: 2.2,
  });

/**
 * The lines break inside the tags on purpose. A break between the elements would add whitespace to
 * the icon's text, which is to be the arrow alone.
 */
const pointingCat = (kind: keyof typeof pointing): Markup => {
  const { direction, guide } = pointing[kind];
  return html`<span class="v3-cat-control-illustration" data-direction="${direction}"><img class="v3-cat-control-art"
    src="${pointingAssets[direction]}" alt="" width="48" height="32" draggable="false" decoding="async"><span
    class="v3-cat-control-direction">${guide}</span></span>`;
};

/**
 * Repeats at run time what the types promise, for names and variants that come from unchecked
 * values. An unknown name or variant is a RangeError, seconds that do not suit the kind a
 * TypeError. `catButtonContent` gets here only while cat controls apply, so a rewind button
 * without seconds throws in those themes and passes in others.
 */
const checkCatControl = (kind: string, { seconds, variant = 'auto' }: CatControlOptions): void => {
  if (!hasKey(catSigns, kind)) throw new RangeError(`Unknown cat control: ${kind}`);
  if (!['auto', 'line'].includes(variant)) throw new RangeError(`Unknown cat control variant: ${variant}`);
  if (kind !== 'rewind' && kind !== 'forward') {
    if (seconds !== undefined) throw new TypeError('seconds is only supported for rewind/forward.');
  } else if (seconds === undefined || !Number.isInteger(seconds) || seconds < 1 || seconds > 999) {
    throw new TypeError('Timed cat controls require explicit seconds from 1 to 999.');
  }
};

/**
 * The short name is translated before the check, which would refuse `prev` because the table has
 * no such key.
 */
export const catControlIcon = (name: CatControlKind | 'prev', options: CatControlOptions = {}): Markup => {
  const kind = name === 'prev' ? 'previous' : name;
  checkCatControl(kind, options);
  const { seconds, active, variant } = options;
  // After the check this is true for rewind and forward and false for every other kind.
  const timed = seconds !== undefined;
  // Becomes false for a line variant or a kind without a picture. The markup below uses that
  // twice, to name the variant actually drawn and to fall back to `lineIcon`: play with `auto` is
  // thus marked as `line`.
  const illustration = variant !== 'line' && hasKey(pointing, kind) && pointingCat(kind);
  const badge = timed && html`<span class="v3-cat-control-seconds"><b>${seconds}</b><small>秒</small></span>`;
  const className = classes('v3-cat-control-icon', timed && 'v3-cat-control-icon--timed', active && 'is-active');
  // Hidden from screen readers together with its seconds, so the button around it needs a name of
  // its own.
  return html`<span class="${className}" data-cat-control-kind="${kind}"
    data-cat-control-variant="${illustration ? 'illustrated' : 'line'}"
    aria-hidden="true">${illustration || lineIcon(kind)}${badge}</span>`;
};

/**
 * Asks the same question as `catButtonContent`. Draw a button's class and content in one go, or a
 * change of theme in between leaves them at odds.
 */
export const catButtonClass = (): string => (catControlsEnabled() ? 'v3-cat-control' : '');

/** The cat's icon with its label or, where cat controls do not apply, the `plain` text. */
export const catButtonContent = (
  kind: CatControlKind,
  label: string,
  plain = label,
  options?: CatControlOptions,
): Markup =>
  catControlsEnabled() ? html`${catControlIcon(kind, options)}${label && html`<span>${label}</span>`}` : html`${plain}`;
