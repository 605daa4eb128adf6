/*
 * Feeds damaged and partial records to the method state functions, and checks that reading and
 * reducing both yield known step ids, with each completed step once and in the method's order.
 */
import { expect, test } from 'vitest';
import { createLearningMethodState, reduceLearningMethodState, type LearningMethodAction } from './method_steps';

test('a damaged record keeps what is sound in it', () => {
  const completedStepIds = ['review-consolidation', 'goal-preview', 'goal-preview', 'listen'];
  expect(
    createLearningMethodState({
      version: 7,
      courseId: ' c1 ',
      activeStepId: 'listen',
      completedStepIds,
      evidence: [1],
    }),
  ).toEqual({
    version: 1,
    courseId: 'c1',
    activeStepId: 'goal-preview',
    completedStepIds: ['goal-preview', 'review-consolidation'],
    evidence: {},
    updatedAt: '',
  });
});

// `listen` is no step id, so the third row completes the active step, `sentence-listen`. A row
// without `updatedAt` keeps the stored `before`. Completing `first-listen` a second time renews
// the time but adds no second entry.
test.each<[LearningMethodAction, string, string[], string]>([
  [{ type: 'activate', stepId: 'shadowing-score' }, 'shadowing-score', ['first-listen'], 'before'],
  [
    { type: 'complete', stepId: 'goal-preview', updatedAt: 'now' },
    'sentence-listen',
    ['goal-preview', 'first-listen'],
    'now',
  ],
  [{ type: 'complete', stepId: 'listen' }, 'sentence-listen', ['first-listen', 'sentence-listen'], 'before'],
  [{ type: 'complete', stepId: 'first-listen', updatedAt: 'now' }, 'sentence-listen', ['first-listen'], 'now'],
  [{ type: 'reopen', stepId: 'first-listen', updatedAt: 'now' }, 'first-listen', [], 'now'],
])('%j', (action, activeStepId, completedStepIds, updatedAt) => {
  const stored = { activeStepId: 'sentence-listen', completedStepIds: ['first-listen'], updatedAt: 'before' };
  expect(reduceLearningMethodState(stored, action)).toMatchObject({ activeStepId, completedStepIds, updatedAt });
});
