// Which courses fit the goal that a learner has named in the profile.

import { beforeBar } from './cards/course_title';
import type { Course } from './course';

/**
 * Turns a list parted by spaces into one alternation: `jobs? office` becomes
 * `\b(?:jobs?|office)\b`, case ignored. The words are regular expression source, so `?` makes the
 * letter before it optional.
 */
export const anyWord = (words: string): RegExp => new RegExp(`\\b(?:${words.trim().replace(/\s+/g, '|')})\\b`, 'i');

const goalTerms = new Map([
  ['daily', anyWord('home family food daily shopping talking routine conversation')],
  ['school', anyWord('school students? classrooms? learn language teachers?')],
  ['explore', anyWord('animals? birds? oceans? nature space planet earth moon science')],
  ['work', anyWord('workplace jobs? meetings? office interviews? presentations? business')],
  ['ielts', anyWord('language science environments? research reasons? evidence history')],
]);

/**
 * The 职场英语 channel serves `work` whatever the title says. An unknown or empty goal has no entry in
 * `goalTerms` and fits no course.
 */
export const fitsGoal = (course: Course, goal = ''): boolean =>
  (goal === 'work' && course.channel === '职场英语') || (goalTerms.get(goal)?.test(beforeBar(course.title)) ?? false);
