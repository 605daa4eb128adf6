// Drags a row of the play queue, or all selected ones, to another place: by finger, pen or mouse. Near its edges the
// list or the page scrolls along.

import { clamp } from '../../core/values/numbers';
import { closestTo, findAll } from '../../core/elements';
import { createSlot, listen } from '../../core/lifetime';
import { state } from '../../core/state';
import { isQueued, movePlaylistSelection } from './play_queue';
import { v3PlaylistUi, visibleV3PlaylistEdit, type PlaylistEdit } from './queue_view';
import { reorderPlaylist, ROW_LISTS, surfaceAround } from './refresh';

// Pixels, and pixels a second.
const SIDE_TOLERANCE = 16;
/**
 * Vertical slack in which a pointer that has left the list still counts as near it, so that a drag
 * can go on and scroll from just outside.
 */
const END_TOLERANCE = 40;
const WINDOW_MARGIN = 10;
const EDGE_BAND = 60;
const SLOWEST_SCROLL = 100;
const FASTEST_SCROLL = 750;

/** Milliseconds. After a stalled frame the list must not jump. */
const LONGEST_FRAME = 32;

interface Point {
  clientX: number;
  clientY: number;
}

interface DropTarget {
  row: HTMLElement;
  after: boolean;
}

interface Drag {
  handle: HTMLElement;
  list: HTMLElement;
  selected: ReadonlySet<string>;
  edit?: PlaylistEdit;
  /** Absent for the browser's own drag and drop. */
  pointerId?: number;
  /**
   * The latest position of the pointer. Frames read it too, since a resting pointer sends no
   * events while the list scrolls below it.
   */
  point: Point;
  target?: DropTarget;
  lastFrame?: number;
}

/**
 * At most one drag runs at a time. `startPlaylistDrag` refuses while this is set, and
 * `cancelPlaylistDrag` is what empties it, also after a drop.
 */
let running: Drag | undefined;
const scrollFrame = createSlot();

/** The top of the list's room, below a bar that stays on the screen. */
const playlistViewportTop = (): number => {
  // A bar counts only while it sticks to the top part of the window. One that ends at 56 puts the
  // top of the room at 60; one that has scrolled away or sits low gives 0.
  const clearances = findAll(document, '.web-nav, .study-top, .v3-header').map((bar) => {
    const { top, bottom } = bar.getBoundingClientRect();
    const stays = ['sticky', 'fixed'].includes(getComputedStyle(bar).position);
    return stays && top >= 0 && top < 140 && bottom < window.innerHeight / 2 ? bottom + 4 : 0;
  });
  return Math.max(WINDOW_MARGIN, ...clearances);
};

/** The part of the list that is on screen. */
const visibleBox = (list: HTMLElement) => {
  // Without overlap between list and window the result has its top below its bottom, which
  // `edgeScrollSpeed` answers with 0.
  const { left, right, top, bottom } = list.getBoundingClientRect();
  return { left, right, top: Math.max(top, playlistViewportTop()), bottom: Math.min(bottom, window.innerHeight) };
};

const isNear = ({ clientX, clientY }: Point, { left, right, top, bottom }: ReturnType<typeof visibleBox>): boolean =>
  clientX >= left - SIDE_TOLERANCE &&
  clientX <= right + SIDE_TOLERANCE &&
  clientY >= top - END_TOLERANCE &&
  clientY <= bottom + END_TOLERANCE;

/** Tests one point inside the list, so that the number of rows does not matter. */
const playlistDropTargetAt = ({ list, selected }: Drag, point: Point): DropTarget | undefined => {
  const box = visibleBox(list);
  if (!list.isConnected || !isNear(point, box)) return undefined;
  // The point is pulled 3 pixels inside the box, so that a pointer within the tolerance outside
  // still hits a row.
  const x = clamp(point.clientX, box.left + 3, box.right - 3);
  const y = clamp(point.clientY, box.top + 3, box.bottom - 3);
  const row = document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-playlist-item]');
  // A selected row is no target, as the block cannot be placed relative to itself.
  if (!row || !list.contains(row) || selected.has(row.dataset.courseId ?? '')) return undefined;
  const { top, height } = row.getBoundingClientRect();
  // Compares the pointer's real height, not the clamped one, so a pointer below the last row means
  // after it.
  return { row, after: point.clientY > top + height / 2 };
};

const markPlaylistDropTarget = (drag: Drag, target: DropTarget | undefined): void => {
  // Called on every move and frame, so the classes are touched only when the row or the side
  // differs.
  if (drag.target?.row === target?.row && drag.target?.after === target?.after) return;
  drag.target?.row.classList.remove('drop-before', 'drop-after');
  target?.row.classList.add(target.after ? 'drop-after' : 'drop-before');
  drag.target = target;
};

