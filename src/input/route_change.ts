// How a changed address becomes a new screen, and where that screen is scrolled to.

import { askAgainForLearningPaths } from '../accounts/legacy_catalogue';
import { refreshShownPlayback } from '../accounts/progress/progress_sync';
import { leftFormView } from '../accounts/sign_in/left_form';
import { catalogueRouteRules } from '../catalogue/route_rules';
import { focusIsLost, jumpTo } from '../core/elements';
import { afterPaint } from '../core/lifetime';
import { isPlaybackHistoryPage } from '../core/routing/page_state';
import { leavePlace, returnToPlace } from '../core/routing/places';
import { parseRoute } from '../core/routing/router';
import { greetsVisitor, isSignInView } from '../core/routing/routes';
import { followHistory, leaveWayIn } from '../core/routing/way_in';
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

/** Nobody who has signed in comes back to the greeting, or to a sign-in form that was left. */
const skipOldWayIn = (previousView: string, isVisited: boolean): void => {
  const isFilledIn = isSignInView(previousView) || leftFormView() !== undefined;
  const isOld = greetsVisitor(state.view) || (isVisited && isSignInView(state.view) && !isFilledIn);
  if (!state.authed || !isOld) return;
  leaveWayIn();
  readRoute();
};

/** Not at a restored place: there the focus on the title would send the next Tab back to the top. */
export const introduceScreen = (): void => {
  if (focusIsLost() && window.scrollY === 0) focusScreenTitle();
};

export const handleHashChange = ({ oldURL }: HashChangeEvent): void => {
  const { view: previousView } = state;
  if (oldURL) leavePlace(new URL(oldURL).hash);
  const isVisited = followHistory();
  const studyPosition = captureStudyPosition();
  readRoute();
  skipOldWayIn(previousView, isVisited);

  const { view } = state;
  releaseCoursePosition();
  if (view === 'learn' && studyPosition) holdCoursePosition(studyPosition);
  const keepsScroll = view === previousView && (view === 'learn' || view === 'library');
  if (!keepsScroll) jumpTo(0);
  render();
  if (!keepsScroll) returnToPlace(location.hash);
  resumeLearningPosition();

  afterPaint(introduceScreen);
  if (view === 'paths') void askAgainForLearningPaths();
  // Only the history page shows that it is reading. The other pages are drawn without waiting for the request.
  if (isPlaybackHistoryPage()) refreshShownPlayback();
  else afterPaint(refreshShownPlayback);
};

export const handleWebLayoutChange = (): void => renderWhenIdle('courses');
