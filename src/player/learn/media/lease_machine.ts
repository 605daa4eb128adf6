// The learn page's permission to play. An account has only a few at a time.

import { createRequestChain } from '../../request_chain';

export interface LeaseSnapshot {
  /** Each stop raises it, and answers to requests of an older generation are ignored. */
  generation: number;
  /** The course of the last start. */
  courseId: string;
  active: boolean;
  pending: boolean;
}

interface LeaseHooks {
  /** Ends the other players. A start is sent once they have given their leases back. */
  endOthers?: () => Promise<unknown> | undefined;
  /** Fails when the server refuses. */
  request: (operation: 'start' | 'stop', courseId: string, options: { keepalive: boolean }) => Promise<unknown>;
  onChange: (snapshot: LeaseSnapshot) => void;
}

export const createPlaybackLease = ({ endOthers, request, onChange }: LeaseHooks) => {
  const chain = createRequestChain();
  let generation = 0;
  let courseId = '';
  let active = false;
  let pending: Promise<boolean> | undefined;

  const snapshot = (): LeaseSnapshot => ({ generation, courseId, active, pending: pending !== undefined });

  /** Says whether the lease is held. False when a stop or another start came in between. */
  const start = (wanted: string, { force = false } = {}): Promise<boolean> => {
    if (!wanted) return Promise.resolve(false);
    if (wanted === courseId && pending) return pending;
    if (wanted === courseId && active && !force) return Promise.resolve(true);

    const settle = (granted: boolean): boolean => {
      if (pending !== answer) return false;
      pending = undefined;
      active = granted;
      onChange(snapshot());
      return true;
    };
    const othersEnded = Promise.resolve(endOthers?.());
    const answer: Promise<boolean> = chain
      .enqueue(() => othersEnded.then(() => request('start', wanted, { keepalive: false })))
      .then(
        () => settle(true),
        (refusal: unknown) => (settle(false) ? Promise.reject(refusal) : false),
      );
    courseId = wanted;
    pending = answer;
    onChange(snapshot());
    return answer;
  };

  /**
   * Never fails. Waits for a start that is under way and for an earlier stop, so that the server gets them in this
   * order.
   */
  const stop = async ({ keepalive = false } = {}): Promise<void> => {
    const held = (active || pending) && courseId;
    generation += 1;
    active = false;
    pending = undefined;
    onChange(snapshot());
    await chain.enqueue(async () => held && request('stop', held, { keepalive })).catch(() => undefined);
  };

  return { start, stop, snapshot };
};
