// Flows are screens that keep their own state across redraws: signing in, the learner's profile, and the start
// assessment.

import { signInPurpose } from '../accounts/course_entry';
import { rememberAskedPage } from '../accounts/return_context';
import { mountProfile } from '../accounts/profile/profile_form';
import { finishAccountSignIn, signInToPreview } from '../accounts/sign_in/after_sign_in';
import { mountAccount, type AccountOptions } from '../accounts/sign_in/sign_in';
import { accountFrame } from '../accounts/sign_in/welcome';
import { sourceAccountId } from '../core/session/account_session';
import { v3Enabled } from '../core/shell/appearance';
import { partOf } from '../core/elements';
import { v3Frame } from '../core/shell/frame';
import { createSlot, type Dispose } from '../core/lifetime';
import { html, setMarkup } from '../core/markup';
import { applyPageState } from '../core/routing/page_state';
import { go } from '../core/routing/router';
import { isSignInView, needsLearner } from '../core/routing/routes';
import { signals } from '../core/signals';
import { state } from '../core/state';
import { timedApiJson } from '../core/session/transport';
import { supportConfig } from '../onboarding/support_config';
import { mountAssessmentFlow } from './assessment_flow';
import { hasNewSession } from './session_check';
import type { Surfaces } from './surfaces';

/**
 * Decides which flow the state calls for, mounts it on the route surface and remembers its kind,
 * so that a redraw can tell whether the flow on screen is still the right one. `flowKind` only
 * reads the state, `mountFlow` fills the single slot, and `flowIsMounted` compares a wanted kind
 * with the mounted one. A saved profile ends its flow before the router moves on.
 */
export type FlowKind = 'account-login' | 'account-register' | 'account-forgot' | 'profile' | 'assessment';

const mountedFlow = createSlot();
/**
 * Ending a flow does not reset this, which is why `flowIsMounted` also asks whether the slot is
 * filled.
 */
let mountedKind: FlowKind | undefined;

export const flowKind = (): FlowKind | undefined => {
  const { view, v3Profile } = state;
  // After a failed start nobody knows whether a sign-in is needed.
  if (!v3Enabled() || state.startupError) return undefined;
  // Comes before the check of `authed`, since a visitor has to reach these views. The view 'login'
  // gives 'account-login'.
  if (isSignInView(view)) return `account-${view}`;
  if (!state.authed || !state.catalogLoaded) return undefined;
  // A visitor may read about the assessment. Taking it needs a profile.
  const isAssessment = view === 'assessment-entry';
  // Only a loaded profile that is incomplete holds the learner up. On 'assessment-entry' a missing
  // profile gives undefined in the end, an incomplete one 'profile', and a complete one
  // 'assessment'.
  const asksFirst = (isAssessment || needsLearner(view)) && v3Profile && !v3Profile.complete;
  if (view === 'learner-info' || asksFirst) return 'profile';
  return isAssessment && v3Profile ? 'assessment' : undefined;
};

export const flowIsMounted = (kind: FlowKind | undefined): boolean => mountedFlow.filled && kind === mountedKind;

export const endFlow = mountedFlow.clear;

const mountAccountFlow = (mode: AccountOptions['mode'], routeSurface: HTMLElement): Dispose => {
  const preview = supportConfig().developmentLogin;
  rememberAskedPage();
  // The frame has to be drawn first, because `partOf` looks for the flow's container inside it.
  setMarkup(routeSurface, accountFrame());
  return mountAccount(partOf(routeSurface, '[data-v3-flow]'), {
    ...signInPurpose(),
    mode,
    onSignedIn: finishAccountSignIn,
    hasNewSession,
    onSourceChange: (source) => (state.v3AuthSource = source),
    onLocal: preview.enabled ? () => signInToPreview(preview) : undefined,
  });
};

/** The learner was asked for the profile on the way to another page, which the address still names. */
const leaveProfileFlow = (): void => {
  // A noted return page wins over the default of going home from 'learner-info'. It is read before
  // the field is cleared, so that a later visit does not lead to an old target.
  const target = state.v3ProfileReturn ?? (state.view === 'learner-info' ? 'home' : undefined);
  state.v3ProfileReturn = undefined;
  endFlow();
  if (target) go(target);
  else signals.routeRepeated.announce();
};

const framedFlow = (routeSurface: HTMLElement, title: string): HTMLElement => {
  setMarkup(routeSurface, v3Frame(title, html`<div class="v3-onboarding-flow" data-v3-flow></div>`));
  return partOf(routeSurface, '[data-v3-flow]');
};

const mountProfileFlow = (routeSurface: HTMLElement): Dispose => {
  // The profile may be asked for while `state.view` names another page. `captureScreen` compares
  // the two names, so the page that follows is not taken for the same screen.
  document.body.dataset.view = 'learner-info';
  return mountProfile(framedFlow(routeSurface, '学习者资料'), {
    account: sourceAccountId(state.account),
    data: state.v3Profile,
    api: timedApiJson,
    onSaved: leaveProfileFlow,
  });
};

export const mountFlow = (kind: FlowKind, { routeSurface }: Surfaces): void => {
  const { view, v3Profile } = state;
  applyPageState();
  mountedKind = kind;
  // The mode comes from the view, not from `kind`. The test for a missing profile in the next
  // branch also assures the assessment that it gets one.
  if (isSignInView(view)) mountedFlow.hold(mountAccountFlow(view, routeSurface));
  else if (kind === 'profile' || !v3Profile) mountedFlow.hold(mountProfileFlow(routeSurface));
  else mountedFlow.hold(mountAssessmentFlow(framedFlow(routeSurface, '学习起点测评'), v3Profile));
};
