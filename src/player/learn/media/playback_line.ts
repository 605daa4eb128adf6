// The line under the player that says why nothing plays, and the mark of a player that waits for data.

import { showText } from '../../../core/controls';
import { partOf } from '../../../core/elements';
import { html, type Markup } from '../../../core/markup';
import { showToast } from '../../../core/shell/toast';
import { state } from '../../../core/state';
import { shownPage, type LearnPage } from '../shown_page';

export const playbackLine = (): Markup => html`
  <p id="playbackError" role="status" data-kind="${state.playbackErrorKind}"
    ${!state.playbackError && 'hidden'}>${state.playbackError}</p>`;

/** The line may be covered by a fullscreen or a dialog, or scrolled out of sight. */
const isInSight = (line: HTMLElement): boolean => {
  const { left, top, width, height } = line.getBoundingClientRect();
  return document.elementFromPoint(left + width / 2, top + height / 2) === line;
};

/** Brings the line up to date with the state. */
export const showPlaybackLine = ({ shell }: LearnPage): HTMLElement => {
  const line = partOf(shell, '#playbackError');
  showText(line, state.playbackError);
  line.dataset.kind = state.playbackErrorKind;
  line.hidden = !state.playbackError;
  return line;
};

export const updatePlaybackError = (message = '', kind: typeof state.playbackErrorKind = 'error'): void => {
  state.playbackError = message;
  state.playbackErrorKind = kind;
  const page = shownPage();
  if (!page) return;
  // The pronunciation panel covers the line while it is open.
  if (message && state.pronunciationCueIndex >= 0) {
    state.pronunciationError = message;
    page.ports.shadowing.refreshPanel();
  }
  const line = showPlaybackLine(page);
  if (message && kind === 'error' && !isInSight(line)) showToast(message);
};

export const setVideoBuffering = ({ player }: LearnPage, waits: boolean): void =>
  void player.classList.toggle('is-buffering', waits);
