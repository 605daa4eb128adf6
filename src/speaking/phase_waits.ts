// Waits that belong to a phase. When the phase ends, they fail as cancelled.

import { createLifetime, type Lifetime } from '../core/lifetime';
import { cancellation } from '../core/session/transport';

interface Wait<Result> extends Pick<Lifetime, 'add' | 'listen' | 'after' | 'every'> {
  isSettled: () => boolean;
  resolve: (result: Result) => void;
  reject: (failure: unknown) => void;
}

/** When the wait settles, the listeners and timers that `begin` has started on it have stopped. */
export const waitWithin = <Result = void>(signal: AbortSignal, begin: (wait: Wait<Result>) => void): Promise<Result> =>
  new Promise((resolve, reject) => {
    if (signal.aborted) return reject(cancellation());
    const lifetime = createLifetime();
    const settling =
      <Outcome>(settle: (outcome: Outcome) => void) =>
      (outcome: Outcome) => {
        settle(outcome);
        lifetime.end();
      };
    const wait = { ...lifetime, isSettled: () => lifetime.ended, resolve: settling(resolve), reject: settling(reject) };
    lifetime.listen(signal, 'abort', () => wait.reject(cancellation()));
    try {
      begin(wait);
    } catch (failure) {
      wait.reject(failure);
    }
  });

export const sleep = (delay: number, signal: AbortSignal): Promise<void> =>
  waitWithin(signal, (wait) => wait.after(delay, wait.resolve));

/** `lateText` is the failure's message when `limit` has passed. */
export const waitForPhase = <Result>(
  work: Promise<Result>,
  signal: AbortSignal,
  limit: number,
  lateText: string,
): Promise<Result> => {
  // A failure after the end of the phase is ignored.
  work.catch(() => undefined);
  return waitWithin(signal, (wait) => {
    wait.after(limit, () => wait.reject(new Error(lateText)));
    work.then(wait.resolve, wait.reject);
  });
};
