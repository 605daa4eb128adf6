// The action plan: a learner's round of courses for one assessment result. Every change returns a new plan; one that
// is refused throws an error whose message is for the learner.

import { joinedArchive } from '../accounts/cloud/plan_versions';
import type { Course } from '../catalogue/course';
import { isOfferedAtSource } from '../catalogue/media_address';
import { remembered } from '../core/values/lazy';
import { hasKey, isFilled } from '../core/values/outside';
import { isRecommendable, type PlanProfile } from './plan_content';
import {
  effortOf,
  recommendPlanCourses,
  resolvePlanRecommendation,
  resultPlanId,
  type OptionalAssessment,
  type PlanAssignment,
  type PlanFeedback,
  type RecommendationOptions,
} from './recommendations';
import { PLAN_REVIEW_VERSION } from './reviewed_clips';
import { PLAN_STAGES, TASK_IDS, taskIdsOf, type StageId, type TaskId } from './stage_tasks';
import { clampTarget, practiceStartingPoint, type OptionalResult } from './starting_point';

export const ACTION_PLAN_VERSION = 1;
const COURSE_LIMIT = 12;
export const NOTE_LENGTH = 1500;
const ARCHIVE_LIMIT = 100;

export const PLAN_PAGES = ['journey', 'stage', 'picker', 'tasks'] as const;
export type PlanPage = (typeof PLAN_PAGES)[number];

export interface PlanCourseWork {
  done: Partial<Record<TaskId, boolean>>;
  notes: Partial<Record<TaskId, string>>;
  /** ISO times. */
  opened: Partial<Record<TaskId, string>>;
  /** ISO time of the learner's choice. Absent for a course that the app has filled in. */
  chosenAt?: string;
}

/** A course that has left the plan, with all that the learner had done on it. */
export interface PlanArchiveEntry {
  courseId: string;
  /** ISO time. */
  at: string;
  /**
   * "removed", or the feedback for which the course was exchanged, or "replaced" when a new result has replaced the
   * whole plan.
   */
  feedback: string;
  work: PlanCourseWork;
  assignment: PlanAssignment | null;
}

/** Course ids come from the server and may even be "__proto__", so the records by id are never assigned to. */
export interface ActionPlan {
  version: typeof ACTION_PLAN_VERSION;
  resultId: string;
  courseIds: string[];
  /** One entry for each planned course. */
  work: Readonly<Record<string, PlanCourseWork>>;
  recommendations: { version: string; assignments: Readonly<Record<string, PlanAssignment>> };
  /** One entry for each course, oldest first. */
  archived: PlanArchiveEntry[];
  activeCourse: string;
  activeStage: StageId;
  uiPage: PlanPage;
  updatedAt: string | null;
}

export interface PlanTaskRef {
  stage: StageId;
  courseId: string;
  taskId: TaskId;
}

/** What a plan is made from. `courses` are those of `planCourses`. */
export interface PlanBasis {
  courses: readonly Course[];
  result?: OptionalResult;
  profile?: PlanProfile;
  /** Whether the learner has completed the course, if need be by an ISO time. All tasks on it then count as done. */
  isComplete?: (courseId: string, by?: string) => boolean;
  /** The courses that a listening placement has planned, in order; absent without a placement. */
  placedCourseIds?: readonly string[];
}

const emptyWork = (): PlanCourseWork => ({ done: {}, notes: {}, opened: {} });

export const emptyActionPlan = (result: OptionalResult, completed?: OptionalAssessment): ActionPlan => ({
  version: ACTION_PLAN_VERSION,
  resultId: resultPlanId(result, completed),
  courseIds: [],
  work: {},
  recommendations: { version: '', assignments: {} },
  archived: [],
  activeCourse: '',
  activeStage: 'prepare',
  uiPage: 'journey',
  updatedAt: null,
});

export const isPlannable = (course: Course): boolean => isOfferedAtSource(course) && isRecommendable(course);

const plannableCourses = remembered((courses: readonly Course[]) => courses.filter(isPlannable));

export const planCourses = (courses: readonly Course[] = []): readonly Course[] => plannableCourses(courses);

export const workOn = ({ work }: ActionPlan, courseId: string): PlanCourseWork =>
  (hasKey(work, courseId) && work[courseId]) || emptyWork();

export const assignmentOf = ({ recommendations: { assignments } }: ActionPlan, courseId: string) =>
  hasKey(assignments, courseId) ? assignments[courseId] : undefined;

