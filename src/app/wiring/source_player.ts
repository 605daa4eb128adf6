// What the main page needs for watching and listening.

import { syncPlaylistCoverButtons } from '../../catalogue/cards/queue_buttons';
import { state } from '../../core/state';
import { bedtimeSaveRule, installBedtime, mountBedtimePage, refreshBedtime } from '../../source_player/bedtime/host';
import { bedtimeView } from '../../source_player/bedtime/page_view';
import { listenToPlaylist, playlistClickRules, playlistCommands } from '../../source_player/queue/commands';
import { listenToPlaylistDrags } from '../../source_player/queue/drag';
import { playlistPage } from '../../source_player/queue/queue_view';
import { refreshPlaylistUi } from '../../source_player/queue/refresh';
import { completeCourseRule } from '../../source_player/screen/completion_note';
import type { Wiring } from './wiring';

export const sourcePlayerWiring = {
  views: {
    // The source player is in the player layer, so the view itself is empty.
    watch: () => '',
    bedtime: bedtimeView,
    'my-playlist': playlistPage,
  },
  widgets: {
    // A player that was kept has not been drawn again.
    watch: refreshPlaylistUi,
    bedtime: ({ routeSurface }) => mountBedtimePage(routeSurface),
  },
  widgetsOnEveryView: [
    ({ routeSurface }) => syncPlaylistCoverButtons(routeSurface, state.playlistQueue),
    () => refreshBedtime(),
  ],
  clickRules: [bedtimeSaveRule, completeCourseRule, ...playlistClickRules],
  commands: [playlistCommands],
  listen: ({ app }) => {
    installBedtime();
    listenToPlaylist(app);
    listenToPlaylistDrags(app);
  },
} satisfies Wiring;
