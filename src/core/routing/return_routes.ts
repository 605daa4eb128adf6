// Where the back button of the transcript list, of the reader, and of pages under any tab leads: to where the learner
// came from.

import { catControlsEnabled } from '../shell/control_icons';
import { isCurrentOwner, ownerMark } from '../late_answers';
import type { Tab } from '../shell/tabs';
import { isLibraryView, tabOf, type View } from './routes';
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

export const rememberOpener = (previousView: View): void => {
  if (tabOf(state.view) === 'opener' && tabOf(previousView) !== 'opener') {
    state.openedFromProfile = previousView === 'profile' || previousView === 'profile-archive';
  }
};

/** Of the openers, only the personal centre lends its tab. */
export const currentTab = (): Tab | undefined => {
  const tab = tabOf(state.view);
  if (tab === 'opener') return state.openedFromProfile ? 'profile' : undefined;
  return tab === 'none' ? undefined : tab;
};

export const transcriptBackRoute = (): View =>
  state.view === 'transcript' ? (ownReaderReturn() ?? 'transcripts') : (ownListReturn() ?? 'library');
