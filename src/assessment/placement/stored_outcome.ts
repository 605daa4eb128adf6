// The last result and its plan on this device, where the main page finds them.

import {
  readPersonalPlan,
  readPlacementResult,
  type PersonalLearningPlan,
  type PlacementResult,
} from '../../core/learning/placement_records';
import { learnerStorageKey } from '../../core/session/learner_scope';
import { deviceStorage, readStored, tryStore } from '../../core/storage/storage';
import { planTextKeys, type SpaceKey } from '../../core/storage/storage_keys';

export const readStoredResult = (): PlacementResult | undefined =>
  readStored(deviceStorage(), learnerStorageKey(planTextKeys.placementResult), readPlacementResult);

export const readStoredPersonalPlan = (): PersonalLearningPlan | undefined =>
  readStored(deviceStorage(), learnerStorageKey(planTextKeys.personalPlan), readPersonalPlan);

const store = (key: SpaceKey, record: object | undefined): boolean =>
  !record || tryStore(deviceStorage(), learnerStorageKey(key), JSON.stringify(record));

/** Writes what is given, and says whether there was room. */
export const storeOutcome = ({ result, plan }: { result?: PlacementResult; plan?: PersonalLearningPlan }): boolean =>
  store(planTextKeys.placementResult, result) && store(planTextKeys.personalPlan, plan);