/** Sets the mark, the note or the open time of one task of the active course. */
export const recordWork = <Kind extends 'done' | 'notes' | 'opened'>(
  plan: ActionPlan,
  kind: Kind,
  taskId: TaskId,
  value: PlanCourseWork[Kind][TaskId],
): ActionPlan => {
  const work = workOn(plan, plan.activeCourse);
  const changed = { ...work, [kind]: { ...work[kind], [taskId]: value } };
  return { ...plan, work: { ...plan.work, [plan.activeCourse]: changed } };
};

type PlannedCourse = Pick<PlanArchiveEntry, 'courseId' | 'work' | 'assignment'>;

const plannedCourses = (plan: ActionPlan): PlannedCourse[] =>
  plan.courseIds.map((courseId) => ({
    courseId,
    work: workOn(plan, courseId),
    assignment: assignmentOf(plan, courseId) ?? null,
  }));

export const withCourses = (plan: ActionPlan, planned: PlannedCourse[]): ActionPlan => ({
  ...plan,
  courseIds: planned.map(({ courseId }) => courseId),
  work: Object.fromEntries(planned.map(({ courseId, work }) => [courseId, work])),
  recommendations: {
    ...plan.recommendations,
    assignments: Object.fromEntries(
      planned.flatMap(({ courseId, assignment }) => (assignment ? [[courseId, assignment]] : [])),
    ),
  },
});

const archiveEntry = ({ archived }: ActionPlan, courseId: string): PlanArchiveEntry | undefined =>
  archived.find((entry) => entry.courseId === courseId);

/** A course that returns to the plan brings along what the learner has done on it. */
const assigned = (plan: ActionPlan, assignment: PlanAssignment): PlannedCourse => ({
  courseId: assignment.courseId,
  work: archiveEntry(plan, assignment.courseId)?.work ?? emptyWork(),
  assignment,
});

/** The clock of the device that wrote the `earlier` time may be ahead of this one. */
const timeAfter = (earlier: string | undefined, now: number): string =>
  new Date(Math.max(now, (Date.parse(earlier ?? '') || 0) + 1)).toISOString();

/** Other devices may have taken the course out. They let it come back only when it was chosen later. */
const chosen = (plan: ActionPlan, course: PlannedCourse, now: number): PlannedCourse => ({
  ...course,
  work: { ...course.work, chosenAt: timeAfter(archiveEntry(plan, course.courseId)?.at, now) },
});

/** What was done on the courses has come along, so it is no earlier record any more. */
const withoutReturned = ({ archived }: ActionPlan, returned: PlannedCourse[]): PlanArchiveEntry[] =>
  archived.filter((entry) => returned.every(({ courseId }) => courseId !== entry.courseId));

const wasRemoved = ({ feedback }: PlanArchiveEntry): boolean => feedback === 'removed';

export const wasDeclined = ({ feedback }: PlanArchiveEntry): boolean => feedback !== 'replaced';

export const isFinished = (plan: ActionPlan, courseId: string, basis: PlanBasis): boolean =>
  TASK_IDS.every((taskId) => isDone(plan, { courseId, taskId }, basis));

/**
 * A course that was in the plan before comes back with its marks and notes, and with its recommendation if that still
 * holds.
 */
export const selectPlanCourse = (
  plan: ActionPlan,
  courseId: string,
  basis: PlanBasis,
  now = Date.now(),
): ActionPlan => {
  const course = basis.courses.find(({ id }) => id === courseId);
  if (!course) throw new Error('本期内容已不可用，请重新选课。');
  if (plan.courseIds.includes(courseId)) return { ...plan, activeCourse: courseId };
  const unfinished = plan.courseIds.filter((id) => !isFinished(plan, id, basis));
  if (unfinished.length >= COURSE_LIMIT) throw new Error('这一轮先选最多 12 期，完成后再开始下一轮。');
  const { work = emptyWork(), assignment }: Partial<PlanArchiveEntry> = archiveEntry(plan, courseId) ?? {};
  const holds = assignment && resolvePlanRecommendation(course, assignment, basis.profile);
  const added = chosen(plan, { courseId, work, assignment: holds ? assignment : null }, now);
  const archived = withoutReturned(plan, [added]);
  return { ...withCourses(plan, [...plannedCourses(plan), added]), archived, activeCourse: courseId };
};

