// The listening placement and the personal plan made from it, as this device holds them for the current learner.

import { isPersonalLearningPlan, readLearningUpgradeJson } from '../../core/learning/personal_plan';
import { asList, asNumber, asText, asTexts, isRecord, type JsonRecord } from '../../core/outside';
import { LISTENING_PLACEMENT_STORAGE_KEY, PERSONAL_PLAN_STORAGE_KEY } from '../../core/storage/storage_keys';

export interface PlacementResult {
  level: string;
  levelLabel: string;
  /** ISO text. */
  completedAt: string;
  bankVersion: string;
}

export interface PersonalCourseAssignment {
  courseId: string;
  reason: string;
  zoneLabel: string;
  estimatedMinutes: number;
}

export interface PersonalLearningPlan {
  /** In the order in which they are to be learned. */
  courseIds: string[];
  courseAssignments: PersonalCourseAssignment[];
  /** "insufficient" when no course qualified. */
  candidateStatus: string;
  goalLabel: string;
  interestLabel: string;
  /** 0 when none was chosen. */
  dailyMinutes: number;
  revision: number;
}

const readPlacement = ({ level, levelLabel, completedAt, bankVersion }: JsonRecord): PlacementResult => ({
  level: asText(level),
  levelLabel: asText(levelLabel),
  completedAt: asText(completedAt),
  bankVersion: asText(bankVersion),
});

const readAssignment = ({ courseId, reason, zoneLabel, estimatedMinutes }: JsonRecord): PersonalCourseAssignment => ({
  courseId: asText(courseId),
  reason: asText(reason),
  zoneLabel: asText(zoneLabel),
  estimatedMinutes: asNumber(estimatedMinutes),
});

const readPlan = (plan: JsonRecord): PersonalLearningPlan => ({
  courseIds: asTexts(plan.courseIds),
  courseAssignments: asList(plan.courseAssignments).filter(isRecord).map(readAssignment),
  candidateStatus: asText(plan.candidateStatus),
  goalLabel: asText(plan.goalLabel),
  interestLabel: asText(plan.interestLabel),
  dailyMinutes: asNumber(plan.dailyMinutes),
  revision: asNumber(plan.revision) || 1,
});

export interface StoredPlan {
  placementResult: PlacementResult | null;
  personalPlan: PersonalLearningPlan | null;
}

/** A plan that was made from another placement stays in storage, but is not offered. */
export const storedPlan = (): StoredPlan => {
  const stored = readLearningUpgradeJson(LISTENING_PLACEMENT_STORAGE_KEY);
  const placement = isRecord(stored) ? stored : undefined;
  const plan = readLearningUpgradeJson(PERSONAL_PLAN_STORAGE_KEY);
  const belongs = isPersonalLearningPlan(plan) && plan.placementCompletedAt === placement?.completedAt;
  return {
    placementResult: placement ? readPlacement(placement) : null,
    personalPlan: belongs ? readPlan(plan) : null,
  };
};
