// Looking up a course, and the learner's progress in it, in the state.

import type { Course } from '../../catalogue/course';
import type { ProgressEntry } from './progress_merge';
import { v3Enabled } from '../shell/appearance';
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

/** Until the catalogue has come or failed, no course may be called gone. The older interface never gets it. */
export const isCatalogAwaited = (): boolean => v3Enabled() && !state.v3Catalog && !state.v3Error;

/** What to say in place of a course that was not found. */
export const unlessAwaited = (gone: string): string => (isCatalogAwaited() ? '正在载入节目…' : gone);

export const courseProgress = (course: Pick<Course, 'id'> | null | undefined): ProgressEntry | undefined =>
  course ? state.progress[course.id] : undefined;
