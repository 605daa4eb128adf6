// For tests: courses with a full review and one practice clip at band 2.

import type { Course } from '../../catalogue/course';
import { clearedCourse } from '../../plans/test_plans';

/**
 * Builds catalogue courses through clearedCourse, each with an approved review and one practice
 * clip. The overrides are spread last and so win over the defaults; practiceClips given in the
 * review replaces the whole list, the clip override included.
 */
export const clipCourse = (id: string, clip: object = {}, review: object = {}): Course =>
  clearedCourse(id, {
    v3Eligibility: {
      reviewId: 'review',
      reviewStatus: 'approved',
      reviewedAt: '2020-01-01',
      playbackVerified: true,
      practiceClips: [
        {
          id: 'clip',
          start: 10,
          end: 75.9,
          band: 2,
          skills: ['listening', 'reading'],
          practice: '先听一遍。',
          ...clip,
        },
      ],
      ...review,
    },
  });

/**
 * Ids run c00, c01, c02, so up to 100 courses sort alike as text and by number.
 */
export const clipCourses = (count: number): Course[] =>
  Array.from({ length: count }, (_, index) => clipCourse(`c${String(index).padStart(2, '0')}`));
