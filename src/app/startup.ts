// From the launch splash to the first view: the device's records, the session, the account's records.

import { finishLostDeletion } from '../accounts/deletion/deletion_cleanup';
import { loadCatalog } from '../accounts/legacy_catalogue';
import { syncSourceAccounts, syncV3Profile } from '../accounts/profile/profile_sync';
import { mergeProgress } from '../accounts/progress/progress_sync';
import { startAccountSyncs } from '../accounts/session_start';
import { offerSignInOnce } from '../accounts/sign_in/after_sign_in';
import { COURSE_VIEWS } from '../catalogue/edition_scope';
import { readAccountSession } from '../core/session/account_session';
import { after, afterPaint, wait } from '../core/lifetime';
import { v3Enabled } from '../core/shell/appearance';
import { accountHeaders } from '../core/session/device';
import { browserLearnerId, learnerUrl, SESSION_ADDRESS } from '../core/session/learner_scope';
import { renderWhenIdle } from '../core/shell/idle_redraw';
import { keepToast, showKeptToast, showToast } from '../core/shell/toast';
import { asRecord, asText, type JsonRecord } from '../core/values/outside';
import { catalogCourse } from '../core/learning/courses';
import { loadAfresh, replaceHash } from '../core/routing/page_address';
import { keepRoom, storageFullMessage } from '../core/storage/kept_room';
import { forgetSession, loadLocal, switchAccount, trySaveLocal } from '../core/storage/persistence';
import { greetsVisitor, isSignInView, readHash } from '../core/routing/routes';
import { leaveWayIn, wasOpenedByVisitor } from '../core/routing/way_in';
import { applyPlayerPointerMode } from '../core/shell/pointer_mode';
import { render } from '../core/signals';
import { state } from '../core/state';
import { deviceStorage } from '../core/storage/storage';
import { failureCode, fetchJsonPayload } from '../core/session/transport';
import { introduceScreen, readRoute } from '../input/route_change';
import { refreshReviewData } from '../learning_home/centre/review_refresh';
import { startActionPlan } from '../plans/current_plan';
import { loadSupportConfig } from '../onboarding/support_config';
import { refreshSupportDialog } from '../onboarding/support_dialog';
import { catalogFreshness } from './fresh_catalogue';
import { addLaterStyle } from './later_style';
import { checkSession } from './session_check';
import { showLoading } from './startup_views';
import type { Surfaces } from './surfaces';

const STARTUP_ERROR = '请检查网络后重试。服务器暂时无法确认账号状态时，不会清除登录和学习记录。';

const accountOutlivedLearner = async (): Promise<boolean> => {
  if (!v3Enabled() || !browserLearnerId()) return false;
  const check = await checkSession(() => fetchJsonPayload(SESSION_ADDRESS, { headers: accountHeaders() }));
  return check.is === 'verified';
};

/**
 * Without the catalogue, or the legacy course list, these views would say that their course has gone. All others can say
 * that it is on its way.
 */
const viewsOfCatalogue = ['watch', 'content'];
const viewsOfCourseList = ['learn'];

const opensOneOf = (views: readonly string[]): boolean => views.includes(readHash(location.hash).view);

/** An episode that is new today may only be in the newest catalogue. */
const lacksOpenedEpisode = (): boolean => {
  const { id } = readHash(location.hash);
  return opensOneOf(COURSE_VIEWS) && id !== '' && !catalogCourse(id);
};

const PATIENCE = 3000;
let timeIsUp: Promise<void> | undefined;

/**
 * For requests that the first view can do without. It is drawn again when they come. They share one time limit, which
 * begins when the server has answered for the first time.
 */
const soon = (work: Promise<unknown> | undefined): Promise<unknown> =>
  Promise.race([work, (timeIsUp ??= wait(PATIENCE))]);

