// The plan of whoever is learning now: what it depends on, how far it has come, and playing one of its tasks.

import { isCompletedCourse } from '../accounts/progress/completion';
import type { Course } from '../catalogue/course';
import type { ClickRule } from '../core/clicks';
import { ownerMark } from '../core/late_answers';
import { catalogCourse } from '../core/learning/courses';
import { go } from '../core/routing/router';
import { sourceAccountId } from '../core/session/account_session';
import { browserLearnerId } from '../core/session/learner_scope';
import { render } from '../core/signals';
import { state } from '../core/state';
import { deviceStorage } from '../core/storage/storage';
import { closeRetainedPlayer } from '../source_player/retained_player';
import { nextPlanTask, openCourseIds, planCourses, planProgress, type ActionPlan, type PlanBasis } from './action_plan';
import type { ActionPlanOptions } from './plan_screen';
import { latestActionPlan, openActionPlan, readActionPlan, writeActionPlan, type PlanOwner } from './plan_storage';

/** How far the action plan has come, in tasks. */
export interface TodayPlanSummary {
  completed: number;
  total: number;
  /** The planned courses that can be studied. */
  courseIds: readonly string[];
  /** The course of the next open task, while the catalogue holds it. */
  course?: Course;
}

export const planOwner = (): PlanOwner => ({ account: sourceAccountId(state.account), learner: browserLearnerId() });

/** A mounted plan screen only has to be built again when this text or the courses change. */
export const currentActionPlanScope = (): string => {
  const { v3Profile } = state;
  return JSON.stringify([
    ownerMark(),
    v3Profile?.latestCompletedAssessment?.id || v3Profile?.latestResult,
    v3Profile?.profile?.goal,
    v3Profile?.profile?.age,
  ]);
};

/** Whether a plan could tell the two catalogues apart. */
export const planSeesSameCourses = (one: readonly Course[] = [], other: readonly Course[] = []): boolean =>
  one === other ||
  (one.length === other.length &&
    one.every(({ id, contentVersion, status }, place) => {
      const twin = other[place]!;
      return id === twin.id && contentVersion === twin.contentVersion && status === twin.status;
    }));

/** Does not play a stretch that was cut from another version of the course. The redrawn plan says why. */
export const openPlanCourse: ActionPlanOptions['onOpenCourse'] = (
  courseId,
  mode,
  { startAt, endAt, contentVersion },
) => {
  const course = catalogCourse(courseId);
  if (!course || (contentVersion && contentVersion !== course.contentVersion)) return render();
  void closeRetainedPlayer();
  state.v3PlanPlayback = { ...ownerMark(), courseId, start: startAt, end: endAt };
  go('watch', `${courseId}/${mode}`);
};

const planBasis = (): PlanBasis => {
  const { v3Catalog, v3Profile } = state;
  const [result, profile] = [v3Profile?.latestResult, v3Profile?.profile];
  return { courses: planCourses(v3Catalog), result, profile, isComplete: isCompletedCourse };
};

const storedActionPlan = (): ActionPlan | undefined => {
  const [storage, owner, profile] = [deviceStorage(), planOwner(), state.v3Profile];
  if (!state.authed || !owner.account) return undefined;
  return (
    readActionPlan(storage, owner, profile?.latestResult, profile?.latestCompletedAssessment) ??
    latestActionPlan(storage, owner)
  );
};

/** Makes or refills the plan of the newest result: 今天 and 课程进度 need it even if the learner never opens it. */
export const startActionPlan = (): void => {
  const [storage, owner, basis] = [deviceStorage(), planOwner(), planBasis()];
  if (!owner.account || !basis.result || basis.courses.length === 0) return;
  const { stored, plan } = openActionPlan(storage, owner, basis, state.v3Profile?.latestCompletedAssessment);
  try {
    if (plan !== stored) writeActionPlan(storage, owner, plan);
  } catch {
    // A full device stores no plan. The plan page makes one again, and says that it cannot be stored.
  }
};

/** Opens the plan on its first page. Otherwise it opens on the page where the learner left it. */
export const planOverviewRule: ClickRule = {
  name: 'plan-overview',
  selector: '[data-plan-overview]',
  act: () => {
    const plan = storedActionPlan();
    try {
      if (plan) writeActionPlan(deviceStorage(), planOwner(), { ...plan, uiPage: 'journey' });
    } catch {
      // A full device cannot store the change of page, so the plan opens where it was.
    }
    go('my-plan');
  },
};

export const todayPlan = (): TodayPlanSummary | undefined => {
  const plan = storedActionPlan();
  if (!plan) return undefined;
  const basis = planBasis();
  const { completed, total } = planProgress(plan, basis);
  if (total === 0) return undefined;
  const next = nextPlanTask(plan, basis);
  return {
    completed,
    total,
    courseIds: openCourseIds(plan, basis),
    course: next ? catalogCourse(next.courseId) : undefined,
  };
};
