// What the main page needs for the library and for reading.

import { discoveryClickRules, listenToDiscovery } from '../../catalogue/discovery/input';
import { v3Library } from '../../catalogue/discovery/page';
import { v3Enabled } from '../../core/shell/appearance';
import { state } from '../../core/state';
import { refreshCatalog } from '../fresh_catalogue';
import { laterView } from '../later_view';
import type { Wiring } from './wiring';

export const catalogueWiring = {
  views: {
    library: () => (v3Enabled() ? v3Library(state) : laterView({ name: '资源库', tab: 'library' })),
    timeline: () => v3Library(state),
    games: () => v3Library(state),
  },
  clickRules: discoveryClickRules(refreshCatalog),
  listen: ({ app }) => listenToDiscovery(app, refreshCatalog),
} satisfies Wiring;