const enterAccount = async (reply: JsonRecord, loadOwnCatalog: () => void): Promise<void> => {
  window.BcnLaunch?.stage('courses');
  state.authed = true;
  switchAccount(readAccountSession(reply.user));
  if (state.account && reply.learningLearner) state.account.learnerName = asText(asRecord(reply.learningLearner).name);
  mergeProgress(reply.progress);
  loadOwnCatalog();
  const courseList = loadCatalog();
  const profile = syncV3Profile();
  void refreshReviewData();
  // The older interface only chooses by the profile what suits the learner.
  await Promise.all([v3Enabled() ? profile : soon(profile), soon(syncSourceAccounts()), soon(courseList)]);
  if (!state.v3Profile) void profile.then(() => renderWhenIdle('account'));
  if (opensOneOf(viewsOfCourseList)) await courseList;
  state.catalogLoaded = true;
  if (!trySaveLocal()) showToast(storageFullMessage());
};

/** False if another page is about to replace this one. */
const restoreSession = async (loadOwnCatalog: () => void): Promise<boolean> => {
  window.BcnLaunch?.stage('account');
  try {
    const check = await checkSession();
    if (check.is === 'verified') {
      await enterAccount(check.reply, loadOwnCatalog);
    } else if (check.is === 'learner-gone' && (await accountOutlivedLearner())) {
      // This space belongs to a learner, and the account's own profile has to be filled in outside it.
      loadAfresh(learnerUrl(`${location.search}#learner-info`, ''));
      return false;
    } else {
      if (await finishLostDeletion()) return false;
      if (state.authed) keepToast('登录已失效，请重新登录。');
      forgetSession();
    }
  } catch (failure) {
    // The page is already leaving for the account-deletion page.
    if (failureCode(failure) === 'ACCOUNT_DELETING') return false;
    state.startupError = STARTUP_ERROR;
    state.catalogLoaded = true;
  }
  return true;
};

/**
 * Puts the name of the first view into the address. Otherwise a tap on its tab would add a history entry that looks the
 * same. Whoever has signed in meanwhile, perhaps in another tab, skips the greeting and the visitor's sign-in form.
 */
const nameFirstView = (): void => {
  const { view } = readHash(location.hash);
  if (!location.hash) replaceHash(state.authed ? 'home' : 'welcome');
  else if (state.authed && (greetsVisitor(view) || (isSignInView(view) && wasOpenedByVisitor()))) leaveWayIn();
};

export const init = async (surfaces: Surfaces): Promise<void> => {
  loadLocal();
  applyPlayerPointerMode();
  state.v3Booting = v3Enabled();
  showLoading(surfaces);
  const supportLoaded = loadSupportConfig().then(refreshSupportDialog);
  let catalog = v3Enabled() ? catalogFreshness.refresh({ initial: true }) : undefined;
  let newestCatalog: typeof catalog;
  // The first catalogue is requested before the owner is known, and after a sign-in it is not taken in. The newest one may
  // take long, since the server asks its sources for it. So the first view shows the one that the server has before that.
  const loadOwnCatalog = () => {
    if (!v3Enabled()) return;
    catalog = catalogFreshness.refresh({ initial: true });
    newestCatalog = catalog.then(() => catalogFreshness.refresh({ initial: true, force: state.authed }));
  };

  // A device without a stored session may still have a valid cookie.
  const mayHaveSession = v3Enabled() || state.authed || browserLearnerId();
  if (mayHaveSession && !(await restoreSession(loadOwnCatalog))) return;

  if (!newestCatalog) loadOwnCatalog();
  if (opensOneOf(viewsOfCatalogue)) await catalog;
  await soon(catalog);
  if (state.v3Error || lacksOpenedEpisode()) await soon(newestCatalog);
  if (v3Enabled() && !state.startupError) nameFirstView();
  await soon(supportLoaded);
  if (v3Enabled()) offerSignInOnce();
  startActionPlan();
  // Comes before the first view, whose new work may need the last room.
  keepRoom(deviceStorage());

  state.v3Booting = false;
  readRoute();
  render();
  window.BcnLaunch?.finish();
  // The first view shows the device's own records, and need not wait until all requests are sent.
  afterPaint(() => {
    // A sign-in ends in a reload. The new screen then gets the focus like any other.
    if (performance.navigation.type === performance.navigation.TYPE_RELOAD) introduceScreen();
    showKeptToast();
    if (state.authed && !state.startupError) startAccountSyncs();
    after(0, addLaterStyle);
  });
};
