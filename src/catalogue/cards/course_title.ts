// The titles of a course. The short one has no programme names and tags, and keeps to a width in which a Chinese
// character counts double.

import { cleanLabel } from '../../core/values/labels';
import { catalogCourse } from '../../core/learning/courses';
import { hasChinese } from '../../core/values/outside';
import type { Course } from '../course';

const DEFAULT_BUDGET = 26;
const FORMAT_TAG = /\s*[(（](?:full\s+episode|full\s+documentary|official\s+video)[)）]/gi;
const NUMBERED_PART = /^(?:(?:episode|lesson|chapter|part)\s+\d+|第.{1,5}[课集章部])$/iu;
const DANGLING_WORDS = /(?:\s+(?:a|an|the|and|or|of|for|to|in|on|at|by|with|my|your|its))+$/i;
const WIDE_CHARACTER = /[\u2e80-\u9fff\uf900-\ufaff\uff01-\uff60\u{10000}-\u{10ffff}]/u;

export const fullCourseTitle = ({ titleZh, title = '' }: Partial<Course>): string => titleZh?.trim() || title;

/**
 * For records with only the original title of an episode, such as the legacy list and the word cards. The catalogue of
 * the current interface has the Chinese one.
 */
export const knownCourseTitle = ({ id = '', title = '', titleZh }: Partial<Course>): string =>
  titleZh?.trim() || fullCourseTitle(catalogCourse(id) ?? {}) || title;

export const bothCourseTitles = ({ titleZh, title }: Course): string =>
  [...new Set([titleZh, title])].filter(Boolean).join(' / ');

/** The title without the programme's name, which stands behind a bar. */
export const beforeBar = (title = ''): string => title.replace(/[|｜][^]*/, '').trim();

/** A rough width: every character beyond Latin-1 counts double. */
const roughWidth = (text: string): number =>
  Array.from(text).reduce((width, character) => width + (character > '\xff' ? 2 : 1), 0);

const topicOf = (title: string, programmes: string[]): string => {
  const parts = title.split(/\s*[|｜]\s*/).filter(Boolean);
  const topic = parts.find((part) => !programmes.includes(part.toLowerCase())) ?? parts.pop() ?? title;
  return topic.replace(FORMAT_TAG, '').trim();
};

/** Shortens "subject: details" to the subject, if that says enough by itself. */
const subjectOf = (topic: string, programmes: string[]): string => {
  const colon = topic.search(/[:：]/);
  if (colon < 0 || roughWidth(topic) <= DEFAULT_BUDGET) return topic;
  const subject = topic.slice(0, colon).trim();
  const width = roughWidth(subject);
  const generic = programmes.includes(subject.toLowerCase()) || NUMBERED_PART.test(subject);
  return !generic && width >= 8 && width <= 24 && (/\s/.test(subject) || hasChinese(subject)) ? subject : topic;
};

const fittingStart = (text: string, budget: number): string => {
  let kept = '';
  let width = 0;
  for (const character of text) {
    width += WIDE_CHARACTER.test(character) ? 2 : 1;
    if (width > budget) break;
    kept += character;
  }
  return kept;
};

const shorten = (topic: string, budget: number): string => {
  const start = fittingStart(topic, budget);
  if (start === topic) return topic;
  const insideWord = /[a-z\d]/i.test(topic.charAt(start.length));
  const wholeWords = (insideWord ? start.replace(/[a-z\d]+$/i, '') : start).trim();
  if (!wholeWords) return topic;
  return `${wholeWords.replace(DANGLING_WORDS, '').replace(/[\s,;:，；：—–-]+$/, '')}…`;
};

export const courseCardTitle = (course: Partial<Course> = {}, budget = DEFAULT_BUDGET): string => {
  const title = cleanLabel(fullCourseTitle(course));
  const programmes = [course.channel, course.sourceProgramme, course.catalogProgram].flatMap((name) =>
    name ? name.trim().toLowerCase() : [],
  );
  return shorten(subjectOf(topicOf(title, programmes), programmes), budget);
};
