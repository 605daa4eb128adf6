// Putting the sentence panel on the page, and writing what changes several times a second without redrawing it.

import { showText } from '../../core/controls';
import { findByAttribute, focusQuietly } from '../../core/elements';
import { insertMarkup } from '../../core/markup';
import { state } from '../../core/state';
import { getCurrentCues } from '../../player/learn/cues';
import { shownPage } from '../../player/learn/shown_page';
import { elapsedLabel, playbackLabel, renderPronunciationPanel } from './panel_view';

const OVERLAY = '[data-pronunciation-overlay]';

/**
 * Gives null while the panel is closed or lacks the part. The functions below rely on that and
 * then leave the page alone.
 */
const panelPart = <Part extends HTMLElement>(selector: string) =>
  document.querySelector<Part>(`${OVERLAY} ${selector}`);

export const focusPanel = (): void => focusQuietly(panelPart('.pronunciation-panel'));

/**
 * Replaces the whole panel by a new one drawn from the state. The focus and the scroll position
 * would go with the old element, so both are read before it is removed and given to the new one.
 */
export const refreshPronunciationPanel = (): void => {
  const focused = panelPart(':focus');
  const old = document.querySelector(OVERLAY);
  const top = old?.scrollTop ?? 0;
  old?.remove();
  const page = shownPage();
  // Without a shown page the old panel is only removed.
  if (page) insertMarkup(page.shell, 'beforeend', renderPronunciationPanel(page.course, getCurrentCues()));

  const overlay = document.querySelector(OVERLAY);
  if (!overlay) return;
  overlay.scrollTop = top;
  if (!focused) return;
  // The focused control is found again by its action, since the element itself is new. If it has
  // no match or is disabled now, the panel takes the focus, so keyboard users stay inside it.
  const control = findByAttribute(overlay, 'data-action', focused.dataset.action ?? '');
  if (control?.matches(':enabled')) focusQuietly(control);
  else focusPanel();
};

export const setPronunciationPlayback = (label: string, active = false): void => {
  // Every change of the page silences the panel, open or not, and looking for it takes time.
  if (label === state.pronunciationPlaybackLabel && active === state.pronunciationPlaybackActive) return;
  // Written to the state as well as to the page, so the next full redraw shows the same label.
  Object.assign(state, { pronunciationPlaybackLabel: label, pronunciationPlaybackActive: active });
  const line = panelPart('[data-pronunciation-playback]');
  if (line) showText(line, playbackLabel());
  // The stop button works only while something is loading or playing.
  panelPart('[data-action="stopPronunciationPlayback"]')?.toggleAttribute('disabled', !active);
};

/**
 * If the panel is closed, the values go to a throwaway object and nothing happens.
 */
export const showExcerptProgress = (value: number, max: number): void =>
  void Object.assign(panelPart('[data-pronunciation-progress]') ?? {}, { max, value });

export const showLevel = (value: number): void =>
  void Object.assign(panelPart('[data-recording-level]') ?? {}, { value });

export const showElapsed = (elapsed: number): void => {
  // Kept even when no label is on the page, so a panel drawn later starts with the right time.
  state.pronunciationElapsedMs = elapsed;
  const label = panelPart('[data-recording-elapsed]');
  if (label) showText(label, elapsedLabel());
};

/**
 * An empty text removes the message. This redraws the whole panel, unlike the small updates above.
 */
export const showPanelError = (error: string): void => {
  state.pronunciationError = error;
  refreshPronunciationPanel();
};
