// The record from which the legacy interface's learning pages are drawn. It is built for one redraw and then dropped.

import type { Course } from '../../catalogue/course';
import { remembered } from '../../core/values/lazy';
import type { NextEpisode } from '../../plans/next_episode';
import { learningUpgradeNormalizeCourse, type HomeCourse } from './home_courses';
import type { LearningHomeOptions } from './home_options';
import { learningUpgradeBuildPath, learningUpgradeNormalizePathDefinition, type LearningPath } from './learning_paths';
import { learningUpgradePathDefinitions } from './path_tables';

/**
 * The three omitted members return in the form the pages need: normalised courses, paths with
 * their progress, and a next episode that holds a normalised course.
 */
export interface LearningHomeModel extends Omit<LearningHomeOptions, 'courses' | 'learningPaths' | 'next'> {
  catalog: HomeCourse[];
  paths: LearningPath[];
  next?: NextEpisode & { course: HomeCourse };
}

const homeCourses = remembered((courses: readonly Course[]) => courses.map(learningUpgradeNormalizeCourse));

export const learningUpgradeCreateModel = ({
  courses,
  learningPaths,
  next,
  ...facts
}: LearningHomeOptions): LearningHomeModel => {
  const catalog = homeCourses(courses);
  // The built-in definitions serve only while the server's list is null or undefined; an empty
  // list stays empty. Definitions are matched against the catalogue before progress is added.
  const paths = (learningPaths ?? learningUpgradePathDefinitions)
    .map((definition, index) => learningUpgradeNormalizePathDefinition(definition, index, catalog))
    .map((path) => learningUpgradeBuildPath(path, catalog, facts.progress));
  // The next episode carries a course in its raw form, so its normalised counterpart is looked up
  // by id.
  const course = catalog.find(({ id }) => id === next?.course.id);
  // If the catalogue does not hold that course, next is undefined, and the pages get no episode
  // with an incomplete course.
  return { ...facts, catalog, paths, next: next && course && { ...next, course } };
};
