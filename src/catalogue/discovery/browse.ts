// Finding courses by what learners type, forgiving one typing error, and the orders of the results.

import { inTurns, type Dispose } from '../../core/lifetime';
import { remembered } from '../../core/values/lazy';
import { compareChinese, compareCodes } from '../../core/values/lists';
import type { Course } from '../course';

export const BROWSE_SORTS = ['latest', 'balanced', 'title'] as const;
export type BrowseSort = (typeof BROWSE_SORTS)[number];

export const normalizeBrowseText = (text: string): string =>
  text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[’']/g, '')
    .replace(/[^a-z0-9\u3400-\u9fff]+/g, ' ')
    .trim();

export const searchTerms = (query: string): string[] => normalizeBrowseText(query).split(' ').filter(Boolean);

/** Whether at most one letter was replaced, added or dropped. */
const nearWord = (term: string, word: string): boolean => {
  if (Math.abs(term.length - word.length) > 1) return false;
  let same = 0;
  while (same < term.length && term[same] === word[same]) same += 1;
  const restOfTerm = term.slice(term.length >= word.length ? same + 1 : same);
  return restOfTerm === word.slice(word.length >= term.length ? same + 1 : same);
};

const searchText = remembered(
  ({ title, titleZh, channel, sourceProgramme, learnerCategory, category, catalogProgram, publishDate }: Course) =>
    normalizeBrowseText(
      [title, titleZh, channel, sourceProgramme, learnerCategory, category, catalogProgram, publishDate].join(' '),
    ),
);

/** The first search has to prepare the texts of all courses. This does so ahead of time. */
export const prepareBrowseSearch = (courses: readonly Course[]): Dispose => inTurns(courses, searchText);

const termTest = (term: string): ((text: string) => boolean) => {
  // In a shorter word one wrong letter matters too much, and a wrong digit makes another date.
  if (!/^[a-z]{4,}$/.test(term)) return (text) => text.includes(term);
  // A typing error leaves one half of the term as it is. Texts without either half need not be searched word by word.
  const halves = [term.slice(0, term.length >> 1), term.slice(term.length >> 1)];
  return (text) =>
    halves.some((half) => text.includes(half)) &&
    (text.includes(term) || text.split(' ').some((word) => nearWord(term, word)));
};

/** The test that a course passes when every term of the query is found in it. */
export const matchesBrowseQuery = (query: string): ((course: Course) => boolean) => {
  const tests = searchTerms(query).map(termTest);
  return (course) => tests.every((test) => test(searchText(course)));
};

type Dated = Pick<Course, 'publishDate'>;

/** Newest first; a course without a date comes last. */
export const byPublishDate = ({ publishDate: one = '' }: Dated, { publishDate: other = '' }: Dated): number =>
  compareCodes(other, one);

/** The groups come in the order of their first members. */
export const groupBy = <Item>(items: readonly Item[], keyOf: (item: Item) => string): Map<string, Item[]> => {
  const groups = new Map<string, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
};

interface Counted {
  name: string;
  count: number;
}

export const countBy = (courses: readonly Course[], nameOf: (course: Course) => string): Counted[] =>
  [...groupBy(courses, nameOf)].map(([name, members]) => ({ name, count: members.length }));

/** The largest first. */
export const bySize = (one: Counted, other: Counted): number =>
  other.count - one.count || compareChinese(one.name, other.name);

/** The newest course of every category, then the second newest of each, and so on. */
const dealByCategory = (courses: readonly Course[]): Course[] => {
  const categories = groupBy(courses, (course) => `${course.sourceSystem}:${course.category || course.channel || ''}`);
  const rounds: Course[][] = [];
  for (const category of categories.values()) {
    category.sort(byPublishDate).forEach((course, round) => (rounds[round] ??= []).push(course));
  }
  return rounds.flat();
};

export const orderBrowseCourses = (courses: readonly Course[], sort: BrowseSort = 'latest'): Course[] => {
  if (sort === 'balanced') return dealByCategory(courses);
  return [...courses].sort(sort === 'title' ? (one, other) => compareChinese(one.title, other.title) : byPublishDate);
};
