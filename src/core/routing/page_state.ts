// The marks on the root element and the body by which the style sheet follows the current view.

import { showAttribute } from '../controls';
import { applyV3Theme, v3Enabled } from '../shell/appearance';
import { state } from '../state';
import { currentDesignSkin } from '../shell/theme_views';

export const isPlaybackHistoryPage = (): boolean =>
  v3Enabled() && state.view === 'course-records' && state.currentId === 'playback';

/** Every redraw comes here. The shell and the host's bridge watch these marks, so only a difference is written. */
export const applyPageState = (): void => {
  const { documentElement: root, body } = document;
  applyV3Theme();
  showAttribute(body, 'data-view', state.view);
  body.toggleAttribute('data-playback-history', isPlaybackHistoryPage());
  showAttribute(body, 'data-skin', currentDesignSkin());

  // The learn page's player locks and unlocks the page by itself; no other view may inherit its locks.
  root.classList.toggle('page-scroll-enabled', state.view !== 'learn');
  if (state.view === 'learn') return;
  root.classList.remove('mobile-player-fullscreen');
  body.classList.remove('mobile-player-fullscreen', 'has-mini-player', 'playlist-is-dragging');
  root.style.removeProperty('overflow');
  body.style.removeProperty('overflow');
};
