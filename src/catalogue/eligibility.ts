// Whether a course's content review admits a learner of a given age for a given task.

import { publishedContent, type Course, type CourseEligibility } from './course';

type Refusal = 'unpublished' | 'age_unverified' | 'rights_unverified' | 'stale_review' | 'task_not_ready';

/**
 * Left out, the task is "listen" and `now`, in milliseconds, is the present moment.
 */
export interface Candidacy {
  /** Years. */
  age?: number;
  task?: string;
  now?: number;
}

/**
 * Both bounds are included. A missing age or bound becomes NaN, which fails every comparison and
 * so refuses, whereas `suitsAge` treats a missing bound as open.
 */
const admitsAge = ({ ageReview, minAge = NaN, maxAge = NaN }: CourseEligibility, age = NaN): boolean =>
  ageReview === 'approved' && age >= minAge && age <= maxAge;

/**
 * Without an expiry date the rights don't lapse. A date that can't be parsed gives NaN, which is
 * not later than `now`, so it refuses.
 */
const holdsRights = ({ rights, rightsEvidence, expiresAt }: CourseEligibility, now: number): boolean =>
  rights === 'approved' && Boolean(rightsEvidence) && (!expiresAt || Date.parse(expiresAt) > now);

/**
 * The order matters: a course with several faults reports only the first one in this sequence.
 */
const firstRefusal = (course: Course, { age, task = 'listen', now = Date.now() }: Candidacy): Refusal | '' => {
  const review = course.v3Eligibility ?? {};
  if (!publishedContent(course)) return 'unpublished';
  if (!admitsAge(review, age)) return 'age_unverified';
  if (!holdsRights(review, now)) return 'rights_unverified';
  // Two empty versions would be equal, so the course must have one before they are compared.
  if (!course.contentVersion || review.contentVersion !== course.contentVersion) return 'stale_review';
  return review.readyTasks?.includes(task) ? '' : 'task_not_ready';
};

/** Only an approved review can exclude a learner, and only one whose age is known. */
export const suitsAge = (age: number | undefined, { v3Eligibility: review }: Course): boolean =>
  age === undefined ||
  review?.ageReview !== 'approved' ||
  (age >= (review.minAge ?? -Infinity) && age <= (review.maxAge ?? Infinity));

export const candidateGate = (course: Course, candidacy: Candidacy): { eligible: boolean; reason: Refusal | '' } => {
  const reason = firstRefusal(course, candidacy);
  return { eligible: !reason, reason };
};
