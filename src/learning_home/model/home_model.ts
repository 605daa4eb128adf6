// The record from which every page of the learning home is drawn. It is built for one redraw and then dropped.

import type { Course } from '../../catalogue/course';
import { remembered } from '../../core/values/lazy';
import { selectDailyLearning, type CoursePlan, type DailyReason, type LeftEpisode } from './daily_pick';
import { learningUpgradeNormalizeCourse, type HomeCourse } from './home_courses';
import type { LearningHomeOptions } from './home_options';
import { learningUpgradeBuildPath, learningUpgradeNormalizePathDefinition, type LearningPath } from './learning_paths';
import { learningUpgradePathDefinitions } from './path_tables';

export interface LearningHomeModel extends Omit<LearningHomeOptions, 'courses' | 'learningPaths'> {
  catalog: HomeCourse[];
  paths: LearningPath[];
  continueCourse: HomeCourse | undefined;
  dailyReason: DailyReason;
}

const homeCourses = remembered((courses: readonly Course[]) => courses.map(learningUpgradeNormalizeCourse));

interface DailyFacts {
  /** In place of the personal plan. */
  plan?: CoursePlan | null;
  left?: LeftEpisode;
}

export const learningUpgradeCreateModel = (
  options: LearningHomeOptions,
  { plan = options.personalPlan, left }: DailyFacts = {},
): LearningHomeModel => {
  const { courses, learningPaths, ...facts } = options;
  const catalog = homeCourses(courses);
  const paths = (learningPaths ?? learningUpgradePathDefinitions)
    .map((definition, index) => learningUpgradeNormalizePathDefinition(definition, index, catalog))
    .map((path) => learningUpgradeBuildPath(path, catalog, facts.progress));
  const { course, reason } = selectDailyLearning(catalog, facts.progress, plan, { age: facts.age, left });
  return { ...facts, catalog, paths, continueCourse: course ?? undefined, dailyReason: reason };
};
