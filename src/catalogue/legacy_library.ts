// The legacy course list: its five learner categories, its recommended order, and the learner's progress in it.

import { remembered } from '../core/values/lazy';
import { courseById, courseProgress } from '../core/learning/courses';
import { compareChinese } from '../core/values/lists';
import { clamp } from '../core/values/numbers';
import { asNumber, isOneOf } from '../core/values/outside';
import { progressTimestamp, type ProgressEntry } from '../core/learning/progress_merge';
import { state } from '../core/state';
import { byPublishDate, groupBy } from './discovery/browse';
import type { Course } from './course';
import { newsChannels, scienceChannels } from './discovery/discovery_rules';

/** Stands for all learner categories together. */
export const allTopicsLabel = '全部';

/**
 * This order is also the one in which categoryList returns the categories.
 */
export const categoryOrder = ['新闻与世界', '科学与自然', '人物与文化', '深度与观点', '播客听力'] as const;

type LearnerCategory = (typeof categoryOrder)[number];

/** The first row with the course's category or channel decides. */
const categoryRules: { name: LearnerCategory; categories: string[]; channels: string[] }[] = [
  { name: '新闻与世界', categories: ['青少年新闻', '新闻英语讲解'], channels: newsChannels },
  { name: '科学与自然', categories: ['科学科普', '自然地球'], channels: [...scienceChannels, 'BBC Ideas'] },
  { name: '人物与文化', categories: ['生活口语'], channels: [] },
  {
    name: '深度与观点',
    categories: ['国际议题', '深度纪实'],
    channels: ['The Economist', 'FRONTLINE PBS', 'CBS Sunday Morning', '60 Minutes', 'Al Jazeera'],
  },
  { name: '播客听力', categories: ['播客精听'], channels: ['BBC Learning English'] },
];

/**
 * The course's own learner category wins if it is one of the five. Next comes the table of rules,
 * and last the media type, so that a course always ends up in exactly one category.
 */
export const courseCategory = remembered((course: Course): LearnerCategory => {
  const { learnerCategory, category = '', channel = '', mediaType } = course;
  if (isOneOf(categoryOrder, learnerCategory)) return learnerCategory;
  // Either a category or a channel is enough for a row, and rows are tried from the top. A course
  // of category '青少年新闻' on the channel 'BBC Ideas' is therefore news, although the second row
  // names its channel.
  const rule = categoryRules.find((row) => row.categories.includes(category) || row.channels.includes(channel));
  return rule?.name ?? (mediaType === 'audio' ? '播客听力' : '人物与文化');
});

/** The learner categories that hold a course. */
export const categoryList = (): { name: string; count: number }[] => {
  const members = groupBy(state.courses, courseCategory);
  return categoryOrder.map((name) => ({ name, count: members.get(name)?.length ?? 0 })).filter(({ count }) => count);
};

/**
 * The position in this list is the rank, so moving a name reorders the library.
 */
const coreChannels = [
  'CNN10',
  'BBC Learning English',
  'BBC Ideas',
  'SciShow',
  'DW Planet A',
  'The Economist',
  '60 Minutes',
];

/**
 * Channels outside the list share the rank 7, one past the last core channel, and sortCourses then
 * orders them by name.
 */
const channelRank = (channel: string): number =>
  coreChannels.includes(channel) ? coreChannels.indexOf(channel) : coreChannels.length;

/** The recommended order: the core channels first, and each channel newest first. */
export const sortCourses = (courses: readonly Course[] = state.courses): Course[] =>
  [...groupBy(courses, ({ channel = '' }) => channel)]
    .sort(([one], [other]) => channelRank(one) - channelRank(other) || compareChinese(one, other))
    .flatMap(([, members]) =>
      members.sort((one, other) => byPublishDate(one, other) || (other.height ?? 0) - (one.height ?? 0)),
    );

/** Without an id, the first course. Undefined for an id that is not in the list. */
export const currentCourse = (): Course | undefined =>
  state.currentId ? courseById(state.currentId) : sortCourses()[0];

/**
 * A length stored with the progress goes before the course's own, which is in minutes and is
 * turned into seconds. For 45 seconds of a 2 minute course the result is 37.5, rounded to 38.
 */
export const playedPercent = (course: Course, entry: ProgressEntry = {}): number => {
  const duration = asNumber(entry.duration) || (course.durationMinutes ?? 0) * 60;
  // Without any known length the answer is 0, which avoids a division by zero. The clamp catches a
  // stored time beyond the end.
  return duration ? clamp(Math.round((asNumber(entry.time) / duration) * 100), 0, 100) : 0;
};

export const progressPercent = (course: Course): number => playedPercent(course, courseProgress(course));

/**
 * Sorting by time keeps the recommended order among courses with equal timestamps, as the sort is
 * stable. The filter makes a new array, so state.courses keeps its order, and without any progress
 * the result is undefined.
 */
export const latestProgressCourse = (): Course | undefined => {
  const updatedAt = (course: Course) => progressTimestamp(courseProgress(course)?.updatedAt);
  return sortCourses(state.courses.filter(courseProgress)).sort((one, other) => updatedAt(other) - updatedAt(one))[0];
};
