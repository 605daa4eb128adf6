// What the progress says about today: which course to go on with, and how much has been learned lately.

import type { Course } from '../../catalogue/course';
import { suitsAge } from '../../catalogue/eligibility';
import { startOfDay } from '../../core/values/device_days';
import {
  isLearningComplete,
  progressTimestamp,
  type ProgressEntry,
  type ProgressMap,
} from '../../core/learning/progress_merge';
import { END_MARGIN, laterLessonFirst, leavingOf, type Leaving } from '../../core/learning/resume_positions';
import { asNumber } from '../../core/values/outside';

export type DailyReason = 'continue' | 'plan' | 'discover' | 'revisit';

export const isOffered = ({ id, isPublished, status }: Course): boolean =>
  Boolean(id) && isPublished !== false && status !== 'draft';

export const wasPlayed = (entry: ProgressEntry = {}): boolean =>
  asNumber(entry.time) > 0 || asNumber(entry.watchPercent) > 0;

/** Whether anything of the course was heard, even a single sentence, which leaves no place to go on from. */
export const wasHeard = (entry: ProgressEntry): boolean => wasPlayed(entry) || progressTimestamp(entry.heardAt) > 0;

export const hasEnded = ({ time, duration }: ProgressEntry = {}): boolean =>
  asNumber(duration) > 0 && asNumber(time) >= asNumber(duration) - END_MARGIN;

export const playedAt = (entry: ProgressEntry = {}): number => progressTimestamp(entry.updatedAt || entry.lastViewedAt);

export interface CoursePlan {
  courseIds: readonly string[];
  /** The course with which the plan goes on, if the plan names one. */
  course?: Course;
}

/** An episode that was left before its end. */
export type LeftEpisode = Leaving & { id: string };

interface DailyPickOptions {
  age?: number;
  /** Where a caller knows more than the progress says. */
  left?: LeftEpisode;
}

const leftLast = (open: readonly Course[], progress: ProgressMap): LeftEpisode | undefined =>
  open
    .flatMap(({ id }) => {
      const entry = progress[id];
      return entry && wasPlayed(entry) ? { id, ...leavingOf(entry) } : [];
    })
    .sort(laterLessonFirst)[0];

/** Otherwise the story of last night, or an episode that was tried and dropped last week, would stand before the plan. */
const givesWay = ({ id, updatedAt, atBedtime }: LeftEpisode, progress: ProgressMap, plan: CoursePlan): boolean => {
  const completed = Object.values(progress).filter(isLearningComplete);
  const lastCompletion = Math.max(...completed.map(({ completedAt }) => progressTimestamp(completedAt)));
  return atBedtime || (!plan.courseIds.includes(id) && updatedAt < lastCompletion);
};

/** The course of the day, and why it is that one. */
export const selectDailyLearning = <Kind extends Course>(
  courses: readonly Kind[],
  progress: ProgressMap,
  plan: CoursePlan | null,
  { age, left }: DailyPickOptions = {},
): { course: Kind | null; reason: DailyReason } => {
  const courseOf = (id?: string) => courses.find((course) => course.id === id);
  const offered = courses.filter(isOffered);
  const open = offered.filter(({ id }) => !isLearningComplete(progress[id]) && !hasEnded(progress[id]));

  const last = left ?? leftLast(open, progress);
  const unfinished = courseOf(last?.id);
  const nextId = plan?.course?.id ?? plan?.courseIds.find((id) => open.some((course) => course.id === id));
  const planned = courseOf(nextId);
  if (last && unfinished && !(plan && planned && planned !== unfinished && givesWay(last, progress, plan)))
    return { course: unfinished, reason: 'continue' };
  if (planned) return { course: planned, reason: 'plan' };

  const isFitting = (course: Kind) => suitsAge(age, course);
  const fresh = open.find(isFitting);
  return fresh ? { course: fresh, reason: 'discover' } : { course: offered.find(isFitting) ?? null, reason: 'revisit' };
};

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
