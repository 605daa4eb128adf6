// Which courses offer continuous shadowing.

import type { Course } from '../course';

/** Courses that were tried by hand before there were reviews. */
const PILOT_COURSE_IDS: readonly string[] = [
  'bbc-learning-english-20260813-d9jzmlm72a8',
  'bbc-learning-english-20260810-chynym0txrk',
  'bbc-learning-english-20260802-bgxdyw_6rjq',
  'bbc-listening-easy-english-2026-08-07-p0p36ggj',
  'bbc-listening-easy-english-2026-07-31-p0p1yrsx',
  'bbc-listening-six-minute-english-2026-08-13-p0p478fw',
];

export const isContinuousReadingPilot = (course?: Pick<Course, 'id' | 'continuousReadingReview'>): boolean => {
  if (!course) return false;
  const review = course.continuousReadingReview;
  return review ? review.status === 'ready' : PILOT_COURSE_IDS.includes(course.id);
};
