// The sentences of the transcript reader, of which only those near the screen are written. After a sentence was played
// in the player, the reader returns to it.

import { findAll, isEditing, jumpTo } from '../../core/elements';
import { twoDigits } from '../../core/values/labels';
import { isCurrentOwner } from '../../core/late_answers';
import { remembered } from '../../core/values/lazy';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { elementFrom, html, insertMarkup, setMarkup, type Markup } from '../../core/markup';
import { createNearRows } from '../../core/near_rows';
import { state } from '../../core/state';
import { keptText, loadTranscriptDocument, type TranscriptDocument, type TranscriptSegment } from './bilingual_text';

/** Even blank rows take time to style, so a long list gets only so many of them in each frame. */
const SLICE = 200;

const renderTranscriptSegment = ({ index, start, end, en, zh }: TranscriptSegment, courseId: string): Markup => html`
  <span>${twoDigits(index)}</span>
  <p lang="en">${en}</p>
  <p lang="zh-CN">${zh}</p>
  ${
    start !== undefined &&
    html`
      <button type="button" title="回到课程播放这一句" data-action="openTranscriptSource" data-course="${courseId}"
        data-start-at="${start}" data-end-at="${end}">▶ 原声</button>`
  }`;

const blankSegment = ({ index }: TranscriptSegment): Markup =>
  html`<article class="transcript-segment" id="transcript-segment-${index}"></article>`;

/** Kept as long as the text, so that after a redraw every row is as high as before, and the page does not jump. */
const listOf = remembered(({ segments }: TranscriptDocument) => {
  const element = elementFrom(html`<div class="transcript-segments"></div>`);
  let rows: HTMLElement[] = [];
  const fill = (row: HTMLElement) =>
    setMarkup(row, renderTranscriptSegment(segments[rows.indexOf(row)]!, state.currentId));
  return {
    element,
    near: createNearRows({ shown: () => rows, fill }),
    rowAt: (place: number) => rows[place],
    isWhole: () => rows.length === segments.length,
    growTo: (length = rows.length + SLICE): void => {
      insertMarkup(element, 'beforeend', segments.slice(rows.length, length).map(blankSegment));
      rows = findAll(element, 'article');
    },
  };
});

/** The place of the sentence from whose playing the learner comes back, or -1. */
const takeReturnPlace = ({ segments }: TranscriptDocument): number => {
  const anchor = state.transcriptReturnAnchor;
  if (anchor?.courseId !== state.currentId) return -1;
  state.transcriptReturnAnchor = undefined;
  return isCurrentOwner(anchor) ? segments.findIndex(({ index }) => index === anchor.index) : -1;
};

/** Fills the reader's text, or asks for it. */
export const mountTranscriptSegments = (root: ParentNode): Dispose | undefined => {
  if (!root.querySelector('.immersive-reader')) return undefined;
  const text = keptText(state.currentId);
  if (!text && !state.transcriptTextError) void loadTranscriptDocument(state.currentId);
  const placeholder = root.querySelector('.transcript-segments');
  if (!text || !placeholder) return undefined;

  const lifetime = createLifetime();
  const { element, near, rowAt, isWhole, growTo } = listOf(text);
  const returnPlace = takeReturnPlace(text);
  const writeNearReader = () => void near.writeNear({ top: 0, bottom: innerHeight }, window);
  const growOn = () => {
    if (isWhole()) return;
    growTo();
    lifetime.afterPaint(growOn);
  };
  // The browser would scroll smoothly, and stop half-way when the rows on the way are written.
  const jumpToEitherEnd = (event: KeyboardEvent) => {
    if (event.shiftKey || isEditing() || (event.key !== 'Home' && event.key !== 'End')) return;
    event.preventDefault();
    const toEnd = event.key === 'End';
    if (toEnd) growTo(text.segments.length);
    near.writeAround(toEnd ? text.segments.length - 1 : 0);
    jumpTo(toEnd ? document.documentElement.scrollHeight : 0);
  };
  growTo(returnPlace + SLICE);
  near.writeAround(Math.max(0, returnPlace));
  placeholder.replaceWith(element);
  lifetime.nextFrame(() => {
    rowAt(returnPlace)?.scrollIntoView({ block: 'center', behavior: 'instant' });
    writeNearReader();
    lifetime.afterPaint(growOn);
  });
  lifetime.listen(window, 'scroll resize', writeNearReader, { passive: true });
  lifetime.listen(document.body, 'keydown', jumpToEitherEnd);
  return lifetime.end;
};
