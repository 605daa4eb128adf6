// After a wait the world may have moved on: another account, another learner, a newer request, a change.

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

/**
 * The requests about one record or list, which every answer brings whole. Each takes a mark before it is sent. Called once,
 * when the answer has come, the mark says whether that may replace what is held.
 */
export interface AnswerOrder {
  read: () => StillCounts;
  /** For a request that changes something. */
  change: () => StillCounts;
}

/**
 * Answers come in any order, and an older one would undo what the learner has done since. Of two changes at a time, nobody
 * can tell which was carried out first, so either answer may lack the other's change. `readAnew` then settles it.
 */
export const createAnswerOrder = (readAnew: () => unknown): AnswerOrder => {
  let clock = 0;
  /** An answer to what was asked for before this may lack something that is held. */
  let heldSince = 0;
  let latestChange = 0;
  const mark = (isNewest: (askedAt: number) => boolean): StillCounts => {
    const askedAt = (clock += 1);
    const sameOwner = rememberOwner();
    return () => sameOwner() && isNewest(askedAt);
  };
  return {
    read: () =>
      mark((askedAt) => {
        if (askedAt < heldSince) return false;
        heldSince = askedAt;
        return true;
      }),
    change: () =>
      mark((askedAt) => {
        const wasOvertaken = askedAt < heldSince;
        // A service may answer a question that came later before it has carried out the change.
        heldSince = clock + 1;
        if (wasOvertaken) readAnew();
        if (askedAt < latestChange) return false;
        latestChange = askedAt;
        return true;
      }),
  };
};