/** Moves a planned course into the archive, and puts its successors, if any, in its place. */
const retire = (
  plan: ActionPlan,
  courseId: string,
  feedback: string,
  now: number,
  successors: PlannedCourse[] = [],
) => {
  const planned = plannedCourses(plan);
  const retired = planned.splice(plan.courseIds.indexOf(courseId), 1, ...successors);
  const entries = retired.map((course) => ({ ...course, feedback, at: timeAfter(course.work.chosenAt, now) }));
  const archived = joinedArchive([...withoutReturned(plan, successors), ...entries]);
  return { ...withCourses(plan, planned), archived };
};

export const removePlanCourse = (plan: ActionPlan, courseId: string, now = Date.now()): ActionPlan => {
  if (!plan.courseIds.includes(courseId)) return plan;
  if (plan.archived.length >= ARCHIVE_LIMIT) throw new Error('本轮保留的记录较多，请先完成本轮学习。');
  const rest = retire(plan, courseId, 'removed', now);
  return {
    ...rest,
    activeCourse: plan.activeCourse === courseId ? (rest.courseIds[0] ?? '') : plan.activeCourse,
    uiPage: plan.uiPage === 'tasks' ? 'stage' : plan.uiPage,
  };
};

const withRecommended = (plan: ActionPlan, rows: PlanAssignment[]): ActionPlan => {
  const stamped = { ...plan, recommendations: { ...plan.recommendations, version: PLAN_REVIEW_VERSION } };
  const added = rows.map((row) => assigned(plan, row));
  return {
    ...withCourses(stamped, [...plannedCourses(plan), ...added]),
    archived: withoutReturned(plan, added),
    activeCourse: rows[0]?.courseId ?? plan.activeCourse,
  };
};

/** Leaves out completed courses, since a plan is about what comes next. */
const recommendOpenCourses = (
  { courses, result, profile, isComplete }: PlanBasis,
  { exclude = [], ...options }: RecommendationOptions = {},
): PlanAssignment[] => {
  const completed = courses.flatMap(({ id }) => (isComplete?.(id) ? id : []));
  return recommendPlanCourses(courses, result, profile, { ...options, exclude: [...exclude, ...completed] });
};

/**
 * Fills a plan in which nothing can be done, because it is empty or its courses no longer suit a learner who has grown
 * older. A plan from which the learner has removed a course is never filled unasked.
 */
export const seedRecommendedPlan = (
  plan: ActionPlan,
  basis: PlanBasis,
  options?: RecommendationOptions,
): ActionPlan => {
  if (planTasks(plan, basis).length > 0 || plan.archived.some(wasRemoved)) return plan;
  const rows = recommendOpenCourses(basis, { ...options, exclude: plan.courseIds });
  return rows.length > 0 ? withRecommended(plan, rows) : plan;
};

const leftCourses = (plan: ActionPlan, at: string): PlanArchiveEntry[] =>
  plannedCourses(plan).map((course) => ({ ...course, feedback: 'replaced', at }));

/** The plan of a new result replaces the learner's last one, unless there are no courses for it. */
export const succeedActionPlan = (
  empty: ActionPlan,
  earlier: ActionPlan | undefined,
  basis: PlanBasis,
  at = new Date().toISOString(),
): ActionPlan => {
  const rows = recommendOpenCourses(basis);
  if (!earlier) return withRecommended(empty, rows);
  if (rows.length === 0) return { ...earlier, resultId: empty.resultId, uiPage: 'journey' };
  const archived = joinedArchive([...earlier.archived, ...leftCourses(earlier, at)]);
  return withRecommended({ ...empty, archived }, rows);
};

const withMissingWork = (plan: ActionPlan, record: PlanArchiveEntry): ActionPlan => {
  const { courseId, work } = record;
  const archived = archiveEntry(plan, courseId);
  const known = [workOn(plan, courseId), archived?.work ?? emptyWork()];
  const missing = (kind: 'done' | 'notes') =>
    Object.fromEntries(
      Object.entries(work[kind]).filter(([taskId, value]) => value && !known.some((own) => hasKey(own[kind], taskId))),
    );
  const [done, notes] = [missing('done'), missing('notes')];
  if (!isFilled(done) && !isFilled(notes)) return plan;
  const complete = (own: PlanCourseWork) => ({
    ...own,
    done: { ...own.done, ...done },
    notes: { ...own.notes, ...notes },
  });
  if (plan.courseIds.includes(courseId)) {
    return { ...plan, work: { ...plan.work, [courseId]: complete(workOn(plan, courseId)) } };
  }
  const entry = archived ? { ...archived, work: complete(archived.work) } : record;
  return { ...plan, archived: joinedArchive([...plan.archived.filter((one) => one !== archived), entry]) };
};

