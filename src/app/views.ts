// The table of views: the folders' wirings say which function draws each of them.

import type { MarkupValue } from '../core/markup';
import { hasKey } from '../core/outside';
import type { View } from '../core/routing/routes';
import { v3Enabled } from '../core/shell/appearance';
import { state } from '../core/state';
import { laterView, type LaterView } from './later_view';
import { wirings, type WiredView } from './wiring/all_folders';

/** Views whose folders are still to come. */
const laterViews = {
} satisfies Record<Exclude<View, WiredView>, LaterView>;

export const viewMarkup = (): MarkupValue => {
  const { view } = state;
  if (hasKey(laterViews, view)) return laterView(laterViews[view]);
  const { views, legacyViews } = wirings.find((wiring) => wiring.views?.[view]) ?? {};
  const draw = (!v3Enabled() && legacyViews?.[view]) || views?.[view];
  return draw?.();
};
