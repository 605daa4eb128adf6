// What the progress says about the learner's study: what was played, and how much has been learned lately.

import { startOfDay } from '../../core/values/device_days';
import {
  isLearningComplete,
  playedAt,
  progressTimestamp,
  type ProgressEntry,
  type ProgressMap,
} from '../../core/learning/progress_merge';
import { asNumber } from '../../core/values/outside';

export const wasPlayed = (entry: ProgressEntry = {}): boolean =>
  asNumber(entry.time) > 0 || asNumber(entry.watchPercent) > 0;

/** Whether anything of the course was heard, even a single sentence, which leaves no place to go on from. */
export const wasHeard = (entry: ProgressEntry): boolean => wasPlayed(entry) || progressTimestamp(entry.heardAt) > 0;

const startOfWeek = (now: number): number => startOfDay(now, (new Date(now).getDay() + 6) % 7);

export const studiedEntries = (progress: ProgressMap): ProgressEntry[] =>
  Object.values(progress).filter((entry) => wasHeard(entry) || isLearningComplete(entry));

export const dashboardLearningStats = (progress: ProgressMap, now = Date.now()) => {
  const entries = studiedEntries(progress);
  const monday = startOfWeek(now);
  const completions = entries.filter(isLearningComplete).map(({ completedAt }) => progressTimestamp(completedAt));
  return {
    startedCourses: entries.length,
    learnedThisWeek: completions.filter((time) => time >= monday && time <= now).length,
  };
};

/** The times at which courses were studied. Each entry only remembers its latest ones. */
export const studyTimes = (progress: ProgressMap): number[] =>
  studiedEntries(progress)
    .flatMap((entry) => [playedAt(entry), progressTimestamp(entry.heardAt), progressTimestamp(entry.completedAt)])
    .filter((time) => time > 0);
