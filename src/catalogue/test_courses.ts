// For unit tests: courses and release events that differ from an ordinary one only in what a test is about.

import type { Course, ReleaseEvent } from './course';

export const learnCourse = (id: string, members: Partial<Course> = {}): Course => ({
  id,
  sourceId: id,
  sourceSystem: 'learn',
  status: 'published',
  ...members,
});

export const kidsCourse = (id: string, catalogGroup: string, members: Partial<Course> = {}): Course =>
  learnCourse(`kids-${id}`, { sourceId: id, sourceSystem: 'kids', catalogGroup, ...members });

export const release = (contentId: string, siteReleasedAt: string, members: ReleaseEvent = {}): ReleaseEvent => ({
  id: `${contentId}@${siteReleasedAt}`,
  contentId,
  kind: 'episode',
  evidenceRef: 'log',
  siteReleasedAt,
  status: 'published',
  ...members,
});

export const idsOf = (courses: readonly Course[]): string[] => courses.map(({ id }) => id);
