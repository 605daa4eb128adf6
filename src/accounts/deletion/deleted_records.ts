// What leaves the device with a deleted account, whichever page has learnt of the deletion.

import { learningOwnerId, ownerStateKey } from '../../core/session/learner_scope';
import { clearPrivateWorksForOwners } from '../../core/storage/private_works';
import { purgeLearnerStorage } from '../../core/storage/purge';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import type { StorageKey } from '../../core/storage/storage_keys';
import type { DeletionReceipt } from './deletion_protocol';

export const DELETED_MESSAGE = '注销已全部完成，本机对应学习记录已清理。';
export const RECORDINGS_LEFT_MESSAGE =
  '账号已注销，但本机录音清理失败。请在设备设置中清除本 App 数据；云端成绩已按注销流程处理。';

/** Holds the list of the deleted learners. Writing it makes the account's other tabs sign out. */
export const deletionMarkerKey = (accountId: string): StorageKey => `bcnV3DeletedAccount:${accountId}`;

const DELETION_SENT_KEY = 'bcnDeletionSentV1';

/** Whether this device has asked for a deletion of which it does not know the end yet. */
export const deletionWasSent = (): boolean => deviceStorage().getItem(DELETION_SENT_KEY) !== null;

export const noteDeletionSent = (wasSent: boolean): void =>
  void tryStore(deviceStorage(), DELETION_SENT_KEY, wasSent ? '1' : null);

export const purgeDeletedAccounts = ({ deletedAccountIds, deletedLearnerIds }: DeletionReceipt): void => {
  for (const accountId of deletedAccountIds) {
    purgeLearnerStorage(deviceStorage(), accountId, deletedLearnerIds);
    tryStore(deviceStorage(), deletionMarkerKey(accountId), JSON.stringify(deletedLearnerIds));
  }
  noteDeletionSent(false);
};

/** Each learner's recordings have an owner of their own. Says whether all are gone. */
export const clearDeletedRecordings = (receipt: DeletionReceipt, furtherOwners: string[] = []): Promise<boolean> => {
  const owners = receipt.deletedAccountIds.flatMap((accountId) =>
    ['', ...receipt.deletedLearnerIds].map((learner) => ownerStateKey(learningOwnerId(accountId, learner))),
  );
  return clearPrivateWorksForOwners([...furtherOwners, ...owners]).then(
    () => true,
    () => false,
  );
};
