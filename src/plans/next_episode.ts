// Names the episode that comes next, and why. Every page that offers one asks here, so that all offer the same.

import type { LearnerProfile } from '../accounts/profile/learner_profile';
import type { Course } from '../catalogue/course';
import { courseDifficulty } from '../catalogue/difficulty';
import { isBedtimeStory } from '../catalogue/edition_scope';
import { suitsAge } from '../catalogue/eligibility';
import { TOP_BAND } from '../core/learning/assessment_result';
import type { PlacementResult } from '../core/learning/placement_records';
import { isLearningComplete, playedAt, progressTimestamp, type ProgressMap } from '../core/learning/progress_merge';
import {
  isBedtimePlace,
  isHeardAgain,
  isSeenTo,
  savedCourseProgress,
  savedTime,
  wasPlayedOut,
  type LeftLesson,
} from '../core/learning/resume_positions';
import { isSlowLesson } from '../core/learning/study_steps';
import { startOfDay } from '../core/values/device_days';
import { compareRanks } from '../core/values/lists';
import { isRecommendable, type PlanProfile } from './plan_content';
import { placementDifficulty } from './personal/course_fit';
import { recommendPlanCourses, reviewFor } from './recommendations';
import { namedBand, practiceStartingPoint, type OptionalResult } from './starting_point';

/** How the pages speak of the episode, by the reason for which it comes next. */
export const nextEpisodeTexts = {
  continue: { label: '从上次位置继续', button: '继续学习' },
  plan: { label: '计划中的下一期', button: '开始学习' },
  discover: { label: '从这一期开始', button: '开始学习' },
  practise: { label: '再练一练这一期', button: '继续练习' },
  revisit: { label: '学完的一期，再听一遍', button: '再听一遍' },
};

export interface NextEpisode {
  course: Course;
  reason: keyof typeof nextEpisodeTexts;
}

export interface LearningFacts {
  courses: readonly Course[];
  progress: ProgressMap;
  profile?: (PlanProfile & Partial<Pick<LearnerProfile, 'englishLevel' | 'confirmedAt'>>) | null;
  result?: OptionalResult;
  /** ISO text: when the assessment behind the result was completed. */
  assessedAt?: string;
  /** What a listening placement has found. */
  placed?: Pick<PlacementResult, 'level' | 'completedAt'> | null;
  /** The episodes of the plan in their order; absent for a learner without a plan. */
  plannedIds?: readonly string[];
  /** Those of them on which every task is ticked. */
  tickedIds?: readonly string[];
  /** The last one first. The one fact that another device may not know yet. */
  left?: readonly LeftLesson[];
}

interface KnownLevel {
  band: number;
  /** ISO text. It comes from the server, while a plan may have been made later on one device than on another. */
  since?: string;
}

/** What was measured says more than the learner's own estimate. */
const levelOf = ({ result, assessedAt, placed, profile }: LearningFacts): KnownLevel | undefined => {
  const { target, band } = practiceStartingPoint(result);
  if (target !== null) return { band, since: assessedAt };
  if (placed?.level) return { band: Math.min(placementDifficulty(placed.level), TOP_BAND), since: placed.completedAt };
  const named = namedBand(profile?.englishLevel);
  // Whoever is not sure begins easily, but nothing says yet that an episode is too hard.
  const since = profile?.englishLevel === 'unsure' ? undefined : profile?.confirmedAt;
  return named === undefined ? undefined : { band: named, since };
};

/** An episode is also good for the step below its own. */
const bandsUpTo = (level: number): number[] => [level - 1, level];

/** Where nobody has reviewed the bands, the difficulty names them. Slow lessons have none: they are for beginners. */
const bandsOf = (course: Course): readonly number[] =>
  course.v3Eligibility?.practiceBands ?? bandsUpTo(isSlowLesson(course) ? 0 : courseDifficulty(course));

/** A listening placement may find a level between two bands. */
const holdsBand = (bands: readonly number[], band: number): boolean => bands.some((own) => Math.abs(own - band) < 1);

/** A child below this age is led to what was reviewed for it, as long as there is any. */
const AGE_OF_ANY_COURSE = 10;

const lacksReview = (course: Course, age = Infinity): boolean =>
  age < AGE_OF_ANY_COURSE && course.v3Eligibility?.ageReview !== 'approved' && !reviewFor(course, {}, age);

/**
 * How far the course is from the learner. Of those that fit, lessons come before bedtime stories, reviewed bands before
 * others, one that is made for the band before a harder one, and of two that are equally far the easier one.
 */
const distance = (band: number, course: Course, profile: PlanProfile): number[] => {
  const bands = bandsOf(course);
  const level = Math.max(...bands);
  const steps = Math.abs(level - band);
  const fit = [lacksReview(course, profile?.age), holdsBand(bands, band) ? 0 : steps, isBedtimeStory(course)];
  return [...fit, !course.v3Eligibility?.practiceBands, steps, level].map(Number);
};

