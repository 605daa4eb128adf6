// What the main page needs for signing in, the tab "我的" and the account's records.

import { accountConnectRule } from '../../accounts/course_entry';
import { installCourseMediaRenewal } from '../../accounts/course_media';
import { captureAuthInput, fieldCommands, fillAccountDrafts } from '../../accounts/form_drafts';
import { learnerSpaceView } from '../../accounts/learners/learners_view';
import {
  documentCommands,
  documentProgrammeRule,
  handleDocumentSearch,
} from '../../accounts/personal_centre/document_library';
import { keepOtherTabsVisits } from '../../accounts/personal_centre/document_visits';
import { profileSectionRule } from '../../accounts/personal_centre/shortcuts';
import { accountCommands } from '../../accounts/profile/account_commands';
import { installPlaybackRefresh, progressRetryRule } from '../../accounts/progress/progress_sync';
import { legacySignInCommands } from '../../accounts/sign_in/legacy_commands';
import { renderForgot, renderLogin } from '../../accounts/sign_in/legacy_pages';
import { welcomeView } from '../../accounts/sign_in/welcome';
import { listen } from '../../core/lifetime';
import { mountLearnerSpace, mountProfilePage, renderProfile } from '../profile_tab';
import type { Wiring } from './wiring';

/**
 * Ties the account screens to the main page: what draws each view, what is mounted with it, and
 * which handlers get clicks, typing and window events. The drafts of the sign-in forms pass
 * through two places here, since `captureAuthInput` hears the typing and `fillAccountDrafts` is
 * the widget of both the `login` and `forgot` views. The function on this line draws nothing, and
 * gives the views that are left to flows an entry in the table all the same.
 */
const drawnByFlow = () => '';

export const accountsWiring = {
  views: {
    // One function draws both greeting views, and the number tells them apart: 0 here, 1 for
    // `introduction`.
    welcome: () => welcomeView(0),
    introduction: () => welcomeView(1),
    // In the current interface, flows take the place of these two.
    login: renderLogin,
    forgot: renderForgot,
    register: drawnByFlow,
    'learner-info': drawnByFlow,
    profile: renderProfile,
    'profile-archive': renderProfile,
    'learner-space': learnerSpaceView,
  },
  widgets: {
    login: fillAccountDrafts,
    forgot: fillAccountDrafts,
    profile: mountProfilePage,
    'profile-archive': mountProfilePage,
    'learner-space': mountLearnerSpace,
  },
  clickRules: [progressRetryRule, profileSectionRule, documentProgrammeRule, accountConnectRule],
  commands: [fieldCommands, legacySignInCommands, accountCommands, documentCommands],
  listen: ({ app }) => {
    listen(app, 'input', captureAuthInput);
    // It shares root and event with the listener above, so each of the two handlers also hears
    // typing in the other's fields.
    listen(app, 'input', handleDocumentSearch);
    // Browsers send `storage` to the other tabs of the origin, not to the one that wrote.
    listen(window, 'storage', keepOtherTabsVisits);
    installPlaybackRefresh();
    installCourseMediaRenewal();
  },
} satisfies Wiring;
