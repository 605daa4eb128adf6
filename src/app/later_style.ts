// The style of most views is added after the first one. A slow phone needs a while to read it, and the app usually opens
// on a view that can do without.

import { greetsVisitor, isSignInView } from '../core/routing/routes';
import { v3Enabled } from '../core/shell/appearance';
import { lazy } from '../core/values/lazy';

let add = (): void => {};

export const keepLaterStyle = (install: () => void): void => {
  add = lazy(install);
};

export const addLaterStyle = (): void => add();

/** In the background a page gets no frame, and by the time it is looked at, the tour may lie over its first view. */
export const addStyleFor = (view: string): void => {
  const canDoWithout = v3Enabled() && (view === 'home' || greetsVisitor(view) || isSignInView(view));
  if (!canDoWithout || document.hidden) add();
};
