// An attempt at the start assessment as the server stores it, and the figures that can be counted from it.

import type { LearnerProfile } from '../../src/accounts/profile/learner_profile';
import type { AssessmentDomain, AssessmentResult } from '../../src/core/learning/assessment_result';
import { recordsOfKind, type Owner } from '../core/records';
import type { Store } from '../core/store';
import { itemOf } from './bank/bank';
import type { Outcome } from './own_band';

export const GROUP_SIZE = 4;
export const OPTION_IDS = ['a', 'b', 'c', 'd'];
export const UNSURE = 'unsure';

/** The number of right answers that passes a group. */
const PASSED = 3;

/** One question as the learner saw it. */
export interface Task {
  itemId: string;
  /** For each option on the screen, its place in the bank's list. */
  order: number[];
  /** Option ids, or "unsure". */
  first?: string;
  supported?: string;
  familiar?: boolean;
  /** When the current hearing began. Absent when none is open. */
  playingSince?: number;
  heard?: boolean;
  /** The first hearing was cut off. */
  interrupted?: boolean;
  replayed?: boolean;
  done?: boolean;
}

/** Questions of one band that were chosen together: one for a step of the search, or a full group. */
export interface Group {
  domain: AssessmentDomain;
  band: number;
  tasks: Task[];
}

export interface Attempt {
  id: string;
  revision: number;
  createdAt: string;
  profile: Partial<LearnerProfile> & { revision: number };
  /** The place of the right option in each question. */
  keyPlaces: number[];
  /** The groups that have begun. The last is the current one. */
  groups: Group[];
  /** The ids of the operations that have been carried out. */
  operationIds: string[];
  abandoned?: boolean;
  completion?: { completedAt: string; result: AssessmentResult };
}

export const attemptRecords = recordsOfKind<Attempt>('assessment-attempt');

/** Oldest first. */
export const attemptsOf = (store: Store, owner: Owner): Attempt[] =>
  attemptRecords(store, owner)
    .entries()
    .map(([, attempt]) => attempt);

export const isOpen = ({ abandoned, completion }: Attempt) => !abandoned && !completion;

export const completedAssessments = (attempts: Attempt[]) =>
  attempts.flatMap(({ id, completion }) => (completion ? { id, ...completion } : []));

export const groupsIn = ({ groups }: Attempt, domain: AssessmentDomain) =>
  groups.filter((group) => group.domain === domain);

export const isFull = ({ tasks }: Group) => tasks.length === GROUP_SIZE;

export const tasksOf = (groups: Group[]) => groups.flatMap(({ tasks }) => tasks);

export const currentTask = ({ groups }: Attempt) => tasksOf(groups).find(({ done }) => !done);

export const optionTexts = ({ itemId, order }: Task) => order.map((place) => itemOf(itemId).options[place]!);

export const isRight = ({ order }: Task, selected = '') => order[OPTION_IDS.indexOf(selected)] === 0;

/** The reason why the answer does not count. Empty if it does. */
export const exclusionOf = ({ first, familiar, interrupted }: Task): string => {
  if (first === undefined) return 'audio-unavailable';
  if (familiar) return 'familiar';
  return interrupted ? 'audio-interrupted' : '';
};

export const tally = (tasks: Task[]) => {
  const counted = tasks.filter((task) => !exclusionOf(task));
  return { valid: counted.length, correct: counted.filter((task) => isRight(task, task.first)).length };
};

export const outcomesOf = (groups: Group[]): Outcome[] =>
  groups.flatMap(({ band, tasks }) =>
    tasks.filter((task) => !exclusionOf(task)).map((task): Outcome => [band, isRight(task, task.first)]),
  );

/** The band of each group that was passed, so a band may come up twice. */
export const passedBands = (groups: Group[]) =>
  groups.filter((group) => tally(group.tasks).correct >= PASSED).map(({ band }) => band);

/** The part of the learner's profile that is about assessments. */
export const assessmentStanding = (store: Store, owner: Owner) => {
  const attempts = attemptsOf(store, owner);
  const latest = completedAssessments(attempts).at(-1);
  return {
    latestResult: latest?.result ?? null,
    latestCompletedAssessment: latest ?? null,
    pendingAttempt: attempts.findLast(isOpen)?.id ?? null,
  };
};
