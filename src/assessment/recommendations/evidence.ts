// The band at which each skill should be practised, where the answers of an assessment give enough evidence for one.

import {
  assessmentDomains,
  hasValidAnswers,
  isBand,
  lacksBandCoverage,
  retainedAssessment,
  type AssessmentDomain,
  type AssessmentDomainResult,
  type AssessmentResult,
} from '../../core/learning/assessment_result';
import { normalizeKey } from './safe_texts';

export interface DomainEvidence {
  band: number;
  /** "observed" rests on one group. "guided" starts at the bottom, because even the easiest group was too hard. */
  status: 'confirmed' | 'observed' | 'guided';
  /** Skills with a higher priority are served first. */
  priority: number;
  /** The skills that were missed in more than one material. */
  tags: string[];
  from: 'current' | 'previous';
}

export type EvidenceByDomain = Record<AssessmentDomain, DomainEvidence | null>;

/**
 * A group is used when exactly this many of its answers are valid. The same figure is the least
 * that a whole domain must have before it gives a band at all.
 */
const FULL_GROUP = 4;

/**
 * Collects the missed materials of each skill in a set, so repeated misses in one material count
 * once. Misses in A and A give a set of one and no tag, while misses in A and B give a tag.
 */
const weakSkillTags = ({ itemEvidence = [] }: AssessmentDomainResult): string[] => {
  const materials = new Map<string, Set<string>>();
  for (const { eligible, exclusionReason, first, skill, materialId } of itemEvidence) {
    const missed = first?.correct === false && (first.status === 'incorrect' || first.status === 'unsure');
    const [key, material] = [normalizeKey(skill), normalizeKey(materialId)];
    if (eligible && !exclusionReason && missed && key && material) {
      materials.set(key, (materials.get(key) ?? new Set<string>()).add(material));
    }
  }
  return [...materials].filter(([, missedIn]) => missedIn.size >= 2).map(([key]) => key);
};

const isCovered = (domain: AssessmentDomainResult | undefined): boolean =>
  !lacksBandCoverage(domain) && domain?.evidenceStatus !== 'insufficient-band-coverage';

const domainEvidenceBand = (domain: AssessmentDomainResult | undefined, from: DomainEvidence['from']) => {
  if (!hasValidAnswers(domain, FULL_GROUP)) return null;
  const { evidenceStatus, valid, correct } = domain;
  const evidence = (band: number, status: DomainEvidence['status'], priority: number): DomainEvidence => ({
    band,
    status,
    priority,
    tags: weakSkillTags(domain),
    from,
  });
  if (isCovered(domain) && evidenceStatus === 'below-task-range') return evidence(0, 'guided', 3);

  const groups = (domain.groups ?? []).flatMap((group) =>
    isBand(group.band) && hasValidAnswers(group) && group.valid === FULL_GROUP ? { ...group, band: group.band } : [],
  );
  // Duplicates stay in, because two strong groups on the same band are what confirms it below.
  const strongBands = groups.filter((group) => group.correct >= 3).map(({ band }) => band);
  // Without a full group at or below `top` this is Infinity, so `holds` passes and a confirmed
  // band gets priority 1.
  const worstUpTo = (top: number) => Math.min(...groups.filter(({ band }) => band <= top).map((one) => one.correct));
  // A band fails when an easier full group went badly. With 1 of 4 right at band 1, even 4 of 4 at
  // band 2 does not hold.
  const holds = (band: number | undefined): band is number => isBand(band) && worstUpTo(band) > 1;
  const conflicting = evidenceStatus === 'conflicting-evidence';

  const candidate =
    domain.confirmedBand ?? (evidenceStatus === 'repeated-task-evidence' ? domain.practiceBand : undefined);
  const repeated = groups.length > 0 ? strongBands.filter((band) => band === candidate).length >= 2 : !conflicting;
  // If the candidate is 2 and two groups at band 2 have 3 and 4 right, there are 8 valid and 7
  // correct answers. That confirms the band, with priority 2 because the worst group is below 4.
  if (isCovered(domain) && holds(candidate) && valid >= 8 && correct >= 6 && repeated) {
    return evidence(candidate, 'confirmed', worstUpTo(candidate) < FULL_GROUP ? 2 : 1);
  }
  // Only the highest strong band is tried. If it does not hold, the result is null, even where a
  // lower strong band would have held.
  const observed = strongBands.length > 0 ? Math.max(...strongBands) : domain.observedBand;
  return !conflicting && holds(observed) ? evidence(observed, 'observed', 0) : null;
};

/** Where there is little evidence, an earlier result steps in if its band was confirmed. */
export const assessmentEvidenceByDomain = (result: AssessmentResult, now: number): EvidenceByDomain => {
  // The names are taken by position, so `assessmentDomains` has to list listening before reading.
  const [listening = null, reading = null] = assessmentDomains.map((name) => {
    const current = domainEvidenceBand(result.domains[name], 'current');
    const isThin =
      result.retainedRecommendationReason === 'insufficient-current-evidence' &&
      (!current || current.status === 'observed');
    if (isCovered(result.domains[name]) && !isThin) return current;
    // An earlier band that was merely observed or guided is passed over, and the current evidence
    // stands even if it is null.
    const previous = domainEvidenceBand(retainedAssessment(result, now)?.result.domains[name], 'previous');
    return previous?.status === 'confirmed' ? previous : current;
  });
  return { listening, reading };
};

export const evidenceFocusText = ({ listening, reading }: EvidenceByDomain): string =>
  [listening && '听力先听原声，再用原句核对。', reading && '文字理解先读原句，再找一处依据。']
    .filter(Boolean)
    .join(' ') || '适合先试一小段，再根据实际理解情况调整。';
