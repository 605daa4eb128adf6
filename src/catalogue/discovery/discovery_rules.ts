// How the library sorts courses into content groups, programmes and levels, and what its filters select and count.

import { remembered } from '../../core/values/lazy';
import { state } from '../../core/state';
import { isSlowLesson } from '../../core/learning/study_steps';
import { bySize, groupBy, matchesBrowseQuery, orderBrowseCourses, type BrowseSort } from './browse';
import { publishedContent, type Course } from '../course';
import { discoveryLevel } from '../difficulty';
import { summitCourse, summitFilters, type SectionId } from '../edition_scope';

/** An empty record means every course, newest first. */
export interface DiscoveryFilters {
  group?: string;
  /** A section of the edition. */
  level?: string;
  program?: string;
  query?: string;
  sort?: BrowseSort;
  programsExpanded?: boolean;
  /** The filter panel is open. */
  toolsOpen?: boolean;
}

export interface DiscoveryTimeline {
  /** The selected day. */
  date?: string;
  /** The month that the calendar shows, "YYYY-MM". */
  month?: string;
  calendarExpanded?: boolean;
  /** Only courses without any progress. */
  unlearned?: boolean;
  /** How many cards to show in the list, the grid and an opened day. The timeline shows half as many days. */
  limit?: number;
}

export const PAGE_SIZE = 12;

export const currentV3LibraryFilters = (): DiscoveryFilters => (state.v3Library ??= {});

const discoveryContentGroups = [
  { id: 'news', label: '新闻与世界' },
  { id: 'magazine', label: '今日外刊' },
  { id: 'science', label: '科学与自然' },
  { id: 'culture', label: '人物与文化' },
  { id: 'interview', label: '对话访谈' },
  { id: 'insight', label: '深度与观点' },
  { id: 'podcast', label: '播客听力' },
  { id: 'slow', label: '慢速英语' },
  { id: 'drama', label: '美剧学英语' },
  { id: 'other', label: '更多内容' },
] as const;

type GroupId = (typeof discoveryContentGroups)[number]['id'];

const groupCategories: [GroupId, RegExp][] = [
  ['podcast', /播客/],
  ['news', /青少年新闻|世界新闻|新闻与时事|新闻英语|新闻与世界/],
  ['science', /科学|科普|自然|地球/],
  ['culture', /人物|文化|生活|口语/],
  ['insight', /国际议题|深度纪实|深度与观点|科技与商业/],
];

export const newsChannels = [
  'CNN10',
  'BBC Newsround',
  'ABC BTN',
  'CBC Kids News',
  'PBS NewsHour Classroom',
  'Sky Kids FYI',
  'First News TV',
];

export const scienceChannels = [
  'BBC Earth',
  'National Geographic',
  'TED-Ed',
  'SciShow',
  'Kurzgesagt',
  'Crash Course',
  'DW Planet A',
];

const groupChannels: [GroupId, string[]][] = [
  ['news', newsChannels],
  ['science', scienceChannels],
  ['culture', ['BBC Ideas', 'CBS Sunday Morning']],
  ['insight', ['The Economist', 'FRONTLINE PBS', '60 Minutes', 'Al Jazeera', 'Al Jazeera Start Here']],
  ['podcast', ['BBC Learning English']],
];

/** The order matters: first what the course says of itself, then its media type, then its category. */
export const discoveryGroup = remembered((course: Course): GroupId => {
  const { category = '', learnerCategory, channel = '' } = course;
  if (isSlowLesson(course)) return 'slow';
  if (category === '美剧学英语') return 'drama';
  if ([learnerCategory, category, channel].includes('今日外刊')) return 'magazine';
  if ([learnerCategory, category].includes('对话访谈')) return 'interview';
  const named = discoveryContentGroups.find(({ id, label }) => id !== 'slow' && label === learnerCategory);
  if (named) return named.id;
  if (course.mediaType === 'audio') return 'podcast';
  const matching =
    groupCategories.find(([, pattern]) => pattern.test(category)) ??
    groupChannels.find(([, channels]) => channels.includes(channel));
  return matching?.[0] ?? 'other';
});

/** Programmes that the news group lists even before they have a course. In NFC form. */
const registeredNewsPrograms = [
  'The World from A to Z',
  'Kea Kids News',
  'HIKI NŌ',
  'NASA eClips',
  'British Council LearnEnglish Teens',
];

export const discoveryProgram = remembered((course: Course): string => {
  const candidates = isSlowLesson(course)
    ? [course.catalogProgram, course.channel]
    : [course.sourceProgramme, course.categoryPath?.[1], course.channel];
  const name = candidates.find((candidate) => candidate?.trim())?.trim() ?? '其他栏目';
  const composed = name.normalize('NFC');
  return registeredNewsPrograms.includes(composed) ? composed : name;
});

export const discoveryProgramLabel = (name: string): string => name.replace(/^柏川\s*[·・]\s*(慢速英语)$/, '$1');

