// The six steps of the learning method, and the record of where the learner stands in one course.

import { cleanLabel } from '../values/labels';
import { asList, asRecord, asText, isOneOf, type JsonRecord } from '../values/outside';

export const METHOD_STEP_IDS = [
  'goal-preview',
  'first-listen',
  'sentence-listen',
  'language-understanding',
  'shadowing-score',
  'review-consolidation',
] as const;

export type MethodStepId = (typeof METHOD_STEP_IDS)[number];

export interface LearningMethodState {
  version: 1;
  courseId: string;
  /** The active step may be among the completed ones: completing a step does not lead on to the next. */
  activeStepId: MethodStepId;
  completedStepIds: MethodStepId[];
  /** Kept as it was stored. Nothing here reads it. */
  evidence: JsonRecord;
  /** ISO text of the last completion or reopening. */
  updatedAt: string;
}

export interface LearningMethodAction {
  type: 'activate' | 'complete' | 'reopen';
  /** Anything but a step's id means the active step. */
  stepId?: unknown;
  updatedAt?: string;
}

const validStepId = (value: unknown, fallback: MethodStepId): MethodStepId =>
  isOneOf(METHOD_STEP_IDS, value) ? value : fallback;

/** Each known step once, in the method's order. */
export const completedMethodSteps = (methodState: unknown): MethodStepId[] => {
  const completed = asList(asRecord(methodState).completedStepIds);
  return METHOD_STEP_IDS.filter((step) => completed.includes(step));
};

/** `stored` may be anything, also undefined. */
export const createLearningMethodState = (stored: unknown): LearningMethodState => {
  const { courseId, activeStepId, evidence, updatedAt } = asRecord(stored);
  return {
    version: 1,
    courseId: cleanLabel(asText(courseId)),
    activeStepId: validStepId(activeStepId, 'goal-preview'),
    completedStepIds: completedMethodSteps(stored),
    evidence: { ...asRecord(evidence) },
    updatedAt: cleanLabel(asText(updatedAt)),
  };
};

export const reduceLearningMethodState = (stored: unknown, action: LearningMethodAction): LearningMethodState => {
  const method = createLearningMethodState(stored);
  const step = validStepId(action.stepId, method.activeStepId);
  const changes = {
    activate: { activeStepId: step },
    complete: { completedStepIds: [...method.completedStepIds, step] },
    reopen: { activeStepId: step, completedStepIds: method.completedStepIds.filter((other) => other !== step) },
  };
  const updatedAt = cleanLabel(action.updatedAt) || method.updatedAt;
  return createLearningMethodState({ ...method, ...changes[action.type], updatedAt });
};
