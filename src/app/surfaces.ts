// The places inside the app root where the main page draws.

import { elementFrom, html } from '../core/markup';

export interface Surfaces {
  /** The element on which all delegated listeners are. */
  app: HTMLElement;
  /** Each redraw replaces its content. */
  routeSurface: HTMLElement;
  /** The place of the source player, which outlasts redraws. */
  playerLayer: HTMLElement;
}

export const createSurfaces = (app: HTMLElement): Surfaces => ({
  app,
  routeSurface: app.appendChild(elementFrom(html`<div data-route-surface></div>`)),
  playerLayer: app.appendChild(
    elementFrom(html`<div data-player-layer class="v3-player-layer" role="main" hidden></div>`),
  ),
});
