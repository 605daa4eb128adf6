// Which courses the legacy library shows and in which order, and the programmes and categories that it counts.

import { utcDay } from '../../core/values/beijing_days';
import { dayOf, deviceDay } from '../../core/values/device_days';
import { stableHash } from '../../core/values/ids';
import { remembered } from '../../core/values/lazy';
import { compareChinese } from '../../core/values/lists';
import { hasKey } from '../../core/values/outside';
import { state } from '../../core/state';
import type { Course } from '../course';
import { byPublishDate, bySize, countBy, groupBy } from '../discovery/browse';
import { allTopicsLabel, categoryOrder, courseCategory, sortCourses } from '../legacy_library';
import { topicLabel } from '../topics';

/** The name for courses without a channel, in the channel menu and in the list of programmes. */
const NO_CHANNEL = '其他栏目';
const NO_PROGRAMME = '未分类节目';

export const unfilteredLibrary = {
  query: '',
  topic: allTopicsLabel,
  libraryCategory: 'all',
  libraryGroup: 'all',
  levelFilter: 'all',
  durationFilter: 'all',
  sourceFilter: 'all',
  librarySort: 'recommended',
};

type Bands = Record<string, { label: string; holds: (course: Course) => boolean }>;

export const levelBands: Bands = {
  beginner: { label: '入门 A2–B1', holds: ({ level = 0 }) => level <= 1 },
  intermediate: { label: '进阶 B1–B2', holds: ({ level = 0 }) => level >= 2 && level <= 3 },
  summit: { label: '高阶 B2+', holds: ({ level = 0 }) => level >= 4 },
};

export const durationBands: Bands = {
  short: { label: '5 分钟内', holds: ({ durationMinutes = 0 }) => durationMinutes <= 5 },
  medium: { label: '5–10 分钟', holds: ({ durationMinutes = 0 }) => durationMinutes > 5 && durationMinutes <= 10 },
  long: { label: '10 分钟以上', holds: ({ durationMinutes = 0 }) => durationMinutes > 10 },
};

const inBand = (bands: Bands, chosen: string, course: Course): boolean =>
  !hasKey(bands, chosen) || bands[chosen]!.holds(course);

export const channelOf = ({ channel = '' }: Course): string => channel.trim();

const fineCategoryOf = ({ category = '' }: Course): string => category.trim();

const inChannel = (chosen: string, course: Course): boolean =>
  chosen === 'all' || (channelOf(course) ? channelOf(course) === chosen : [NO_CHANNEL, NO_PROGRAMME].includes(chosen));

const searchText = remembered((course: Course) => {
  const { title, titleZh, channel, category, categoryPath = [], topic, publishDate } = course;
  return [
    title,
    titleZh,
    channel,
    courseCategory(course),
    category,
    categoryPath.join(' '),
    topicLabel(topic),
    publishDate,
  ]
    .join(' ')
    .toLowerCase();
});

export const libraryDateKey = ({ publishDate }: Course): string => dayOf(publishDate);

/** Newest first. Courses of one day change places from one UTC day to the next. */
const inDailyOrder = (courses: readonly Course[], today: string): Course[] =>
  courses
    .map((course) => ({ course, shuffleKey: stableHash(`${today}|${course.id}|${course.channel ?? ''}`) }))
    .sort(
      (one, other) =>
        byPublishDate(one.course, other.course) ||
        one.shuffleKey - other.shuffleKey ||
        compareChinese(one.course.channel, other.course.channel),
    )
    .map(({ course }) => course);

/** One course of each learner category in turn, so that no large category fills the first page. */
const balancedLibraryCourses = (courses: readonly Course[], today: string): Course[] => {
  const members = groupBy(courses, courseCategory);
  const buckets = categoryOrder.map((name) => inDailyOrder(members.get(name) ?? [], today));
  const mix: Course[] = [];
  for (let round = 0; mix.length < courses.length; round += 1) {
    for (const bucket of buckets) if (round < bucket.length) mix.push(bucket[round]!);
  }
  return mix;
};

const mixesByDay = remembered((_: readonly Course[]) => new Map<string, Course[]>());

const todaysMix = (courses: readonly Course[]): Course[] => {
  const today = utcDay(Date.now());
  const mixes = mixesByDay(courses);
  if (!mixes.has(today)) mixes.set(today, balancedLibraryCourses(courses, today));
  return mixes.get(today)!;
};

// The whole list is sorted once, and filters keep the order, so typing sorts nothing.
const inRecommendedOrder = remembered((courses: readonly Course[]) => sortCourses(courses));
const newestFirst = remembered((courses: readonly Course[]) => [...courses].sort(byPublishDate));

/** Whether the learner has chosen any filter or order. The choice of today's courses counts as neither. */
export const libraryHasFilters = (): boolean =>
  state.query.trim() !== '' ||
  (['topic', 'libraryCategory', 'levelFilter', 'durationFilter', 'sourceFilter', 'librarySort'] as const).some(
    (name) => state[name] !== unfilteredLibrary[name],
  );

/** The courses of the chosen learner category, whatever the other filters say. */
export const coursesInTopic = (courses = state.courses): Course[] =>
  state.topic === allTopicsLabel ? courses : courses.filter((course) => courseCategory(course) === state.topic);

const getFilteredCourses = (): Course[] => {
  if (!libraryHasFilters()) return todaysMix(state.courses);
  const { sourceFilter, libraryCategory, levelFilter, durationFilter, librarySort } = state;
  const query = state.query.trim().toLowerCase();
  const inOrder = librarySort === 'latest' ? newestFirst : inRecommendedOrder;
  return coursesInTopic(inOrder(state.courses)).filter(
    (course) =>
      (!query || searchText(course).includes(query)) &&
      inChannel(sourceFilter, course) &&
      (libraryCategory === 'all' || libraryCategory === fineCategoryOf(course)) &&
      inBand(levelBands, levelFilter, course) &&
      inBand(durationBands, durationFilter, course),
  );
};

export const visibleLibraryCourses = (): Course[] => {
  const courses = getFilteredCourses();
  const today = deviceDay(Date.now());
  return state.libraryGroup === 'today' ? courses.filter((course) => libraryDateKey(course) === today) : courses;
};

/** The largest first. */
export const libraryChannels = (courses: readonly Course[]) =>
  countBy(courses, (course) => channelOf(course) || NO_CHANNEL).sort(bySize);

/** The sources' own categories, in the order in which they first appear. */
export const libraryCategories = (courses: readonly Course[]) =>
  countBy(courses, fineCategoryOf).filter(({ name }) => name);

/** The programme with the newest course comes first. `publishDate` is the day of that course. */
export const libraryProgrammes = remembered((courses: readonly Course[]) =>
  [...groupBy(courses, (course) => channelOf(course) || NO_PROGRAMME)]
    .map(([name, members]) => ({
      name,
      count: members.length,
      publishDate: members.map(libraryDateKey).reduce((latest, day) => (day > latest ? day : latest)),
    }))
    .sort((one, other) => byPublishDate(one, other) || compareChinese(one.name, other.name)),
);
