// A film that a lost connection has silenced goes on by itself when the line is back, unless that takes too long.

import { createLifetime, type Dispose } from '../core/lifetime';
import { failureStatus } from '../core/session/transport';

export const AWAITING_LINE = '网络已断开，连接恢复后自动继续播放。';
export const LINE_STAYS_LOST = '网络已断开，连接恢复后请点击播放。';

/** Milliseconds. After that, nobody expects the film to begin by itself. */
export const LONGEST_WAIT = 5 * 60_000;
/** A device that has a line again does not always say so, and one that says so may have none yet. */
const CALL_EVERY = 5000;

interface LineHooks {
  /** A request to the service that plays the film. Any reply counts, also a refusal, which the film then meets itself. */
  call: () => Promise<unknown>;
  /** Asks the account for the film's place. If another device has gone on with the film, that ends the wait. Never fails. */
  readPlace: () => Promise<unknown> | undefined;
  goOn: () => void;
  giveUp: () => void;
}

/** Returns the function that ends the wait. */
export const awaitLine = ({ call, readPlace, goOn, giveUp }: LineHooks): Dispose => {
  const waiting = createLifetime();
  // By the clock, which also counts the time that the device sleeps.
  const deadline = Date.now() + LONGEST_WAIT;
  let calling = false;

  const finish = (next: () => void) => {
    if (waiting.ended) return;
    waiting.end();
    next();
  };

  const tryLine = async () => {
    if (Date.now() > deadline) return finish(giveUp);
    if (calling || !navigator.onLine) return;
    calling = true;
    const isBack = await call().then(
      () => true,
      (failure: unknown) => failureStatus(failure) > 0,
    );
    if (isBack) await readPlace();
    calling = false;
    if (isBack) finish(goOn);
  };

  waiting.every(CALL_EVERY, () => void tryLine());
  waiting.listen(window, 'online', () => void tryLine());
  // Who listens to something else by then must not be interrupted by the film.
  waiting.listen(window, 'bcn:foreground-audio bcn:recording-start', () => finish(giveUp));
  return waiting.end;
};
