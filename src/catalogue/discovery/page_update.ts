// A redraw of the discovery page changes only what differs. So the search field keeps a half-composed word, a pressed
// control its focus, a row of chips its place, and no cover flickers.

import type { MarkupValue } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { isLibraryView } from '../../core/routing/routes';
import { state } from '../../core/state';
import { markLoadedCovers } from '../cards/course_card';

/** An update would shut an open theme picker, which a whole redraw carries over. */
export const canUpdateDiscoveryPage = (surface: HTMLElement): boolean =>
  isLibraryView(state.view) &&
  surface.querySelector('.v3-discovery-panel') !== null &&
  surface.querySelector('.v3-theme-picker[open]') === null;

export const updateDiscoveryPage = (surface: HTMLElement, markup: MarkupValue): void => {
  updateMarkup(surface, markup);
  markLoadedCovers(surface);
};
