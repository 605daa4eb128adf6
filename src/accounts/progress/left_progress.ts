// Places in films that stayed on this device when their learner's space was closed without a connection.

import { pendingProgress, readProgressMap, type ProgressEntry } from '../../core/learning/progress_merge';
import { learningOwnerId, ownerStateKey } from '../../core/session/learner_scope';
import { tryStore } from '../../core/storage/storage';
import { asNumber, asRecord, isFilled, parseJson } from '../../core/values/outside';
import type { CloudConnection } from '../cloud/cloud_sync';
import { createProgressSync } from './progress_exchange';

const snapshotsWithChanges = ({ storage, account, learners }: CloudConnection) =>
  ['', ...learners].flatMap((learner) => {
    const owner = learningOwnerId(account, learner);
    const key = ownerStateKey(owner);
    const snapshot = asRecord(parseJson(key && storage.getItem(key)));
    const progress = readProgressMap(snapshot.progress);
    return key && isFilled(pendingProgress(progress)) ? [{ learner, owner, key, snapshot, progress }] : [];
  });

/**
 * A space sends its last place as it closes, and never hears whether that has arrived. So a difference of these seconds says
 * nothing until a synchronisation has asked the server.
 */
const UNHEARD = 30;

const isLeftBehind = ({ time, methodSteps, masteryCompleted, _v3SyncedFingerprint }: ProgressEntry): boolean => {
  const sent = asRecord(parseJson(_v3SyncedFingerprint));
  const hasNewStep = asNumber(methodSteps) > asNumber(sent.methodSteps) || (masteryCompleted && !sent.masteryCompleted);
  return hasNewStep || Math.abs(asNumber(time) - asNumber(sent.time)) > UNHEARD;
};

/** The space that is open sends its places by itself, and nearly always has a new one. */
export const hasLeftProgress = (connection: CloudConnection): boolean => {
  const { openLearner } = connection;
  const left = snapshotsWithChanges(connection).filter(({ learner }) => learner !== openLearner);
  return left.some(({ progress }) => openLearner === undefined || Object.values(progress).some(isLeftBehind));
};

/** Never fails. */
export const sendLeftProgress = async (connection: CloudConnection): Promise<void> => {
  const { api, storage, isCurrent } = connection;
  for (const { learner, owner, key, snapshot, progress } of snapshotsWithChanges(connection)) {
    const records = { progress };
    const exchange = createProgressSync({
      records,
      userId: owner,
      request: (body) => api('/api/learning/progress', body, learner),
      revisioned: () => true,
      isCurrent,
      isOnline: () => true,
      isVisible: () => true,
      save: () => tryStore(storage, key, JSON.stringify({ ...snapshot, progress: records.progress })),
    });
    if (await exchange.read()) await exchange.upload();
    exchange.cancelRetry();
  }
};
