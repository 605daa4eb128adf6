// The six steps in which an episode is studied, and which courses have them.

import type { Course } from '../../catalogue/course';

export const STUDY_STEPS = [
  { id: 'watch', label: '看', caption: '观看视频，感知完整语境' },
  { id: 'understand', label: '理', caption: '梳理主旨，理解内容脉络' },
  { id: 'listen', label: '听', caption: '逐句精听，听清语言细节' },
  { id: 'read', label: '读', caption: '跟读原声，获取发音评分' },
  { id: 'write', label: '写', caption: '原声听写，核对原文译文' },
  { id: 'think', label: '思', caption: '提炼一个观点，展开深入思考' },
] as const;

export type StudyStep = (typeof STUDY_STEPS)[number];
export type StudyMode = StudyStep['id'];

type Lesson = Pick<Course, 'sourceSystem' | 'catalogGroup' | 'challenge'> | null | undefined;

export const isSlowLesson = (course: Lesson): boolean =>
  course?.sourceSystem === 'kids' && course.catalogGroup === 'slow';

export const isChildLesson = (course: Lesson): boolean =>
  course?.sourceSystem === 'kids' &&
  !isSlowLesson(course) &&
  (Boolean(course.challenge?.publicPracticeUrl) || /^(S[1-5]|music)$/.test(course.catalogGroup ?? ''));

/** A course of another edition has no steps; one that names no source has them all. */
export const stepsFor = (course: Lesson): readonly StudyStep[] =>
  (course?.sourceSystem ?? 'learn') === 'learn' || isSlowLesson(course) ? STUDY_STEPS : [];

export const validStudyMode = (course: Lesson, mode: unknown): StudyMode =>
  stepsFor(course).find((step) => step.id === mode)?.id ?? 'watch';
