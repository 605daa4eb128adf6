// What the three lists of recommendations have in common: whom they are for, their rows, and how rows are ordered.

import type { Course } from '../../catalogue/course';
import { assessmentDomains, TOP_BAND, type AssessmentDomain } from '../../core/learning/assessment_result';
import { compareCodes, compareRanks } from '../../core/values/lists';
import { clamp } from '../../core/values/numbers';
import type { DomainEvidence, EvidenceByDomain } from './evidence';

export const ASSESSMENT_PLAYLIST_SIZE = 20;

export const skillLabels: Record<AssessmentDomain, string> = { listening: '听力', reading: '文字理解' };

export const FEEDBACK_KINDS = ['liked', 'hard', 'easy', 'uninterested', 'unavailable'] as const;

export interface RecommendationFeedback {
  kind: (typeof FEEDBACK_KINDS)[number];
  /** Absent when the feedback is about both skills. */
  skill?: AssessmentDomain;
}

/** A skill with evidence, and the band that it aims at. */
export interface SkillAim extends DomainEvidence {
  skill: AssessmentDomain;
  /** The step that the feedback on this skill asks for: -1, 0 or 1. */
  shift: number;
  target: number;
}

export interface Audience {
  age?: number;
  goal: string;
  aims: SkillAim[];
  /** By course id. */
  feedback: ReadonlyMap<string, RecommendationFeedback>;
  now: number;
}

export interface RecommendedRow {
  course: Course;
  reason: string;
  skill?: AssessmentDomain;
  /** How to practise with the course. */
  practice?: string;
  clip?: { id: string; start: number; end: number };
}

export const skillAims = (evidence: EvidenceByDomain, feedback: Audience['feedback']): SkillAim[] =>
  assessmentDomains.flatMap((skill) => {
    const found = evidence[skill];
    if (!found) return [];
    const count = (kind: string) =>
      [...feedback.values()].filter((given) => given.kind === kind && (given.skill ?? skill) === skill).length;
    const shift = Math.sign(count('easy') - count('hard'));
    return { ...found, skill, shift, target: clamp(found.band + shift, 0, TOP_BAND) };
  });

export const isLiked = ({ id }: Course, { feedback }: Audience): boolean => feedback.get(id)?.kind === 'liked';

export const likeNote = (liked: boolean, goalMatch: boolean): string => {
  if (liked) return '你标记喜欢这期节目。';
  return goalMatch ? '题材贴合你的学习目标。' : '';
};

/** Ranks are compared figure by figure, and the lower comes first. */
export interface Ranked {
  course: Course;
  rank: number[];
}

/** As a figure of a rank, puts those first for which `holds` is true. */
export const first = (holds: boolean): number => (holds ? 0 : 1);

export const byRank = (one: Ranked, other: Ranked): number =>
  compareRanks(one.rank, other.rank) || compareCodes(one.course.id, other.course.id);
