// Keeps what was typed into the sign-in form while the visitor reads the legal texts that it links to. The password is
// among it, so nothing of this may leave the page's memory.

import { isLegalView, isSignInView, type View } from '../../core/routing/routes';
import { state } from '../../core/state';
import type { SignInPurpose, SignInScreen } from './screen_state';

let left: { mode: SignInPurpose['mode']; screen: SignInScreen } | undefined;

export const leaveForm = (mode: SignInPurpose['mode'], screen: SignInScreen): void => {
  const kept = { ...screen, draft: { ...screen.draft }, busy: undefined };
  left = isLegalView(state.view) ? { mode, screen: kept } : undefined;
};

export const leftForm = (mode: SignInPurpose['mode']): SignInScreen | undefined =>
  left?.mode === mode ? left.screen : undefined;

/** The view to which the legal texts lead back. */
export const leftFormView = (): View | undefined => left?.mode;

export const forgetLeftForm = ({ view }: { view: View }): void => {
  if (!isLegalView(view) && !isSignInView(view)) left = undefined;
};
