// Where the clips of a plan come from: a review of the course that suits the learner, or the course's own opening.

import type { LearnerProfile } from '../accounts/profile/learner_profile';
import type { Course } from '../catalogue/course';
import { candidateGate } from '../catalogue/eligibility';
import { courseMediaIssue, playbackIsBlocked } from '../catalogue/media_issues';
import { stableHash } from '../core/values/ids';
import type { PlanClip, PlanContentReview } from './reviewed_clips';
import { PLAN_DEMANDS, type PlanDemand } from './starting_point';

const GENERIC_PLAN_VERSION = 'generic-self-study-v1';
/** Seconds. */
export const LONGEST_CLIP = 180;
/** The length in seconds for each target. */
const OPENING_LENGTHS = [30, 45, 60, 90];
const AGE_OF_WORKING_ALONE = 7;

export type PlanProfile = Partial<Pick<LearnerProfile, 'name' | 'age' | 'goal'>> | null | undefined;

export interface ReviewedContent {
  review: PlanContentReview;
  clip: PlanClip;
}

/** The opening of a course, for which nobody has written a question or an answer. */
export interface GenericContent {
  review: { generic: true; adultAccompanimentRequired: boolean };
  clip: { id: string; start: number; end: number; demand: PlanDemand; keywords: readonly [] };
}

export const isGeneric = (content: ReviewedContent | GenericContent): content is GenericContent =>
  'generic' in content.review;

/** Stored ids are made with this, so it must never change. */
export const jsonHash = (value: unknown): string => stableHash(JSON.stringify(value)).toString(36);

const hasExcludingIssue = (course: Course): boolean =>
  courseMediaIssue(course.sourceSystem, course.sourceId || course.id)?.excludeFromRecommendations ?? false;

/** Whether a learner may be led to the course. One that is archived can only be found and played. */
export const isRecommendable = (course: Course): boolean =>
  course.status !== 'archived' && !playbackIsBlocked(course) && !hasExcludingIssue(course);

export const validClip = ({ id, start, end, demand, keywords, question, answer, echo }: PlanClip): boolean =>
  Boolean(id && question && answer && echo.en) &&
  PLAN_DEMANDS.includes(demand) &&
  keywords.length > 0 &&
  start >= 0 &&
  start <= echo.start &&
  echo.start < echo.end &&
  echo.end <= end &&
  end - start <= LONGEST_CLIP;

/** The given content review is used in place of the course's own. */
export const reviewedPlanContent = (
  course: Course,
  review: PlanContentReview | undefined,
  { age, now }: { age?: number; now?: number },
): boolean => {
  if (review?.courseId !== course.id || hasExcludingIssue(course)) return false;
  const { id, reviewerType, reviewScope, reviewedAt, minAge, maxAge, rightsEvidence, expiresAt, contentVersion } =
    review;
  if (!id || reviewerType !== 'ai' || !reviewScope || Number.isNaN(Date.parse(reviewedAt))) return false;
  const cleared = { minAge, maxAge, rightsEvidence, expiresAt, contentVersion, readyTasks: [...review.readyTasks] };
  const asReviewed = { ...course, v3Eligibility: { ageReview: 'approved', rights: 'approved', ...cleared } };
  return ['watch', 'listen'].every((task) => candidateGate(asReviewed, { age, task, now }).eligible);
};

export const genericReviewId = ({ id, contentVersion }: Course): string =>
  `${GENERIC_PLAN_VERSION}:${jsonHash([id, contentVersion])}`;

export const isGenericReview = (id: string): boolean => id.startsWith(`${GENERIC_PLAN_VERSION}:`);

/** A younger learner practises with an adult. */
export const needsAdult = (profile: PlanProfile): boolean => (profile?.age ?? Infinity) < AGE_OF_WORKING_ALONE;

export const genericPlanContent = (
  course: Course,
  profile: PlanProfile,
  target = 0,
  now = Date.now(),
): GenericContent | null => {
  const age = profile?.age;
  const demand = PLAN_DEMANDS[target];
  const length = (course.durationMinutes ?? 0) * 60;
  if (!demand || length <= 0 || !course.v3Eligibility?.practiceBands?.includes(target)) return null;
  if (hasExcludingIssue(course) || !candidateGate(course, { age, task: 'watch', now }).eligible) return null;
  // A length in minutes is rarely exact, and without rounding 0:24.999 would be shown as 0:24.
  const end = Math.min(Math.round(length * 1000) / 1000, OPENING_LENGTHS[target]!);
  return {
    review: { generic: true, adultAccompanimentRequired: needsAdult(profile) },
    clip: { id: `opening-sample-${target}`, start: 0, end, demand, keywords: [] },
  };
};
