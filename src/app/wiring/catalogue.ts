// What the main page needs for the library and for reading.

import { loadCatalog } from '../../accounts/legacy_catalogue';
import { continuousLibraryRules, renderContinuousLibrary } from '../../catalogue/continuous/library';
import { discoveryClickRules, listenToDiscovery } from '../../catalogue/discovery/input';
import { v3Library } from '../../catalogue/discovery/page';
import { downloadCommands } from '../../catalogue/downloads/dialog';
import { legacyLibraryRules, listenToLegacyLibrary } from '../../catalogue/legacy/input';
import { renderLegacyLibrary } from '../../catalogue/legacy/page';
import { magazineListView, mountMagazineList } from '../../catalogue/magazine/archive';
import { magazineView } from '../../catalogue/magazine/issue_view';
import { mountMediaCache } from '../../catalogue/media_cache_panel';
import {
  handleTranscriptSearch,
  moreTranscriptsRule,
  renderTranscriptLibrary,
  transcriptLibraryCommands,
} from '../../catalogue/transcripts/library';
import { renderTranscriptReader, transcriptReaderCommands } from '../../catalogue/transcripts/reader';
import { mountTranscriptSegments } from '../../catalogue/transcripts/segments';
import type { Commands } from '../../core/clicks';
import { listen } from '../../core/lifetime';
import { apiJson } from '../../core/session/transport';
import { v3Frame } from '../../core/shell/frame';
import { renderIfShown } from '../../core/shell/idle_redraw';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { mountLearnersReader } from '../document_reader';
import { refreshCatalog } from '../fresh_catalogue';
import { mountMagazineScreen } from '../magazine_screen';
import { openTranscriptSource } from '../passage_playback';
import type { Wiring } from './wiring';

/**
 * Connects the library, the magazines, the transcripts and the downloads to the main page. Several
 * parts get what they need as arguments here: `refreshCatalog` goes to both the click rules and
 * the listeners of discovery, and `apiJson` to the list of magazines. The commands on this object
 * call into the app folder or redraw the page, and join the folders' own commands in the table
 * below.
 */
const commandsThatReachUp: Commands = {
  // A missing course becomes an empty string, whereas the two times are passed on as the element
  // holds them, as text or undefined.
  openTranscriptSource: ({ dataset }) => openTranscriptSource(dataset.course ?? '', dataset.startAt, dataset.endAt),
  reloadCatalog: async () => {
    // Noted before the wait, since the learner may have moved on when the catalogue comes. The
    // later redraw asks for the view in which the reload was started.
    const { view } = state;
    state.catalogError = '';
    // This draw takes the old error off the screen at once; the one after `loadCatalog` shows the
    // outcome.
    render();
    await loadCatalog();
    renderIfShown(view);
  },
};

export const catalogueWiring = {
  views: {
    // The same call serves `library`, `timeline` and `games`, so `v3Library` can tell them apart
    // only by what it finds in the state.
    library: () => v3Library(state),
    timeline: () => v3Library(state),
    games: () => v3Library(state),
    continuous: renderContinuousLibrary,
    transcripts: renderTranscriptLibrary,
    transcript: renderTranscriptReader,
    magazines: () => v3Frame('今日外刊', magazineListView()),
    // An issue leads back to the list of issues, while the list itself names no way back.
    magazine: () => v3Frame('本期外刊', magazineView(), { backRoute: 'magazines' }),
  },
  legacyViews: { library: renderLegacyLibrary },
  widgets: { transcript: ({ routeSurface }) => mountTranscriptSegments(routeSurface) },
  widgetsOnEveryView: [({ app }) => mountLearnersReader(app), ({ routeSurface }) => mountMediaCache(routeSurface)],
  shortLivedWidgets: {
    magazines: ({ routeSurface }) => mountMagazineList(routeSurface, apiJson),
    magazine: mountMagazineScreen,
  },
  clickRules: [
    ...discoveryClickRules(refreshCatalog),
    ...legacyLibraryRules,
    moreTranscriptsRule,
    ...continuousLibraryRules,
  ],
  commands: [transcriptLibraryCommands, transcriptReaderCommands, downloadCommands, commandsThatReachUp],
  listen: ({ app }) => {
    // This has to be the same function that `discoveryClickRules` gets, if clicks and the other
    // input are to refresh the catalogue in the same way.
    listenToDiscovery(app, refreshCatalog);
    listenToLegacyLibrary(app);
    listen(app, 'input', handleTranscriptSearch);
  },
} satisfies Wiring;
