// How far the learner is with a route's courses: by the account's progress, and by the positions kept on this device.

import type { Course } from '../../catalogue/course';
import {
  isLearningComplete,
  playbackProgressTime,
  type ProgressEntry,
  type ProgressMap,
} from '../../core/learning/progress_merge';
import { sourceIdentity, storedSourcePosition, type SourceAccounts } from '../../core/learning/resume_positions';
import { asNumber, asText, hasKey } from '../../core/values/outside';
import { browserLearnerId } from '../../core/session/learner_scope';
import { state } from '../../core/state';
import { deviceStorage } from '../../core/storage/storage';

export interface RouteCourse extends Course {
  /** The player has kept a position on this device. If so, the next two members are set. */
  routeStarted?: true;
  routeResumeTime?: number;
  /** ISO text. */
  routeLastStudiedAt?: string;
  /** Some catalogues bring these two members themselves. */
  resumeTime?: unknown;
  contentId?: unknown;
}

interface PositionOwner {
  sourceAccounts?: SourceAccounts;
  learner?: string;
  now?: number;
}

export const routeCatalogWithHistory = (
  catalog: readonly Course[],
  storage: Pick<Storage, 'getItem'>,
  { sourceAccounts, learner, now }: PositionOwner = {},
): RouteCourse[] =>
  catalog.map((course) => {
    const position = storedSourcePosition(storage, course, sourceIdentity(sourceAccounts, course), learner);
    const time = Math.max(0, asNumber(position?.time));
    if (!position || !playbackProgressTime(position, now) || (time === 0 && !position.ended)) return course;
    return { ...course, routeStarted: true, routeResumeTime: time, routeLastStudiedAt: position.updatedAt };
  });

/** The catalogue, or a part of it, with the current learner's positions. */
export const learningRouteCatalog = (courses: readonly Course[] = state.v3Catalog ?? []): RouteCourse[] =>
  routeCatalogWithHistory(courses, deviceStorage(), {
    sourceAccounts: state.v3SourceAccounts,
    learner: browserLearnerId(),
  });

const entryOf = ({ id, contentId }: RouteCourse, progress: ProgressMap): ProgressEntry => {
  const key = hasKey(progress, id) ? id : asText(contentId);
  return (hasKey(progress, key) && progress[key]) || {};
};

export const routeCourseCompleted = (course: RouteCourse, progress: ProgressMap): boolean =>
  isLearningComplete(entryOf(course, progress));

export const routeCourseStarted = (course: RouteCourse, progress: ProgressMap): boolean => {
  const { completed, masteryCompleted, time, percent } = entryOf(course, progress);
  return (
    Boolean(course.routeStarted || completed || masteryCompleted) ||
    [time, percent, course.resumeTime].some((amount) => asNumber(amount) > 0)
  );
};
