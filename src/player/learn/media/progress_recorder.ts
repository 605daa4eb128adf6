// Writes how far the episode has been played into the course's progress, and puts a new element back at that place.

import { noteCourseHeard, pushProgressToServer } from '../../../accounts/progress/progress_sync';
import type { Course } from '../../../catalogue/course';
import { courseProgress } from '../../../core/learning/courses';
import { completedMethodSteps, METHOD_STEP_IDS } from '../../../core/learning/method_steps';
import { reachesMastery, type ProgressEntry } from '../../../core/learning/progress_merge';
import { hasEnded, savedTime } from '../../../core/learning/resume_positions';
import { asNumber } from '../../../core/values/outside';
import { state } from '../../../core/state';
import { trySaveLocal } from '../../../core/storage/persistence';
import { forgetExcerpt, playsExcerpt, standsAtExcerpt } from '../../excerpt';
import { HAS_METADATA, hasDuration } from '../../media_waits';
import { continueVisit, movesPlace, visitFromPractice, wasAskedFor } from '../../watching';
import { getCurrentCues } from '../cues';
import { isLent, shownPage, waitsToPlayOn, type LearnPage } from '../shown_page';

const RECORDING_INTERVAL = 3000;
const EARLIEST_POSITION = 1;
const NEAR_ENOUGH = 0.35;
/** The element may stand a trifle before the place that it was given. */
const ROUNDING = 0.001;

/** The place in the course's progress, as this page has last read or written it. */
let knownPlace: number | undefined;

const placeOf = (course: Course): number => savedTime(courseProgress(course) ?? {});

/** The place at which the course goes on. */
export const takeSavedPlace = (course: Course): number => {
  knownPlace = courseProgress(course)?.time;
  return placeOf(course);
};

type Reached = Required<Pick<ProgressEntry, 'courseId' | 'time' | 'duration' | 'activeCue' | 'methodSteps'>>;

const advanceProgress = (stored: ProgressEntry, reached: Reached, now: Date): ProgressEntry => {
  const watchPercent = Math.max(asNumber(stored.watchPercent), Math.min(100, (reached.time / reached.duration) * 100));
  const masteryCompleted = stored.masteryCompleted === true;
  return {
    ...stored,
    ...reached,
    watchPercent,
    methodTotal: METHOD_STEP_IDS.length,
    masteryReady: masteryCompleted || reachesMastery({ ...reached, watchPercent }),
    masteryCompleted,
    completionVersion: 2,
    completed: masteryCompleted,
    updatedAt: now.toISOString(),
  };
};

const isWatched = (media: HTMLMediaElement, ended: boolean): boolean =>
  movesPlace({ practised: standsAtExcerpt(media), visit: state.visitedSentence, ended });

export const recordCourseProgress = ({ force = false, page = shownPage() } = {}): void => {
  if (!page || isLent(page) || !page.sameOwner()) return;
  const { course, media } = page;
  const time = media.currentTime;
  const duration = hasDuration(media) ? media.duration : (course.durationMinutes ?? 0) * 60;
  if (!(duration > 0 && time >= EARLIEST_POSITION)) return;
  if (!isWatched(media, hasEnded({ time, duration }))) return media.paused ? undefined : noteCourseHeard(course.id);
  if (!force && Math.abs(Date.now() - (state.lastProgressSaveAt ?? 0)) < RECORDING_INTERVAL) return;
  // A film that merely stands at its old place has nothing to report, and could outdate the place of another device.
  if (media.paused && Math.abs(time - asNumber(knownPlace, NaN)) < ROUNDING) return;

  const methodSteps = completedMethodSteps(state.learningMethods[course.id]).length;
  const reached = { courseId: course.id, time, duration, activeCue: state.activeCue, methodSteps };
  const entry = advanceProgress(state.progress[course.id] ?? {}, reached, new Date());
  state.progress = { ...state.progress, [course.id]: entry };
  state.lastProgressSaveAt = Date.now();
  knownPlace = time;
  trySaveLocal();
  void pushProgressToServer({ [course.id]: entry });
};

/** While the element waits for its address, or returns to the learner's place, its own time means nothing. */
export const isFindingPlace = (media: HTMLMediaElement): boolean =>
  !media.hasAttribute('src') || media.dataset.restorePending === 'true' || media.dataset.recoveryResumeAt !== undefined;

/** The time of the picture, which may be that of a sentence played for practice. */
export const shownTime = (media: HTMLMediaElement): number =>
  isFindingPlace(media) ? state.videoTime : media.currentTime;

/** From now on the film is watched from its own place. */
export const endSentenceVisit = (): void => {
  state.visitedSentence = undefined;
};

/** Call it when the element plays. Unless that is the excerpt, the film plays on from where the excerpt has ended. */
export const playOnFromExcerpt = ({ media, course }: LearnPage): void => {
  if (!standsAtExcerpt(media) || playsExcerpt(media)) return;
  state.visitedSentence = visitFromPractice(state.visitedSentence, media.currentTime, placeOf(course));
  forgetExcerpt(media);
};

export const noteWatchedTime = ({ media, course }: LearnPage): void => {
  if (standsAtExcerpt(media)) return;
  state.videoTime = media.currentTime;
  if (!state.visitedSentence) return;
  const sentences = getCurrentCues().filter(({ isEcho }) => !isEcho);
  state.visitedSentence = continueVisit(state.visitedSentence, media, sentences, courseProgress(course)?.time);
};

/** Brings the film from the practised sentence back to its place. */
export const returnToFilm = (media: HTMLMediaElement, time = state.videoTime): void => {
  media.pause();
  if (!media.isConnected) return;
  forgetExcerpt(media);
  state.videoTime = time;
  if (media.currentTime !== time) media.currentTime = time;
};

/** Whether another device has gone on with the course while the film was paused here. */
export const isLeftBehind = (page: LearnPage): boolean => {
  const { media, course } = page;
  const isAtRest = media.paused && !waitsToPlayOn(media) && !isLent(page);
  const isAway = standsAtExcerpt(media) || wasAskedFor(state.visitedSentence);
  return isAtRest && !isAway && courseProgress(course)?.time !== knownPlace;
};

/** Call it before the element is replaced. Only playing moves the progress, so an idle visit changes nothing. */
export const captureVideoSnapshot = (page: LearnPage): void => {
  if (!page.sameOwner() || isLent(page) || isFindingPlace(page.media) || !state.videoPlaying) return;
  noteWatchedTime(page);
  recordCourseProgress({ force: true, page });
};

export const restoreVideo = (page: LearnPage): void => {
  const { media, lifetime } = page;
  const markPending = (pending: boolean) => (media.dataset.restorePending = String(pending));
  const once = (type: string, work: () => void) => lifetime.listen(media, type, work, { once: true });

  // Read when it is needed, because the learner may choose a sentence before anything has loaded.
  const seek = (): unknown => {
    if (isLent(page) || state.videoTime <= 0) return markPending(false);
    if (media.readyState < HAS_METADATA) return once('loadedmetadata', seek);
    // Chromium 83 may never arrive when the film is sent to its place, and at once back to a sentence.
    if (playsExcerpt(media) || Math.abs(media.currentTime - state.videoTime) <= NEAR_ENOUGH) return markPending(false);
    // The learner may choose another place before this one is reached.
    const stopFollowing = lifetime.listen(media, 'seeking', () => noteWatchedTime(page));
    once('seeked', () => {
      stopFollowing();
      markPending(false);
    });
    return (media.currentTime = state.videoTime);
  };
  markPending(true);
  seek();
};