const markDragged = ({ list, selected }: Drag, dragging: boolean): void => {
  for (const row of findAll(list, '[data-playlist-item]')) {
    if (selected.has(row.dataset.courseId ?? '')) row.classList.toggle('dragging', dragging);
  }
  document.body.classList.toggle('playlist-is-dragging', dragging);
};

/** Pixels a second, negative for upwards. Grows with the pointer's distance into the band along either edge. */
export const edgeScrollSpeed = (y: number, top: number, bottom: number): number => {
  // The band takes at most a third of the height, so that the upper and lower one never meet.
  const band = Math.min(EDGE_BAND, (bottom - top) / 3);
  const speedAt = (depth: number) => SLOWEST_SCROLL + (FASTEST_SCROLL - SLOWEST_SCROLL) * Math.min(1, depth / band);
  if (band <= 0) return 0;
  // With a band of 60, a pointer 30 pixels deep gets 100 + 650 × 0.5 = 425. Beyond the edge the
  // depth exceeds the band and the speed stays at 750.
  if (y < top + band) return -speedAt(top + band - y);
  return y > bottom - band ? speedAt(y - (bottom - band)) : 0;
};

/** Scrolls the list and, when it can go no further, the page, as long as part of the list is out of sight. */
const scrollAlong = (list: HTMLElement, distance: number): void => {
  const { scrollTop, clientHeight, scrollHeight } = list;
  const { top, bottom } = list.getBoundingClientRect();
  // Scroll positions can be fractions, so a list within one pixel of its end counts as being
  // there. Otherwise the page would never get its turn.
  const listCanScroll = distance < 0 ? scrollTop > 0 : scrollTop + clientHeight < scrollHeight - 1;
  const reachesOut = distance < 0 ? top < playlistViewportTop() : bottom > window.innerHeight - WINDOW_MARGIN;
  if (listCanScroll) list.scrollTop += distance;
  else if (reachesOut) window.scrollBy({ top: distance, behavior: 'instant' });
};

const requestScrollFrame = (drag: Drag): void => {
  const frame = requestAnimationFrame((now) => scrollPlaylistDuringDrag(drag, now));
  scrollFrame.hold(() => cancelAnimationFrame(frame));
};

const scrollPlaylistDuringDrag = (drag: Drag, now: number): void => {
  // The first frame has no predecessor and counts as 16 milliseconds.
  const { list, point, lastFrame = now - 16 } = drag;
  // A list that has left the page ends the loop, because no further frame is requested.
  if (!list.isConnected) return;
  drag.lastFrame = now;
  const box = visibleBox(list);
  // Ends the zone 10 pixels above the window's lower edge, so that full speed is reached before
  // the pointer leaves the window.
  const zone = { ...box, bottom: Math.min(box.bottom, window.innerHeight - WINDOW_MARGIN) };
  const speed = isNear(point, zone) ? edgeScrollSpeed(point.clientY, zone.top, zone.bottom) : 0;
  // At 750 pixels a second, a frame of 16 milliseconds moves 12 pixels, and a stalled one 24 at
  // most.
  if (speed) scrollAlong(list, (speed * clamp(now - lastFrame, 1, LONGEST_FRAME)) / 1000);
  // The rows may have moved under a pointer that rests.
  markPlaylistDropTarget(drag, playlistDropTargetAt(drag, point));
  requestScrollFrame(drag);
};

const updatePlaylistDragPoint = (drag: Drag, { clientX, clientY }: Point): void => {
  drag.point = { clientX, clientY };
  markPlaylistDropTarget(drag, playlistDropTargetAt(drag, drag.point));
};

/**
 * Tells whether a drag has begun. The callers hold back or allow the browser's own behaviour
 * accordingly.
 */
const startPlaylistDrag = (handle: HTMLElement, point: Point, pointerId?: number): boolean => {
  const list = handle.closest<HTMLElement>(ROW_LISTS);
  const { courseId = '' } = handle.dataset;
  if (running || !list || !isQueued(courseId)) return false;
  const edit = visibleV3PlaylistEdit(surfaceAround(handle));
  // A selected row takes the whole selection along. A row outside it moves alone, even while
  // others are selected.
  const selected = edit?.selected.has(courseId) ? edit.selected : new Set([courseId]);
  running = { handle, list, selected, edit, pointerId, point };
  markDragged(running, true);
  updatePlaylistDragPoint(running, point);
  requestScrollFrame(running);
  return true;
};

