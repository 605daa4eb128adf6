// The elements of the transcript's rows, and their scrolling. An hour of film has well over a thousand rows with a
// button for every word, so only those near the reader have content; the others are blank and keep their room.

import { findAll, partOf } from '../../core/elements';
import { setMarkup } from '../../core/markup';
import { createNearRows } from '../../core/near_rows';
import type { Player } from '../player_record';
import type { Preferences } from '../preferences';
import { blankRows, rowContent } from './transcript_rows';

export const ROW = '[data-v3-practice-row]';
/** Pixels. A row of which less than this shows is not the one being read. */
const SLIVER = 2;

/** The row at the top of the reading area. Its offset is negative when it is partly scrolled out. */
export interface ReadingAnchor {
  index: number;
  offset: number;
  height: number;
}

export const rowIndexOf = (inner: Element): number => Number(inner.closest<HTMLElement>(ROW)!.dataset.v3PracticeRow);

const topOf = (row: Element): number => row.getBoundingClientRect().top;

export const createTranscriptList = ({ root, options, state, lifetime }: Player, preferences: Preferences) => {
  const study = partOf(root, '[data-source-study]');
  const pane = partOf(study, '.v3-player-study-pane');
  const list = partOf(pane, '[data-source-transcript]');
  const rows = new Map<number, HTMLElement>();
  const hiddenPracticeText = new Set<number>();
  /** The rows that no filter hides, in order. A "place" is an index into this list. */
  let shown: HTMLElement[] = [];
  let readerPlace = 0;
  let filter: ReadonlySet<number> | undefined;

  /** In fullscreen the whole pane scrolls, otherwise the list in it. */
  const host = () => (study.classList.contains('is-study-fullscreen') ? pane : list);
  const isLaidOut = () => list.offsetHeight > 0 && host().clientHeight > 0;

  const contentTop = () => {
    const scroller = host();
    return topOf(scroller) + scroller.clientTop + (parseFloat(getComputedStyle(scroller).paddingTop) || 0);
  };

  const showConcealment = (row: HTMLElement) => {
    const concealed = hiddenPracticeText.has(rowIndexOf(row));
    partOf(row, '.v3-cue-copy').hidden = concealed;
    partOf(row, '[data-v3-practice-concealed]').hidden = !concealed;
  };

  const near = createNearRows({
    shown: () => shown,
    fill: (row) => {
      setMarkup(row, rowContent(state.subtitles, rowIndexOf(row), preferences.current.language, options.tools));
      showConcealment(row);
    },
    isInUse: (row) => [state.selectedRow, state.inlineCue?.index].includes(rowIndexOf(row)),
  });

  const writeNearReader = () => {
    if (shown.length > 0 && isLaidOut()) readerPlace = near.writeNear(host().getBoundingClientRect(), host());
  };

  /** The row with its neighbours written, so that it stays where it is measured. Nothing for a row that is not shown. */
  const approach = (index: number): HTMLElement | undefined => {
    const place = shown.indexOf(rows.get(index)!);
    if (place >= 0) near.writeAround(place);
    return shown[place];
  };

  const scrollRowTo = (row: Element, offset: number, behavior: ScrollBehavior) =>
    host().scrollTo({ top: host().scrollTop + topOf(row) - contentTop() - offset, behavior });

  const applyFilter = () => {
    for (const [index, row] of rows) row.toggleAttribute('hidden', filter?.has(index) === false);
    shown = [...rows.values()].filter(({ hidden }) => !hidden);
    list.querySelector('[data-v3-difficult-empty]')?.toggleAttribute('hidden', shown.length > 0);
    near.writeAround(readerPlace);
  };

  for (const scroller of [pane, list]) lifetime.listen(scroller, 'scroll', writeNearReader, { passive: true });

  return {
    element: list,
    pane,
    /** False while the list is put away, another panel is shown, or the player floats. */
    isLaidOut,
    writeNearReader,
    approach,
    /** The row as it is, which may be blank. */
    elementOf: (index = -1) => rows.get(index),
    /** The row with its content. */
    rowAt: (index = -1) => (rows.has(index) ? near.write(rows.get(index)!) : undefined),
    rebuild: () => {
      setMarkup(list, blankRows(state.subtitles));
      rows.clear();
      near.forgetWritten();
      for (const row of findAll(list, ROW)) rows.set(Number(row.dataset.v3PracticeRow), row);
      applyFilter();
    },
    /** Without indexes, every row is shown again. */
    showOnly: (indexes: ReadonlySet<number> | undefined) => {
      filter = indexes;
      applyFilter();
    },
    /** The index of the next row that is shown, in the given direction; at the list's end the index itself. */
    neighbourOf: (index: number, step: number): number => {
      const neighbour = shown[shown.indexOf(rows.get(index)!) + step];
      return neighbour ? rowIndexOf(neighbour) : index;
    },
    isConcealed: (index: number) => hiddenPracticeText.has(index),
    toggleConcealment: (index: number) => {
      if (!hiddenPracticeText.delete(index)) hiddenPracticeText.add(index);
      showConcealment(rows.get(index)!);
    },
    /** Leaves so much room after the last row that it can reach the top too. */
    sizeTail: () => {
      const lastHeight = shown[shown.length - 1]?.getBoundingClientRect().height ?? Infinity;
      const tail = `${Math.max(0, Math.ceil(host().clientHeight - lastHeight))}px`;
      if (list.style.getPropertyValue('--v3-follow-tail') !== tail) list.style.setProperty('--v3-follow-tail', tail);
    },
    bringToTop: (row: Element) => {
      // The next sentence glides up; after a jump through the episode that would only make the reader dizzy.
      const isNear = Math.abs(topOf(row) - contentTop()) < host().clientHeight;
      scrollRowTo(row, 0, isNear ? 'auto' : 'instant');
    },
    readAnchor: (): ReadingAnchor | undefined => {
      const top = contentTop();
      const row = shown[near.placeAt(top + SLIVER)];
      return row && { index: rowIndexOf(row), offset: topOf(row) - top, height: row.getBoundingClientRect().height };
    },
    restoreAnchor: ({ index, offset, height }: ReadingAnchor) => {
      const row = approach(index);
      if (!row) return;
      const growth = offset < 0 && height > 0 ? row.getBoundingClientRect().height / height : 1;
      scrollRowTo(row, offset * growth, 'instant');
    },
  };
};

export type TranscriptList = ReturnType<typeof createTranscriptList>;
