// What the learning home's pages are drawn from, gathered afresh from the state, the device and the journal.

import { journalFields } from '../../accounts/journal/journal';
import { dueJournalSentences } from '../../accounts/journal/journal_reviews';
import type { Course } from '../../catalogue/course';
import { mediaUrl } from '../../catalogue/media_address';
import type { TranscriptMeta } from '../../catalogue/transcripts/transcript_index';
import { remembered } from '../../core/values/lazy';
import { courseById } from '../../core/learning/courses';
import type { ProgressMap } from '../../core/learning/progress_merge';
import type { JsonRecord } from '../../core/values/outside';
import { state, type AppState } from '../../core/state';
import { wordRows } from '../../vocabulary/rules/word_rows';
import { currentNextEpisode, storedActionPlan } from '../../plans/current_plan';
import type { NextEpisode } from '../../plans/next_episode';
import { dashboardLearningStats } from './study_figures';
import { storedPlan, type StoredPlan } from '../../plans/stored_plan';
import { studyStreak } from './study_days';

const SHOWN_TRANSCRIPTS = 3;

/** In the order of `Date.getDay`. */
const weekdays = ['星期日', '星期一', '星期二', '星期三', '星期四', '星期五', '星期六'];

export interface LearningHomeOptions extends StoredPlan {
  /** The learner's age in years. */
  age?: number;
  experiencePreferences: AppState['experiencePreferences'];
  forceExperience: boolean;
  /** The legacy list. */
  courses: Course[];
  transcripts: (TranscriptMeta & { poster: string })[];
  /** Null while the server has sent none. */
  learningPaths: JsonRecord[] | null;
  progress: ProgressMap;
  next?: NextEpisode;
  todayLabel: string;
  notificationUnreadCount: number;
  startedCourses: number;
  learnedThisWeek: number;
  streakDays: number;
  review: { dueWords: number; dueSentences: number };
}

// Parsing thousands of addresses would take most of every redraw's time. The copies lack the media address that a
// course gets when it is opened, but these pages do not show that.
const withPosterAddresses = remembered((courses: readonly Course[]) =>
  courses.map((course) => ({ ...course, poster: mediaUrl(course.poster) })),
);

export const dueCounts = (): LearningHomeOptions['review'] => {
  const fields = journalFields();
  const dueWords = wordRows(state.wordCards, fields).filter(({ due }) => due).length;
  return { dueWords, dueSentences: dueJournalSentences(fields).length };
};

export const learningUpgradeOptions = (plan = storedActionPlan()): LearningHomeOptions => ({
  ...storedPlan(),
  ...dashboardLearningStats(state.progress),
  age: state.v3Profile?.profile?.age,
  experiencePreferences: state.experiencePreferences,
  forceExperience: state.experienceOpen === true,
  courses: withPosterAddresses(state.courses),
  transcripts: state.transcriptIndex
    .slice(0, SHOWN_TRANSCRIPTS)
    .map((entry) => ({ ...entry, poster: mediaUrl(courseById(entry.courseId)?.poster) })),
  learningPaths: state.learningPaths,
  progress: state.progress,
  next: currentNextEpisode(plan),
  todayLabel: weekdays[new Date().getDay()]!,
  notificationUnreadCount: state.notificationUnreadCount,
  streakDays: studyStreak(state.progress),
  review: dueCounts(),
});
