// The table of views: the folders' wirings say which function draws each of them.

import type { MarkupValue } from '../core/markup';
import { v3Enabled } from '../core/shell/appearance';
import { state } from '../core/state';
import { wirings, type WiredView } from './wiring/all_folders';

export const viewMarkup = (): MarkupValue => {
  // The type makes the compiler name a view that no folder draws.
  const view: WiredView = state.view;
  const { views, legacyViews } = wirings.find((wiring) => wiring.views?.[view]) ?? {};
  const draw = (!v3Enabled() && legacyViews?.[view]) || views?.[view];
  return draw?.();
};
