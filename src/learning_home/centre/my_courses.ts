// The courses that the learner has started or planned, the latest first.

import { isOffered, type Course } from '../../catalogue/course';
import {
  isLearningComplete,
  playedAt,
  progressTimestamp,
  type ProgressEntry,
  type ProgressMap,
} from '../../core/learning/progress_merge';
import { hasEnded } from '../../core/learning/resume_positions';
import { asNumber } from '../../core/values/outside';
import { wasPlayed } from '../model/study_figures';
import type { RouteCourse } from '../routes/route_progress';

/**
 * Joins progress, plan and catalogue into one item per course, split into ongoing and completed.
 * Where positions kept by the player should count, withDevicePositions is applied to the progress
 * first and its result goes to buildLearningCourses. Of completed, ended and active, at most one
 * is true; planned and available are independent of them.
 */
export interface LearningCourse {
  courseId: string;
  /** Absent when the course has left the catalogue. */
  course?: Course;
  entry: ProgressEntry;
  completed: boolean;
  /** Played to its end. That alone does not complete a course. */
  ended: boolean;
  active: boolean;
  planned: boolean;
  available: boolean;
}

export const buildLearningCourses = (
  courses: readonly Course[],
  progress: ProgressMap,
  plannedIds: readonly string[] = [],
) => {
  const byId = new Map(courses.map((course) => [course.id, course]));
  const entries = new Map(Object.entries(progress));
  // An entry alone is not enough: a course that was neither played nor completed is left out here,
  // and appears only if it is planned.
  const startedIds = [...entries].flatMap(([id, entry]) => (wasPlayed(entry) || isLearningComplete(entry) ? id : []));

  const itemOf = (courseId: string): LearningCourse & { at: number } => {
    const course = byId.get(courseId);
    const entry = entries.get(courseId) ?? {};
    const completed = isLearningComplete(entry);
    const ended = !completed && hasEnded(entry);
    return {
      courseId,
      course,
      entry,
      completed,
      ended,
      active: !completed && !ended && wasPlayed(entry),
      planned: plannedIds.includes(courseId),
      available: course !== undefined && isOffered(course),
      at: playedAt(entry),
    };
  };
  // The set keeps a course that is both started and planned from appearing twice. Courses with
  // equal times keep their order, started ones before planned ones and these in the order of the
  // plan.
  const items = [...new Set([...startedIds, ...plannedIds])].map(itemOf).sort((one, other) => other.at - one.at);
  // A course played to its end but not confirmed stays among the ongoing ones.
  return {
    ongoing: items.filter(({ completed }) => !completed),
    completed: items.filter(({ completed }) => completed),
  };
};

/** An episode of which only the player has kept a position counts as started, too. */
export const withDevicePositions = (courses: readonly RouteCourse[], progress: ProgressMap): ProgressMap => {
  const merged = new Map(Object.entries(progress));
  for (const { id, routeStarted, routeResumeTime, routeLastStudiedAt } of courses) {
    if (!routeStarted) continue;
    const entry = merged.get(id) ?? {};
    // Place and time are chosen separately: the further position and the later date win. With 120
    // seconds stored on Monday and 90 on the device on Tuesday, the result is 120 seconds, dated
    // Tuesday. A started episode without any position gets 1 second.
    const isLater = progressTimestamp(entry.updatedAt) > progressTimestamp(routeLastStudiedAt);
    merged.set(id, {
      ...entry,
      time: Math.max(asNumber(entry.time), routeResumeTime || 1),
      updatedAt: isLater ? entry.updatedAt : routeLastStudiedAt,
    });
  }
  return Object.fromEntries(merged);
};
