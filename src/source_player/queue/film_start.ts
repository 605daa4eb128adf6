// Whether a film that the play queue or the home page plays goes on where it was left, or begins again.

import { catalogCourse, courseById } from '../../core/learning/courses';
import { isLearningComplete } from '../../core/learning/progress_merge';
import {
  currentPosition,
  isNearlyOver,
  savedCourseProgress,
  sourceIdentity,
  storedSourcePosition,
} from '../../core/learning/resume_positions';
import { browserLearnerId } from '../../core/session/learner_scope';
import { state } from '../../core/state';
import { deviceStorage } from '../../core/storage/storage';
import { sourceCloudPosition } from '../playback_progress';

/** A queue passes over no film: one that was heard nearly to its end would play a few seconds only. */
export const beginsAgain = (courseId: string): boolean => {
  const course = catalogCourse(courseId) ?? courseById(courseId);
  if (!course) return false;
  if (isLearningComplete(savedCourseProgress(state.progress, course))) return true;
  const identity = sourceIdentity(state.v3SourceAccounts, course);
  const device = storedSourcePosition(deviceStorage(), course, identity, browserLearnerId());
  return isNearlyOver(currentPosition(sourceCloudPosition(course), device));
};
