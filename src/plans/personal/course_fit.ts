// How well a course suits a placed learner: its score, its zone, the time that it takes and the reason to give.

import type { Course } from '../../catalogue/course';
import { courseText } from '../../catalogue/difficulty';
import { DAY } from '../../core/values/beijing_days';
import { joinMeta } from '../../core/values/labels';
import type { ListeningLevel, PersonalCourseAssignment, PlacementSkill } from '../../core/learning/placement_records';
import { sum } from '../../core/values/numbers';
import { hasKey } from '../../core/values/outside';
import { dailyTimeOf, labelFor, PERSONAL_PLAN_INTERESTS, type PlanPreferences } from './preferences';

/**
 * The plus levels up to B1+ lie halfway between two difficulties; from B2 on the steps are whole.
 */
const PLACEMENT_DIFFICULTY: Record<ListeningLevel, number> = {
  A2: 1,
  'A2+': 1.5,
  B1: 2,
  'B1+': 2.5,
  B2: 3,
  'B2+': 4,
  C1: 5,
};

/**
 * The tokens are searched for as parts of the course's text, with regard to case, so a new one
 * must be written as courseText returns it. The goal 'overall' has none and adds nothing to a
 * score.
 */
const GOAL_TOKENS: Record<PlanPreferences['goal'], string[]> = {
  news: ['新闻', 'news', 'cnn10', 'newsround', 'newshour', 'al jazeera'],
  conversation: ['日常', '生活', 'easy english', 'conversation', '口语', '故事'],
  exam: ['新闻', '科普', '讨论', 'news', 'bbc learning english', 'ted-ed'],
  ielts: ['新闻', '科学', '观点', '讨论', 'news', 'science', 'ideas', 'cnn10'],
  overall: [],
};

/**
 * These count twice: for the score, and for whether the reason names the interest.
 */
const INTEREST_TOKENS: Record<PlanPreferences['interest'], string[]> = {
  news: ['新闻', '世界', 'news', 'cnn10', 'newsround'],
  science: ['科学', '科普', 'science', 'scishow', 'ted-ed', 'kurzgesagt'],
  culture: ['人物', '文化', '故事', 'history', 'culture', 'ideas'],
  worklife: ['职场', '生活', '日常', 'work', 'easy english', 'office'],
  documentary: ['纪录', '自然', 'earth', 'national geographic', 'frontline', '60 minutes'],
};

/**
 * The keys are the ids of the placement's skills. A skill with another id matches no course.
 */
const SKILL_TOKENS = {
  mainIdea: ['新闻', '科普', '纪录', 'news', 'science'],
  detail: ['新闻', '数字', 'news', 'cnn10', 'newsround'],
  phoneticDecoding: ['日常', '生活', 'easy english', '口语', 'bbc learning english'],
  viewpointRelations: ['观点', '讨论', 'ideas', 'economist', '60 minutes'],
  informationExtraction: ['新闻', '科普', 'news', 'science', 'newshour'],
  accentRate: ['新闻', '访谈', '纪录', 'news', 'interview', 'earth'],
};

export type SkillId = keyof typeof SKILL_TOKENS;

/** In the order of a plan. `effort` is the study time as a multiple of the course's length. */
export const zones = [
  { id: 'comfort', label: '巩固课', quota: 3, effort: 1.45 },
  { id: 'training', label: '主训练', quota: 5, effort: 1.75 },
  { id: 'stretch', label: '挑战课', quota: 2, effort: 2.1 },
] as const;

export type Zone = (typeof zones)[number];

/** The measure for the courses. */
export interface Demand {
  /** A difficulty from 1 to 5. */
  target: number;
  preferences: PlanPreferences;
  /**
   * Keep the weakest first: the score adds up all of them, but the reason names only the first
   * that the course trains.
   */
  weakSkills: PlacementSkill[];
  /**
   * Milliseconds, as Date.parse returns them.
   */
  now: number;
}

/**
 * Upper and lower case are the same here, so 'b1+' gives 2.5. A missing or unknown level gives 2,
 * like B1.
 */
export const placementDifficulty = (level = ''): number => {
  const name = level.toUpperCase();
  return hasKey(PLACEMENT_DIFFICULTY, name) ? PLACEMENT_DIFFICULTY[name] : 2;
};

/** The two skills with the lowest scores, weakest first. A skill without a mistake is no weakness. */
export const weakestSkills = (skills: readonly PlacementSkill[] = []): PlacementSkill[] =>
  skills
    .filter(({ score }) => score < 100)
    .sort((one, other) => one.score - other.score)
    .slice(0, 2);

