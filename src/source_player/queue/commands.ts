// What the controls of the play queue do, in its panels and on the covers.

import type { ClickRule, Commands } from '../../core/clicks';
import { showText } from '../../core/controls';
import { closestTo, findAll, focusQuietly } from '../../core/elements';
import { listen } from '../../core/lifetime';
import { hasKey, isOneOf } from '../../core/values/outside';
import { accountStateKey } from '../../core/session/learner_scope';
import { showToast } from '../../core/shell/toast';
import { state } from '../../core/state';
import { preferenceChoices } from '../../core/storage/preferences';
import { playlistModeLabel } from './legacy_panels';
import {
  changePlaylist,
  commitPlaylistOrder,
  cyclePlaylistMode,
  movePlaylistSelection,
  nextPlaylistCourse,
  nextV3PlaylistCourse,
  removeFromPlaylist,
  swapNeighbours,
} from './play_queue';
import { playQueuedCourse, playV3QueueCourse, playV3QueueRow } from './queue_start';
import { v3PlaylistUi, visibleV3PlaylistEdit, type PlaylistEdit, type PlaylistSurface } from './queue_view';
import {
  enqueueCourse,
  followOtherTabs,
  refreshPlaylistUi,
  reorderPlaylist,
  settleWithOtherDevices,
  surfaceAround,
} from './refresh';
import { enqueueAfterSignIn } from './visitors_choice';

/**
 * Routes clicks on the queue along two paths. Controls with `data-v3-playlist-action` are resolved
 * to their surface and its edit, and then run a view command; those with `data-action` run a queue
 * command with a course id. Editing is a small sequence kept in `v3PlaylistUi.edit`: open it, tick
 * rows, ask for a position, then place the selection. Commands change the state first and redraw
 * afterwards, because the panels are drawn from that state.
 */
interface ViewClick {
  surface: PlaylistSurface;
  edit?: PlaylistEdit;
  playingId: string;
  /** The data of the clicked control. */
  data: DOMStringMap;
}

const startAfter = (courseId: string, nothingToPlay: string): void => {
  const next = nextV3PlaylistCourse(courseId, true);
  if (next) void playV3QueueCourse(next);
  else showToast(nothingToPlay);
};

/**
 * Replaces the edit as a whole; without an argument, editing ends. It redraws as well, so callers
 * need no refresh of their own.
 */
const showEdit = (edit?: PlaylistEdit): void => {
  v3PlaylistUi.edit = edit;
  refreshPlaylistUi();
};

/**
 * Does nothing until "position" has set `picking`. The edit is closed before the queue is
 * reordered, while the local `edit` still supplies the selection and the count for the message. No
 * `beforeId` is what "bottom" passes.
 */
const placeSelection = ({ edit }: ViewClick, beforeId?: string): void => {
  if (!edit?.picking) return;
  showEdit(undefined);
  reorderPlaylist(
    movePlaylistSelection(state.playlistQueue, edit.selected, beforeId),
    `已移动 ${edit.selected.size} 集`,
  );
};

const openModeMenu = () => document.querySelector<HTMLDetailsElement>('.v3-playlist-mode[open]');

const chooseMode = ({ surface, data }: ViewClick): void => {
  if (!isOneOf(preferenceChoices.playlistMode, data.mode)) return;
  openModeMenu()?.removeAttribute('open');
  changePlaylist({ playlistMode: data.mode });
  refreshPlaylistUi();
  // Looked up after the redraw, and by surface, because the selector can match a summary in more
  // than one of them.
  focusQuietly(findAll(document, '.v3-playlist-mode summary').find((summary) => surfaceAround(summary) === surface));
};

/** By the value of `data-v3-playlist-action`. */
const viewCommands: Record<string, (click: ViewClick) => void> = {
  play: ({ data }) => playV3QueueRow(data.courseId ?? ''),
  start: () => startAfter('', '列表中暂无可播放的课程'),
  next: ({ playingId }) => startAfter(playingId, '没有下一集'),
  mode: chooseMode,
  // The flag flips first, since `showEdit` both drops a running edit and redraws; the current row
  // is then scrolled to in the new layout.
  toggle: ({ surface }) => {
    v3PlaylistUi[surface] = !v3PlaylistUi[surface];
    showEdit(undefined);
    document.querySelector('[data-playlist-item].is-current')?.scrollIntoView({ block: 'center' });
  },
  edit: ({ surface }) =>
    showEdit({ surface, owner: accountStateKey(), route: location.hash, selected: new Set(), picking: false }),
  cancel: () => showEdit(undefined),
  // An empty selection is ignored. The copy carries the same `Set` on, so the ticked rows stay
  // ticked.
  position: ({ edit }) => {
    if (edit?.selected.size) showEdit({ ...edit, picking: true });
  },
  // The target is the first row that is not selected: with a, b, c, d in the queue and a and c
  // ticked, it is b. If every row is ticked there is none, and the call equals "bottom".
  top: (click) =>
    placeSelection(
      click,
      state.playlistQueue.find((id) => !click.edit?.selected.has(id)),
    ),
  bottom: (click) => placeSelection(click),
  before: (click) => placeSelection(click, click.data.courseId),
};

