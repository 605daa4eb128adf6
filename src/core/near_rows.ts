// A list of well over a thousand rows, of which only those near the reader have content. The others are blank and
// keep their room. A "place" is an index into the rows that are shown.

import { setMarkup } from './markup';

interface Rows {
  /** In their order on the screen. */
  shown: () => readonly HTMLElement[];
  fill: (row: HTMLElement) => void;
  /** Whether the row keeps its content however far away it is, for instance because it has the focus. */
  isInUse?: (row: HTMLElement) => boolean;
  /** How many rows on either side of the screen are written. Rows twice as far away become blank again. */
  reach?: number;
}

const isBefore = (row: Element, other: Element): boolean =>
  (row.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;

export const createNearRows = ({ shown, fill, isInUse, reach = 12 }: Rows) => {
  const written = new Set<HTMLElement>();

  const write = (row: HTMLElement): HTMLElement => {
    if (written.has(row)) return row;
    written.add(row);
    fill(row);
    row.style.height = '';
    return row;
  };

  const around = (first: number, last: number, margin: number) =>
    shown().slice(Math.max(0, first - margin), last + margin + 1);

  const blankAllBut = (kept: readonly HTMLElement[]) => {
    const far = [...written].filter(
      (row) => !kept.includes(row) && !isInUse?.(row) && !row.contains(document.activeElement),
    );
    const heights = far.map((row) => row.getBoundingClientRect().height);
    far.forEach((row, place) => {
      written.delete(row);
      setMarkup(row, '');
      if (heights[place]) row.style.height = `${heights[place]}px`;
    });
  };

  /** The place of the first row that reaches below a line on the screen, or else that of the last row. */
  const placeAt = (line: number): number => {
    const rows = shown();
    let low = 0;
    let high = rows.length - 1;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (rows[middle]!.getBoundingClientRect().bottom > line) high = middle;
      else low = middle + 1;
    }
    return low;
  };

  return {
    write,
    placeAt,
    writeAround: (place: number): void => around(place, place, reach).forEach(write),
    /** For when all rows have been replaced by blank ones. */
    forgetWritten: (): void => written.clear(),

    /** Writes the rows in and near an area of the screen, and returns the place of the first one in it. */
    writeNear: ({ top, bottom }: { top: number; bottom: number }, scroller: Element | Window): number => {
      const [first, last] = [placeAt(top), placeAt(bottom)];
      const onScreen = around(first, last, 0);
      const held = onScreen.find((row) => written.has(row)) ?? onScreen[0]!;
      const heldAt = held.getBoundingClientRect().top;
      blankAllBut(around(first, last, 2 * reach));
      const blank = around(first, last, reach).filter((row) => !written.has(row));
      blank.forEach(write);
      // Only rows above the text can move it, and measuring costs a layout.
      if (!blank.some((row) => isBefore(row, held))) return first;
      // A blank row's height is a guess, and not every browser keeps the text in place when rows above it change.
      const shift = held.getBoundingClientRect().top - heldAt;
      if (Math.abs(shift) >= 1) scroller.scrollBy({ top: shift, behavior: 'instant' });
      return first;
    },
  };
};
