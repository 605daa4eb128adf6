// The learn page's permission to play, of which an account has only so many at a time.

import { createRequestChain } from '../../request_chain';

export interface LeaseSnapshot {
  /** Raised by every stop. An answer for an older generation is void. */
  generation: number;
  /** Of the last start. */
  courseId: string;
  active: boolean;
  pending: boolean;
}

interface LeaseHooks {
  /** Ends the other players. A start goes out once their leases have been given back. */
  endOthers?: () => Promise<unknown> | undefined;
  /** Fails with the server's refusal. */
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

  /** Says whether the lease is held; no when a stop or another start has overtaken this one. */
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

  /** Never fails. A start that is under way reaches the server first, and an earlier stop is waited for too. */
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
