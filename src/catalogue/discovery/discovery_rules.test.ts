/*
 * Checks how courses are sorted into groups and programmes, and what the filters then select and
 * count. The first tables classify single courses. The next tests share one small catalogue, whose
 * expected counts depend on its exact members, so adding a course there changes several of them.
 * The last two build their own lists for the placing of the children's news and the choice of a
 * magazine issue.
 */
import { expect, test } from 'vitest';
import type { Course } from '../course';
import { idsOf, kidsCourse, learnCourse } from '../test_courses';
import {
  discoveryCourses,
  discoveryGroup,
  discoveryGroups,
  discoveryProgram,
  discoveryProgramLabel,
  discoveryPrograms,
  publishedMagazineCourse,
  type DiscoveryFilters,
} from './discovery_rules';

// Rows pair competing clues to fix the order in which they are tried. A learner category of 慢速英语
// alone doesn't make a lesson slow, so 地球 in the category decides for science. Channel names must
// match exactly, hence "cnn10" falls to other.
test.for<[Partial<Course>, string]>([
  [{ sourceSystem: 'kids', catalogGroup: 'slow', category: '美剧学英语' }, 'slow'],
  [{ category: '美剧学英语', channel: '今日外刊' }, 'drama'],
  [{ channel: '今日外刊', category: '对话访谈' }, 'magazine'],
  [{ category: '对话访谈', learnerCategory: '科学与自然' }, 'interview'],
  [{ learnerCategory: '更多内容', category: '新闻与世界', mediaType: 'audio' }, 'other'],
  [{ learnerCategory: '慢速英语', category: '地球故事' }, 'science'],
  [{ mediaType: 'audio', category: '新闻与世界' }, 'podcast'],
  [{ category: '生活口语', channel: 'CNN10' }, 'culture'],
  [{ channel: '60 Minutes' }, 'insight'],
  [{ channel: 'cnn10' }, 'other'],
])('%j is in the group %s', ([members, group]) => {
  expect(discoveryGroup(learnCourse('a', members))).toBe(group);
});

// A blank source programme is passed over and the second path entry is trimmed. The O with a
// combining macron must come out composed, or it would stand beside the registered name as a
// second programme.
test.for<[Course, string]>([
  [learnCourse('a', { sourceProgramme: ' ', categoryPath: ['新闻', ' 晚间 '], channel: '台' }), '晚间'],
  [learnCourse('a', { channel: 'HIKI NO\u0304' }), 'HIKI NŌ'],
  [learnCourse('a'), '其他栏目'],
  [kidsCourse('a', 'slow', { sourceProgramme: '别的', catalogProgram: '柏川 · 慢速英语' }), '慢速英语'],
])('the programme of %j reads %s', ([course, label]) => {
  expect(discoveryProgramLabel(discoveryProgram(course))).toBe(label);
});

/**
 * The last three must stay out of every selection. The course without a level appears only while
 * no level is chosen.
 */
const catalog = [
  learnCourse('easy', { level: 1, category: '青少年新闻', channel: '早间' }),
  learnCourse('hard', { level: 5, category: '世界新闻', channel: '晚间' }),
  learnCourse('unrated', { category: '科普', channel: '晚间' }),
  kidsCourse('garden', 'slow', { channel: '慢速' }),
  kidsCourse('song', 'music'),
  learnCourse('draft', { status: 'draft' }),
  learnCourse('withdrawn', { isPublished: false }),
];

test.for<[DiscoveryFilters, string[]]>([
  [{}, ['easy', 'hard', 'unrated', 'kids-garden']],
  [{ level: 'foundation' }, ['easy']],
  [{ level: 'natural' }, []],
  [{ level: 'summit' }, ['hard']],
  [{ level: 'slow' }, ['kids-garden']],
  [{ group: 'news', program: '晚间' }, ['hard']],
  [{ query: '青少新闻' }, ['easy']],
])('%j selects %j', ([filters, ids]) => {
  expect(idsOf(discoveryCourses(catalog, filters))).toEqual(ids);
});

test('the tiles count within a level, but not within slow English; two of them show only when needed', () => {
  const counts = (filters: DiscoveryFilters) =>
    Object.fromEntries(discoveryGroups(catalog, filters).map(({ id, count }) => [id, count]));
  expect(counts({ level: 'summit' })).toMatchObject({ news: 1, science: 0, slow: 0 });
  // Slow English counts over the whole scope: easy and hard are news, unrated is science, garden
  // is slow.
  expect(counts({ level: 'slow' })).toMatchObject({ news: 2, science: 1, slow: 1 });
  expect(counts({ group: 'drama' })).toHaveProperty('drama', 0);
  expect(counts({ group: 'drama' })).not.toHaveProperty('other');
});

test('programmes are counted whichever is chosen, and the news list announces those to come', () => {
  const listed = (filters: DiscoveryFilters) => discoveryPrograms(catalog, filters).map(({ count }) => count);
  expect(listed({ program: '早间' })).toEqual([2, 1, 1]);
  // The five zeros are registered programmes without a course; a query leaves them out.
  expect(listed({ group: 'news' })).toEqual([1, 1, 0, 0, 0, 0, 0]);
  expect(listed({ group: 'news', query: '新闻' })).toEqual([1, 1]);
});

test.for([
  ['ABC BTN,X,CNN10,Y,KidNuz', 'X,CNN10,KidNuz,ABC BTN,Y'],
  ['KidNuz,X,ABC BTN', 'X,KidNuz,ABC BTN'],
  ['CNN10,X,ABC BTN', 'CNN10,X,ABC BTN'],
] as const)("the children's news stand together: %s", ([bySize, listed]) => {
  // The first channel gets five courses, the next four, and so on, so sorting by size gives the
  // written order before the children's news is moved.
  const courses = bySize
    .split(',')
    .flatMap((channel, rank) => Array.from({ length: 5 - rank }, () => learnCourse('a', { channel })));
  const names = discoveryPrograms(courses).map(({ name }) => name);
  expect(names.join()).toBe(listed);
});

test.for([
  ['', 'bcn-magazine-issue-8'],
  ['issue-7', 'bcn-magazine-issue-7'],
  ['issue-07', undefined],
  ['issue-9', undefined],
])('the magazine course of "%s" is %s', ([issueId, id]) => {
  // Issue 07 does exist as a course, so its undefined result comes from the id check, which
  // refuses a leading zero. Issue 9 is well formed but has no course.
  const issues = ['07', '7', '8'].map((number, day) =>
    learnCourse(`bcn-magazine-issue-${number}`, { channel: '今日外刊', publishDate: `2026-03-0${day + 1}` }),
  );
  expect(publishedMagazineCourse(issues, issueId)?.id).toBe(id);
});
