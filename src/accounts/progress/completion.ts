// Whether a course is complete, and what is missing for it: most of it watched, most steps taken, and the learner's own
// confirmation. All code that shows or changes this asks here.

import type { Course } from '../../catalogue/course';
import { courseProgress } from '../../core/learning/courses';
import {
  createLearningMethodState,
  METHOD_STEP_IDS,
  reduceLearningMethodState,
  type LearningMethodAction,
  type LearningMethodState,
  type MethodStepId,
} from '../../core/learning/method_steps';
import { isLearningComplete, mastery, progressTimestamp, type ProgressEntry } from '../../core/learning/progress_merge';
import { stepsFor, type StudyMode } from '../../core/learning/study_steps';
import { isOnTour } from '../../core/routing/covers';
import { showToast } from '../../core/shell/toast';
import { state } from '../../core/state';
import { trySaveLocal } from '../../core/storage/persistence';
import { clamp } from '../../core/values/numbers';
import { asNumber, asRecord } from '../../core/values/outside';
import { journalSet } from '../journal/journal';
import { journalKey } from '../journal/journal_rules';
import { pushProgressToServer } from './progress_sync';

/**
 * For each study mode of the player, the step that it counts as. The learner may also confirm any of the six by hand.
 */
const stepsInPlayer: Record<StudyMode, MethodStepId> = {
  watch: 'first-listen',
  understand: 'goal-preview',
  listen: 'sentence-listen',
  read: 'shadowing-score',
  write: 'language-understanding',
  think: 'review-consolidation',
};

/** `by` is an ISO time. Old entries do not say when they were completed, and count as the earliest. */
export const isCompletedCourse = (courseId: string, by?: string): boolean => {
  const entry = state.progress[courseId];
  return isLearningComplete(entry) && !(by && progressTimestamp(entry?.completedAt) > Date.parse(by));
};

export const courseMethod = ({ id }: Pick<Course, 'id'>): LearningMethodState =>
  createLearningMethodState({ ...asRecord(state.learningMethods[id]), courseId: id });

export const courseCompletion = (course: Course) => {
  const entry = courseProgress(course) ?? {};
  const duration = asNumber(entry.duration) || (course.durationMinutes ?? 0) * 60;
  const played = asNumber(entry.watchPercent) || (duration && (asNumber(entry.time) / duration) * 100);
  const percent = clamp(played, 0, 100);
  const methodSteps = courseMethod(course).completedStepIds.length;
  const isWatched = percent >= mastery.watchPercent;
  // A song has no steps, and is complete once it was watched.
  const missingSteps = Math.max(0, Math.min(mastery.methodSteps, stepsFor(course).length) - methodSteps);
  const isComplete = isCompletedCourse(course.id);
  return {
    watchPercent: Math.round(percent),
    methodSteps,
    isWatched,
    missingSteps,
    isComplete,
    /** Only the learner's own confirmation is missing. */
    isReady: !isComplete && isWatched && missingSteps === 0,
  };
};

const storeProgress = (course: Course, changes: ProgressEntry): Promise<boolean> => {
  const entry = {
    ...courseProgress(course),
    courseId: course.id,
    methodTotal: METHOD_STEP_IDS.length,
    completionVersion: 2,
    updatedAt: new Date().toISOString(),
    ...changes,
  };
  state.progress = { ...state.progress, [course.id]: entry };
  trySaveLocal();
  return pushProgressToServer({ [course.id]: entry });
};

export const changeMethod = (course: Course, action: LearningMethodAction): void => {
  state.learningMethods[course.id] = reduceLearningMethodState(courseMethod(course), action);
};

const recordStep = (course: Course, stepId: MethodStepId, isDone: boolean): void => {
  changeMethod(course, { type: isDone ? 'complete' : 'reopen', stepId, updatedAt: new Date().toISOString() });
  journalSet(journalKey(course.id, 'step', stepId), isDone);
};

/** For a step that the learner confirms by hand. A completed course stays complete. */
export const confirmStep = (course: Course, stepId: MethodStepId, isDone: boolean): void => {
  recordStep(course, stepId, isDone);
  const { methodSteps, isComplete, isReady } = courseCompletion(course);
  void storeProgress(course, {
    methodSteps,
    masteryReady: isComplete || isReady,
    masteryCompleted: isComplete,
    completed: isComplete,
  });
};

/** For a study mode that the learner has entered. Watching counts only when most of the film has been seen. */
export const countStudyStep = (course: Course, mode: StudyMode): void => {
  if (!state.authed || isOnTour() || stepsFor(course).length === 0) return;
  const { completedStepIds } = courseMethod(course);
  const taken = [mode !== 'watch' && mode, courseCompletion(course).isWatched && ('watch' as const)];
  const fresh = taken
    .flatMap((step) => (step ? stepsInPlayer[step] : []))
    .filter((id) => !completedStepIds.includes(id));
  for (const stepId of fresh) recordStep(course, stepId, true);
  if (fresh.length > 0) trySaveLocal();
};

/** For the learner's own confirmation. Says whether the course is complete now. */
export const completeCourse = (course: Course): boolean => {
  const { isComplete, isReady, watchPercent, methodSteps } = courseCompletion(course);
  if (!isReady && !isComplete) {
    showToast('观看达到 80% 并完成至少 4 个学习步骤后，才可确认完成');
    return false;
  }
  const now = new Date().toISOString();
  void storeProgress(course, {
    watchPercent: Math.max(mastery.watchPercent, watchPercent),
    methodSteps: Math.max(mastery.methodSteps, methodSteps),
    masteryReady: true,
    masteryCompleted: true,
    completed: true,
    completedAt: courseProgress(course)?.completedAt || now,
    updatedAt: now,
  });
  showToast('本课已计入“已完成的课程”');
  return true;
};
