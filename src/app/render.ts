// The steps of a redraw, in their order.

import { writeDiscoveryPage } from '../catalogue/discovery/page_update';
import { readingSurface } from '../catalogue/transcripts/reader';
import { syncReadingSurface } from '../catalogue/transcripts/reading_preferences';
import { createSlot } from '../core/lifetime';
import { setMarkup } from '../core/markup';
import { applyPageState } from '../core/routing/page_state';
import { isLibraryView } from '../core/routing/routes';
import { pageMayWork } from '../core/storage/restore_guard';
import { state } from '../core/state';
import { keepStudyPosition } from '../core/routing/study_position';
import { ensureLearningCenterOwner } from '../learning_home/centre/centre_state';
import { mountSupportHeader } from '../onboarding/support_button';
import { syncFirstLoginTour } from '../onboarding/tour/page_tour';
import { ensureBedtime } from '../source_player/bedtime/host';
import { cancelPlaylistDrag } from '../source_player/queue/drag';
import { syncRetainedPlayer } from '../source_player/retained_player';
import { endFlow, flowIsMounted, flowKind, mountFlow } from './flows';
import { captureScreen } from './kept_state';
import { addStyleFor } from './later_style';
import { endLearnPractice } from './learn_ports';
import { postponeForProfileSheet } from './profile_tab';
import { mountShortLivedWidgets, mountWidgets } from './screen_mounts';
import { showLoading, showStartupError } from './startup_views';
import type { Surfaces } from './surfaces';
import { viewMarkup } from './views';
import { mountWatchScreen } from './watch_screen';
import { planScreenStays } from './wiring/plans';

/**
 * Carries out one redraw: `renderPage` decides whether the page may be drawn at all, `drawScreen`
 * chooses between a flow, an error, the loading screen and a normal view, and `drawView` writes
 * the view and mounts its widgets. The two slots hold the disposers of the mounted widgets. They
 * differ in lifetime: the short-lived widgets end at every redraw, the others only when the screen
 * is really replaced.
 */
const widgets = createSlot();
const shortLivedWidgets = createSlot();

const drawView = (surfaces: Surfaces): void => {
  const write = isLibraryView(state.view) ? writeDiscoveryPage : setMarkup;
  // The markup has to be written before the mounts below, which look for their elements in it.
  write(surfaces.routeSurface, viewMarkup());
  widgets.hold(mountWidgets(surfaces));
  mountWatchScreen(surfaces);
  mountSupportHeader(surfaces.app, surfaces.routeSurface);
  shortLivedWidgets.hold(mountShortLivedWidgets(surfaces));
};

const drawScreen = (surfaces: Surfaces): void => {
  addStyleFor(state.view);
  ensureBedtime();
  const flow = flowKind();
  // A mounted flow or a plan screen that stays keeps its elements, so nothing below may end its
  // widgets or write over it.
  if (flowIsMounted(flow) || planScreenStays()) return;

  endLearnPractice();
  cancelPlaylistDrag();
  endFlow();
  // The old widgets end while their markup is still in place.
  widgets.clear();
  syncRetainedPlayer(flow !== undefined);
  if (flow) return mountFlow(flow, surfaces);

  ensureLearningCenterOwner();
  // `captureScreen` needs the name of the previous screen, which the body has until the page state is applied.
  const restoreScreen = captureScreen(surfaces.routeSurface);
  // Like the screen, the study position is noted before the view is rewritten, and put back last.
  const restoreStudyPosition = keepStudyPosition(surfaces.app);
  applyPageState();
  // The error comes first: after a failed start the catalogue may be missing too, and the loading
  // screen would hide the message.
  if (state.startupError) return showStartupError(surfaces);
  if (state.authed && !state.catalogLoaded) return showLoading(surfaces);

  drawView(surfaces);
  restoreScreen();
  syncFirstLoginTour();
  restoreStudyPosition();
};

export const renderPage = (surfaces: Surfaces): void => {
  if (!state.authed) syncFirstLoginTour();
  shortLivedWidgets.clear();
  if (!pageMayWork()) return;
  document.getElementById('v3-initial-launch')?.remove();
  syncReadingSurface(readingSurface());
  if (postponeForProfileSheet(surfaces)) return;

  // During the start the loading screen is written once. Further redraws leave it alone as long as
  // it is there.
  if (!state.v3Booting) drawScreen(surfaces);
  else if (!surfaces.app.querySelector('.v3-loading')) showLoading(surfaces);
};