/** Learners type the short labels that they see, but the courses carry the source's longer names. */
const sourceCategoryQuery = (query = ''): string =>
  query.replace(/青少新闻/g, '青少年新闻').replace(/新闻时事/g, '新闻与时事');

const sectionTests: Record<Exclude<SectionId, 'all'>, (course: Course) => boolean> = {
  foundation: (course) => discoveryLevel(course) === 'L2',
  natural: (course) => discoveryLevel(course) === 'L3',
  summit: (course) => discoveryLevel(course) === 'L4',
  slow: isSlowLesson,
};

// A page asks for this several times, and a catalogue is only ever replaced as a whole.
const publishedCourses = remembered((catalog: readonly Course[]) =>
  catalog.filter((course) => summitCourse(course) && publishedContent(course)),
);

/** The edition's published courses in the chosen section. */
export const discoveryScope = (catalog: readonly Course[], filters?: DiscoveryFilters): readonly Course[] => {
  const { level } = summitFilters(filters);
  return level === 'all' ? publishedCourses(catalog) : publishedCourses(catalog).filter(sectionTests[level]);
};

/** The courses that pass all filters, in the catalogue's order. */
export const discoveryMatches = (catalog: readonly Course[], filters?: DiscoveryFilters): readonly Course[] => {
  const { group, program, query } = summitFilters(filters);
  const scope = discoveryScope(catalog, filters);
  if (!group && !program && !query) return scope;
  const matchesQuery = matchesBrowseQuery(sourceCategoryQuery(query));
  return scope.filter(
    (course) =>
      (!group || discoveryGroup(course) === group) &&
      (!program || discoveryProgram(course) === program) &&
      matchesQuery(course),
  );
};

export const discoveryCourses = (catalog: readonly Course[], filters?: DiscoveryFilters): Course[] =>
  orderBrowseCourses(discoveryMatches(catalog, filters), filters?.sort);

export interface GroupCount {
  id: string;
  label: string;
  count: number;
}

/** Slow English is both a section and a tile. Choosing the section must not empty the other tiles. */
export const discoveryGroups = (catalog: readonly Course[], filters: DiscoveryFilters = {}): GroupCount[] => {
  const members = groupBy(discoveryScope(catalog, filters.level === 'slow' ? {} : filters), discoveryGroup);
  return discoveryContentGroups
    .map(({ id, label }) => ({ id, label, count: members.get(id)?.length ?? 0 }))
    .filter(({ id, count }) => count > 0 || id === filters.group || (id !== 'drama' && id !== 'other'));
};

export interface ProgramCount {
  name: string;
  count: number;
}

/** The three news programmes for children stand together at the place of the first, whatever their counts. */
const placeKidsNews = (programs: ProgramCount[]): ProgramCount[] => {
  const [anchor, placed, trailing] = ['cnn10', 'kidnuz', 'abc btn'].map((wanted) =>
    programs.find(({ name }) => name.toLowerCase() === wanted),
  );
  const place = anchor ?? trailing;
  if (!placed || !place) return programs;
  const together = [anchor, placed, trailing].flatMap((program) => program ?? []);
  return programs.flatMap((program) => {
    if (program === place) return together;
    return together.includes(program) ? [] : program;
  });
};

export const discoveryPrograms = (catalog: readonly Course[], filters?: DiscoveryFilters): ProgramCount[] => {
  const { group, level, query } = summitFilters(filters);
  const members = groupBy(discoveryMatches(catalog, { group, level, query }), discoveryProgram);
  const registered = group === 'news' && level === 'all' && !query?.trim() ? registeredNewsPrograms : [];
  const programs = Array.from(new Set([...registered, ...members.keys()]), (name) => ({
    name,
    count: members.get(name)?.length ?? 0,
  }));
  return placeKidsNews(programs.sort(bySize));
};

export const resetDiscoveryGroup = (filters: DiscoveryFilters, group: string): DiscoveryFilters => ({
  ...filters,
  group: discoveryContentGroups.some(({ id }) => id === group) ? group : '',
  level: 'all',
  program: '',
  programsExpanded: false,
});

export const resetDiscoverySection = (filters: DiscoveryFilters, level: string): DiscoveryFilters =>
  summitFilters({ ...filters, level, program: '' });

export const isIssueId = (id: string): boolean => /^issue-[1-9]\d{0,5}$/.test(id);

const magazineCourses = remembered((catalog: readonly Course[]) =>
  discoveryCourses(catalog, { group: 'magazine' }).filter(({ sourceSystem }) => sourceSystem === 'learn'),
);

/** The course of an issue of the magazine service or, without an id, the newest magazine course. */
export const publishedMagazineCourse = (catalog: readonly Course[] = [], issueId = ''): Course | undefined =>
  issueId && !isIssueId(issueId)
    ? undefined
    : magazineCourses(catalog).find(({ id }) => !issueId || id === `bcn-magazine-${issueId}`);
