// Keeps what was typed into the sign-in form while the visitor reads the legal texts that it links to.

import { isLegalView, isSignInView, type View } from '../../core/routing/routes';
import { state } from '../../core/state';
import type { SignInPurpose, SignInScreen } from './screen_state';

let left: { mode: SignInPurpose['mode']; screen: SignInScreen } | undefined;

/** Keeps all but the password. */
export const leaveForm = (mode: SignInPurpose['mode'], screen: SignInScreen): void => {
  const draft = { ...screen.draft, password: '' };
  left = isLegalView(state.view) ? { mode, screen: { ...screen, draft, busy: undefined } } : undefined;
};

export const leftForm = (mode: SignInPurpose['mode']): SignInScreen | undefined =>
  left?.mode === mode ? left.screen : undefined;

/** The view to which the legal texts lead back. */
export const leftFormView = (): View | undefined => left?.mode;

export const forgetLeftForm = ({ view }: { view: View }): void => {
  if (!isLegalView(view) && !isSignInView(view)) left = undefined;
};
