// Turns the positions that a player saves into entries of the learner's progress, by which they reach other devices.

import {
  currentProgressSync,
  noteCourseHeard,
  persistPlaybackProgress,
  pushProgressToServer,
} from '../accounts/progress/progress_sync';
import type { Course } from '../catalogue/course';
import {
  mergeLearningMilestones,
  playbackProgressTime,
  type ProgressEntry,
  type ProgressMap,
} from '../core/learning/progress_merge';
import {
  currentPosition,
  isBedtimePlace,
  isValidPosition,
  legacyMagazinePosition,
  newerPosition,
  savedCourseProgress,
  savedTime,
  sourceIdentity,
  storedSourcePosition,
  type Position,
} from '../core/learning/resume_positions';
import { asNumber } from '../core/values/outside';
import { sourceAccountId } from '../core/session/account_session';
import { browserLearnerId } from '../core/session/learner_scope';
import { v3Enabled } from '../core/shell/appearance';
import { state } from '../core/state';
import { deviceStorage } from '../core/storage/storage';

/** When the lesson was left that bedtime listening goes on with. An episode that was played to its end is none. */
const lessonBefore = (entry: ProgressEntry = {}): string | undefined => {
  if (savedTime(entry) === 0) return undefined;
  return isBedtimePlace(entry) ? entry.lessonAt : entry.updatedAt || entry.lastViewedAt;
};

/** Says whether the position was taken. It has to be valid, and its time must not lie in the future. */
const storeSourcePlayback = (progress: ProgressMap, course: Course, position: Position): boolean => {
  const playedAt = playbackProgressTime(position);
  if (!isValidPosition(position) || !playedAt) return false;

  const previous = savedCourseProgress(progress, course);
  const { duration } = position;
  const time = Math.min(position.time, duration);
  const updatedAt = new Date(playedAt).toISOString();
  // The entry keeps its bookkeeping, so that the changed content counts as not sent yet.
  const canonical = progress[course.id] ?? {};
  progress[course.id] = {
    ...mergeLearningMilestones(canonical, previous),
    courseId: course.id,
    revision: canonical.revision ?? 0,
    time,
    duration,
    watchPercent: Math.max(asNumber(canonical.watchPercent), asNumber(previous?.watchPercent), (time / duration) * 100),
    updatedAt,
    ...(isBedtimePlace(position) && { bedtimeAt: updatedAt, lessonAt: lessonBefore(previous) }),
  };
  return true;
};

const saveAndSend = (): void => {
  persistPlaybackProgress();
  void pushProgressToServer();
};

const magazinePosition = ({ id }: Course, storage = deviceStorage(), learner = browserLearnerId()) =>
  legacyMagazinePosition(storage, id, sourceAccountId(state.account), learner);

/** What the account knows of the course, besides the position that the player stores itself. */
export const sourceCloudPosition = (course: Course): Position | undefined =>
  newerPosition<Position>(savedCourseProgress(state.progress, course), magazinePosition(course));

export const saveSourceCloudProgress = (course: Course, position: Position): void => {
  if (currentProgressSync() && storeSourcePlayback(state.progress, course, position)) saveAndSend();
};

/** For playing that does not move the place. */
export const noteSourceHeard = (course: Course): void => {
  if (currentProgressSync()) noteCourseHeard(savedCourseProgress(state.progress, course)?.courseId ?? course.id);
};

/** Says whether the progress has changed by the position. */
export const takeInPosition = (progress: ProgressMap, course: Course, position: Position): boolean =>
  currentPosition(savedCourseProgress(progress, course), position) === position &&
  storeSourcePlayback(progress, course, position);

/**
 * Takes in what was played on this device without reaching the progress. Only after the server's copy has come can it
 * tell what is new.
 */
export const restoreScopedPlaybackRecords = (courses: readonly Course[] = state.v3Catalog ?? []): void => {
  if (!v3Enabled() || !currentProgressSync()?.loaded) return;
  const storage = deviceStorage();
  const learner = browserLearnerId();
  const takeIn = (course: Course) => {
    const local = storedSourcePosition(storage, course, sourceIdentity(state.v3SourceAccounts, course), learner);
    const position = newerPosition(local, magazinePosition(course, storage, learner));
    return position && asNumber(position.time) > 0 && takeInPosition(state.progress, course, position);
  };
  if (courses.filter(takeIn).length > 0) saveAndSend();
};
