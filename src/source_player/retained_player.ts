// The one source player that outlives its view. It has a layer of its own beside the route surface, where it fills
// the page on its watch view and floats over the list pages. Everywhere else it is closed.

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
  /** The player was opened for a stretch of the episode. */
  isExcerpt: boolean;
}

let retained: Retained | undefined;
let closing = Promise.resolve();

const markFloating = (layer: HTMLElement, floating: boolean): void => {
  layer.classList.toggle('is-floating', floating);
  // Under a floating player the page has its own main part.
  layer.setAttribute('role', floating ? 'complementary' : 'main');
  document.documentElement.toggleAttribute('data-floating-player', floating);
};

/** Settles when the last player's lease has been given back. Whoever starts other media waits for that. */
export const closeRetainedPlayer = (): Promise<void> => {
  if (!retained) return closing;
  const { layer, player } = retained;
  retained = undefined;
  // A player that is closed before its start has not waited for the one before it.
  if (player) closing = Promise.all([closing, player()]).then(() => undefined);
  setMarkup(layer, '');
  layer.hidden = true;
  markFloating(layer, false);
  return closing;
};

/** Such a player leads back to where it was asked for, so the whole episode needs another one. */
export const closeRetainedExcerpt = (): void => {
  if (retained?.isExcerpt) void closeRetainedPlayer();
};

export const hasRetainedPlayer = (): boolean => retained !== undefined;

/** Without `options`, or with a card in place of a player, the layer only shows the markup. */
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

/** The kept player, if it is the signed-in learner's. */
const ownPlayer = (): SourcePlayer | undefined =>
  retained && state.authed && isCurrentOwner(retained) ? retained.player : undefined;

export const retainedCourseId = (): string | undefined => ownPlayer() && retained?.courseId;

export const followAccountPlace = (): void => ownPlayer()?.followAccountPlace();

const isOwnWatchRoute = (view: string, id: string): boolean => view === 'watch' && id === retained?.courseId;

/** Such a player has a session already, so its course opens without asking the source again. */
export const retainedPlayerShows = (courseId: string): boolean =>
  courseId === retained?.courseId && ownPlayer()?.retainable() === true;

/** Keeps, floats or closes. Call it before a view is written; `covered` says that a flow will fill the screen. */
export const syncRetainedPlayer = (covered: boolean): void => {
  const player = ownPlayer();
  const floating = !isOwnWatchRoute(state.view, state.currentId);
  const fitsView = !floating || (soundOver(state.view) === 'film' && player?.retainable());
  if (!retained || !player || !fitsView || covered || state.startupError) return void closeRetainedPlayer();
  markFloating(retained.layer, floating);
  player.setFloating(floating);
  if (!floating) player.setMode(state.v3StudyMode);
};

/** The audio runtime asks at a hash change, before the state knows the new route. */
const retainedVideo = (): HTMLMediaElement | null => {
  const player = ownPlayer();
  if (!player?.retainable()) return null;
  const { view, id } = readHash(location.hash);
  return isOwnWatchRoute(view, id) || soundOver(view) === 'film' ? player.media : null;
};

export const installRetainedVideo = (): void => {
  window.__bcnRetainedVideo = retainedVideo;
};
