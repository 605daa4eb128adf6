// What belongs to this edition: everything of the learn source, and of the kids source only slow English.

import { isSlowLesson } from '../core/learning/study_steps';
import { publishedContent, validId, type CatalogPayload, type Course } from './course';
import type { DiscoveryFilters } from './discovery/discovery_rules';
import { playbackIsBlocked } from './media_issues';

export const PRODUCT_SCOPE = 'summit';

export const summitSections = [
  { id: 'all', label: '全部' },
  { id: 'foundation', label: '基础进阶' },
  { id: 'natural', label: '自然语速' },
  { id: 'summit', label: '深度原声' },
  { id: 'slow', label: '慢速英语' },
] as const;

export type SectionId = (typeof summitSections)[number]['id'];

export const summitCourse = (course: Course | null | undefined): boolean =>
  course?.sourceSystem === 'learn' || isSlowLesson(course);

export const bedtimeEligible = (course: Course | null | undefined): boolean =>
  summitCourse(course) &&
  publishedContent(course) &&
  validId(course?.id) &&
  validId(course.sourceId) &&
  !course.mediaIssue &&
  !playbackIsBlocked(course);

/** Any episode can be heard in bed. These are made for it. */
export const isBedtimeStory = ({ title, channel }: Course): boolean => /bedtime|睡前|晚安/i.test(`${title} ${channel}`);

export const summitCatalog = (payload: CatalogPayload): CatalogPayload => {
  const courses = payload.courses.filter(summitCourse);
  const ids = new Set(courses.map((course) => course.id));
  return { ...payload, courses, events: payload.events.filter((event) => ids.has(event.contentId ?? '')) };
};

export const summitFilters = (filters: DiscoveryFilters = {}): DiscoveryFilters & { level: SectionId } => {
  const section = summitSections.find(({ id }) => id === (filters.level || 'all'));
  // A programme that was chosen under a level of another edition does not exist here.
  return section ? { ...filters, level: section.id } : { ...filters, level: 'all', program: '' };
};

/** Their addresses name a course. */
export const COURSE_VIEWS = ['watch', 'content', 'learn', 'bedtime'];

/** Until a catalogue has come, every id may belong to the edition. */
const isOutsideEdition = (id: string, catalog?: readonly Course[]): boolean => {
  if (!catalog) return false;
  const course = catalog.find((candidate) => candidate.id === id);
  return course ? !summitCourse(course) : id.startsWith('kids-');
};

/** The route that this edition shows in place of the one asked for. */
export const summitRoute = (view: string, id = '', catalog?: readonly Course[]): { view: string; id: string } => {
  if (view === 'learner-space') return { view: 'profile', id: '' };
  const foreign =
    view === 'games' || view === 'challenge' || (COURSE_VIEWS.includes(view) && isOutsideEdition(id, catalog));
  return foreign ? { view: 'library', id: '' } : { view, id };
};
