// Names the episode that comes next, and why. Every page that offers one asks here, so that all offer the same.

import type { LearnerProfile } from '../accounts/profile/learner_profile';
import { isOffered, type Course } from '../catalogue/course';
import { courseDifficulty } from '../catalogue/difficulty';
import { isBedtimeStory } from '../catalogue/edition_scope';
import { suitsAge } from '../catalogue/eligibility';
import { isLearningComplete, progressTimestamp, type ProgressMap } from '../core/learning/progress_merge';
import { savedCourseProgress, savedTime, wasPlayedOut, type LeftLesson } from '../core/learning/resume_positions';
import { compareRanks } from '../core/values/lists';
import { hasExcludingIssue, type PlanProfile } from './plan_content';
import { placementDifficulty } from './personal/course_fit';
import { recommendPlanCourses } from './recommendations';
import { namedBand, practiceStartingPoint, type OptionalResult } from './starting_point';

/** How the pages speak of the episode, by the reason for which it comes next. */
export const nextEpisodeTexts = {
  continue: { label: '从上次位置继续', button: '继续学习' },
  plan: { label: '计划中的下一期', button: '开始学习' },
  discover: { label: '接下来学这一期', button: '开始学习' },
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
  profile?: (PlanProfile & Partial<Pick<LearnerProfile, 'englishLevel'>>) | null;
  result?: OptionalResult;
  /** The level of a listening placement. */
  placedLevel?: string;
  /** The episodes of the plan in their order; absent for a learner without a plan. */
  plannedIds?: readonly string[];
  /** Those of them on which every task is ticked. */
  tickedIds?: readonly string[];
  /** The one fact that another device may not know yet. */
  left?: LeftLesson;
}

/** What was measured says more than the learner's own estimate. */
const bandOf = ({ result, placedLevel, profile }: LearningFacts): number | undefined => {
  const { target, band } = practiceStartingPoint(result);
  if (target !== null) return band;
  if (placedLevel) return placementDifficulty(placedLevel);
  return namedBand(profile?.englishLevel);
};

/**
 * How far the course is from the band. Of those that hold it, one that is made for it comes before a harder one. Courses
 * whose bands nobody has reviewed come last, by their difficulty.
 */
const distance = (band: number, course: Course): number[] => {
  const reviewed = course.v3Eligibility?.practiceBands;
  const bands = reviewed ?? [courseDifficulty(course)];
  const nearest = Math.min(...bands.map((own) => Math.abs(own - band)));
  return [Number(!reviewed), nearest, Number(isBedtimeStory(course)), Math.abs(Math.max(...bands) - band)];
};

/** What would fill a plan comes first, and then whatever is nearest to the learner's band, in the catalogue's order. */
const fittingCourse = (open: readonly Course[], facts: LearningFacts): Course | undefined => {
  const band = bandOf(facts);
  if (band === undefined) return open.find((course) => !isBedtimeStory(course)) ?? open[0];
  const ofBand = open.filter(({ v3Eligibility }) => v3Eligibility?.practiceBands?.includes(band) ?? true);
  const [recommended] = recommendPlanCourses(ofBand, facts.result, facts.profile, { limit: 1 });
  if (recommended) return open.find(({ id }) => id === recommended.courseId);
  return [...open].sort((one, other) => compareRanks(distance(band, one), distance(band, other)))[0];
};

/** Otherwise an episode that was tried and dropped last week would stand before the plan. */
const givesWay = ({ id, leftAt }: LeftLesson, { progress, plannedIds }: LearningFacts): boolean =>
  plannedIds?.includes(id) === false &&
  Object.values(progress).some((entry) => isLearningComplete(entry) && progressTimestamp(entry.completedAt) > leftAt);

export const nextEpisode = (facts: LearningFacts): NextEpisode | undefined => {
  const { progress, profile, plannedIds = [], tickedIds = [], left } = facts;
  const entryOf = (course: Course) => savedCourseProgress(progress, course);
  const isComplete = (course: Course) => isLearningComplete(entryOf(course));
  const isOpen = (course: Course) =>
    !isComplete(course) && !wasPlayedOut(entryOf(course)) && !tickedIds.includes(course.id);

  const offered = facts.courses.filter((course) => isOffered(course) && !hasExcludingIssue(course));
  const lesson = left && !givesWay(left, facts) && offered.find(({ id }) => id === left.id);
  if (lesson) return { course: lesson, reason: 'continue' };

  const planned = plannedIds.flatMap((id) => offered.find((course) => course.id === id) ?? []);
  const suited = offered.filter((course) => suitsAge(profile?.age, course));
  const ofPlan = planned.find(isOpen);
  const fresh = ofPlan ?? fittingCourse(suited.filter(isOpen), facts);
  if (fresh) {
    const wasBegun = savedTime(entryOf(fresh) ?? {}) > 0;
    return { course: fresh, reason: wasBegun ? 'continue' : ofPlan ? 'plan' : 'discover' };
  }
  const known = [...planned, ...suited];
  const unfinished = known.find((course) => !isComplete(course));
  if (unfinished) return { course: unfinished, reason: 'practise' };
  return known[0] && { course: known[0], reason: 'revisit' };
};
