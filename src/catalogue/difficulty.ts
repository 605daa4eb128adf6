// How hard a course is: its reference difficulty, and the browsing level that follows from it.

import { remembered } from '../core/values/lazy';
import { clamp } from '../core/values/numbers';
import { hasKey } from '../core/values/outside';
import { isSlowLesson } from '../core/learning/study_steps';
import type { Course } from './course';

/** Browsing levels only help to choose a course. They are never converted to or from assessment results. */
export const discoveryLevelGuides = {
  L0: { title: '听词短句', description: '从常用词、动作和简短表达开始。' },
  L1: { title: '日常短句', description: '在熟悉的生活情境中听懂简短表达。' },
  L2: { title: '基础英语', description: '听懂故事、日常对话和清晰的基础节目。' },
  L3: { title: '自然语速', description: '借助字幕，练习新闻、自然语速与较长表达。' },
  L4: { title: '深度原声', description: '挑战深度报道、复杂观点和高信息量原声。' },
};

export type BrowsingLevel = keyof typeof discoveryLevelGuides;

const discoveryLevelPolicy = {
  version: 'reference-policy-v1',
  /** The level of each reviewed learning stage. */
  kids: { S1: 'L0', S2: 'L1', S3: 'L2', S4: 'L2', S5: 'L3' },
  /** The highest reference difficulty of each level. Whatever is harder is L4. */
  learn: { L2: 1.5, L3: 3 },
} as const;

/** Programmes that are easier or harder than their source says. The first row that matches decides. */
const programmeLimits: { names: string[]; least?: number; most?: number }[] = [
  { names: ['real easy english', '轻松日常英语'], most: 1 },
  { names: ['cbc kids news', 'first news tv', 'sky kids fyi'], most: 1.5 },
  { names: ['bbc newsround', 'abc btn'], most: 2 },
  { names: ['六分钟话题英语', '6 minute english'], most: 2.5 },
  { names: ['the economist', 'frontline', '60 minutes', 'crash course'], least: 4 },
];

/** Everything that describes a course, in lower case, for matching. */
export const courseText = ({
  title,
  channel,
  category,
  categoryPath = [],
  summaryZh,
  summary,
  keywords,
}: Course): string =>
  [title, channel, category, ...categoryPath, summaryZh, summary, keywords].filter(Boolean).join(' ').toLowerCase();

/** From 1 to 5, half steps included. */
export const courseDifficulty = (course: Course): number => {
  const text = courseText(course);
  const { least = 1, most = 5 } = programmeLimits.find(({ names }) => names.some((name) => text.includes(name))) ?? {};
  return clamp(course.level || 3, least, most);
};

interface LevelFinding {
  kind:
    | 'independent-slow-section'
    | 'unreviewed-source-stage'
    | 'reviewed-source-stage'
    | 'invalid-source-difficulty'
    | 'source-reference-difficulty'
    | 'unassigned';
  level: BrowsingLevel | '';
  sourceStage?: string;
  /** The difficulty that the course's source gives. */
  sourceDifficulty?: number;
  referenceDifficulty?: number;
}

const kidsLevel = (course: Course): LevelFinding => {
  const { kids } = discoveryLevelPolicy;
  const { learningStage: sourceStage = '' } = course;
  if (isSlowLesson(course)) return { kind: 'independent-slow-section', level: '' };
  if (course.learningStageReviewStatus !== 'approved') return { kind: 'unreviewed-source-stage', level: '' };
  if (!hasKey(kids, sourceStage)) return { kind: 'unassigned', level: '' };
  return { kind: 'reviewed-source-stage', level: kids[sourceStage], sourceStage };
};

const learnLevel = (course: Course): LevelFinding => {
  const { level: sourceDifficulty = 0 } = course;
  if (sourceDifficulty < 1 || sourceDifficulty > 5) return { kind: 'invalid-source-difficulty', level: '' };
  const referenceDifficulty = courseDifficulty(course);
  const level = (['L2', 'L3'] as const).find((name) => referenceDifficulty <= discoveryLevelPolicy.learn[name]) ?? 'L4';
  return { kind: 'source-reference-difficulty', level, sourceDifficulty, referenceDifficulty };
};

const findLevel = (course: Course): LevelFinding => {
  if (course.sourceSystem === 'kids') return kidsLevel(course);
  return course.sourceSystem === 'learn' ? learnLevel(course) : { kind: 'unassigned', level: '' };
};

/** The browsing level of a course, and what it rests on. */
export const discoveryLevelEvidence = (course: Course): LevelFinding & { policyVersion: string } => ({
  policyVersion: discoveryLevelPolicy.version,
  ...findLevel(course),
});

export const discoveryLevel = remembered((course: Course) => findLevel(course).level);
