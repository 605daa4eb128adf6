// The listening placement and the personal plan made from it, as this device holds them for the current learner.

import { readLearningUpgradeJson } from '../core/learning/personal_plan';
import {
  isPlanOf,
  readPersonalPlan,
  readPlacementResult,
  type PersonalLearningPlan,
  type PlacementResult,
} from '../core/learning/placement_records';
import { LISTENING_PLACEMENT_STORAGE_KEY, PERSONAL_PLAN_STORAGE_KEY } from '../core/storage/storage_keys';

export interface StoredPlan {
  placementResult: PlacementResult | null;
  personalPlan: PersonalLearningPlan | null;
}

/** A plan that was made from another placement result is kept in the storage, but not offered. */
export const storedPlan = (): StoredPlan => {
  const result = readLearningUpgradeJson(LISTENING_PLACEMENT_STORAGE_KEY, readPlacementResult);
  const plan = readLearningUpgradeJson(PERSONAL_PLAN_STORAGE_KEY, readPersonalPlan);
  return { placementResult: result, personalPlan: plan && isPlanOf(plan, result) ? plan : null };
};
