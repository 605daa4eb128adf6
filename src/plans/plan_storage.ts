// Action plans on the device: one record for each account, learner and assessment result.

import { joinedArchive } from '../accounts/cloud/plan_versions';
import { isIntegerWithin } from '../core/learning/assessment_result';
import { asIds, asList, asRecord, asText, isOneOf, isText, memberOf } from '../core/values/outside';
import { compareCodes } from '../core/values/lists';
import { flag, text } from '../core/values/readers';
import { readStored, storedKeys, writeStored } from '../core/storage/storage';
import { recordKey } from '../core/storage/storage_keys';
import {
  ACTION_PLAN_VERSION,
  emptyActionPlan,
  PLAN_PAGES,
  seedRecommendedPlan,
  succeedActionPlan,
  withEarlierWork,
  withCourses,
  type ActionPlan,
  type PlanArchiveEntry,
  type PlanBasis,
  type PlanCourseWork,
} from './action_plan';
import type { OptionalAssessment, PlanAssignment } from './recommendations';
import { PLAN_STAGES, TASK_IDS } from './stage_tasks';
import { clampTarget, PLAN_SUPPORTS, type OptionalResult } from './starting_point';

export const PLAN_NOT_SAVED = '本机未能保存，请释放存储空间后重试。';

export interface PlanOwner {
  account?: string;
  learner?: string;
}

const actionPlanStorageKey = ({ account, learner }: PlanOwner, resultId: string) =>
  recordKey('bcnActionPlanV1', [account || 'guest', learner || 'self'], resultId);

const readTime = (value: unknown) => (isText(value) && !Number.isNaN(Date.parse(value)) ? value : undefined);

const byTask = <Value>(stored: unknown, read: (value: unknown) => Value | undefined) =>
  Object.fromEntries(
    TASK_IDS.map((taskId) => [taskId, read(asRecord(stored)[taskId])] as const).filter(
      ([, value]) => value !== undefined,
    ),
  );

const readWork = (stored: unknown): PlanCourseWork => {
  const { done, notes, opened, chosenAt } = asRecord(stored);
  return {
    // A mark that was taken back stays as such, so that none of an earlier plan takes its place.
    done: byTask(done, flag),
    // A note that was joined from those of two devices may be longer than one can be typed.
    notes: byTask(notes, text),
    opened: byTask(opened, readTime),
    chosenAt: readTime(chosenAt),
  };
};

const readAssignment = (courseId: string, stored: unknown): PlanAssignment | null => {
  const { reviewId, clipId, target, support, reason } = asRecord(stored);
  if (!isText(reviewId) || !isText(clipId)) return null;
  return {
    courseId,
    reviewId: reviewId.slice(0, 120),
    clipId: clipId.slice(0, 120),
    target: isIntegerWithin(target, -Infinity) ? clampTarget(target) : 0,
    support: isOneOf(PLAN_SUPPORTS, support) ? support : 'guided',
    reason: asText(reason).slice(0, 500),
  };
};

const isCourseId = (id: string): boolean => id.length >= 1 && id.length <= 240;

const readArchiveEntry = (stored: unknown): PlanArchiveEntry[] => {
  const { courseId, at, feedback, work, assignment } = asRecord(stored);
  if (!isText(courseId) || !isText(at)) return [];
  const kept = { work: readWork(isCourseId(courseId) && work), assignment: readAssignment(courseId, assignment) };
  return [{ courseId, at, feedback: asText(feedback), ...kept }];
};

/** Undefined for a record that is no plan of this version and result. */
const normalizeActionPlan = (value: unknown, empty: ActionPlan): ActionPlan | undefined => {
  const stored = asRecord(value);
  if (stored.version !== ACTION_PLAN_VERSION || stored.resultId !== empty.resultId) return undefined;
  const courseIds = asIds(stored.courseIds).filter(isCourseId);
  const { version, assignments } = asRecord(stored.recommendations);
  const activeCourse = isOneOf(courseIds, stored.activeCourse) ? stored.activeCourse : '';
  const page = isOneOf(PLAN_PAGES, stored.uiPage) ? stored.uiPage : empty.uiPage;
  const plan = {
    ...empty,
    recommendations: { version: asText(version).slice(0, 80), assignments: {} },
    archived: joinedArchive(asList(stored.archived).flatMap(readArchiveEntry)),
    activeCourse,
    activeStage: PLAN_STAGES.find(({ id }) => id === stored.activeStage)?.id ?? empty.activeStage,
    uiPage: page === 'tasks' && !activeCourse ? 'stage' : page,
    updatedAt: readTime(stored.updatedAt) ?? null,
  };
  const planned = courseIds.map((courseId) => ({
    courseId,
    work: readWork(memberOf(stored.work, courseId)),
    assignment: readAssignment(courseId, memberOf(assignments, courseId)),
  }));
  return withCourses(plan, planned);
};

export const readActionPlan = (
  storage: Storage,
  owner: PlanOwner,
  result: OptionalResult,
  completed?: OptionalAssessment,
): ActionPlan | undefined => {
  const empty = emptyActionPlan(result, completed);
  const key = actionPlanStorageKey(owner, empty.resultId);
  return readStored(storage, key, (value) => normalizeActionPlan(value, empty));
};

/** All plans of the learner. The one that was worked with last stands at the end. */
const storedActionPlans = (storage: Storage, owner: PlanOwner): ActionPlan[] => {
  const family = actionPlanStorageKey(owner, '');
  return storedKeys(storage)
    .filter((key) => key.startsWith(family))
    .flatMap((key) => {
      const resultId = decodeURIComponent(key.slice(family.length));
      const empty = { ...emptyActionPlan(undefined), resultId };
      return readStored(storage, key, (value) => normalizeActionPlan(value, empty)) ?? [];
    })
    .sort((one, other) => compareCodes(one.updatedAt ?? '', other.updatedAt ?? ''));
};

/** The plan that the learner worked with last, whichever result it was made for. */
export const latestActionPlan = (storage: Storage, owner: PlanOwner): ActionPlan | undefined =>
  storedActionPlans(storage, owner).pop();

/**
 * The plan of a result. A stored one is refilled if nothing can be done in it. Without one, a new plan takes over from the
 * learner's last. `plan` is `stored` itself where nothing has changed.
 */
export const openActionPlan = (
  storage: Storage,
  owner: PlanOwner,
  basis: PlanBasis,
  completed?: OptionalAssessment,
): { stored?: ActionPlan; plan: ActionPlan } => {
  // Whatever was done since, and whenever a device opens it, the same result gives the same plan.
  const measuredAt = completed?.completedAt || undefined;
  const asOfResult = { ...basis, isComplete: (id: string) => basis.isComplete?.(id, measuredAt) === true };
  const stored = readActionPlan(storage, owner, basis.result, completed);
  const empty = emptyActionPlan(basis.result, completed);
  const earlier = storedActionPlans(storage, owner).filter(({ resultId }) => resultId !== empty.resultId);
  const plan = stored
    ? seedRecommendedPlan(stored, asOfResult)
    : succeedActionPlan(empty, earlier[earlier.length - 1], asOfResult, measuredAt);
  return { stored, plan: withEarlierWork(plan, earlier) };
};

/** Returns the plan as it was written. Throws when the storage is full. */
export const writeActionPlan = (storage: Storage, owner: PlanOwner, plan: ActionPlan, now = Date.now()): ActionPlan => {
  const written = { ...plan, updatedAt: new Date(now).toISOString() };
  writeStored(storage, actionPlanStorageKey(owner, plan.resultId), JSON.stringify(written));
  return written;
};
