// What the main page needs for the tabs "今天" and "学习".

import { journeyWithResult } from '../../assessment/start/result_report';
import { publishedMagazineCourse } from '../../catalogue/discovery/discovery_rules';
import { mountEditorialHome } from '../../catalogue/home/editorial_home';
import { listen } from '../../core/lifetime';
import { isPlaybackHistoryPage } from '../../core/routing/page_state';
import { apiJson } from '../../core/session/transport';
import { v3Enabled } from '../../core/shell/appearance';
import { renderWhenIdle, updateWhenReleased } from '../../core/shell/idle_redraw';
import { signals } from '../../core/signals';
import { state } from '../../core/state';
import {
  centreClickRules,
  handleLearningTabKey,
  handleReviewScopeChange,
  offerWayBack,
  renderLearningCentre,
  showRequestedSection,
} from '../../learning_home/centre/learning_centre';
import { renderCourseProgress } from '../../learning_home/centre/my_courses_view';
import { fillArchive } from '../../learning_home/centre/review_archive';
import { reviewClickRules } from '../../learning_home/centre/review_commands';
import {
  refreshReviewData,
  refreshReviewsOnReturn,
  refreshShownReviewData,
  someRecordsAreUnavailable,
} from '../../learning_home/centre/review_refresh';
import { experienceOpenRule, learningCourseRule } from '../../learning_home/course_opening';
import { renderLearningHub } from '../../learning_home/hub/learning_hub';
import { experienceStartRule, followExperienceChoice } from '../../learning_home/legacy/experience_choice';
import { legacyLearningViews } from '../../learning_home/legacy/views';
import { learningUpgradeOptions } from '../../learning_home/model/home_options';
import { storedPlan } from '../../plans/stored_plan';
import { mountLearningActions } from '../../learning_home/page_actions';
import { v3Plan } from '../../learning_home/plan_page';
import {
  handleHistorySearch,
  playbackHistoryRules,
  renderPlaybackHistory,
} from '../../learning_home/playback_history_page';
import { prepareRoutes } from '../../learning_home/routes/route_candidates';
import { renderRouteOverview } from '../../learning_home/routes/route_overview';
import { handleRouteListClick, renderLearningRoute } from '../../learning_home/routes/route_page';
import { homeReviewRule } from '../../learning_home/today/daily_card';
import { updateDueCounts, updateToday, v3Home } from '../../learning_home/today/today_page';
import { membershipEntry } from '../../onboarding/checkin/campaign';
import { storedActionPlan, todayPlan } from '../../plans/current_plan';
import type { Mount, Wiring } from './wiring';

/**
 * Draws the home, plan, route, review and history screens, and keeps parts of them current between
 * redraws. The home page is built by `drawHome`, which is also handed to `updateToday` once
 * progress has been read, so a full draw and an update start from the same inputs. Signals about
 * the journal and the progress, and the window's return to focus or to the network, set off the
 * other updates. The function on this line mounts the editorial part only if the surface contains
 * `.home112`; otherwise it returns undefined, as there is nothing to mount.
 */
const mountHomePage: Mount = ({ routeSurface }) => {
  const root = routeSurface.querySelector<HTMLElement>('.home112');
  return root ? mountEditorialHome(root, apiJson, () => publishedMagazineCourse(state.v3Catalog)) : undefined;
};

/**
 * The stored plan is read once for both uses, so that the options and today's plan on the page
 * come from the same reading.
 */
const drawHome = () => {
  const plan = storedActionPlan();
  return v3Home(state, learningUpgradeOptions(plan), { actionPlan: todayPlan(plan), checkin: membershipEntry() });
};

const followProgress = () => updateToday(drawHome);

export const learningHomeWiring = {
  views: {
    home: drawHome,
    'my-plan': () => v3Plan(state, storedPlan(), journeyWithResult),
    learning: renderLearningHub,
    review: renderLearningCentre,
    // The first argument chooses the kind of route. `levels` and `level-route` use `level`, while
    // `paths` and `path` use `scene`.
    levels: () => renderRouteOverview('level'),
    'level-route': () => renderLearningRoute('level', state.currentId),
    paths: () => renderRouteOverview('scene'),
    // Here `state.currentId` names a route, whereas the watch view reads a course from the same
    // field.
    path: () => renderLearningRoute('scene', state.currentId),
    'course-records': () => (isPlaybackHistoryPage() ? renderPlaybackHistory() : renderCourseProgress()),
  },
  legacyViews: { ...legacyLearningViews, learning: renderLearningCentre },
  widgets: {
    home: mountHomePage,
    // A catalogue that has not come yet counts as an empty one, so the view can be mounted before
    // it.
    learning: () => prepareRoutes(state.v3Catalog ?? []),
    review: ({ routeSurface }) => showRequestedSection(routeSurface),
    learn: ({ routeSurface }) => offerWayBack(routeSurface),
  },
  widgetsOnEveryView: [({ routeSurface }) => mountLearningActions(routeSurface), refreshShownReviewData],
  clickRules: [
    ...playbackHistoryRules,
    learningCourseRule,
    experienceOpenRule,
    experienceStartRule,
    homeReviewRule,
    ...centreClickRules,
    ...reviewClickRules,
  ],
  // The button stands in the archives of the review, whose lists come from other folders.
  commands: [{ retryLearningRecords: () => refreshReviewData(true) }],
  // Apart from the two window events, the DOM listeners are on the app root, which stays when the
  // route surface gets new content. They need not be added again after a redraw.
  listen: ({ app }) => {
    listen(app, 'click', handleRouteListClick);
    listen(app, 'keydown', handleLearningTabKey);
    listen(app, 'change', handleReviewScopeChange);
    // A `toggle` event does not bubble. The app root hears it from an element inside only in the
    // capture phase.
    listen(app, 'toggle', ({ target }) => fillArchive(target), { capture: true });
    listen(app, 'change', followExperienceChoice);
    // With an input method a word is typed in several steps, and `compositionend` tells when its
    // text is final.
    listen(app, 'input compositionend', handleHistorySearch);
    signals.journalChanged.listen(updateDueCounts);
    // Progress reaches the two interfaces in different ways. In v3 the home page is updated
    // through `followProgress` and a redraw is requested for `course-records`; in the older
    // interface the redraw is for `home`. The history page is excluded from the redraw only, not
    // from the update before it.
    signals.progressRead.listen(() => {
      if (v3Enabled()) updateWhenReleased(followProgress);
      // The list of played episodes updates itself.
      if (!isPlaybackHistoryPage()) renderWhenIdle(v3Enabled() ? 'course-records' : 'home');
    });
    listen(window, 'focus', refreshReviewsOnReturn);
    // The check comes first, so a return to the network sends nothing from here while all records
    // are available. Otherwise it makes the same call as the retry button.
    listen(window, 'online', () => someRecordsAreUnavailable() && refreshReviewData(true));
  },
} satisfies Wiring;
