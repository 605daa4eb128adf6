// A placement result and a plan for tests.

import type { Course } from '../../catalogue/course';
import {
  readPlacementResult,
  type PersonalLearningPlan,
  type PlacementResult,
} from '../../core/learning/placement_records';
import { buildPersonalLearningPlan } from './plan_builder';

export const PLACED_AT = Date.UTC(2026, 0, 31);

export const placedAt = (level: string, members: Partial<PlacementResult> = {}): PlacementResult =>
  readPlacementResult({
    level,
    completedAt: new Date(PLACED_AT).toISOString(),
    skills: [
      { id: 'mainIdea', label: '主旨理解', score: 80 },
      { id: 'viewpointRelations', label: '观点与关系', score: 40 },
      { id: 'phoneticDecoding', label: '语音辨识', score: 30 },
    ],
    ...members,
  })!;

/** For a learner of level B1 who has made no choices. */
export const planOver = (courses: Course[], members: Partial<PersonalLearningPlan> = {}): PersonalLearningPlan => ({
  ...buildPersonalLearningPlan(placedAt('B1'), {}, PLACED_AT, courses),
  ...members,
});
