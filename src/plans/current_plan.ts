// The plan of whoever is learning now: what it depends on, how far it has come, what comes next, and playing a task.

import { isCompletedCourse } from '../accounts/progress/completion';
import type { Course } from '../catalogue/course';
import type { ClickRule } from '../core/clicks';
import { ownerMark } from '../core/late_answers';
import { catalogCourse } from '../core/learning/courses';
import { playbackProgressTime } from '../core/learning/progress_merge';
import { leftLessons } from '../core/learning/resume_positions';
import { go } from '../core/routing/router';
import { sourceAccountId } from '../core/session/account_session';
import { browserLearnerId } from '../core/session/learner_scope';
import { v3Enabled } from '../core/shell/appearance';
import { render } from '../core/signals';
import { state } from '../core/state';
import { deviceStorage } from '../core/storage/storage';
import { closeRetainedPlayer } from '../source_player/retained_player';
import {
  isFinished,
  openCourseIds,
  planCourses,
  planProgress,
  wasDeclined,
  type ActionPlan,
  type PlanBasis,
} from './action_plan';
import { nextEpisode, type NextEpisode } from './next_episode';
import type { ActionPlanOptions } from './plan_screen';
import { latestActionPlan, openActionPlan, readActionPlan, writeActionPlan, type PlanOwner } from './plan_storage';
import { storedPlan } from './stored_plan';

/** How far the action plan has come, in tasks. */
export interface TodayPlanSummary {
  completed: number;
  total: number;
  /** The planned courses that can be studied. */
  courseIds: readonly string[];
  /** Those of them on which no task is left. */
  doneIds: readonly string[];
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

/** The older interface has a course list of its own. */
const shownCourses = (): readonly Course[] => (v3Enabled() ? (state.v3Catalog ?? []) : state.courses);

const planBasis = (): PlanBasis => {
  const [result, profile] = [state.v3Profile?.latestResult, state.v3Profile?.profile];
  return { courses: planCourses(shownCourses()), result, profile, isComplete: isCompletedCourse };
};

export const storedActionPlan = (): ActionPlan | undefined => {
  const [storage, owner, profile] = [deviceStorage(), planOwner(), state.v3Profile];
  if (!state.authed || !owner.account) return undefined;
  return (
    readActionPlan(storage, owner, profile?.latestResult, profile?.latestCompletedAssessment) ??
    latestActionPlan(storage, owner)
  );
};

/** Makes or refills the plan of the newest result: 今天 and 课程进度 need it even if the learner never opens it. */
export const startActionPlan = (): void => {
  // From its shorter course list another plan would come.
  if (!v3Enabled()) return;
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

export const todayPlan = (plan = storedActionPlan()): TodayPlanSummary | undefined => {
  if (!plan) return undefined;
  const basis = planBasis();
  const { completed, total } = planProgress(plan, basis);
  const courseIds = openCourseIds(plan, basis);
  const doneIds = courseIds.filter((id) => isFinished(plan, id, basis));
  return total > 0 ? { completed, total, courseIds, doneIds } : undefined;
};

/** What the learner has taken out of the plan, or exchanged, and not played since. */
const declinedIds = ({ archived }: Pick<ActionPlan, 'archived'>): string[] =>
  archived
    .filter(
      (entry) => wasDeclined(entry) && playbackProgressTime(state.progress[entry.courseId]) <= Date.parse(entry.at),
    )
    .map(({ courseId }) => courseId);

/** The episode that every page offers next. */
export const currentNextEpisode = (stored = storedActionPlan()): NextEpisode | undefined => {
  const { authed, progress, v3Profile, v3SourceAccounts: sourceAccounts } = state;
  const declined = stored ? declinedIds(stored) : [];
  const courses = shownCourses().filter(({ id }) => !declined.includes(id));
  const learner = browserLearnerId();
  const plan = stored && todayPlan(stored);
  const { placementResult, personalPlan } = storedPlan();
  return nextEpisode({
    courses,
    progress,
    profile: v3Profile?.profile,
    result: v3Profile?.latestResult,
    assessedAt: v3Profile?.latestCompletedAssessment?.completedAt,
    placed: placementResult,
    // A learner without a start assessment may have the plan of a listening placement.
    plannedIds: (plan ?? personalPlan)?.courseIds,
    tickedIds: plan?.doneIds,
    left: authed ? leftLessons(deviceStorage(), { courses, progress, sourceAccounts, learner }) : undefined,
  });
};
