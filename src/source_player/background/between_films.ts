// Between two films of the queue nothing plays that could be paused. What would pause a film holds the next one back.

import { createLifetime, createSlot } from '../../core/lifetime';
import { asRecord } from '../../core/values/outside';

/** The next film of a queue may take so long to start. */
export const LONGEST_GAP = 20_000;

const gap = createSlot();
let heldBack = false;

/** Call it when a film plays. */
export const endGap = (): void => {
  gap.clear();
  heldBack = false;
};

/** Call it when the next film is about to follow by itself. */
export const awaitNextFilm = (): void => {
  endGap();
  const watch = createLifetime();
  const holdBack = () => (heldBack = true);
  watch.listen(window, 'qlw:native-interruption qlw:native-pause', holdBack);
  watch.listen(window, 'bcn:listening', ({ detail }: CustomEvent<unknown>) => {
    if (asRecord(detail).command !== 'started') holdBack();
  });
  watch.after(LONGEST_GAP, endGap);
  gap.hold(watch.end);
};

/** Whether the film that follows has to wait for a tap. */
export const isHeldBack = (): boolean => heldBack;
