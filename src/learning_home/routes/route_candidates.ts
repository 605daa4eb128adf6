// Which courses belong to a route, and in which order it offers them.

import { publishedContent, type Course } from '../../catalogue/course';
import { courseDifficulty } from '../../catalogue/difficulty';
import { byPublishDate, groupBy } from '../../catalogue/discovery/browse';
import { summitCourse } from '../../catalogue/edition_scope';
import { suitsAge } from '../../catalogue/eligibility';
import { courseMediaIssue } from '../../catalogue/media_issues';
import { beijingDay } from '../../core/values/beijing_days';
import { inTurns, type Dispose } from '../../core/lifetime';
import { remembered } from '../../core/values/lazy';
import { compareCodes } from '../../core/values/lists';
import { hasKey } from '../../core/values/outside';
import type { RouteDefinition } from './route_tables';

/** The facts that the rules look at. Both texts are in lower case. */
interface CourseFacts {
  course: Course;
  programme: string;
  title: string;
  /**
   * The reference difficulty, which both the level limits and the news rule compare with.
   */
  difficulty: number;
  /** The id of the level route that fits the rest. */
  level: string;
}

/**
 * Matched against the programme text in lower case, so the patterns must be in lower case too. A
 * match puts a course in "challenge" whatever its difficulty.
 */
const DEEP_PROGRAMMES = /economist|frontline|60 minutes|crash course|高阶原声|al jazeera/;
const NEWS_PROGRAMMES =
  /cnn10|bbc newsround|abc btn|cbc kids news|pbs newshour|sky kids fyi|first news tv|新闻英语精听/;
/**
 * Shares "crash course" with the pattern for deep programmes, so such a course can belong to a
 * level route and to the science route at once.
 */
const SCIENCE_PROGRAMMES =
  /bbc earth|national geographic|ted-ed|scishow|kurzgesagt|crash course|dw planet a|好奇心实验室/;
const EVERYDAY_LESSONS = /real easy english|classic stories|english at work/;
/**
 * Tested against titles, not programmes. "english at work" also stands among the everyday lessons,
 * so those lessons can appear in both routes.
 */
const OFFICE_LESSONS = /english at work|office english|office dialogue|business english/;
/**
 * The word boundaries keep "network" from counting as "work".
 */
const WORK_SUBJECTS = /\b(?:work|career|interview|team|leadership|communication|feedback|business|introvert)\b/;

/** Each level with its highest reference difficulty. */
const levelLimits = [
  ['starter', 1.5],
  ['foundation', 2],
  ['progress', 3],
  ['summit', 4],
] as const;

/**
 * Programme and title come before the number. After them the first limit that isn't exceeded
 * decides: 1.5 is "starter", 1.6 "foundation", 3 "progress", and 4.2 exceeds them all and becomes
 * "challenge".
 */
const levelOf = (programme: string, title: string, difficulty: number): string => {
  if (DEEP_PROGRAMMES.test(programme)) return 'challenge';
  if (/\bbtn high\b/.test(title)) return 'progress';
  return levelLimits.find(([, limit]) => difficulty <= limit)?.[0] ?? 'challenge';
};

const factsOf = remembered((course: Course): CourseFacts => {
  // Missing fields join as empty text, so a course with only a channel can be matched as well.
  const programme = [course.channel, course.catalogProgram, course.sourceProgramme].join(' ').toLowerCase();
  const title = (course.title ?? '').toLowerCase();
  const difficulty = courseDifficulty(course);
  return { course, programme, title, difficulty, level: levelOf(programme, title, difficulty) };
});

/** The id of the course's level route; empty when it has none. */
export const routeLevel = (course: Course): string => {
  // The course's own level only decides whether it has a route at all: it must lie from 1 to 5,
  // and a missing one counts as 0. Which route it is follows from the facts.
  const { sourceSystem, level = 0 } = course;
  return sourceSystem === 'learn' && level >= 1 && level <= 5 ? factsOf(course).level : '';
};

/** Finds out ahead of time what the routes have to know of each course. */
export const prepareRoutes = (catalog: readonly Course[]): Dispose => inTurns(catalog, factsOf);

/**
 * Compares the channel as stored, capitals included, while the title is the lower-case one.
 */
const isLessonOn = (subjects: RegExp, { course, title }: CourseFacts): boolean =>
  course.channel === 'BBC Learning English' && subjects.test(title);