/**
 * Both limits belong to the easier zone. For a target of 2, comfort ends at 1.65 and training at
 * 2.35, so a course of 1.5 is comfort and one of 2.5 stretch.
 */
export const recommendationZone = (difficulty: number, target: number): Zone => {
  // Relies on the order of the zones above.
  const [comfort, training, stretch] = zones;
  if (difficulty <= target - 0.35) return comfort;
  return difficulty <= target + 0.35 ? training : stretch;
};

/**
 * A soft limit: a longer course is not shut out, but loses 5 points in courseScore for each minute
 * beyond it.
 */
const maxCourseMinutes = (dailyMinutes: number): number => {
  if (dailyMinutes <= 15) return 6.2;
  return dailyMinutes <= 25 ? 10.5 : 18;
};

const minutesOf = ({ durationMinutes = 1 }: Course): number => Math.max(1, durationMinutes);

/**
 * Ten minutes of training take 10 × 1.75 + 4 = 21.5, rounded up to 22. A one-minute comfort course
 * comes to 6 and is raised to 8.
 */
export const estimatedStudyMinutes = (course: Course, { effort }: Zone): number =>
  Math.max(8, Math.ceil(minutesOf(course) * effort + 4));

/**
 * Counts the tokens found, not how often they occur. One token may contain another: 'newsround'
 * also matches 'news' and so counts as two.
 */
const tokenMatchScore = (text: string, tokens: string[]): number =>
  tokens.filter((token) => text.includes(token)).length;

const skillMatches = (text: string, { id }: PlacementSkill): number =>
  hasKey(SKILL_TOKENS, id) ? tokenMatchScore(text, SKILL_TOKENS[id]) : 0;

/** From 10 on the day of publication down to 0 after 240 days. */
const freshness = ({ publishDate = '' }: Course, now: number): number => {
  // A date still to come counts as today. One that cannot be read gives NaN, which Math.max passes
  // on, hence the check below.
  const days = Math.max(0, now - Date.parse(publishDate)) / DAY;
  return Number.isNaN(days) ? 0 : Math.max(0, 10 - days / 24);
};

/**
 * Only good for comparing courses, as it has no lower bound: four steps from the target and the
 * full deduction for length make 100 - 88 - 36 = -24 before any bonus. One step costs 22, more
 * than the interest can bring, but less than the 24 of a fully matched goal.
 */
export const courseScore = (
  course: Course,
  difficulty: number,
  { target, preferences, weakSkills, now }: Demand,
): number => {
  const text = courseText(course);
  // With 15 minutes a day the limit is 6.2, so a course of 15 minutes has an excess of 8.8. That
  // would cost 44 points and is capped at 36.
  const excess = Math.max(0, minutesOf(course) - maxCourseMinutes(dailyTimeOf(preferences).minutes));
  return sum([
    100,
    -22 * Math.abs(difficulty - target),
    Math.min(24, 8 * tokenMatchScore(text, GOAL_TOKENS[preferences.goal])),
    Math.min(20, 7 * tokenMatchScore(text, INTEREST_TOKENS[preferences.interest])),
    Math.min(18, 6 * sum(weakSkills.map((skill) => skillMatches(text, skill)))),
    course.subtitleEnPath && course.subtitleZhPath ? 8 : 0,
    course.studyGuide ? 4 : 0,
    freshness(course, now),
    -Math.min(36, 5 * excess),
  ]);
};

/**
 * The parts are joined in a fixed order with the zone first. reasonBesideZone takes them apart
 * again at ' · ', so no label may contain that separator.
 */
export const reasonForCourse = (
  course: Course,
  zone: Zone,
  { preferences: { interest }, weakSkills }: Demand,
): string => {
  const text = courseText(course);
  const trained = weakSkills.find((skill) => skillMatches(text, skill) > 0)?.label;
  return joinMeta([
    zone.label,
    tokenMatchScore(text, INTEREST_TOKENS[interest]) > 0 && labelFor(PERSONAL_PLAN_INTERESTS, interest),
    trained && `补齐${trained}`,
  ]);
};

/** What the reason adds for a row that names the zone by itself; empty if it says nothing else. */
export const reasonBesideZone = ({ reason, zoneLabel }: PersonalCourseAssignment): string =>
  joinMeta(reason.split(' · ').filter((part) => part !== zoneLabel));
