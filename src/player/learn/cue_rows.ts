// A list with one row for each sentence. The rows are drawn blank, and get their content as they come near the reader.

import { findAll } from '../../core/elements';
import { afterPaint } from '../../core/lifetime';
import { createNearRows } from '../../core/near_rows';

export type CueRows = ReturnType<typeof createCueRows>;

/**
 * A list glides as far as this many times its height, and jumps any further: the blank rows on the way don't have their
 * true height.
 */
const LONGEST_GLIDE = 2;

/** The number of rows that join the document in one task. Even a blank row takes time to style. */
const SLICE = 200;

export const scrollsInternally = (container: Element): boolean =>
  /^(auto|scroll)$/.test(getComputedStyle(container).overflowY) && container.scrollHeight > container.clientHeight + 2;

/** While a lesson dialog has borrowed the panel, the dialog may scroll in place of it. */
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

/** Takes all rows but the first slice out of the document, and brings them back slice by slice. */
const joinInSlices = (rows: readonly HTMLElement[]) => {
  const joined = rows.slice(0, SLICE);
  for (const row of rows.slice(SLICE)) row.remove();

  const joinUpTo = (count: number) => {
    const slice = rows.slice(joined.length, count);
    joined[joined.length - 1]?.after(...slice);
    joined.push(...slice);
  };
  const joinNextSoon = () => {
    if (joined.length === rows.length) return;
    afterPaint(() => {
      if (!joined[0]?.isConnected) return;
      joinUpTo(joined.length + SLICE);
      joinNextSoon();
    });
  };
  joinNextSoon();
  return { joined, joinUpTo };
};

export const createCueRows = (container: HTMLElement, fill: (row: HTMLElement, cueIndex: number) => void) => {
  const rows = findAll(container, '[data-cue]');
  const { joined, joinUpTo } = joinInSlices(rows);
  const near = createNearRows({
    shown: () => joined,
    fill: (row) => fill(row, cueIndexOf(row)),
    isInUse: (row) => row.classList.contains('is-selected'),
  });

  const visibleArea = () => {
    const { top, bottom } = (scrollerOf(container) ?? document.documentElement).getBoundingClientRect();
    return scrollerOf(container) ? { top, bottom } : { top: 0, bottom: window.innerHeight };
  };

  return {
    container,

    /** The sentence's row, written together with its neighbours. Undefined when the list leaves that sentence out. */
    rowOf: (cueIndex: number): HTMLElement | undefined => {
      const isInPlace = rows[cueIndex] !== undefined && cueIndexOf(rows[cueIndex]) === cueIndex;
      const place = isInPlace ? cueIndex : rows.findIndex((row) => cueIndexOf(row) === cueIndex);
      if (place < 0) return undefined;
      joinUpTo(place + SLICE / 2);
      near.writeAround(place);
      return rows[place];
    },

    writeFirst: (): void => near.writeAround(0),

    firstVisible: (): HTMLElement | undefined => rows[near.placeAt(visibleArea().top)],

    /** Scrolls the list or, if it doesn't scroll by itself, the page. */
    shift: (top: number): void => (scrollerOf(container) ?? window).scrollBy(0, top),

    writeVisible: (): void => {
      if (rows.length > 0 && container.clientHeight > 0) near.writeNear(visibleArea(), scrollerOf(container) ?? window);
    },
  };
};
