// What makes a stored record a personal learning plan, and how old a plan or a placement result is.

import { asNumber, asRecord, isOneOf, isRecord, isText, type JsonRecord } from '../values/outside';
import type { Reader } from '../values/readers';
import { learnerStorageKey } from '../session/learner_scope';
import { planKeysAreOwn } from '../storage/persistence';
import { deviceStorage, readStored } from '../storage/storage';
import type { SpaceKey } from '../storage/storage_keys';

const PLAN_VERSIONS = ['personal-learning-plan-v1.0.0', 'personal-learning-plan-v2.0.0'];

/** What the device holds for the current learner under one of the plan keys; null for nothing readable. */
export const readLearningUpgradeJson = <Value>(key: SpaceKey, read: Reader<Value>): Value | null =>
  (planKeysAreOwn() && readStored(deviceStorage(), learnerStorageKey(key), read)) || null;

export const isPersonalLearningPlan = (value: unknown): value is JsonRecord =>
  isRecord(value) &&
  [1, 2].includes(asNumber(value.schemaVersion)) &&
  isOneOf(PLAN_VERSIONS, value.planVersion) &&
  Boolean(value.level && value.pathId);

export const personalProfileTimestamp = (record: unknown): number => {
  const { updatedAt, createdAt, completedAt } = asRecord(record);
  const time = updatedAt || createdAt || completedAt;
  return asNumber(isText(time) ? Date.parse(time) : time);
};
