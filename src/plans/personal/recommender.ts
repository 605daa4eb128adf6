// Picks the courses of a personal plan, and exchanges one of them after the learner's feedback.

import type { Course } from '../../catalogue/course';
import { courseDifficulty } from '../../catalogue/difficulty';
import { candidateGate, type Candidacy } from '../../catalogue/eligibility';
import { isPersonalLearningPlan } from '../../core/learning/personal_plan';
import type {
  PersonalCourseAssignment,
  PersonalLearningPlan,
  PlacementSkill,
} from '../../core/learning/placement_records';
import { compareCodes } from '../../core/values/lists';
import { clamp } from '../../core/values/numbers';
import { hasKey } from '../../core/values/outside';
import {
  courseScore,
  estimatedStudyMinutes,
  placementDifficulty,
  reasonForCourse,
  recommendationZone,
  weakestSkills,
  zones,
  type Demand,
  type Zone,
} from './course_fit';
import { dailyTimeOf, normalizePersonalPlanPreferences, preferencesOfPlan, type RawPreferences } from './preferences';

/**
 * A plan that carries this policy gets strict picking in every replacement, even if the caller
 * does not ask for it.
 */
export const VERIFIED_ONLY_POLICY = 'v3-verified-only';
/**
 * The history runs from newest to oldest, so cutting it at this length drops the oldest entries.
 */
export const FEEDBACK_LIMIT = 100;
/**
 * Holds across all rounds of picking except the last, which lifts it.
 */
const PICKS_PER_CHANNEL = 3;

/**
 * `age` and `now` come from Candidacy; strict picking hands the whole object to the eligibility
 * gate.
 */
export interface PersonalPlanOptions extends Candidacy {
  excludedCourseIds?: readonly string[];
  completedCourseIds?: readonly string[];
  /**
   * Compared with the channel in lower case but otherwise letter for letter, unlike the looser key
   * that limits picks per channel.
   */
  excludedChannels?: readonly string[];
  /** Admits only courses with a review for the learner's age. Without an `age` there are none. */
  strictEligibility?: boolean;
  /** Added to the difficulty that the level aims at. */
  targetOffset?: number;
  /**
   * Missing or 0 means 10; other values are brought into the range from 6 to 14.
   */
  count?: number;
}

interface Candidate {
  course: Course;
  difficulty: number;
  zone: Zone;
  score: number;
}

const eligibleCourses = (courses: readonly Course[], options: PersonalPlanOptions): Course[] => {
  const { excludedCourseIds = [], completedCourseIds = [], excludedChannels = [], strictEligibility } = options;
  const unwanted = new Set([...excludedCourseIds, ...completedCourseIds]);
  const unwantedChannels = excludedChannels.map((channel) => channel.toLowerCase());
  // A course without `isPublished` or `status` counts as offered; only an explicit false or one of
  // the three listed states withdraws it.
  const isOffered = ({ id, channel = '', isPublished, status = '' }: Course) =>
    id !== '' &&
    !unwanted.has(id) &&
    !unwantedChannels.includes(channel.toLowerCase()) &&
    isPublished !== false &&
    !['draft', 'offline', 'archived'].includes(status);
  return courses.filter(
    (course) => isOffered(course) && (!strictEligibility || candidateGate(course, options).eligible),
  );
};

/**
 * Best score first, then the newer publish date, then the id. The last step gives equal courses a
 * fixed order, so the picks do not depend on the order of the catalogue.
 */
const rank = (courses: Course[], demand: Demand): Candidate[] =>
  courses
    .map((course) => {
      const difficulty = courseDifficulty(course);
      const zone = recommendationZone(difficulty, demand.target);
      return { course, difficulty, zone, score: courseScore(course, difficulty, demand) };
    })
    .sort(
      (one, other) =>
        other.score - one.score ||
        compareCodes(other.course.publishDate, one.course.publishDate) ||
        compareCodes(one.course.id, other.course.id),
    );

