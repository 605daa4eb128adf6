// An attempt at the start assessment as the server keeps it, and what can be counted in it.

import type { LearnerProfile } from '../../src/accounts/profile/learner_profile';
import type { AssessmentDomain, AssessmentResult } from '../../src/core/learning/assessment_result';
import { recordsOfKind, type Owner } from '../core/records';
import type { Store } from '../core/store';
import { itemOf } from './bank/bank';
import type { Outcome } from './own_band';

export const GROUP_SIZE = 4;
export const OPTION_IDS = ['a', 'b', 'c', 'd'];
export const UNSURE = 'unsure';

/** So many right answers pass a group. */
const PASSED = 3;

/** One question as it was put to the learner. */
export interface Task {
  itemId: string;
  /** For each option on the screen, its place in the bank's list. */
  order: number[];
  /** Option ids, or "unsure". */
  first?: string;
  supported?: string;
  familiar?: boolean;
  /** When the hearing began that has not been closed yet. */
  playingSince?: number;
  heard?: boolean;
  /** The first hearing broke off. */
  interrupted?: boolean;
  replayed?: boolean;
  done?: boolean;
}

/** Questions of one band that were drawn together: a single step of the search for a band, or a full group. */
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
  /** Where the right option stands in each of the questions. */
  keyPlaces: number[];
  /** Those that have begun, the current one last. */
  groups: Group[];
  /** The operations that have been carried out on it. */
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

/** Empty for an answer that counts. */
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

/** A band stands in the list once for each of its groups that was passed. */
export const passedBands = (groups: Group[]) =>
  groups.filter((group) => tally(group.tasks).correct >= PASSED).map(({ band }) => band);

/** What the learner's profile says of the assessments. */
export const assessmentStanding = (store: Store, owner: Owner) => {
  const attempts = attemptsOf(store, owner);
  const latest = completedAssessments(attempts).at(-1);
  return {
    latestResult: latest?.result ?? null,
    latestCompletedAssessment: latest ?? null,
    pendingAttempt: attempts.findLast(isOpen)?.id ?? null,
  };
};
