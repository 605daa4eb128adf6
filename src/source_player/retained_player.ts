// The one source player that outlives its view. Its layer beside the route surface fills the page on the watch view,
// and floats over the list pages. On every other view it is closed.

import { isCurrentOwner, type OwnerMark } from '../core/late_answers';
import { setMarkup, type Markup } from '../core/markup';
import { readHash, soundOver } from '../core/routing/routes';
import { state } from '../core/state';
import { mountSourcePlayer, type SourcePlayer } from './mount_player';
import { playsExcerpt, type SourcePlayerOptions } from './player_record';

interface Retained extends OwnerMark {
  layer: HTMLElement;
  courseId: string;
  /** Absent when the layer only says why the episode cannot be played. */
  player?: SourcePlayer;
  /** The player was opened for a part of the episode. */
  isExcerpt: boolean;
}

let retained: Retained | undefined;
let closing = Promise.resolve();

const markFloating = (layer: HTMLElement, floating: boolean): void => {
  layer.classList.toggle('is-floating', floating);
  // The page under a floating player has a main part of its own.
  layer.setAttribute('role', floating ? 'complementary' : 'main');
  document.documentElement.toggleAttribute('data-floating-player', floating);
};

/** Settles when the last player has given its lease back. Other media has to wait for that. */
export const closeRetainedPlayer = (): Promise<void> => {
  if (!retained) return closing;
  const { layer, player } = retained;
  retained = undefined;
  // If this player is closed before its start, it has not waited for the one before it.
  if (player) closing = Promise.all([closing, player()]).then(() => undefined);
  setMarkup(layer, '');
  layer.hidden = true;
  markFloating(layer, false);
  return closing;
};

/** Such a player leads back to the screen that asked for it, so the whole episode needs a new one. */
export const closeRetainedExcerpt = (): void => {
  if (retained?.isExcerpt) void closeRetainedPlayer();
};

export const hasRetainedPlayer = (): boolean => retained !== undefined;

/** Without `options`, the layer only shows the markup. */
export const openRetainedPlayer = (
  layer: HTMLElement,
  scope: OwnerMark & { courseId: string },
  markup: Markup,
  options?: SourcePlayerOptions,
): void => {
  setMarkup(layer, markup);
  layer.hidden = false;
  const root = layer.querySelector<HTMLElement>('[data-source-player]');
  const player = root && options ? mountSourcePlayer(root, options) : undefined;
  retained = { ...scope, layer, player, isExcerpt: options !== undefined && playsExcerpt({ options }) };
};

/** The kept player, if it belongs to the signed-in learner. */
const ownPlayer = (): SourcePlayer | undefined =>
  retained && state.authed && isCurrentOwner(retained) ? retained.player : undefined;

export const retainedCourseId = (): string | undefined => ownPlayer() && retained?.courseId;

export const followAccountPlace = (): void => ownPlayer()?.followAccountPlace();

const isOwnWatchRoute = (view: string, id: string): boolean => view === 'watch' && id === retained?.courseId;

/** Whether the kept player shows the course. Its source then need not be asked for a session. */
export const retainedPlayerShows = (courseId: string): boolean =>
  courseId === retained?.courseId && ownPlayer()?.retainable() === true;

/** Plays on with the course if the player holds all of its film. False at the film's end. */
export const resumeRetained = (courseId: string): boolean => {
  const isOpen = retainedPlayerShows(courseId) && !retained?.isExcerpt;
  if (isOpen) ownPlayer()?.playOn();
  return isOpen;
};

/**
 * Keeps, floats or closes the player. Call it before a view is written. `covered` says that the view will fill the
 * screen.
 */
export const syncRetainedPlayer = (covered: boolean): void => {
  const player = ownPlayer();
  const floating = !isOwnWatchRoute(state.view, state.currentId);
  const fitsView = !floating || (soundOver(state.view) === 'film' && player?.retainable());
  if (!retained || !player || !fitsView || covered || state.startupError) return void closeRetainedPlayer();
  markFloating(retained.layer, floating);
  player.setFloating(floating);
  if (!floating) player.setMode(state.v3StudyMode);
};

/** The audio runtime asks at a hash change, when the state does not know the new route yet. */
const retainedVideo = (): HTMLMediaElement | null => {
  const player = ownPlayer();
  if (!player?.retainable()) return null;
  const { view, id } = readHash(location.hash);
  return isOwnWatchRoute(view, id) || soundOver(view) === 'film' ? player.media : null;
};

export const installRetainedVideo = (): void => {
  window.__bcnRetainedVideo = retainedVideo;
};
