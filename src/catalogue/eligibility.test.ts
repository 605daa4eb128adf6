/*
 * Runs single changes to an otherwise admissible course through the gate and checks which reason
 * comes back, an empty one meaning eligible.
 */
import { expect, test } from 'vitest';
import { readCourses } from './course';
import { candidateGate } from './eligibility';
import { learnCourse } from './test_courses';

/**
 * It is also an expiry date below: a review that ends at this very moment no longer counts.
 */
const NOW = '2026-03-01T00:00:00Z';

const review = {
  ageReview: 'approved',
  minAge: 6,
  maxAge: 12,
  rights: 'approved',
  rightsEvidence: 'contract',
  contentVersion: 'v1',
  readyTasks: ['listen'],
};

// Each row is laid over the defaults. The first, unchanged, passes at age 12, the upper bound
// itself. The unpublished row also asks for age 5, which shows that publication is judged before
// age.
test.for<[string, { course?: object; review?: object; asked?: object }]>([
  ['', {}],
  ['', { asked: { age: 6 }, review: { expiresAt: '2026-03-02' } }],
  ['unpublished', { course: { isPublished: false }, asked: { age: 5 } }],
  ['age_unverified', { asked: { age: 5 } }],
  ['age_unverified', { asked: { age: 13 } }],
  ['age_unverified', { asked: { age: undefined } }],
  ['age_unverified', { review: { maxAge: null } }],
  ['rights_unverified', { review: { rightsEvidence: '' } }],
  ['rights_unverified', { review: { expiresAt: NOW } }],
  ['rights_unverified', { review: { expiresAt: { year: 2030 } } }],
  ['stale_review', { course: { contentVersion: 'v2' } }],
  ['stale_review', { course: { contentVersion: '' }, review: { contentVersion: '' } }],
  ['task_not_ready', { asked: { task: 'watch' } }],
])('the reason is "%s" for %j', ([reason, change]) => {
  // The course's changes are spread last, so they can replace its version while the review keeps
  // "v1".
  const sent = { contentVersion: 'v1', v3Eligibility: { ...review, ...change.review }, ...change.course };
  const [course] = readCourses([learnCourse('a', sent)]);
  const verdict = candidateGate(course!, { age: 12, now: Date.parse(NOW), ...change.asked });
  expect(verdict).toEqual({ eligible: !reason, reason });
});
