// The sign-in form links to the legal texts, and whoever comes back from them finds it as it was left.

import { isLegalView, isSignInView, type View } from '../../core/routing/routes';
import { state } from '../../core/state';
import type { SignInPurpose, SignInScreen } from './screen_state';

let left: { mode: SignInPurpose['mode']; screen: SignInScreen } | undefined;

/** The password is not kept. */
export const leaveForm = (mode: SignInPurpose['mode'], screen: SignInScreen): void => {
  const draft = { ...screen.draft, password: '' };
  left = isLegalView(state.view) ? { mode, screen: { ...screen, draft, busy: undefined } } : undefined;
};

export const leftForm = (mode: SignInPurpose['mode']): SignInScreen | undefined =>
  left?.mode === mode ? left.screen : undefined;

/** Where the legal texts lead back to. */
export const leftFormView = (): View | undefined => left?.mode;

export const forgetLeftForm = ({ view }: { view: View }): void => {
  if (!isLegalView(view) && !isSignInView(view)) left = undefined;
};
