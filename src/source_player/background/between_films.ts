// Before a film sounds there is nothing to pause. What would pause it holds it back, until the learner taps.

import { createLifetime, createSlot, type Dispose } from '../../core/lifetime';
import { asRecord } from '../../core/values/outside';
import { isWaitingSession, LONGEST_GAP } from './lock_screen';

/** Hears a call, a pause of the app, and the lock screen, which still shows the film before. */
export const watchForPause = (holdBack: () => void): Dispose => {
  const watch = createLifetime();
  watch.listen(window, 'qlw:native-interruption qlw:native-pause', holdBack);
  watch.listen(window, 'bcn:listening', ({ detail }: CustomEvent<unknown>) => {
    const { token, command } = asRecord(detail);
    if (isWaitingSession(token) && command !== 'started') holdBack();
  });
  return watch.end;
};

const gap = createSlot();
let heldBack = false;

/** Call it when a player opens. Says whether its film has followed another, and whether it has to wait for a tap. */
export const endGap = (): { followsFilm: boolean; heldBack: boolean } => {
  const next = { followsFilm: gap.filled, heldBack };
  heldBack = false;
  gap.clear();
  return next;
};

export const awaitsNextFilm = (): boolean => gap.filled;

/** Call it when the next film of the queue is about to follow by itself. */
export const awaitNextFilm = (): void => {
  endGap();
  const waiting = createLifetime();
  waiting.add(watchForPause(() => (heldBack = true)));
  waiting.after(LONGEST_GAP, endGap);
  gap.hold(waiting.end);
};
