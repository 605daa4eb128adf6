// The style of most views comes in a file of its own. A view that needs it is drawn as soon as the file has come, or when
// it has been long in coming.

import { after, afterPaint, createSlot } from '../core/lifetime';
import { greetsVisitor, isSignInView } from '../core/routing/routes';
import { v3Enabled } from '../core/shell/appearance';
import { render } from '../core/signals';
import { state } from '../core/state';
import { introduceScreen } from '../input/route_change';

export interface LaterStyle {
  readonly fetched: Promise<unknown>;
  /** Adds it to the page as soon as it has come. That keeps a slow phone busy for a while. */
  readonly install: () => Promise<void>;
}

const PATIENCE = 3000;

let isMissing = true;
const patience = createSlot();

/** The app usually opens on a view that can do without, and is drawn before the style is added. */
export const needsLaterStyle = (view: string): boolean =>
  !v3Enabled() || !(view === 'home' || greetsVisitor(view) || isSignInView(view));

/** Call it when the style is there, or is no longer worth waiting for. */
export const endStyleWait = (): void => {
  isMissing = false;
  if (!patience.filled) return;
  patience.clear();
  render();
  window.BcnLaunch?.finish();
  afterPaint(introduceScreen);
};

/** Whether the current view still has to wait for its style. */
export const awaitsStyle = (): boolean => {
  if (!isMissing || !needsLaterStyle(state.view)) return false;
  if (!patience.filled) patience.hold(after(PATIENCE, endStyleWait));
  return true;
};
