// The buttons that put a course into the play queue: the toggle on its cover, and the one with words.

import { findAll, partOf } from '../../core/elements';
import { html, type Markup } from '../../core/markup';

/**
 * The action is what the next press will do, not the present state: a queued course gets
 * removeFromQueue beside its tick.
 */
const playlistCoverState = (added: boolean) =>
  added
    ? { action: 'removeFromQueue', hint: '取消加入播放列表', icon: '✓' }
    : { action: 'addToQueue', hint: '添加到播放列表', icon: '＋' };

export const playlistCoverButton = (courseId: string, added: boolean): Markup => {
  const { action, hint, icon } = playlistCoverState(added);
  return html`
    <button type="button" class="v3-cover-queue" data-cover-queue data-action="${action}" data-course-id="${courseId}"
      aria-label="${hint}"><span class="v3-cover-queue-icon" aria-hidden="true">${icon}</span><span
      class="v3-cover-queue-hint">${hint}</span></button>`;
};

export const syncPlaylistCoverButtons = (root: ParentNode, queue: readonly string[]): void => {
  // The type admits undefined so that a button without a course id can be looked up; it counts as
  // not queued.
  const queued = new Set<string | undefined>(queue);
  for (const button of findAll(root, '[data-cover-queue]')) {
    const { action, hint, icon } = playlistCoverState(queued.has(button.dataset.courseId));
    // The action stands for the whole look of the button, so one that already has the right action
    // is left untouched. Action, label, icon and hint must therefore change together, as they do
    // below.
    if (button.dataset.action === action) continue;
    button.dataset.action = action;
    button.setAttribute('aria-label', hint);
    partOf(button, '.v3-cover-queue-icon').textContent = icon;
    partOf(button, '.v3-cover-queue-hint').textContent = hint;
  }
};

/**
 * Has no data-cover-queue, so syncPlaylistCoverButtons passes it by and it goes on offering to
 * add.
 */
export const playlistAddButton = (courseId: string, label = '+ 加入播放列表'): Markup => html`
  <button type="button" class="v3-playlist-add" data-action="addToQueue" data-v3-playlist-add
    data-course-id="${courseId}">${label}</button>`;
