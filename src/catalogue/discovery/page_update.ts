// A redraw of the discovery page changes only what differs. So the search field keeps a half-composed word, a pressed
// control its focus, a row of chips its place, and no cover flickers.

import { findAll } from '../../core/elements';
import { nextFrame } from '../../core/lifetime';
import { markupText, setMarkup, splitMarkup, type Markup, type MarkupValue } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { CARD_MARKUP, markLoadedCovers } from '../cards/course_card';

/** A card is cut into what stands before it, its opening tag, and its content. */
const PIECES_PER_CARD = 3;

/** The rows of chips that scroll sideways; the last two are the legacy library's. */
const CHIP_ROWS = ['.library112-groups', '.library112-programs nav', '.v4-kinds', '.v4-channels'];
const CHOICES = CHIP_ROWS.map((row) => `${row} > * ~ [aria-pressed="true"]`).join();

let lastWritten: MarkupValue = '';

/** An update would close an open theme picker, while a whole redraw keeps it open. */
const canUpdate = (surface: HTMLElement): boolean =>
  surface.querySelector('.v3-discovery-panel') !== null && surface.querySelector('.v3-theme-picker[open]') === null;

/** The new contents by the place of their card. Empty if anything else on the page has changed. */
const changedCards = (before: MarkupValue, now: MarkupValue): Map<number, Markup> => {
  const shown = splitMarkup(before, CARD_MARKUP);
  const changed = new Map<number, Markup>();
  for (const [index, piece] of splitMarkup(now, CARD_MARKUP).entries()) {
    if (markupText(piece) === markupText(shown[index])) continue;
    const isContent = (index + 1) % PIECES_PER_CARD === 0;
    if (!isContent) return new Map();
    changed.set(Math.floor(index / PIECES_PER_CARD), piece);
  }
  return changed;
};

const updatePage = (surface: HTMLElement, markup: MarkupValue): void => {
  // Parsing and comparing the whole page takes several times as long as drawing the changed cards.
  const changed = changedCards(lastWritten, markup);
  if (changed.size === 0) updateMarkup(surface, markup);
  for (const [place, content] of changed) updateMarkup(findAll(surface, '.v3-course')[place]!, content);
  markLoadedCovers(surface);
};

/** Scrolls chosen chips into view. Otherwise the library would look unfiltered. */
const revealChoices = (surface: HTMLElement): void => {
  for (const chosen of findAll(surface, CHOICES)) {
    const row = chosen.parentElement!;
    const [frame, box] = [row.getBoundingClientRect(), chosen.getBoundingClientRect()];
    if (box.left >= frame.left && box.right <= frame.right) continue;
    row.scrollLeft += (box.left + box.right - frame.left - frame.right) / 2;
  }
};

const choicesOn = (surface: HTMLElement): string =>
  findAll(surface, CHOICES)
    .map(({ dataset }) => dataset.v3Group ?? dataset.v3FilterValue ?? dataset.topic)
    .join();

export const writeDiscoveryPage = (surface: HTMLElement, markup: MarkupValue): void => {
  const keptChoices = canUpdate(surface) ? choicesOn(surface) : '';
  if (canUpdate(surface)) updatePage(surface, markup);
  else setMarkup(surface, markup);
  lastWritten = markup;
  // In the next frame the page is laid out anyway. Measuring now would cost a second layout.
  if (choicesOn(surface) !== keptChoices) nextFrame(() => revealChoices(surface));
};
