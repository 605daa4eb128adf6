// Whether an assessment carries enough evidence to plan from, and where on the scale of demands practice begins.

import { dayOf } from '../core/values/device_days';
import {
  assessmentDomains,
  hasValidAnswers,
  isBand,
  isIntegerWithin,
  lacksBandCoverage,
  retainedAssessment,
  type AssessmentDomainResult,
  type AssessmentResult,
} from '../core/learning/assessment_result';
import { clamp } from '../core/values/numbers';

/** The index of a demand is the target of a recommendation and the load of a clip. */
export const PLAN_DEMANDS = ['words', 'phrases', 'sequence', 'reasoning'] as const;
export type PlanDemand = (typeof PLAN_DEMANDS)[number];

const demandLabels = ['关键词听辨', '日常短句', '事情的先后关系', '观点与原因'];

export const TOP_TARGET = PLAN_DEMANDS.length - 1;

export const PLAN_SUPPORTS = ['guided', 'subtitles', 'first-listen'] as const;
export type PlanSupport = (typeof PLAN_SUPPORTS)[number];

export type OptionalResult = AssessmentResult | null | undefined;

export interface PracticeStartingPoint {
  /** Null when the evidence supports no recommendation. */
  target: number | null;
  status: 'evidence-supported' | 'needs-evidence';
  support: PlanSupport;
  reason: string;
}

interface EvidenceChoice {
  result: OptionalResult;
  /** Names the earlier assessment, when the choice fell on that one. */
  retained: { id: string; completedAt: string } | null;
}

export const clampTarget = (target: number): number => clamp(target, 0, TOP_TARGET);

export const supportOf = (target: number): PlanSupport => PLAN_SUPPORTS[target] ?? 'first-listen';

const measured = (domain: AssessmentDomainResult | undefined): boolean =>
  hasValidAnswers(domain, 8) &&
  domain.correct >= 4 &&
  domain.evidenceStatus === 'repeated-task-evidence' &&
  isBand(domain.practiceBand) &&
  (domain.answered === undefined || isIntegerWithin(domain.answered, domain.valid));

export const eligibleRecommendationResult = (result: OptionalResult): result is AssessmentResult =>
  assessmentDomains.every((domain) => measured(result?.domains[domain]));

/** An earlier result stands in only where the bank ran out of questions. A complete but weak result is not overruled. */
export const recommendationEvidence = (result: OptionalResult, now = Date.now()): EvidenceChoice => {
  const earlier = retainedAssessment(result, now);
  const isShort = assessmentDomains.some((domain) => lacksBandCoverage(result?.domains[domain]));
  return isShort && earlier && eligibleRecommendationResult(earlier.result)
    ? { result: earlier.result, retained: { id: earlier.id, completedAt: earlier.completedAt } }
    : { result, retained: null };
};

export const practiceStartingPoint = (newest: OptionalResult): PracticeStartingPoint => {
  const { result, retained } = recommendationEvidence(newest);
  if (!eligibleRecommendationResult(result)) {
    const reason = '本次证据不足，暂不确定推荐难度。这不代表英语基础较弱；可以自主选课试学，已有记录仍然保留。';
    return { target: null, status: 'needs-evidence', support: 'guided', reason };
  }
  const target = clampTarget(Math.min(...assessmentDomains.map((name) => result.domains[name]?.practiceBand ?? 0)));
  const label = demandLabels[target];
  const reason = retained
    ? `本次新题难度覆盖不足，仍依据 ${dayOf(retained.completedAt)} 的有效记录练${label}；这不是新的定级。`
    : `本次听力和文字任务记录支持先练${label}；先用短片段试学，再按反馈调整。`;
  return { target, status: 'evidence-supported', support: supportOf(target), reason };
};
