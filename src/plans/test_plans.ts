// For tests: results and courses that plans can be made from.

import type { Course } from '../catalogue/course';
import { kidsCourse, learnCourse } from '../catalogue/test_courses';
import type { AssessmentDomainResult, AssessmentResult } from '../core/learning/assessment_result';
import { PLAN_CONTENT_REVIEWS } from './reviewed_clips';

export const confirmedAt = (practiceBand: number, change: AssessmentDomainResult = {}): AssessmentDomainResult => ({
  evidenceStatus: 'repeated-task-evidence',
  practiceBand,
  valid: 8,
  correct: 7,
  ...change,
});

export const resultAt = (band: number, change: AssessmentDomainResult = {}): AssessmentResult => ({
  domains: { listening: confirmedAt(band), reading: confirmedAt(band, change) },
});

/** Has a review that admits it for every age and band. */
export const clearedCourse = (id: string, members: Partial<Course> = {}): Course =>
  learnCourse(id, {
    title: `Episode ${id}`,
    contentVersion: 'v1',
    durationMinutes: 10,
    ...members,
    v3Eligibility: {
      ageReview: 'approved',
      minAge: 3,
      maxAge: 120,
      rights: 'approved',
      rightsEvidence: 'own',
      contentVersion: 'v1',
      readyTasks: ['watch', 'listen', 'read'],
      practiceBands: [0, 1, 2, 3],
      ...members.v3Eligibility,
    },
  });

/** The courses of the built-in reviews. */
export const reviewedCourses = (): Course[] =>
  PLAN_CONTENT_REVIEWS.map(({ courseId, contentVersion }) =>
    kidsCourse(courseId.replace('kids-', ''), 'slow', { contentVersion }),
  );
