// Which sentence the learner has chosen for practice, and which texts are hidden.

import type { RouteEntry } from '../../core/routing/router';
import { state } from '../../core/state';

export const selectPracticeCue = (index: number): void => {
  state.practiceSelection = { courseId: state.currentId, index };
};

export const hasPracticeSelection = (): boolean => state.practiceSelection?.courseId === state.currentId;

/** Without a choice, the sentence that is spoken. */
export const selectedCueIndex = (): number =>
  hasPracticeSelection() ? state.practiceSelection!.index : state.activeCue;

/** Lets the list follow the playback again. */
export const resumeFollowing = (): void => {
  state.practiceSelection = null;
  state.practiceScrollPausedUntil = 0;
};

export const isPractising = (): boolean => state.panel === 'sentence-practice';

const visibilityKey = (index: number): string => `${state.currentId}:${isPractising()}:${index}`;

export const cueTextHidden = (index: number): boolean =>
  state.cueTextVisibility.get(visibilityKey(index)) ?? (isPractising() && state.lessonHideText);

export const setCueTextHidden = (index: number, hidden: boolean): void =>
  void state.cueTextVisibility.set(visibilityKey(index), hidden);

const uncoverAllText = (): void => {
  state.lessonHideText = false;
  state.cueTextVisibility.clear();
};

/** At each visit the list follows the film and shows its text. For another course it also shows all sentences again. */
export const resetPracticeOnEntry = ({ view, previousView, previousId }: RouteEntry): void => {
  if (view !== 'learn' || (previousView === 'learn' && previousId === state.currentId)) return;
  resumeFollowing();
  uncoverAllText();
  if (state.pendingJournalReview?.courseId === state.currentId) {
    // A due sentence is to be heard before it is read. Its card stands above the list, which would scroll it out of
    // sight.
    state.lessonHideText = true;
    state.practiceScrollPausedUntil = Infinity;
  }
  if (state.lessonPanelCourseId !== state.currentId) state.lessonOnlyDifficult = false;
  state.lessonPanelCourseId = state.currentId;
};
