/*
 * Stores a snapshot for the learner `kid` whose fingerprint of what was last sent differs from the
 * entry in one field, then asks hasLeftProgress while a different space, that same one or none is
 * open.
 */
import { Storage } from 'happy-dom';
import { expect, test } from 'vitest';
import { learningOwnerId, ownerStateKey } from '../../core/session/learner_scope';
import { hasLeftProgress } from './left_progress';

// The entry stands at 100 seconds, so a sent 97 leaves a gap of 3, within the 30 allowed, and 10
// leaves 90. With `undefined` no space is open, and even the gap of 3 counts.
test.for([
  ['the seconds before a child closed the film', { time: 97 }, '', false],
  ['minutes without a connection', { time: 10 }, '', true],
  ["minutes in the child's own space, which is open", { time: 10 }, 'kid', false],
  ['seconds that a synchronisation could not send', { time: 97 }, undefined, true],
  ['a step without a connection', { methodSteps: 1 }, '', true],
  ['a completion without a connection', { masteryCompleted: false }, '', true],
] as const)('of what is not known to have been sent, %s: unsent?', ([, sent, openLearner, isLeft]) => {
  const storage = new Storage();
  const entry = { time: 100, methodSteps: 2, masteryCompleted: true };
  const progress = { c1: { ...entry, _v3SyncedFingerprint: JSON.stringify({ ...entry, ...sent }) } };
  storage.setItem(ownerStateKey(learningOwnerId('me', 'kid')), JSON.stringify({ progress }));
  const connection = { api: async () => ({}), storage, account: 'me', learners: ['kid'], isCurrent: () => true };
  expect(hasLeftProgress({ ...connection, openLearner })).toBe(isLeft);
});
