// Navigation by the hash: `go` writes a route into the address, `parseRoute` reads it into the state.

import { v3Enabled } from '../shell/appearance';
import { openHash } from './covers';
import { replaceHash } from './page_address';
import { rememberOpener, rememberTranscriptNavigation } from './return_routes';
import { allowedView, needsSignIn, readHash, routeHash, type RouteInfo, type View } from './routes';
import { signals } from '../signals';
import { state } from '../state';
import { extendTrail } from './way_in';

/** What the router needs to know about the catalogue. */
export interface RouteRules {
  /** The route that this edition shows in place of the given one, and often the given one itself. */
  rewrite: (route: RouteInfo) => RouteInfo;
  firstCourseId: () => string;
}

/** `view` is the one that the address names, even if the visitor has to sign in first. */
export interface RouteEntry {
  view: View;
  id: string;
  previousView: View;
  previousId: string;
}

const currentRoute = (rules: RouteRules): RouteInfo => {
  const asked = readHash(location.hash);
  const route = v3Enabled() ? rules.rewrite(asked) : asked;
  // Replacing the entry keeps the back button from returning to a route that would only lead here again.
  if (route.view !== asked.view || route.id !== asked.id) replaceHash(routeHash(route.view, route.id));
  return route;
};

/** A request to play a stretch of one course lapses when another page is opened. */
const dropStalePlaybacks = (view: View, id: string): void => {
  const watches = (playback?: { courseId: string }) => view === 'watch' && playback?.courseId === id;
  if (view !== 'my-plan' && !watches(state.v3PlanPlayback)) state.v3PlanPlayback = undefined;
  if (!watches(state.v3TranscriptPlayback)) state.v3TranscriptPlayback = undefined;
  if (view !== 'learn' || state.learnStart?.courseId !== id) state.learnStart = undefined;
};

const applyRouteId = (view: View, { id, studyMode }: RouteInfo, rules: RouteRules): void => {
  if (view === 'learning' || view === 'review') return;
  if (view === 'course-records') {
    state.currentId = id;
    state.playbackHistoryBack = studyMode === 'learning' ? 'learning' : 'profile';
  } else {
    state.currentId = id || state.currentId || rules.firstCourseId();
  }
};

export const parseRoute = (rules: RouteRules): void => {
  const { view: previousView, currentId: previousId } = state;
  const visitor = { v3Enabled: v3Enabled(), authed: state.authed };
  const route = currentRoute(rules);
  const view = allowedView(route.view, visitor);

  state.transcriptPdfOpen = false;
  state.routeListNotice = '';
  state.v3BedtimeId = view === 'bedtime' ? route.id : '';
  state.v3StudyMode = route.studyMode;
  dropStalePlaybacks(view, route.id);
  if (view !== 'my-plan') state.experienceOpen = false;
  applyRouteId(view, route, rules);
  if (state.learnStart || (view === 'learn' && (previousView !== 'learn' || previousId !== state.currentId))) {
    state.panel = state.learnStart?.panel ?? 'sentences';
  }
  signals.routeRead.announce({ view, id: route.id, previousView, previousId });

  // Only now, so that a visitor who is sent to sign in has still left the previous view properly.
  state.view = needsSignIn(view, visitor) ? 'login' : view;
  rememberTranscriptNavigation(previousView, previousId);
  rememberOpener(previousView);
  if (!visitor.v3Enabled && !visitor.authed && route.view === 'register') replaceHash('login');
};

export const go = (view: string, id = ''): void => {
  signals.leavingView.announce(view, id);
  if (view !== 'my-plan') state.experienceOpen = false;

  // The address holds the hash percent-encoded, so it is compared in that form.
  const { hash } = new URL(`#${routeHash(view, id)}`, location.href);
  if (location.hash === hash) return signals.routeRepeated.announce();
  extendTrail();
  // Otherwise "back" would start each film of a queue again before it leaves the player.
  openHash(hash, { inPlace: view === state.view && ['watch', 'learn'].includes(view) });
};
