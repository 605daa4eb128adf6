// The series that a course of the kids source belongs to. Slow English and the learn source know none.

import { isSlowLesson } from '../core/learning/study_steps';
import type { Course } from './course';

interface Series {
  id: string;
  name: string;
  evidence: 'source-title' | 'source-metadata' | 'unassigned';
}

/** The first row whose pattern is found in a course's names decides. */
const seriesRules = [
  { id: 'moon-bakery', name: 'The Moon Bakery 月亮面包店', pattern: /moon bakery|月亮面包店/i },
  { id: 'little-red-boat', name: 'The Little Red Boat 小红船', pattern: /little red boat|小红船/i },
];

export const courseSeries = (course: Course): Series | undefined => {
  if (course.sourceSystem !== 'kids' || isSlowLesson(course)) return undefined;
  const { catalogProgram, seriesName, title, titleZh } = course;
  const names = [catalogProgram, seriesName, title, titleZh].filter(Boolean).join(' ');
  const rule = seriesRules.find(({ pattern }) => pattern.test(names));
  if (rule) return { id: rule.id, name: rule.name, evidence: 'source-title' };
  const name = (seriesName || catalogProgram)?.trim();
  if (name) return { id: `source:${name}`, name, evidence: 'source-metadata' };
  return { id: 'unassigned', name: '其他动画、绘本与儿歌', evidence: 'unassigned' };
};
