// The style of most views comes in a file of its own. A view that needs it is drawn as soon as the file has come, or when
// it has been long in coming.

import { afterPaint, wait } from '../core/lifetime';
import { greetsVisitor, isSignInView } from '../core/routing/routes';
import { v3Enabled } from '../core/shell/appearance';
import { render } from '../core/signals';
import { state } from '../core/state';
import { lazy } from '../core/values/lazy';
import { introduceScreen } from '../input/route_change';

const PATIENCE = 3000;

/** Adds the style once. Absent when it is there, or is no longer worth waiting for. */
let add: (() => Promise<void>) | undefined;
let isHoldingView = false;

/** The app usually opens on a view that can do without, and is drawn before the style is added. */
const needsLaterStyle = (view: string): boolean =>
  !v3Enabled() || !(view === 'home' || greetsVisitor(view) || isSignInView(view));

const endWait = (): void => {
  add = undefined;
  if (!isHoldingView) return;
  render();
  window.BcnLaunch?.finish();
  afterPaint(introduceScreen);
};

/** `install` adds the style as soon as it has come. That keeps a slow phone busy for a while. */
export const expectLaterStyle = (install: () => Promise<void>): void => {
  add = lazy(() => Promise.race([install(), wait(PATIENCE)]).then(endWait));
};

export const addLaterStyle = (): Promise<void> | undefined => add?.();

export const addStyleFor = (view: string): Promise<void> | undefined =>
  needsLaterStyle(view) ? addLaterStyle() : undefined;

/** Whether the current view still has to wait for its style. It is drawn afterwards. */
export const awaitsStyle = (): boolean => {
  if (!add || state.startupError || !needsLaterStyle(state.view)) return false;
  isHoldingView = true;
  void add();
  return true;
};