/** Ends a drag without moving anything. */
export const cancelPlaylistDrag = (): void => {
  const drag = running;
  if (!drag) return;
  // Emptied before the capture is released, so that the `lostpointercapture` that follows finds no
  // drag to cancel.
  running = undefined;
  scrollFrame.clear();
  markPlaylistDropTarget(drag, undefined);
  markDragged(drag, false);
  const { handle, pointerId } = drag;
  if (pointerId !== undefined && handle.hasPointerCapture(pointerId)) handle.releasePointerCapture(pointerId);
};

const finishPlaylistDrag = (drag: Drag, point: Point): void => {
  const { selected, edit } = drag;
  const queue = state.playlistQueue;
  const target = playlistDropTargetAt(drag, point);
  // Without a target the id is empty and the position -1. The drag is still cleaned up before the
  // return below.
  const position = queue.indexOf(target?.row.dataset.courseId ?? '');
  cancelPlaylistDrag();
  if (position < 0) return;

  // Selected courses cannot serve as the anchor. With abcde, b and d selected and a drop after c,
  // the search skips d and finds e, which gives acbde. Finding none means the end.
  const beforeId = queue.slice(target?.after ? position + 1 : position).find((id) => !selected.has(id));
  const order = movePlaylistSelection(queue, selected, beforeId);
  // An unchanged order is the same array, so the identity tells whether anything moved. Only then
  // does the edit mode end, and only if it is still the one in which the drag began.
  if (order !== queue && v3PlaylistUi.edit === edit) v3PlaylistUi.edit = undefined;
  reorderPlaylist(order, selected.size > 1 ? `已移动 ${selected.size} 集` : '播放顺序已调整');
};

const handleAt = (event: Event) => closestTo(event, '[data-playlist-drag]');

const listenToPointers = (app: HTMLElement): void => {
  // Lets through events of the pointer that began the drag. A second finger is ignored, and so are
  // all pointers during the browser's own drag, which has no `pointerId`.
  const ofOwnPointer = (act: (drag: Drag, point: Point) => void) => (event: PointerEvent) => {
    if (!running || running.pointerId !== event.pointerId) return;
    event.preventDefault();
    act(running, event);
  };
  listen(app, 'pointerdown', (event: PointerEvent) => {
    const handle = event.isPrimary && event.button === 0 && handleAt(event);
    if (!handle || !startPlaylistDrag(handle, event, event.pointerId)) return;
    event.preventDefault();
    // With the capture, moves and the release reach the handle, and by bubbling the app root, even
    // when the pointer is elsewhere.
    handle.setPointerCapture(event.pointerId);
  });
  listen(app, 'pointermove', ofOwnPointer(updatePlaylistDragPoint));
  listen(app, 'pointerup', ofOwnPointer(finishPlaylistDrag));
  // Heard on the document: when its handle has been removed, a pointer loses its capture there and not in the app root.
  listen(document, 'pointercancel lostpointercapture', ofOwnPointer(cancelPlaylistDrag));
};

const listenToDragAndDrop = (app: HTMLElement): void => {
  listen(app, 'dragstart', (event: DragEvent) => {
    const handle = handleAt(event);
    if (!handle) return;
    // If no drag can begin, for instance because one by pointer is running, the browser must not
    // start its own.
    if (!startPlaylistDrag(handle, event)) return event.preventDefault();
    if (!event.dataTransfer) return;
    event.dataTransfer.effectAllowed = 'move';
    // The drop does not read this text. It takes the courses from `running`.
    event.dataTransfer.setData('text/plain', handle.dataset.courseId ?? '');
  });
  listen(document, 'dragover drop', (event: DragEvent) => {
    if (!running) return;
    // Browsers allow a drop only where `dragover` has been prevented.
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'move';
    (event.type === 'drop' ? finishPlaylistDrag : updatePlaylistDragPoint)(running, event);
  });
  // After a successful drop this finds nothing left to cancel. It matters for drags that end
  // without one.
  listen(document, 'dragend', cancelPlaylistDrag);
};

export const listenToPlaylistDrags = (app: HTMLElement): void => {
  listenToPointers(app);
  listenToDragAndDrop(app);
  // While another window has the focus, the release may never be heard, and the drag would hang.
  listen(window, 'blur', cancelPlaylistDrag);
  listen(window, 'keydown', ({ key }: KeyboardEvent) => {
    if (key === 'Escape') cancelPlaylistDrag();
  });
  listen(document, 'visibilitychange', () => {
    if (document.hidden) cancelPlaylistDrag();
  });
};