/**
 * Keyed by the id of the scene route. The rules are independent of each other, so one course may
 * satisfy several.
 */
const sceneRules = {
  'everyday-listening-foundation': (facts) =>
    facts.course.sourceSystem === 'learn' &&
    (/轻松日常|英语故事/.test(facts.programme) || isLessonOn(EVERYDAY_LESSONS, facts)),
  'global-news-ielts-bridge': ({ programme, difficulty }) => NEWS_PROGRAMMES.test(programme) && difficulty <= 4,
  'science-explainer-lab': ({ programme }) => SCIENCE_PROGRAMMES.test(programme),
  'workplace-and-perspectives': (facts) =>
    /职场英语|the economist/.test(facts.programme) ||
    isLessonOn(OFFICE_LESSONS, facts) ||
    (facts.course.channel === 'BBC Ideas' && WORK_SUBJECTS.test(facts.title)),
} satisfies Record<string, (facts: CourseFacts) => boolean>;

const coursesByLevel = remembered((catalog: readonly Course[]) => groupBy(catalog, routeLevel));

/**
 * Level routes take their group from the catalogue, scene routes test each course. An id that is
 * unknown to either yields an empty list.
 */
const coursesOf = (catalog: readonly Course[], { kind, id }: RouteDefinition): readonly Course[] => {
  if (kind === 'level') return coursesByLevel(catalog).get(id) ?? [];
  return hasKey(sceneRules, id) ? catalog.filter((course) => sceneRules[id](factsOf(course))) : [];
};

/**
 * What holds for every route, whoever the learner is. Media issues are looked up by the source id,
 * or by the course's id if there is none.
 */
const mayBeRecommended = (course: Course): boolean =>
  Boolean(course.id) &&
  publishedContent(course) &&
  summitCourse(course) &&
  !courseMediaIssue(course.sourceSystem, course.sourceId || course.id)?.excludeFromRecommendations;

/**
 * Dates written as YYYY-MM-DD sort as text, so "2024-03-02" is held back while today is
 * "2024-03-01". A missing date, or one in another form, doesn't hold a course back.
 */
const isOutBy = (today: string, { publishDate = '' }: Course): boolean =>
  publishDate <= today || !/^\d{4}-\d{2}-\d{2}$/.test(publishDate);

/**
 * Both are optional: the age goes to suitsAge as it is, and now falls back to the current time.
 */
interface Audience {
  age?: number;
  now?: number;
}

/** The route's courses, unsorted, which is enough to count them. */
export const routeMembers = (
  catalog: readonly Course[],
  route: RouteDefinition,
  { age, now = Date.now() }: Audience = {},
): Course[] => {
  const today = beijingDay(now);
  const members = coursesOf(catalog, route).filter(
    (course) => mayBeRecommended(course) && isOutBy(today, course) && suitsAge(age, course),
  );
  // Keeps one course per id. A repeated id stays at its first position but takes the last of its
  // courses.
  return [...new Map(members.map((course) => [course.id, course])).values()];
};

/**
 * Equal dates are settled by id, so the order doesn't depend on that of the catalogue.
 */
const newestFirst = (one: Course, other: Course): number => byPublishDate(one, other) || compareCodes(one.id, other.id);

/** Takes the programmes in turn, the easiest first, and from each its newest course that is not in the list yet. */
export const routeCandidates = (catalog: readonly Course[], route: RouteDefinition, audience?: Audience): Course[] => {
  // routeMembers returns a new array, so sorting in place leaves the catalogue as it was. Sorting
  // before grouping puts the newest course first in each programme.
  const members = routeMembers(catalog, route, audience).sort(newestFirst);
  const programmes = groupBy(members, ({ sourceProgramme, channel }) => sourceProgramme || channel || '');
  // A programme ranks by the difficulty of its newest course. The last sort compares turns alone
  // and, being stable, keeps that ranking within a turn. An easier programme with a1, a2, a3 and a
  // harder one with b1 give a1, b1, a2, a3.
  return [...programmes.values()]
    .sort((one, other) => factsOf(one[0]!).difficulty - factsOf(other[0]!).difficulty)
    .flatMap((courses) => courses.map((course, turn) => ({ course, turn })))
    .sort((one, other) => one.turn - other.turn)
    .map(({ course }) => course);
};
