// The redraw after a late answer: at once for a learner who waits for it, else as soon as it would take nothing away
// from under the learner's hands.

import { isEditing, jumpTo } from '../elements';
import { after, afterPaint, createSlot, every, listen, nextFrame } from '../lifetime';
import { openCovers } from '../routing/covers';
import { shows, type Answer, type View } from '../routing/routes';
import { render } from '../signals';
import { state } from '../state';

const RETRY_EVERY = 10_000;
/** The browser makes the click of a tap only after the finger has gone. */
const TAP_CLICKS_WITHIN = 400;
/** Milliseconds after its last movement, a scrolled page has come to rest. */
const SCROLL_ENDS_WITHIN = 200;

/** A reason of one caller's own to keep its redraw waiting. */
type HoldsBack = () => boolean;

const never: HoldsBack = () => false;

const waiting = new Set<HoldsBack>();
let comesAfterPaint = false;
/** The finger or mouse button that is down. */
let heldPointer: number | undefined;
/** What changes only a part of the page, and came during the press. */
const heldUpdates = new Set<() => void>();
/** The browser no longer reports a finger that has begun to scroll, and a redraw would make the page stutter under it. */
const scrolling = createSlot();

export const pageIsShown = (): boolean => !state.v3Booting && !state.startupError && !document.hidden;

const learnerIsBusy = (): boolean =>
  heldPointer !== undefined || scrolling.filled || isEditing() || openCovers().length > 0;

/** Call it with every redraw, which shows all that has arrived before. */
export const forgetIdleRedraws = (): void => waiting.clear();

/** Draws what is waiting if this is a good moment. */
const flushIdleRedraws = (): void => {
  if ([...waiting].every((holdsBack) => holdsBack()) || !pageIsShown() || learnerIsBusy()) return;
  const { scrollY } = window;
  const { hash } = location;
  forgetIdleRedraws();
  render();
  if (scrollY === 0) return;
  nextFrame(() => {
    if (location.hash === hash) jumpTo(scrollY);
  });
};

/** For an answer that the learner waits for on one of these views. On any other view nothing is redrawn. */
export const renderIfShown = (...views: View[]): void => {
  if (views.includes(state.view)) render();
};

/** A view that doesn't show the answer is left alone. The next view is drawn with it anyway. */
export const renderWhenIdle = (answer: Answer | View, holdsBack = never): void => {
  if (state.v3Booting || !shows(state.view, answer)) return;
  waiting.add(holdsBack);
  if (comesAfterPaint) return;
  comesAfterPaint = true;
  // Most answers come in bursts, of which one redraw shows all.
  afterPaint(() => {
    comesAfterPaint = false;
    flushIdleRedraws();
  });
};

/** For a late answer that changes a control in its place. The click of a press still meets what was pressed. */
export const updateWhenReleased = (update: () => void): void => {
  if (heldPointer === undefined) update();
  else heldUpdates.add(update);
};

const letGo = (): void => {
  heldPointer = undefined;
  const updates = [...heldUpdates];
  heldUpdates.clear();
  for (const update of updates) update();
};

export const installIdleRedraws = (): void => {
  const capture = { capture: true };
  const press = (event: PointerEvent) => {
    if (event.isPrimary) heldPointer = event.pointerId;
  };
  // Waits for the click that ends the same gesture, so that it still meets the markup that was pressed.
  const release = ({ pointerId, pointerType }: PointerEvent) =>
    after(pointerType === 'mouse' ? 0 : TAP_CLICKS_WITHIN, () => {
      if (heldPointer !== pointerId) return;
      letGo();
      flushIdleRedraws();
    });
  listen(window, 'pointerdown', press, capture);
  listen(window, 'pointerup pointercancel', release, capture);
  listen(window, 'blur', letGo);
  const rest = () => {
    scrolling.clear();
    flushIdleRedraws();
  };
  listen(window, 'scroll', () => scrolling.hold(after(SCROLL_ENDS_WITHIN, rest)), { passive: true });
  listen(document, 'focusout close visibilitychange', () => after(0, flushIdleRedraws), capture);
  every(RETRY_EVERY, flushIdleRedraws);
};