/** For a beginner, less difficulty above the target is allowed. */
const isInBand = (difficulty: number, target: number): boolean =>
  difficulty >= target - 1.25 && difficulty <= target + (target <= 1.5 ? 0.5 : 1);

/**
 * Spellings such as 'Daily Talk' and 'daily-talk' become the same key, 'dailytalk'. Courses
 * without a channel share one key, and so share one limit.
 */
const channelKey = ({ channel }: Course): string =>
  (channel || '其他').toLowerCase().replace(/[^a-z0-9\u4e00-\u9fff]+/g, '');

/** Fills the share of each zone first, and then the free places from ever wider circles. */
const pickCourses = (ranked: Candidate[], target: number, count: number): Candidate[] => {
  const picks: Candidate[] = [];
  // `size` is the total that `picks` may reach, not the number to add. Courses that are skipped
  // leave their place to the next in rank.
  const fill = (candidates: Candidate[], size: number, channelLimit = PICKS_PER_CHANNEL) => {
    // Taken anew from all picks so far, so the channel limit spans the rounds and does not restart
    // with each zone.
    const channels = picks.map(({ course }) => channelKey(course));
    for (const candidate of candidates) {
      if (picks.length >= size) return;
      const channel = channelKey(candidate.course);
      if (channels.filter((other) => other === channel).length >= channelLimit) continue;
      // The later rounds go over candidates that may have been picked before, so without this
      // check a course would appear twice.
      if (picks.some(({ course }) => course.id === candidate.course.id)) continue;
      picks.push(candidate);
      channels.push(channel);
    }
  };
  const inBand = ranked.filter(({ difficulty }) => isInBand(difficulty, target));
  for (const zone of zones) {
    const inZone = inBand.filter((candidate) => candidate.zone === zone);
    // A zone with too few courses leaves its places free; the rounds below fill them.
    fill(inZone, picks.length + zone.quota);
  }
  fill(inBand, count);
  // From here on, courses outside the band may fill up, and the next round also drops the channel
  // limit. A fourth course of a channel thus comes after a distant course of another one.
  fill(ranked, count);
  fill(ranked, count, Infinity);
  // The zones ignore `count` and can overshoot it. With shares of 3, 5 and 2 and a count of 6, the
  // cut keeps 3 + 3 and drops the last zone.
  return picks.slice(0, count);
};

/**
 * Asks for no more than level and skills, so a stored plan can serve as the source as well as a
 * fresh placement result.
 */
export const recommendPersonalCourses = (
  result: { level?: string; skills?: PlacementSkill[] },
  choices: RawPreferences,
  courses: readonly Course[],
  options: PersonalPlanOptions = {},
): PersonalCourseAssignment[] => {
  const { targetOffset = 0, count, now = Date.now() } = options;
  const preferences = normalizePersonalPlanPreferences(choices, { ...result, age: options.age });
  // Clamped after the offset, so a target of 1 stays 1 when a learner finds a course too hard.
  const target = clamp(placementDifficulty(result.level) + targetOffset, 1, 5);
  const demand = { target, preferences, weakSkills: weakestSkills(result.skills), now };
  const ranked = rank(eligibleCourses(courses, options), demand);
  return pickCourses(ranked, target, clamp(count || 10, 6, 14)).map(({ course, zone, difficulty }, place) => {
    const estimatedMinutes = estimatedStudyMinutes(course, zone);
    return {
      index: place + 1,
      courseId: course.id,
      zone: zone.id,
      zoneLabel: zone.label,
      difficulty,
      estimatedMinutes,
      splitDays: Math.ceil(estimatedMinutes / dailyTimeOf(preferences).minutes),
      reason: reasonForCourse(course, zone, demand),
    };
  });
};

/**
 * Moves the target of a replacement after 'too-hard' or 'too-easy': from 2 to 1.25 or 2.75.
 */
