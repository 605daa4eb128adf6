// Looking up a course, and the learner's progress in it, in the state.

import type { Course } from '../../catalogue/course';
import type { ProgressEntry } from './progress_merge';
import { state } from '../state';
import { remembered } from '../values/lazy';

/** For many look-ups in one list, which is only ever replaced as a whole. */
export const coursesById = remembered(
  (courses: readonly Course[]): ReadonlyMap<string, Course> => new Map(courses.map((course) => [course.id, course])),
);

/** From the catalogue of the current interface. */
export const catalogCourse = (id: string): Course | undefined => state.v3Catalog?.find((course) => course.id === id);

/** From the legacy list. */
export const courseById = (id: string): Course | undefined => state.courses.find((course) => course.id === id);

export const courseProgress = (course: Pick<Course, 'id'> | null | undefined): ProgressEntry | undefined =>
  course ? state.progress[course.id] : undefined;
