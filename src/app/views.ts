// The table of views, with the function that draws each. They come from the folders' wirings.

import type { MarkupValue } from '../core/markup';
import { v3Enabled } from '../core/shell/appearance';
import { state } from '../core/state';
import { wirings, type WiredView } from './wiring/all_folders';

export const viewMarkup = (): MarkupValue => {
  // If no folder draws a view, the compiler reports it here.
  const view: WiredView = state.view;
  const { views, legacyViews } = wirings.find((wiring) => wiring.views?.[view]) ?? {};
  const draw = (!v3Enabled() && legacyViews?.[view]) || views?.[view];
  return draw?.();
};
