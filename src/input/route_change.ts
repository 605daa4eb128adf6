// How a changed address becomes a new screen, and where that screen is scrolled to.

import { askAgainForLearningPaths } from '../accounts/legacy_catalogue';
import { refreshShownPlayback } from '../accounts/progress/progress_sync';
import { catalogueRouteRules } from '../catalogue/route_rules';
import { findAll, focusIsLost, focusQuietly, jumpTo } from '../core/elements';
import { afterPaint, nextFrame } from '../core/lifetime';
import { replaceHash } from '../core/routing/page_address';
import { isPlaybackHistoryPage } from '../core/routing/page_state';
import { parseRoute } from '../core/routing/router';
import { greetsVisitor, isLibraryView, isSignInView } from '../core/routing/routes';
import { focusScreenTitle } from '../core/shell/focus';
import { renderWhenIdle } from '../core/shell/idle_redraw';
import { render } from '../core/signals';
import { state } from '../core/state';
import { captureStudyPosition, holdCoursePosition, releaseCoursePosition } from '../core/routing/study_position';
import { resumeLearningPosition } from '../learning_home/centre/centre_state';

/** Reads the address into the state, by this edition's rules. */
export const readRoute = (): void => parseRoute(catalogueRouteRules);

/** Draws the route of the address afresh although it has not changed. */
export const reopenRoute = (): void => {
  readRoute();
  if (state.view !== 'learn') jumpTo(0);
  render();
};

/** The back button would lead a learner who has signed in to the screens that greeted a visitor. */
const skipOldGreeting = (previousView: string): void => {
  if (!state.authed || !greetsVisitor(state.view) || greetsVisitor(previousView) || isSignInView(previousView)) return;
  replaceHash('home');
  readRoute();
};

/** The learner goes on in the library where it was left: at the card of the episode that was opened. */
const returnToCard = (scrollY: number, courseId: string): void => {
  jumpTo(scrollY);
  const buttons = findAll(document, '.v3-course [data-course]');
  if (focusIsLost()) focusQuietly(buttons.find(({ dataset }) => dataset.course === courseId));
};

/** At a restored place the focus would lead the next Tab back to the top. */
export const introduceScreen = (): void => {
  if (focusIsLost() && window.scrollY === 0) focusScreenTitle();
};

export const handleHashChange = (): void => {
  const { view: previousView, currentId: previousId } = state;
  if (isLibraryView(previousView)) state.libraryReturnScrollY = window.scrollY;
  const studyPosition = captureStudyPosition();
  readRoute();
  skipOldGreeting(previousView);

  const { view, libraryReturnScrollY } = state;
  releaseCoursePosition();
  if (view === 'learn' && studyPosition) holdCoursePosition(studyPosition);
  const keepsScroll = view === previousView && (view === 'learn' || view === 'library');
  if (!keepsScroll) jumpTo(0);
  render();
  resumeLearningPosition();

  if (isLibraryView(view) && !isLibraryView(previousView) && libraryReturnScrollY > 0) {
    nextFrame(() => returnToCard(libraryReturnScrollY, previousId));
  }
  afterPaint(introduceScreen);
  if (view === 'paths') void askAgainForLearningPaths();
  // Only the history page says that it is reading; the others need not wait for the request to go out.
  if (isPlaybackHistoryPage()) refreshShownPlayback();
  else afterPaint(refreshShownPlayback);
};

export const handleWebLayoutChange = (): void => renderWhenIdle(['home', 'library', 'timeline', 'learning', 'profile']);
