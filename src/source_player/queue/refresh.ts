// Updates every visible part of the play queue without a redraw, which would stop a film.

import { syncPlaylistCoverButtons } from '../../catalogue/cards/queue_buttons';
import { findAll, focusQuietly, jumpTo } from '../../core/elements';
import { elementFrom, insertMarkup, type Markup } from '../../core/markup';
import { uncoverPage } from '../../core/routing/covers';
import { isOneOf } from '../../core/values/outside';
import { renderWhenIdle } from '../../core/shell/idle_redraw';
import { showToast } from '../../core/shell/toast';
import { state } from '../../core/state';
import { renderPlaylistPanel, renderProfilePlaylist } from './legacy_panels';
import { addToPlaylist, commitPlaylistOrder, isQueued } from './play_queue';
import { playlistSurfaces, v3PlaylistMarkup, type PlaylistSurface } from './queue_view';
import { pushPlaylistNow, syncPlaylistState } from './server_sync';
import { followStored } from './shared_playlist';

export const ROW_LISTS = '.pl-list, .profile-playlist-items, .v3-playlist-items';

const CONTROLS = 'summary, [data-v3-playlist-select], [data-v3-playlist-action], [data-action]';

/** The surface of the queue view that holds the element. */
export const surfaceAround = (element: Element): PlaylistSurface | undefined => {
  const surface = element.closest<HTMLElement>('[data-v3-playlist]')?.dataset.v3Playlist;
  return isOneOf(playlistSurfaces, surface) ? surface : undefined;
};

const purposeOf = ({ tagName, dataset }: HTMLElement): string =>
  JSON.stringify([tagName, dataset.courseId, dataset.action, dataset.v3PlaylistAction, dataset.mode]);

/** The new panel keeps an open menu, the scroll position, and the focus on the same control of the same row. */
const replacePanel = (shown: HTMLElement, markup: Markup): void => {
  const panel = elementFrom(markup);
  const focused = shown.querySelector<HTMLElement>(':focus');
  const listTop = shown.querySelector(ROW_LISTS)?.scrollTop ?? 0;
  const pageTop = window.scrollY;
  panel.querySelector('details')?.toggleAttribute('open', shown.querySelector('details[open]') !== null);
  shown.replaceWith(panel);
  // A menu that was open in the old panel has gone without telling.
  uncoverPage();
  const list = panel.querySelector(ROW_LISTS);
  if (list) list.scrollTop = listTop;
  if (window.scrollY !== pageTop) jumpTo(pageTop);
  if (!focused) return;
  const purpose = purposeOf(focused);
  const twin = findAll(panel, CONTROLS).find(
    (control) => purposeOf(control) === purpose && !control.matches(':disabled'),
  );
  focusQuietly(twin ?? panel.querySelector<HTMLElement>('header > button, summary'));
};

const refreshLearnPanel = (): void => {
  const shown = document.querySelector<HTMLElement>('.playlist-panel');
  const column = document.querySelector('.study-primary');
  if (state.playlistQueue.length === 0) shown?.remove();
  else if (shown) replacePanel(shown, renderPlaylistPanel());
  else if (column) insertMarkup(column, 'beforeend', renderPlaylistPanel());
};

export const refreshPlaylistUi = (): void => {
  syncPlaylistCoverButtons(document, state.playlistQueue);
  for (const view of findAll(document, '[data-v3-playlist]')) {
    replacePanel(view, v3PlaylistMarkup(surfaceAround(view)!, view.dataset.playingId));
  }
  for (const section of findAll(document, '.profile-playlist')) replacePanel(section, renderProfilePlaylist());
  if (state.view === 'learn') refreshLearnPanel();
};

/** The personal centre also shows how many courses there are. */
export const showReplacedPlaylist = (): void => {
  refreshPlaylistUi();
  renderWhenIdle('profile');
};

/** Called when the page is hidden, shown again or back online. */
export const settleWithOtherDevices = (): void => {
  if (document.hidden) pushPlaylistNow();
  else void syncPlaylistState();
};

export const followOtherTabs = ({ key }: StorageEvent): void => {
  if (followStored(key)) refreshPlaylistUi();
};

export const enqueueCourse = (courseId: string): void => {
  // Shown first, so that the warning of a full device can replace it.
  showToast(isQueued(courseId) ? '已在播放列表中' : '已加入播放列表');
  addToPlaylist(courseId);
  refreshPlaylistUi();
};

/** Does nothing if `order` is the very list in the state, which means that nothing has moved. */
export const reorderPlaylist = (order: readonly string[], message: string): void => {
  if (order === state.playlistQueue) return;
  // Shown first, so that the warning of a full device can replace it.
  showToast(message);
  commitPlaylistOrder(order);
  refreshPlaylistUi();
};