const TARGET_STEP = 0.75;
/** Where the difficulty has to go after a feedback: down or up. */
const directions = { 'too-hard': -1, 'too-easy': 1 };

/**
 * Returns the given plan itself when nothing may change. If no other course is found, the course stays, and the newest
 * entry of the feedback history names no replacement.
 */
export const replacePersonalPlanCourse = (
  plan: PersonalLearningPlan,
  courses: readonly Course[],
  courseId: string,
  feedback = 'replace',
  options: PersonalPlanOptions & { startedCourseIds?: readonly string[] } = {},
): PersonalLearningPlan => {
  const { completedCourseIds = [], startedCourseIds = [], now = Date.now() } = options;
  const place = plan.courseIds.indexOf(courseId);
  const isBegun = [...completedCourseIds, ...startedCourseIds].includes(courseId);
  if (!courseId || place < 0 || isBegun || !isPersonalLearningPlan(plan)) return plan;

  // Undefined when the course has left the catalogue. The replacement then goes ahead without a
  // comparison of difficulty or a barred channel.
  const rejected = courses.find(({ id }) => id === courseId);
  const channel = feedback === 'not-interested' && rejected?.channel;
  // Feedback without a direction gives 0. The comparison below is then 0 for each course, so all
  // of them stay on offer.
  const direction = hasKey(directions, feedback) ? directions[feedback] : 0;
  // Where few courses are left, the best of them may be a step in the wrong direction.
  const offered = courses.filter(
    (course) => !rejected || direction * (courseDifficulty(course) - courseDifficulty(rejected)) >= 0,
  );
  // A plan without a full skill profile falls back on its focus skills.
  const placed = { level: plan.level, skills: plan.profileSkills ?? plan.focusSkills };
  // The list may hold several courses, because a count of 1 is raised to 6; the first one is
  // taken. The members after the spread replace the caller's own, so the exclusions come from the
  // plan, while completed courses still pass through.
  const [replacement] = recommendPersonalCourses(placed, preferencesOfPlan(plan), offered, {
    ...options,
    strictEligibility: options.strictEligibility || plan.eligibilityPolicy === VERIFIED_ONLY_POLICY,
    excludedCourseIds: [...plan.excludedCourseIds, ...plan.courseIds],
    excludedChannels: channel ? [channel] : [],
    targetOffset: direction * TARGET_STEP,
    count: 1,
    now,
  });

  const at = new Date(now).toISOString();
  const entry = { courseId, feedback, at, replacementCourseId: replacement?.courseId ?? '' };
  // The note is made whether or not a replacement was found. The revision counts up only in plans
  // with an eligibility policy, and a missing one counts as 1.
  const noted: PersonalLearningPlan = {
    ...plan,
    feedbackHistory: [entry, ...plan.feedbackHistory].slice(0, FEEDBACK_LIMIT),
    updatedAt: at,
    ...(plan.eligibilityPolicy && { revision: (plan.revision || 1) + 1 }),
  };
  // The course stays in the plan, so it must not be kept out of the next one.
  if (!replacement) return noted;

  // Copied first, so the plan passed in keeps its own list.
  const courseAssignments = [...plan.courseAssignments];
  // The list can be shorter than the list of courses. For place 1 in an empty list, one null goes
  // in first, so that the assignment lines up with its course id.
  while (courseAssignments.length < place) courseAssignments.push(null);
  // The recommender numbered this course as the first of its own list, so the index is set to its
  // place in the plan.
  courseAssignments[place] = { ...replacement, index: place + 1 };
  const courseIds = plan.courseIds.map((id, other) => (other === place ? replacement.courseId : id));
  // Keeps the rejected course from coming back in a later replacement.
  const excludedCourseIds = [...new Set([...plan.excludedCourseIds, courseId])];
  return { ...noted, courseIds, courseAssignments, excludedCourseIds };
};
