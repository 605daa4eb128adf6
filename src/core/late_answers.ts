// After a wait the world may have moved on: another account, another learner, a newer request.

import { accountStateKey, browserLearnerId } from './session/learner_scope';

/** Whom a record or a piece of work was made for. */
export interface OwnerMark {
  owner: string;
  learner: string;
}

export type StillCounts = () => boolean;

export const ownerMark = (): OwnerMark => ({ owner: accountStateKey(), learner: browserLearnerId() });

export const isCurrentOwner = (mark: OwnerMark): boolean =>
  mark.owner === accountStateKey() && mark.learner === browserLearnerId();

/** Call it before a wait; afterwards the result says whether account and learner are still the same. */
export const rememberOwner = (): StillCounts => {
  const mark = ownerMark();
  return () => isCurrentOwner(mark);
};

/** Work of which only the latest counts, and only for the owner that it began with. */
export interface Turns {
  /** Begins a new turn, which outdates all earlier ones. */
  take: () => StillCounts;
  /** Joins the turn that is under way. */
  join: () => StillCounts;
  /** Outdates every turn without beginning one. */
  cancel: () => void;
}

export const createTurns = (): Turns => {
  let generation = 0;
  const join = (): StillCounts => {
    const joined = generation;
    const sameOwner = rememberOwner();
    return () => joined === generation && sameOwner();
  };
  const cancel = () => {
    generation += 1;
  };
  return {
    take: () => {
      cancel();
      return join();
    },
    join,
    cancel,
  };
};
