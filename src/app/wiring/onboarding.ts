// What the main page needs for guiding and supporting the learner.

import { listen } from '../../core/lifetime';
import { html } from '../../core/markup';
import { v3Frame } from '../../core/shell/frame';
import { signals } from '../../core/signals';
import { state } from '../../core/state';
import { mountMembership } from '../../onboarding/checkin/campaign';
import { startMembershipStudy } from '../../onboarding/checkin/study_time';
import { captureSupportDrafts, inboxCommands, inboxRules, openInbox } from '../../onboarding/inbox/commands';
import { renderInbox } from '../../onboarding/inbox/inbox_view';
import { renderUserManual } from '../../onboarding/inbox/manual_view';
import { renderAbout, renderLegalDocument } from '../../onboarding/legal_pages';
import { handleSupportKey, supportCommands } from '../../onboarding/support_dialog';
import type { Wiring } from './wiring';

/**
 * Connects the check-in, the inbox, the manual, the legal pages and the support dialog to the main
 * page. Two of the views depend on more than their drawing function: the check-in draws an empty
 * place, with `mountMembership` run on every view, and the inbox is opened by a signal when the
 * route leads to it.
 */
export const onboardingWiring = {
  views: {
    // The frame holds nothing but an empty element, marked by `data-membership-page`.
    checkin: () => v3Frame('每日签到', html`<div data-membership-page="checkin"></div>`, { titleIsHeading: true }),
    inbox: renderInbox,
    manual: renderUserManual,
    about: renderAbout,
    terms: () => renderLegalDocument('terms'),
    privacy: () => renderLegalDocument('privacy'),
  },
  widgetsOnEveryView: [({ routeSurface }) => mountMembership(routeSurface)],
  clickRules: inboxRules,
  commands: [supportCommands, inboxCommands],
  listen: ({ app }) => {
    startMembershipStudy();
    signals.routeRead.listen(({ view, previousView }) => {
      // Only an arrival counts. Going from `home` to `inbox` opens it, but reading the route again
      // within `inbox` does not, and neither does a visit without a sign-in.
      if (view === 'inbox' && previousView !== 'inbox' && state.authed) void openInbox();
    });
    listen(app, 'input change', captureSupportDrafts);
    // After a tap beside the dialog the focus is on the body, which is outside the app root.
    listen(document, 'keydown', handleSupportKey);
  },
} satisfies Wiring;