const handleV3PlaylistClick = (control: HTMLElement): void => {
  const surface = surfaceAround(control);
  if (!surface) return;
  const playingId = control.closest<HTMLElement>('[data-playing-id]')?.dataset.playingId ?? '';
  const click = { surface, playingId, edit: visibleV3PlaylistEdit(surface), data: control.dataset };
  // An unknown or missing action finds no command, and the optional call then does nothing.
  viewCommands[control.dataset.v3PlaylistAction ?? '']?.(click);
};

const toggleFold = (field: 'playlistPanelOpen' | 'profilePlaylistOpen'): void => {
  changePlaylist({ [field]: !state[field] });
  refreshPlaylistUi();
};

/**
 * By the value of `data-action`. Each shows its message before it saves, so that the warning of a full device comes
 * last.
 */
const queueCommands = {
  addToQueue: (courseId) => (state.authed ? enqueueCourse(courseId) : enqueueAfterSignIn(courseId)),
  removeFromQueue: (courseId) => {
    showToast('已移出播放列表');
    removeFromPlaylist(courseId);
    refreshPlaylistUi();
  },
  moveQueueUp: (courseId) => reorderPlaylist(swapNeighbours(state.playlistQueue, courseId, -1), '已上移一位'),
  moveQueueDown: (courseId) => reorderPlaylist(swapNeighbours(state.playlistQueue, courseId, 1), '已下移一位'),
  // The inner call reaches the imported function, not this property, so it does not recurse. Only
  // the labels of the mode buttons are rewritten here.
  cyclePlaylistMode: () => {
    cyclePlaylistMode();
    for (const button of findAll(document, '.pl-mode-btn, .pl-mode-inline')) showText(button, playlistModeLabel());
  },
  clearPlaylist: () => {
    commitPlaylistOrder([]);
    refreshPlaylistUi();
  },
  togglePlaylistPanel: () => toggleFold('playlistPanelOpen'),
  toggleProfilePlaylist: () => toggleFold('profilePlaylistOpen'),
} satisfies Record<string, (courseId: string) => void>;

export const playlistClickRules: ClickRule[] = [
  { name: 'queue-panel', selector: '[data-v3-playlist-action]', act: handleV3PlaylistClick },
  {
    // A rule before the routes, because a cover's button may lie inside a card that leads somewhere.
    name: 'queue-command',
    selector: '[data-action]',
    // Other values of `data-action` are refused here, which is also what makes the cast in `act`
    // hold.
    guard: ({ dataset }) => hasKey(queueCommands, dataset.action ?? ''),
    act: ({ dataset }, event) => {
      event.preventDefault();
      // Keeps the click from also reaching handlers further up, such as those of a card around the
      // button.
      event.stopPropagation();
      // `||` makes an empty course id fall back to the current course, too.
      queueCommands[dataset.action as keyof typeof queueCommands](dataset.courseId || state.currentId);
    },
  },
];

/**
 * The next course is worked out when the command runs, not when this table is built.
 */
export const playlistCommands: Commands = { playNextInQueue: () => playQueuedCourse(nextPlaylistCourse()) };

/**
 * Ticks count only while the surface around the box has a visible edit.
 */
const handleSelection = (event: Event): void => {
  const box = closestTo<HTMLInputElement>(event, '[data-v3-playlist-select]');
  const edit = box && visibleV3PlaylistEdit(surfaceAround(box));
  if (!edit) return;
  edit.selected[box.checked ? 'add' : 'delete'](box.dataset.courseId ?? '');
  refreshPlaylistUi();
};

/**
 * Double clicks on a control are left out, since its single clicks have already acted.
 */
const handlePlaylistDoubleClick = (event: Event): void => {
  if (!closestTo(event, '[data-action]'))
    playQueuedCourse(closestTo(event, '.profile-playlist-item')?.dataset.courseId);
};

/**
 * A press inside the open menu leaves it open; one anywhere else, even in another mode menu,
 * closes it.
 */
const closeModeMenuBeside = (event: Event): void => {
  const menu = openModeMenu();
  if (menu && closestTo(event, '.v3-playlist-mode') !== menu) menu.open = false;
};

export const listenToPlaylist = (app: HTMLElement): void => {
  listen(app, 'change', handleSelection);
  listen(app, 'dblclick', handlePlaylistDoubleClick);
  // Browsers send `storage` to the other tabs of the same origin, not to the one that wrote.
  listen(window, 'storage', followOtherTabs);
  listen(document, 'visibilitychange', settleWithOtherDevices);
  // Coming back can raise both `visibilitychange` and `focus`, so `settleWithOtherDevices` may be
  // called twice in a row.
  listen(window, 'online focus', settleWithOtherDevices);
  listen(document, 'pointerdown', closeModeMenuBeside, { passive: true });
};
