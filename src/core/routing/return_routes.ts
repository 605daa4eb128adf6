// Where the back button of the transcript list, of the reader, and of pages under any tab leads: to where the learner
// came from.

import { catControlsEnabled } from '../shell/control_icons';
import { isCurrentOwner, ownerMark } from '../late_answers';
import { isLibraryView, type View } from './routes';
import { state } from '../state';

const ownReaderReturn = (): View | undefined => {
  const entry = state.transcriptEntryReturn;
  return entry && isCurrentOwner(entry) && entry.courseId === state.currentId ? entry.route : undefined;
};

const ownListReturn = (): View | undefined => {
  const entry = state.transcriptListReturn;
  return entry && isCurrentOwner(entry) ? entry.route : undefined;
};

export const rememberTranscriptNavigation = (previousView: View, previousId: string): void => {
  if (!catControlsEnabled()) return;
  if (state.view === 'transcripts' && !['transcripts', 'transcript', 'watch'].includes(previousView)) {
    state.transcriptListReturn = { ...ownerMark(), route: previousView === 'home' ? 'home' : 'library' };
  }
  if (state.view !== 'transcript') return;

  // Going from the reader to a sentence in the player and back is no new visit to the reader.
  const stayed = previousView === 'transcript' || (previousView === 'watch' && ownReaderReturn());
  if (stayed && previousId === state.currentId) return;
  const listRoute = isLibraryView(previousView) ? 'library' : 'transcripts';
  const route = previousView === 'home' ? 'home' : listRoute;
  state.transcriptEntryReturn = { ...ownerMark(), courseId: state.currentId, route };
};

const standsUnderAnyTab = (view: string): boolean => ['inbox', 'manual', 'ai'].includes(view);

export const rememberOpener = (previousView: View): void => {
  if (standsUnderAnyTab(state.view) && !standsUnderAnyTab(previousView)) {
    state.openedFromProfile = previousView === 'profile' || previousView === 'profile-archive';
  }
};

/** The tab of a view that has none of its own and was opened from the personal centre. */
export const openersTab = (view: string): 'profile' | undefined =>
  standsUnderAnyTab(view) && state.openedFromProfile ? 'profile' : undefined;

export const transcriptBackRoute = (): View =>
  state.view === 'transcript' ? (ownReaderReturn() ?? 'transcripts') : (ownListReturn() ?? 'library');