/**
 * Another device may have replaced an earlier plan before the work on it had come there. That then joins its course, or
 * the earlier records. Where two plans speak of one task, the later one holds. `earlier` is oldest first.
 */
export const withEarlierWork = (plan: ActionPlan, earlier: readonly ActionPlan[]): ActionPlan =>
  [...earlier]
    .reverse()
    .flatMap((one) => [...leftCourses(one, one.updatedAt ?? ''), ...one.archived])
    .reduce(withMissingWork, plan);

const targetShifts: Record<PlanFeedback, number> = { hard: -1, easy: 1, uninterested: 0 };

export const replaceRecommendedCourse = (
  plan: ActionPlan,
  courseId: string,
  feedback: string,
  basis: PlanBasis,
  options: RecommendationOptions = {},
): ActionPlan => {
  if (!hasKey(targetShifts, feedback) || !plan.courseIds.includes(courseId)) throw new Error('请先选择要调整的节目。');
  if (plan.archived.length >= ARCHIVE_LIMIT) {
    throw new Error('本轮已保存较多学习记录，请保留本轮记录，完成后再开始新一轮。');
  }
  const { courses, result, profile } = basis;
  const assignment = assignmentOf(plan, courseId);
  const course = courses.find(({ id }) => id === courseId);
  const current = resolvePlanRecommendation(course, assignment, profile, options.reviews);
  const [row] = recommendOpenCourses(basis, {
    ...options,
    target: clampTarget((assignment?.target ?? practiceStartingPoint(result).target ?? 0) + targetShifts[feedback]),
    feedback,
    reference: current ? effortOf(current.clip) : undefined,
    limit: 1,
    exclude: [...plan.courseIds, ...plan.archived.filter(wasDeclined).map((entry) => entry.courseId)],
  });
  if (!row) throw new Error('暂时没有符合条件的替换节目。当前课程和学习记录都已保留，可以稍后再试或自主选课。');
  const now = Date.now();
  const replaced = retire(plan, courseId, feedback, now, [chosen(plan, assigned(plan, row), now)]);
  return { ...replaced, activeCourse: row.courseId, activeStage: 'prepare', uiPage: 'tasks' };
};

export const isDone = (
  plan: ActionPlan,
  { courseId, taskId }: Omit<PlanTaskRef, 'stage'>,
  { isComplete }: Pick<PlanBasis, 'isComplete'>,
): boolean => workOn(plan, courseId).done[taskId] === true || isComplete?.(courseId) === true;

/** A course is blocked when it has left the catalogue, or when its recommendation no longer holds. */
export const isBlocked = (plan: ActionPlan, courseId: string, { courses, profile }: PlanBasis) => {
  const course = courses.find(({ id }) => id === courseId);
  const assignment = assignmentOf(plan, courseId);
  return !course || (assignment !== undefined && !resolvePlanRecommendation(course, assignment, profile));
};

export const openCourseIds = (plan: ActionPlan, basis: PlanBasis): string[] =>
  plan.courseIds.filter((courseId) => !isBlocked(plan, courseId, basis));

/** The tasks that can be done, by stage and then by course: every course is prepared before any is watched. */
export const planTasks = (plan: ActionPlan, basis: PlanBasis): PlanTaskRef[] => {
  const open = openCourseIds(plan, basis);
  return PLAN_STAGES.flatMap(({ id: stage }) =>
    open.flatMap((courseId) => taskIdsOf(stage).map((taskId) => ({ stage, courseId, taskId }))),
  );
};

export const nextPlanTask = (plan: ActionPlan, basis: PlanBasis): PlanTaskRef | null =>
  planTasks(plan, basis).find((task) => !isDone(plan, task, basis)) ?? null;

export const planProgress = (plan: ActionPlan, basis: PlanBasis) => {
  const all = planTasks(plan, basis);
  const count = (tasks: PlanTaskRef[]) => ({
    total: tasks.length,
    completed: tasks.filter((task) => isDone(plan, task, basis)).length,
  });
  const stages = PLAN_STAGES.map((stage) => ({ ...stage, ...count(all.filter((task) => task.stage === stage.id)) }));
  const open = stages.find(({ total, completed }) => total === 0 || completed < total);
  return { stages, ...count(all), nextStage: open?.id ?? 'express' };
};
