// Mounts the widgets of a screen whose markup has been written.

import { createLifetime, type Dispose } from '../core/lifetime';
import { state } from '../core/state';
import type { Surfaces } from './surfaces';
import { wirings } from './wiring/all_folders';
import type { Mount, Wiring } from './wiring/wiring';

/**
 * Calls the mounts that the folders' wirings offer for the current view, and joins their disposers
 * into one. The list is complete before the first mount runs, so a mount that changes `state.view`
 * does not alter it. A missing mount is skipped, and a mount may return no disposer.
 */
const mountAll = (surfaces: Surfaces, mountsOf: (wiring: Wiring) => (Mount | undefined)[]): Dispose => {
  const lifetime = createLifetime();
  for (const mount of wirings.flatMap(mountsOf)) {
    const dispose = mount?.(surfaces);
    if (dispose) lifetime.add(dispose);
  }
  return lifetime.end;
};

/**
 * Within each folder, the widgets for every view are mounted before those of the current view.
 */
export const mountWidgets = (surfaces: Surfaces): Dispose =>
  mountAll(surfaces, ({ widgets, widgetsOnEveryView = [] }) => [...widgetsOnEveryView, widgets?.[state.view]]);

export const mountShortLivedWidgets = (surfaces: Surfaces): Dispose =>
  mountAll(surfaces, ({ shortLivedWidgets }) => [shortLivedWidgets?.[state.view]]);
