// Recommends from a catalogue in which every course has a reviewed clip, and from one in which none has.

import { buildAssessmentRecommendations } from '../../../src/assessment/recommendations/engine';
import { clipCourses } from '../../../src/assessment/recommendations/test_clips';
import { planCourses } from '../../../src/plans/action_plan';
import { planOver } from '../../../src/plans/personal/test_placement';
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
  const plain = courses.map((course) => ({ ...course, v3Eligibility: undefined }));
  const began = performance.now();
  recommend();
  return {
    first: performance.now() - began,
    clips: await medianTime(recommend),
    courses: await medianTime(() => buildAssessmentRecommendations(plain, resultAt(2), profile).courseRows()),
    plan: await medianTime(() => recommendPlanCourses(planCourses(courses), resultAt(2), profile)),
    personal: await medianTime(() => planOver(courses)),
  };
};
