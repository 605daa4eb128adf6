// The app's line icons. They are drawn in the text colour, so selected and inverse icons are the style sheet's matter.

import { html, type Markup, type MarkupValue } from '../markup';
import { hasKey } from '../values/outside';

/** Path data on a grid of 24. */
interface Drawing {
  /**
   * Stroked but not filled, since `strokeDrawing` sets `fill="none"` and a stroke in
   * `currentColor` on the whole svg. One string may hold several strokes, each begun by its own
   * `M`.
   */
  line?: string;
  /**
   * For parts that should look filled. The svg's own attributes would leave them as outlines, so
   * they get the class `solid` for the style sheet to work on.
   */
  solid?: string;
  /** The area that lights up in a selected tab. */
  tint?: string;
}

/**
 * `satisfies` checks each entry against `Drawing` but keeps the exact keys, from which `IconName`
 * is made. An annotation as `Record<string, Drawing>` would widen the keys to any string, and a
 * misspelt icon name would compile. A stroke of 1.7 reaches 0.85 beyond its path on both sides, so
 * paths need that much room to the edges at 0 and 24. In `library` and `review` the tint repeats
 * the first part of the line, so a changed outline has to be changed in both strings.
 */
const drawings = {
  today: {
    tint: 'M5 19.5V5.7l4 3h6l4-3v13.8z',
    line: 'M5 18V6.2c0-.8.9-1.2 1.5-.7L9.6 8h4.8l3.1-2.5c.6-.5 1.5-.1 1.5.7V18a1.8 1.8 0 0 1-1.8 1.8H6.8A1.8 1.8 0 0 1 5 18zM10 19.5v-4a2 2 0 0 1 4 0v4',
  },
  library: {
    tint: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17z',
    line: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17zM15.7 8.3l-2.2 5.2-5.2 2.2 2.2-5.2z',
  },
  review: {
    tint: 'M12 7C9.6 5.4 6.8 5 3.5 5.3v12.9c3.3-.3 6.1.1 8.5 1.7 2.4-1.6 5.2-2 8.5-1.7V5.3C17.2 5 14.4 5.4 12 7z',
    line: 'M12 7C9.6 5.4 6.8 5 3.5 5.3v12.9c3.3-.3 6.1.1 8.5 1.7 2.4-1.6 5.2-2 8.5-1.7V5.3C17.2 5 14.4 5.4 12 7zM12 7v12.9',
  },
  mine: {
    tint: 'M4 13.5C4 10 4.2 7 4.7 5l4 3h6.6l4-3c.5 2 .7 5 .7 8.5 0 4-3.4 6-8 6s-8-2-8-6z',
    line: 'M4 13.5c0-3 .1-5.7.5-7.8.1-.8 1-1.1 1.6-.6L9 7.5c2-.4 4-.4 6 0l2.9-2.4c.6-.5 1.5-.2 1.6.6.4 2.1.5 4.8.5 7.8 0 4-3.4 6-8 6s-8-2-8-6zM11 15.8l1 .8 1-.8',
    solid: 'M8.8 11.2a1.2 1.2 0 1 0 0 2.4 1.2 1.2 0 0 0 0-2.4zM15.2 11.2a1.2 1.2 0 1 0 0 2.4 1.2 1.2 0 0 0 0-2.4z',
  },
  message: { line: 'M6.5 16.5V11a5.5 5.5 0 0 1 11 0v5.5l1.5 1.3H5zM10 20.3c1.2.9 2.8.9 4 0' },
  mail: {
    line: 'M5 5.5h14a1.5 1.5 0 0 1 1.5 1.5v10a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 17V7A1.5 1.5 0 0 1 5 5.5zM4 7l8 6 8-6',
  },
  search: { line: 'M10.8 4a6.8 6.8 0 1 0 0 13.6 6.8 6.8 0 0 0 0-13.6zM15.8 15.8 20 20' },
  filter: {
    line: 'M4 7.5h9M17.5 7.5H20M4 16.5h2.5M11 16.5h9M15.3 5.3a2.2 2.2 0 1 0 0 4.4 2.2 2.2 0 0 0 0-4.4zM8.7 14.3a2.2 2.2 0 1 0 0 4.4 2.2 2.2 0 0 0 0-4.4z',
  },
  calendar: {
    line: 'M5.5 5.5h13a1.5 1.5 0 0 1 1.5 1.5v11.5a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 18.5V7a1.5 1.5 0 0 1 1.5-1.5zM4 10h16M8.5 3.5v4M15.5 3.5v4',
  },
  document: {
    line: 'M7 3.5h7l4.5 4.5v11a1.5 1.5 0 0 1-1.5 1.5H7A1.5 1.5 0 0 1 5.5 19V5A1.5 1.5 0 0 1 7 3.5zM13.5 3.8v4.7h4.7M8.8 13h6.4M8.8 16.5h4',
  },
  download: { line: 'M12 4v11M7.5 10.8 12 15.2l4.5-4.4M4.5 19.5h15' },
  list: {
    line: 'M4 6.5h16M4 12h10M4 17.5h7',
    solid: 'M16 13.7c0-.6.7-1 1.2-.7l3.6 2.3c.5.3.5 1.1 0 1.4l-3.6 2.3c-.5.3-1.2-.1-1.2-.7z',
  },
  programme: { line: 'M12 4l8.5 4.2L12 12.5 3.5 8.2zM4 12.2l8 4 8-4M4 16l8 4 8-4' },
  updates: {
    line: 'M5 11a7.2 7.2 0 0 1 13-3.2L19.5 9.5M19.5 5v4.5H15M19 13a7.2 7.2 0 0 1-13 3.2L4.5 14.5M4.5 19v-4.5H9',
  },
  difficulty: {
    line: 'M5.8 18.2a8.5 8.5 0 1 1 12.4 0M12 13.5l3.5-4.2',
    solid: 'M12 12.3a1.3 1.3 0 1 0 0 2.6 1.3 1.3 0 0 0 0-2.6z',
  },
  play: { solid: 'M7.5 5.6c0-1 1.1-1.6 2-1.1l10 6.3c.8.5.8 1.9 0 2.4l-10 6.3c-.9.5-2-.1-2-1.1z' },
  pause: {
    solid:
      'M7.2 4.5h1.6c.7 0 1.2.5 1.2 1.2v12.6c0 .7-.5 1.2-1.2 1.2H7.2c-.7 0-1.2-.5-1.2-1.2V5.7c0-.7.5-1.2 1.2-1.2zM15.2 4.5h1.6c.7 0 1.2.5 1.2 1.2v12.6c0 .7-.5 1.2-1.2 1.2h-1.6c-.7 0-1.2-.5-1.2-1.2V5.7c0-.7.5-1.2 1.2-1.2z',
  },
  previous: {
    line: 'M5.5 6v12',
    solid: 'M18 6.5c0-.9-1-1.4-1.7-.9l-8 5.5c-.6.4-.6 1.4 0 1.8l8 5.5c.7.5 1.7 0 1.7-.9z',
  },
  next: { line: 'M18.5 6v12', solid: 'M6 6.5c0-.9 1-1.4 1.7-.9l8 5.5c.6.4.6 1.4 0 1.8l-8 5.5c-.7.5-1.7 0-1.7-.9z' },
  repeat: { line: 'M5 12.5a7 7 0 1 0 2.3-5.2L5 9.4M5 5v4.4h4.4' },
  volume: {
    line: 'M4.5 9.8v4.4c0 .5.3.8.8.8h2.4l4 3.3V5.7L7.7 9H5.3c-.5 0-.8.3-.8.8zM15.2 9.3a3.8 3.8 0 0 1 0 5.4M17.8 6.8a7.3 7.3 0 0 1 0 10.4',
  },
  caption: {
    line: 'M5.5 5.5h13a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2v-9c0-1.1.9-2 2-2zM7 12h5M14.8 12H17M7 15.2h2.5M12.3 15.2H17',
  },
  fullscreen: {
    line: 'M4.5 9V6c0-.8.7-1.5 1.5-1.5h3M15 4.5h3c.8 0 1.5.7 1.5 1.5v3M19.5 15v3c0 .8-.7 1.5-1.5 1.5h-3M9 19.5H6c-.8 0-1.5-.7-1.5-1.5v-3',
  },
  mic: { line: 'M12 3.5a3 3 0 0 1 3 3v5a3 3 0 0 1-6 0v-5a3 3 0 0 1 3-3zM5.8 11.5a6.2 6.2 0 0 0 12.4 0M12 17.7v3' },
  headphones: {
    line: 'M4.5 15v-2.5a7.5 7.5 0 0 1 15 0V15M4.5 14.5h2a1 1 0 0 1 1 1V19a1 1 0 0 1-1 1H6a1.5 1.5 0 0 1-1.5-1.5zM19.5 14.5h-2a1 1 0 0 0-1 1V19a1 1 0 0 0 1 1h.5a1.5 1.5 0 0 0 1.5-1.5z',
  },
  back: { line: 'M14.5 5 7.5 12l7 7' },
  shield: { line: 'M12 3.5 19 6v5.5c0 4.5-2.9 7.6-7 9-4.1-1.4-7-4.5-7-9V6zM9 12l2.2 2.2L15.2 10' },
  'chevron-right': { line: 'M9.5 5l7 7-7 7' },
  'chevron-down': { line: 'M5.5 9.5l6.5 6.5 6.5-6.5' },
  arrow: { line: 'M4.5 12h14M13 6.5l5.5 5.5-5.5 5.5' },
  check: { line: 'M5 12.5l4.7 4.7L19 7.5' },
  clock: { line: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17zM12 7.5V12l3 2' },
  lock: {
    line: 'M6.5 10.5h11a1.5 1.5 0 0 1 1.5 1.5v7a1.5 1.5 0 0 1-1.5 1.5h-11A1.5 1.5 0 0 1 5 19v-7a1.5 1.5 0 0 1 1.5-1.5zM8 10.5V8a4 4 0 0 1 8 0v2.5M12 14.5v2',
  },
  spark: {
    line: 'M10 4.5c1 4.5 2.5 6 7 7-4.5 1-6 2.5-7 7-1-4.5-2.5-6-7-7 4.5-1 6-2.5 7-7zM18.5 3.5c.4 1.8 1 2.4 2.8 2.8-1.8.4-2.4 1-2.8 2.8-.4-1.8-1-2.4-2.8-2.8 1.8-.4 2.4-1 2.8-2.8z',
  },
  close: { line: 'M6 6l12 12M18 6 6 18' },
  more: {
    solid:
      'M5.5 10.5a1.5 1.5 0 1 0 0 3 1.5 1.5 0 0 0 0-3zM12 10.5a1.5 1.5 0 1 0 0 3 1.5 1.5 0 0 0 0-3zM18.5 10.5a1.5 1.5 0 1 0 0 3 1.5 1.5 0 0 0 0-3z',
  },
  sun: {
    line: 'M12 8a4 4 0 1 0 0 8 4 4 0 0 0 0-8zM12 3v1.5M12 19.5V21M3 12h1.5M19.5 12H21M5.6 5.6l1.1 1.1M17.3 17.3l1.1 1.1M18.4 5.6l-1.1 1.1M6.7 17.3l-1.1 1.1',
  },
  cloud: { line: 'M7.5 18.5a4 4 0 0 1-.4-8A5.5 5.5 0 0 1 17.5 11a3.8 3.8 0 0 1-.5 7.5z' },
  moon: { line: 'M19.5 14.5A8.3 8.3 0 0 1 9.5 4.5a8.3 8.3 0 1 0 10 10z' },
  flag: { line: 'M6 20.5v-16M6 5.3c3.8-2 7 1.9 12 .2v8c-5 1.7-8.2-2.2-12-.2' },
  rivals: {
    line: 'M2.5 9.5c0-2.1.1-3.8.3-5.1.1-.7.7-.9 1.2-.5l1.5 1.3c1-.2 2-.2 3 0l1.5-1.3c.5-.4 1.1-.2 1.2.5.2 1.3.3 3 .3 5.1 0 2.3-1.9 3.6-4.5 3.6s-4.5-1.3-4.5-3.6zM12.5 17.5c0-2.1.1-3.8.3-5.1.1-.7.7-.9 1.2-.5l1.5 1.3c1-.2 2-.2 3 0l1.5-1.3c.5-.4 1.1-.2 1.2.5.2 1.3.3 3 .3 5.1 0 2.3-1.9 3.6-4.5 3.6s-4.5-1.3-4.5-3.6z',
  },
  pencil: { line: 'M5 19l1-4.2L16 4.8a1.7 1.7 0 0 1 2.4 0l.8.8a1.7 1.7 0 0 1 0 2.4L9.2 18zM13.8 7l3.2 3.2' },
  letters: { line: 'M3.5 17.5 8 6.5l4.5 11M5 13.8h6M20.5 11.3v6.2M17.6 11.3a2.9 3.1 0 1 0 0 6.2 2.9 3.1 0 0 0 0-6.2z' },
  quote: {
    line: 'M10 7c-3 .8-4.5 2.8-4.5 6.5M19 7c-3 .8-4.5 2.8-4.5 6.5M7.8 12a2.3 2.3 0 1 0 0 4.6 2.3 2.3 0 0 0 0-4.6zM16.8 12a2.3 2.3 0 1 0 0 4.6 2.3 2.3 0 0 0 0-4.6z',
  },
  tiles: { line: 'M3.5 5.5h7v7h-7zM13.5 5.5h7v7h-7zM3.5 18.5h7M13.5 18.5h7' },
  blank: { line: 'M4 5h16M4 12h2.5M17.5 12H20M9 9h6v6H9zM4 19h10' },
  question: {
    line: 'M8.5 9a3.5 3.5 0 1 1 5.3 3c-1.2.7-1.8 1.4-1.8 2.7',
    solid: 'M12 17a1.2 1.2 0 1 0 0 2.4 1.2 1.2 0 0 0 0-2.4z',
  },
} satisfies Record<string, Drawing>;

/**
 * Follows the keys above by itself. When a drawing is removed or renamed, the compiler points to
 * the typed uses of its old name, among them the table below.
 */
export type IconName = keyof typeof drawings;

/**
 * From the names that `icon2` is given to the drawings that stand for them, such as `bell` to
 * `message`. `icon2` looks only here, so `search` and `headphones` need an entry although both
 * names are the same, and a name that exists only among the drawings, such as `download`, would
 * leave the box empty. The first four lead to the drawings that have a tint.
 */
const navigationDrawings = {
  home: 'today',
  compass: 'library',
  book: 'review',
  user: 'mine',
  bell: 'message',
  search: 'search',
  headphones: 'headphones',
} satisfies Record<string, IconName>;

/** The frame of every stroke drawing: square, round at the ends, and of no concern to a screen reader. */
export const strokeDrawing = (shapes: MarkupValue, { grid = 24, stroke = 1.7, className = '' } = {}): Markup =>
  html`<svg ${className && html`class="${className}"`} viewBox="0 0 ${grid} ${grid}" aria-hidden="true"
    focusable="false" fill="none" stroke="currentColor" stroke-width="${stroke}" stroke-linecap="round"
    stroke-linejoin="round">${shapes}</svg>`;

/**
 * Draws one icon by its exact name, without the box that `icon2` puts around it. The name is
 * checked by the compiler only: a string forced past it that has no drawing would throw at the
 * destructuring. The options offer no `grid`, because the paths above are all made for the default
 * of 24.
 */
export const renderV4Icon = (name: IconName, options?: { className?: string; stroke?: number }): Markup => {
  // The annotation is needed. Without it the type is a union of the single entries, and reading
  // `tint` or `solid` would not compile, since many entries lack them.
  const { line, solid, tint }: Drawing = drawings[name];
  // Later shapes are painted over earlier ones, so the tint lies at the bottom and the solid parts
  // on top. A part that the drawing lacks leaves undefined in its place: `play` gives two
  // undefined values and one path, `mine` gives three paths.
  const shapes = [
    tint && html`<path class="tint" d="${tint}"/>`,
    line && html`<path d="${line}"/>`,
    solid && html`<path class="solid" d="${solid}"/>`,
  ];
  // Without options, or with one left out, the defaults of `strokeDrawing` apply: a stroke of 1.7
  // and no class attribute.
  return strokeDrawing(shapes, options);
};

/** An icon in the box that tabs and header tools give it. The box stays empty for a name without a drawing. */
export const icon2 = (name: string): Markup => {
  // `hasKey` lets a plain string be used as a key of the table. For an unknown name `drawing` is
  // false instead of markup. For `bell` it is the drawing `message` in its inner span.
  const drawing =
    hasKey(navigationDrawings, name) &&
    html`<span class="v3-legacy-icon">${renderV4Icon(navigationDrawings[name])}</span>`;
  // The class carries the name that was asked for, not that of the drawing, so `bell` gives
  // `v3-icon-bell`. The box is hidden from screen readers, so a button around it needs a text or
  // an `aria-label` of its own.
  return html`<span class="v3-icon v3-icon-${name}" aria-hidden="true">${drawing}</span>`;
};

/** The end of a row that leads on. */
export const chevron = (): Markup => html`<span aria-hidden="true">›</span>`;
