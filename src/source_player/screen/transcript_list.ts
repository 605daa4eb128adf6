// The elements of the transcript's rows, and their scrolling. An hour of film has well over a thousand rows with a
// button for every word, and even blank elements for all of them would make an old phone stutter. So the rows stand in
// blocks: only the blocks near the reader hold rows, and only the rows near the reader have content.

import { showStyle } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { gather } from '../../core/lifetime';
import { elementFrom, setMarkup } from '../../core/markup';
import { createNearRows } from '../../core/near_rows';
import { isEcho } from '../../player/cue_lists';
import type { Player } from '../player_record';
import type { Preferences } from '../preferences';
import { blankBlocks, blankRow, BLOCK_SIZE, rowContent } from './transcript_rows';

export const ROW = '[data-v3-practice-row]';
/** Pixels. If less of a row shows, it is not the one being read. */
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
  /** Made when they are first needed. A row keeps its element, and so its marks, while its block is blank. */
  const rows = new Map<number, HTMLElement>();
  const hiddenPracticeText = new Set<number>();
  /** The indexes of the rows that are neither an echo nor filtered out. A "place" is an index into this list. */
  let shown: number[] = [];
  let blocks: HTMLElement[] = [];
  let filter: ReadonlySet<number> | undefined;

  /** In fullscreen the whole pane scrolls, and otherwise only the list. */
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

  const elementOf = (index: number): HTMLElement => {
    const row = rows.get(index) ?? elementFrom(blankRow(index));
    rows.set(index, row);
    return row;
  };

  const rowsInBlocks = () => findAll(list, ROW);
  const isInUse = (row: HTMLElement) => [state.selectedRow, state.inlineCue?.index].includes(rowIndexOf(row));

  const nearBlocks = createNearRows({
    shown: () => blocks,
    fill: (block) => {
      const first = blocks.indexOf(block) * BLOCK_SIZE;
      block.append(...shown.slice(first, first + BLOCK_SIZE).map(elementOf));
    },
    isInUse: (block) => findAll(block, ROW).some(isInUse),
    reach: 1,
  });

  const nearRows = createNearRows({
    shown: rowsInBlocks,
    fill: (row) => {
      setMarkup(row, rowContent(state.subtitles, rowIndexOf(row), preferences.current.language, options.tools));
      showConcealment(row);
    },
    isInUse,
  });

  const writeNearReader = () => {
    if (shown.length === 0 || !isLaidOut()) return;
    const area = host().getBoundingClientRect();
    nearBlocks.writeNear(area, host());
    nearRows.writeNear(area, host());
  };

  /** The row with its content, in the document. Undefined for a row that is not shown. */
  const rowAt = (index = -1): HTMLElement | undefined => {
    const place = shown.indexOf(index);
    if (place < 0) return undefined;
    nearBlocks.writeAround(Math.floor(place / BLOCK_SIZE));
    return nearRows.write(elementOf(index));
  };

  /** Writes the neighbours, too, so that the row does not move after it was measured. */
  const approach = (index?: number): HTMLElement | undefined => {
    const row = rowAt(index);
    if (row) nearRows.writeAround(rowsInBlocks().indexOf(row));
    return row;
  };

  const scrollRowTo = (row: Element, offset: number, behavior: ScrollBehavior) =>
    host().scrollTo({ top: host().scrollTop + topOf(row) - contentTop() - offset, behavior });

  const layBlocks = () => {
    const cues = state.subtitles.rows;
    shown = [...cues.keys()].filter((index) => !isEcho(cues, index) && filter?.has(index) !== false);
    setMarkup(list, blankBlocks(state.subtitles, shown.length));
    blocks = findAll(list, '.v3-source-cue-block');
    nearBlocks.forgetWritten();
    approach(shown[0]);
  };

  // The rows next to the screen are written already, so those beyond can wait until the frame is drawn.
  const writeSoon = gather((write) => lifetime.after(0, write), writeNearReader);
  for (const scroller of [pane, list]) lifetime.listen(scroller, 'scroll', writeSoon, { passive: true });

  return {
    element: list,
    pane,
    /** False while the list is hidden, another panel is shown, or the player floats. */
    isLaidOut,
    writeNearReader,
    approach,
    rowAt,
    /** The row's element, which may be blank and outside the document. */
    elementOf: (index = -1) => (state.subtitles.rows[index] ? elementOf(index) : undefined),
    rebuild: () => {
      rows.clear();
      nearRows.forgetWritten();
      layBlocks();
    },
    /** Without indexes, all rows are shown again. */
    showOnly: (indexes: ReadonlySet<number> | undefined) => {
      filter = indexes;
      layBlocks();
    },
    /** The index of the next shown row in the given direction; at the end of the list, the given one. */
    neighbourOf: (index: number, step: number): number => shown[shown.indexOf(index) + step] ?? index,
    isConcealed: (index: number) => hiddenPracticeText.has(index),
    toggleConcealment: (index: number) => {
      if (!hiddenPracticeText.delete(index)) hiddenPracticeText.add(index);
      showConcealment(rows.get(index)!);
    },
    /** Leaves room after the last row, so that it can reach the top, too. */
    sizeTail: () => {
      const lastBlock = blocks[blocks.length - 1];
      const lastHeight = lastBlock?.lastElementChild?.getBoundingClientRect().height ?? 0;
      const room = lastBlock ? Math.max(0, Math.ceil(host().clientHeight - lastHeight)) : 0;
      showStyle(list, '--v3-follow-tail', `${room}px`);
    },
    bringToTop: (row: Element) => {
      // Glides to the next sentence. After a jump through the episode, gliding would only make the reader dizzy.
      const isNear = Math.abs(topOf(row) - contentTop()) < host().clientHeight;
      scrollRowTo(row, 0, isNear ? 'auto' : 'instant');
    },
    readAnchor: (): ReadingAnchor | undefined => {
      const top = contentTop();
      const row = rowsInBlocks()[nearRows.placeAt(top + SLIVER)];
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
