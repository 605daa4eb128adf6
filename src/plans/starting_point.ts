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
import { hasKey } from '../core/values/outside';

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
  /** The band that was measured. `target` is the demand nearest to it. */
  band: number;
  status: 'evidence-supported' | 'needs-evidence' | 'not-assessed';
  support: PlanSupport;
  reason: string;
}

interface EvidenceChoice {
  result: OptionalResult;
  /** The earlier assessment, if that one was chosen. */
  retained: { id: string; completedAt: string } | null;
}

const namedBands = { beginner: 0, unsure: 0, intermediate: 2, summit: 3 };

/** The band for the level that a learner has named in the profile. */
export const namedBand = (englishLevel = ''): number | undefined =>
  hasKey(namedBands, englishLevel) ? namedBands[englishLevel] : undefined;

export const clampTarget = (target: number): number => clamp(target, 0, TOP_TARGET);

export const supportOf = (target: number): PlanSupport => PLAN_SUPPORTS[target] ?? 'first-listen';

/** How many answers have to be right depends on the questions, so the server's evaluation decides. */
const measured = (domain: AssessmentDomainResult | undefined): boolean =>
  hasValidAnswers(domain, 8) &&
  domain.evidenceStatus === 'repeated-task-evidence' &&
  isBand(domain.practiceBand) &&
  (domain.answered === undefined || isIntegerWithin(domain.answered, domain.valid));

export const eligibleRecommendationResult = (result: OptionalResult): result is AssessmentResult =>
  assessmentDomains.every((domain) => measured(result?.domains[domain]));

/** Enough answers, but too few of them right for the lowest band. That measures no band, but says where to begin. */
const isBelowRange = (domain: AssessmentDomainResult | undefined): boolean =>
  hasValidAnswers(domain, 8) && domain.evidenceStatus === 'below-task-range' && !lacksBandCoverage(domain);

const holds = (domain: AssessmentDomainResult | undefined): boolean => measured(domain) || isBelowRange(domain);

/** An earlier result only steps in where the bank had too few questions. It never overrules a complete, weak result. */
export const recommendationEvidence = (result: OptionalResult, now = Date.now()): EvidenceChoice => {
  const earlier = retainedAssessment(result, now);
  const isShort = assessmentDomains.some((domain) => lacksBandCoverage(result?.domains[domain]));
  return isShort && earlier && eligibleRecommendationResult(earlier.result)
    ? { result: earlier.result, retained: { id: earlier.id, completedAt: earlier.completedAt } }
    : { result, retained: null };
};

export const practiceStartingPoint = (newest: OptionalResult): PracticeStartingPoint => {
  const { result, retained } = recommendationEvidence(newest);
  if (!result) {
    const reason = '先做一次简短的测评，就能得到适合你的学习计划。';
    return { target: null, band: 0, status: 'not-assessed', support: 'guided', reason };
  }
  if (!assessmentDomains.every((name) => holds(result.domains[name]))) {
    const reason = '本次证据不足，暂不确定推荐难度。这不代表英语基础较弱；可以自主选课试学，已有记录仍然保留。';
    return { target: null, band: 0, status: 'needs-evidence', support: 'guided', reason };
  }
  if (!eligibleRecommendationResult(result)) {
    const reason = `本次作答建议先做基础练习，从${demandLabels[0]}开始；先用短片段试学，再按反馈调整。`;
    return { target: 0, band: 0, status: 'evidence-supported', support: 'guided', reason };
  }
  const band = Math.min(...assessmentDomains.map((name) => result.domains[name]?.practiceBand ?? 0));
  const target = clampTarget(band);
  const label = demandLabels[target];
  const reason = retained
    ? `本次新题难度覆盖不足，仍依据 ${dayOf(retained.completedAt)} 的有效记录练${label}；这不是新的定级。`
    : `本次听力和文字任务记录支持先练${label}；先用短片段试学，再按反馈调整。`;
  return { target, band, status: 'evidence-supported', support: supportOf(target), reason };
};
