// Recommends from a catalogue in which every course has a review, a clip and a known format: the most work there is.

import { buildAssessmentRecommendations } from '../../../src/assessment/recommendations/engine';
import { clipCourses } from '../../../src/assessment/recommendations/test_clips';
import { planCourses } from '../../../src/plans/action_plan';
import { recommendPlanCourses } from '../../../src/plans/recommendations';
import { resultAt } from '../../../src/plans/test_plans';
import { medianTime } from '../timing';

const format = { category: '生活口语', channel: '英语故事', subtitleLanguages: ['en'] };
const profile = { age: 30, goal: 'daily' };

export const measure = async () => {
  // A prime stride leaves the catalogue in no order.
  const courses = clipCourses(5000).map((_, index, all) => ({
    ...all[(index * 1999) % 5000]!,
    ...format,
    level: 1 + (index % 5),
  }));
  const recommend = () => buildAssessmentRecommendations(courses, resultAt(2), profile);
  const began = performance.now();
  recommend();
  return {
    first: performance.now() - began,
    again: await medianTime(recommend),
    plan: await medianTime(() => recommendPlanCourses(planCourses(courses), resultAt(2), profile)),
  };
};
