// Brings the open course's sentences into the state, and asks again a few times for a language that is missing.

import type { Course } from '../../catalogue/course';
import { createTurns } from '../../core/late_answers';
import { after, createSlot } from '../../core/lifetime';
import { state } from '../../core/state';
import { fetchVtt } from './cue_files';
import { findCueIndexAtTime, pairCues } from './cues';

const RETRY_DELAY = 3000;
const MOST_RETRIES = 3;

const loads = createTurns();
const pendingRetry = createSlot();
/** By course id. The counts outlast the visit, so that a missing file is not asked for again and again. */
const subtitleRetryCounts = new Map<string, number>();

/** Says whether there will be a retry. */
const scheduleSubtitleRetry = (course: Course, onLoaded: () => void): boolean => {
  const made = subtitleRetryCounts.get(course.id) ?? 0;
  if (!navigator.onLine || made >= MOST_RETRIES) return false;
  subtitleRetryCounts.set(course.id, made + 1);
  pendingRetry.hold(after(RETRY_DELAY, () => void loadCues(course, onLoaded, { forceRefresh: true })));
  return true;
};

/**
 * Never fails. `onLoaded` is called after this load and after each of its retries, unless another load has replaced it.
 */
export const loadCues = async (course: Course, onLoaded: () => void, { forceRefresh = false } = {}): Promise<void> => {
  if (state.cuesLoadingCourseId === course.id) return;
  pendingRetry.clear();
  const stillCounts = loads.take();
  state.cuesLoadingCourseId = course.id;
  state.cuesError = '';

  const paths = [course.subtitleEnPath, course.subtitleZhPath];
  const lists = await Promise.all(paths.map(async (path) => (path ? fetchVtt(path, { forceRefresh }) : undefined)));
  if (!stillCounts()) return;

  const [english = [], chinese = []] = lists;
  state.cues = pairCues(english, chinese);
  state.cuesCourseId = course.id;
  state.activeCue = findCueIndexAtTime(state.videoTime, state.cues);
  const isComplete = lists.every((list) => list?.length !== 0);
  if (isComplete) subtitleRetryCounts.delete(course.id);
  const triesAgain = !isComplete && scheduleSubtitleRetry(course, onLoaded);
  if (state.cues.length === 0 && !triesAgain) state.cuesError = '字幕文件多次加载失败，请点击下方按钮重试。';
  state.cuesLoadingCourseId = '';
  onLoaded();
};

/** Drops the load that is under way, and the next retry. */
export const dropSubtitleLoad = (): void => {
  loads.cancel();
  pendingRetry.clear();
  state.cuesLoadingCourseId = '';
  // An empty list would count as loaded at the next visit, and never be loaded again.
  if (state.cues.length === 0) state.cuesCourseId = '';
};

/** The next load has all of its retries again. */
export const forgetCues = (courseId: string): void => {
  subtitleRetryCounts.delete(courseId);
  state.cues = [];
  state.cuesError = '';
  dropSubtitleLoad();
};

/** The reason why the open course has no sentences. Empty while they may still come. */
export const cueFailure = (): string =>
  state.cuesCourseId === state.currentId && state.cues.length === 0 ? state.cuesError : '';
