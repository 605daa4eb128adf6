// A list with one row for each sentence. The rows are drawn blank, and get their content as they come near the reader.

import { findAll } from '../../core/elements';
import { createNearRows } from '../../core/near_rows';

export type CueRows = ReturnType<typeof createCueRows>;

/** So many of its own heights a list glides; further it jumps, since the blank rows on the way have no true height. */
const LONGEST_GLIDE = 2;

export const scrollsInternally = (container: Element): boolean =>
  /^(auto|scroll)$/.test(getComputedStyle(container).overflowY) && container.scrollHeight > container.clientHeight + 2;

/** A lesson dialog may scroll in place of the panel that it has borrowed. */
const scrollerOf = (container: HTMLElement): Element | undefined =>
  [container, container.closest('dialog')].find((box): box is HTMLElement => !!box && scrollsInternally(box));

const scrollInside = (container: Element, row: Element, roomAbove: number, behavior: ScrollBehavior): void => {
  const way = row.getBoundingClientRect().top - container.getBoundingClientRect().top - roomAbove;
  const isFar = Math.abs(way) > LONGEST_GLIDE * container.clientHeight;
  container.scrollTo({ top: Math.max(0, container.scrollTop + way), behavior: isFar ? 'auto' : behavior });
};

export const keepCueAtTopInside = (container: Element, row: Element, behavior: ScrollBehavior): void =>
  scrollInside(container, row, 0, behavior);

export const keepCueVisibleInside = (container: Element, row: HTMLElement, behavior: ScrollBehavior): void =>
  scrollInside(container, row, Math.max(0, (container.clientHeight - row.offsetHeight) / 2), behavior);

export const cueIndexOf = (row: HTMLElement): number => Number(row.dataset.cue);

export const createCueRows = (container: HTMLElement, fill: (row: HTMLElement, cueIndex: number) => void) => {
  const rows = findAll(container, '[data-cue]');
  const near = createNearRows({
    shown: () => rows,
    fill: (row) => fill(row, cueIndexOf(row)),
    isInUse: (row) => row.classList.contains('is-selected'),
  });

  const visibleArea = () => {
    const { top, bottom } = (scrollerOf(container) ?? document.documentElement).getBoundingClientRect();
    return scrollerOf(container) ? { top, bottom } : { top: 0, bottom: window.innerHeight };
  };

  return {
    container,

    /** The sentence's row, written together with its neighbours. A list of only some sentences may have none. */
    rowOf: (cueIndex: number): HTMLElement | undefined => {
      const isInPlace = rows[cueIndex] !== undefined && cueIndexOf(rows[cueIndex]) === cueIndex;
      const place = isInPlace ? cueIndex : rows.findIndex((row) => cueIndexOf(row) === cueIndex);
      if (place >= 0) near.writeAround(place);
      return rows[place];
    },

    writeFirst: (): void => near.writeAround(0),

    firstVisible: (): HTMLElement | undefined => rows[near.placeAt(visibleArea().top)],

    /** Moves the list by so many pixels, in whatever it scrolls in. */
    shift: (top: number): void => (scrollerOf(container) ?? window).scrollBy(0, top),

    writeVisible: (): void => {
      if (rows.length > 0 && container.clientHeight > 0) near.writeNear(visibleArea(), scrollerOf(container) ?? window);
    },
  };
};
