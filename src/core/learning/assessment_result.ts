// The result of a start assessment, which report, crown, plans and word practice all read, and its reader.

import { asNumber, asRecord, asText, isRecord } from '../values/outside';
import { flag, listOf, number, recordOf, text, type Reader } from '../values/readers';

export const assessmentDomains = ['listening', 'reading'] as const;
export type AssessmentDomain = (typeof assessmentDomains)[number];

/** Bands run from 0, the easiest, to this one. */
export const TOP_BAND = 4;

export interface TaskGroup {
  band?: number;
  label?: string;
  valid?: number;
  correct?: number;
}

export interface ItemEvidence {
  prompt?: string;
  /** False when the answer does not count. */
  eligible?: boolean;
  exclusionReason?: string;
  skill?: string;
  materialId?: string;
  /** `status` is "correct", "incorrect" or "unsure"; `selected` is the answer's text. */
  first?: { correct?: boolean; status?: string; selected?: string };
  /** The right answer's text. */
  correctOption?: string;
  excerpt?: string;
  transcript?: string;
  passage?: string;
}

/** A figure that is absent was not measured, and must never be shown as zero. */
export interface AssessmentDomainResult {
  answered?: number;
  /** The answers that count. */
  valid?: number;
  correct?: number;
  /** Where practice should begin. */
  practiceBand?: number;
  practiceLabel?: string;
  /** The band that a second group of tasks has confirmed. */
  confirmedBand?: number;
  confirmedLabel?: string;
  observedBand?: number;
  observedLabel?: string;
  evidenceStatus?: string;
  coverageStatus?: string;
  groups?: TaskGroup[];
  itemEvidence?: ItemEvidence[];
  replayed?: number;
  replayCorrect?: number;
  replayComparison?: { paired?: number; corrected?: number; regressed?: number; resolvedUnsure?: number };
  excluded?: number;
  ceilingReached?: boolean;
  evidenceMessage?: string;
  stopMessage?: string;
  note?: string;
}

export interface AssessmentResult {
  domains: Partial<Record<AssessmentDomain, AssessmentDomainResult>>;
  planned?: Record<AssessmentDomain, number>;
  notice?: string;
  evaluationVersion?: string;
  /** An earlier assessment that recommendations may fall back on. */
  retainedRecommendation?: CompletedAssessment;
  retainedRecommendationReason?: string;
}

export interface CompletedAssessment {
  id: string;
  /** ISO text. */
  completedAt: string;
  result: AssessmentResult;
}

export const isIntegerWithin = (value: unknown, least: number, most = Infinity): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= least && value <= most;

export const isBand = (value: unknown): value is number => isIntegerWithin(value, 0, TOP_BAND);

/** Whether the counts make sense, and rest on at least so many answers. */
export const hasValidAnswers = <Counts extends TaskGroup>(
  counts: Counts | undefined,
  least = 1,
): counts is Counts & { valid: number; correct: number } =>
  isIntegerWithin(counts?.valid, least) && isIntegerWithin(counts.correct, 0, counts.valid);

export const lacksBandCoverage = (domain: AssessmentDomainResult | undefined): boolean =>
  domain?.coverageStatus === 'incomplete-band-coverage';

/** The earlier assessment, unless it has no id or claims to lie in the future. */
export const retainedAssessment = (result: AssessmentResult | null | undefined, now: number) => {
  const retained = result?.retainedRecommendation;
  return retained?.id && Date.parse(retained.completedAt) <= now ? retained : undefined;
};

const readDomainCounts = (counts: unknown): Record<AssessmentDomain, number> | undefined =>
  isRecord(counts) ? { listening: asNumber(counts.listening), reading: asNumber(counts.reading) } : undefined;

const readItemEvidence = recordOf<ItemEvidence>({
  prompt: text,
  eligible: flag,
  exclusionReason: text,
  skill: text,
  materialId: text,
  first: recordOf({ correct: flag, status: text, selected: text }),
  correctOption: text,
  excerpt: text,
  transcript: text,
  passage: text,
});

const readDomain = recordOf<AssessmentDomainResult>({
  answered: number,
  valid: number,
  correct: number,
  practiceBand: number,
  practiceLabel: text,
  confirmedBand: number,
  confirmedLabel: text,
  observedBand: number,
  observedLabel: text,
  evidenceStatus: text,
  coverageStatus: text,
  groups: listOf(recordOf<TaskGroup>({ band: number, label: text, valid: number, correct: number })),
  itemEvidence: listOf(readItemEvidence),
  replayed: number,
  replayCorrect: number,
  replayComparison: recordOf({ paired: number, corrected: number, regressed: number, resolvedUnsure: number }),
  excluded: number,
  ceilingReached: flag,
  evidenceMessage: text,
  stopMessage: text,
  note: text,
});

export const readAssessmentResult = (value: unknown): AssessmentResult => {
  const result = asRecord(value);
  const { listening, reading } = asRecord(result.domains);
  return {
    domains: { listening: readDomain(listening), reading: readDomain(reading) },
    planned: readDomainCounts(result.planned),
    notice: text(result.notice),
    evaluationVersion: text(result.evaluationVersion) ?? text(result.version),
    retainedRecommendation: readCompletedAssessment(result.retainedRecommendation),
    retainedRecommendationReason: text(result.retainedRecommendationReason),
  };
};

export const readCompletedAssessment: Reader<CompletedAssessment> = (value) =>
  isRecord(value)
    ? { id: asText(value.id), completedAt: asText(value.completedAt), result: readAssessmentResult(value.result) }
    : undefined;
