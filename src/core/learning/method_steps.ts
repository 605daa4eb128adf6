// The six steps of the learning method, and which of them a stored record counts as done.

import { asList, asRecord } from '../outside';

export const METHOD_STEP_IDS = [
  'goal-preview',
  'first-listen',
  'sentence-listen',
  'language-understanding',
  'shadowing-score',
  'review-consolidation',
] as const;

export type MethodStepId = (typeof METHOD_STEP_IDS)[number];

/** Each known step once, in the method's order. */
export const completedMethodSteps = (methodState: unknown): MethodStepId[] => {
  const completed = asList(asRecord(methodState).completedStepIds);
  return METHOD_STEP_IDS.filter((step) => completed.includes(step));
};