const firstByRank = (courses: readonly Course[], rankOf: (course: Course) => number[]): Course | undefined => {
  const ranked = courses.map((course) => ({ course, rank: rankOf(course) }));
  return ranked.sort((one, other) => compareRanks(one.rank, other.rank))[0]?.course;
};

/**
 * A lesson that would fill a plan comes first, and then whatever is nearest to the learner's band, in the catalogue's
 * order.
 */
const fittingCourse = (open: readonly Course[], facts: LearningFacts): Course | undefined => {
  const band = levelOf(facts)?.band;
  if (band === undefined) return open.find((course) => !isBedtimeStory(course)) ?? open[0];
  const lessons = open.filter((course) => !isBedtimeStory(course) && holdsBand(bandsOf(course), band));
  const [recommended] = recommendPlanCourses(lessons, facts.result, facts.profile, { limit: 1 });
  if (recommended) return open.find(({ id }) => id === recommended.courseId);
  return firstByRank(open, (course) => distance(band, course, facts.profile));
};

/**
 * When all was heard, each evening brings another one that fits. What is not completed comes first. The last lesson is
 * not offered again, even if nothing else fits, nor is what was heard in bed since.
 */
const courseToRepeat = (known: readonly Course[], facts: LearningFacts): Course | undefined => {
  const band = levelOf(facts)?.band;
  const entries = known.map((course) => savedCourseProgress(facts.progress, course) ?? {});
  const lastLesson = Math.max(...entries.filter((entry) => !isBedtimePlace(entry)).map(playedAt));
  return firstByRank(known, (course) => {
    const entry = savedCourseProgress(facts.progress, course);
    const fit =
      band === undefined ? [Number(isBedtimeStory(course))] : distance(band, course, facts.profile).slice(0, 3);
    return [Number(playedAt(entry) >= lastLesson), Number(isLearningComplete(entry)), ...fit, playedAt(entry)];
  });
};

/**
 * Otherwise an episode that was tried and dropped last week would stand before the plan, and a hard one that a beginner
 * has looked into before all that fits the level which was found since.
 */
const whatGivesWay = (facts: LearningFacts) => {
  const { progress, plannedIds } = facts;
  const entries = Object.values(progress);
  const completions = entries.filter(isLearningComplete).map(({ completedAt }) => progressTimestamp(completedAt));
  const firstEnding = Math.min(...entries.filter(wasPlayedOut).map(playedAt));
  const level = levelOf(facts);

  return (course: Course, leftAt: number): boolean => {
    if (plannedIds?.includes(course.id)) return false;
    if (plannedIds && completions.some((at) => at > leftAt)) return true;
    // Of a level that was found or named again, only the last time is known. It takes no episode that is under way.
    const isNewcomer = completions.every((at) => at > leftAt);
    // Whoever only watches completes nothing, but has played another to its end on an earlier day. For them a quarter is
    // more than a look.
    const onlyWatches = firstEnding < startOfDay(leftAt);
    const isUnderWay = isSeenTo(onlyWatches ? 1 / 4 : 1 / 2, savedCourseProgress(progress, course));
    if (!isNewcomer || isUnderWay) return false;
    return level !== undefined && leftAt < progressTimestamp(level.since) && !holdsBand(bandsOf(course), level.band);
  };
};

export const nextEpisode = (facts: LearningFacts): NextEpisode | undefined => {
  const { progress, profile, plannedIds = [], tickedIds = [], left = [] } = facts;
  const entryOf = (course: Course) => savedCourseProgress(progress, course);
  const isComplete = (course: Course) => isLearningComplete(entryOf(course));
  const isOpen = (course: Course) =>
    !isComplete(course) && !wasPlayedOut(entryOf(course)) && !tickedIds.includes(course.id);

  const offered = facts.courses.filter(isRecommendable);
  const givesWay = whatGivesWay(facts);
  for (const { id, leftAt } of left) {
    const course = offered.find((one) => one.id === id);
    if (course && !givesWay(course, leftAt)) return { course, reason: 'continue' };
  }

  const planned = plannedIds.flatMap((id) => offered.find((course) => course.id === id) ?? []);
  const suited = offered.filter((course) => suitsAge(profile?.age, course));
  const ofPlan = planned.find(isOpen);
  const fresh = ofPlan ?? fittingCourse(suited.filter(isOpen), facts);
  if (fresh) {
    const wasBegun = savedTime(entryOf(fresh) ?? {}) > 0;
    return { course: fresh, reason: wasBegun ? 'continue' : ofPlan ? 'plan' : 'discover' };
  }
  const known = [...planned, ...suited];
  const underWay = known.filter((course) => isHeardAgain(entryOf(course)));
  const last = firstByRank(underWay, (course) => [-playedAt(entryOf(course))]);
  if (last) return { course: last, reason: 'continue' };
  const repeated = courseToRepeat(known, facts);
  return repeated && { course: repeated, reason: isComplete(repeated) ? 'revisit' : 'practise' };
};
