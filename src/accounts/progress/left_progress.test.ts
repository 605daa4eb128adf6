import { Storage } from 'happy-dom';
import { expect, test } from 'vitest';
import { learningOwnerId, ownerStateKey } from '../../core/session/learner_scope';
import { hasLeftProgress } from './left_progress';

test.for([
  ['the seconds before a child closed the film', 97, '', false],
  ['minutes without a connection', 10, '', true],
  ["minutes in the child's own space, which is open", 10, 'kid', false],
  ['seconds that a synchronisation could not send', 97, undefined, true],
] as const)('of what is not known to have been sent, %s: unsent?', ([, sentTime, openLearner, isLeft]) => {
  const storage = new Storage();
  const progress = { c1: { time: 100, _v3SyncedFingerprint: JSON.stringify({ time: sentTime }) } };
  storage.setItem(ownerStateKey(learningOwnerId('me', 'kid')), JSON.stringify({ progress }));
  const connection = { api: async () => ({}), storage, account: 'me', learners: ['kid'], isCurrent: () => true };
  expect(hasLeftProgress({ ...connection, openLearner })).toBe(isLeft);
});
