// Mounts the widgets of a screen whose markup has been written.

import { v3Enabled } from '../core/shell/appearance';
import { v3Navigation } from '../core/shell/frame';
import { createLifetime, type Dispose } from '../core/lifetime';
import { insertMarkup } from '../core/markup';
import type { View } from '../core/routing/routes';
import { state } from '../core/state';
import type { Surfaces } from './surfaces';
import { wirings } from './wiring/all_folders';
import type { Mount, Wiring } from './wiring/wiring';

const viewsWithoutNavigation: View[] = [
  'welcome',
  'introduction',
  'login',
  'register',
  'forgot',
  'privacy',
  'terms',
  'about',
  'learn',
  'challenge',
];

const mountAll = (surfaces: Surfaces, mountsOf: (wiring: Wiring) => (Mount | undefined)[]): Dispose => {
  const lifetime = createLifetime();
  for (const mount of wirings.flatMap(mountsOf)) {
    const dispose = mount?.(surfaces);
    if (dispose) lifetime.add(dispose);
  }
  return lifetime.end;
};

export const mountWidgets = (surfaces: Surfaces): Dispose =>
  mountAll(surfaces, ({ widgets, widgetsOnEveryView = [] }) => [...widgetsOnEveryView, widgets?.[state.view]]);

export const mountShortLivedWidgets = (surfaces: Surfaces): Dispose =>
  mountAll(surfaces, ({ shortLivedWidgets }) => [shortLivedWidgets?.[state.view]]);

export const addMissingNavigation = ({ app, routeSurface }: Surfaces): void => {
  if (!v3Enabled() || viewsWithoutNavigation.includes(state.view)) return;
  if (app.querySelector('.v3-nav, .immersive-reader')) return;
  const tab = state.view === 'paths' || state.view === 'path' ? 'learning' : state.view;
  insertMarkup(routeSurface, 'beforeend', v3Navigation(tab));
};
