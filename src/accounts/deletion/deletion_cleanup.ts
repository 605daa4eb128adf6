// How a main page signs out for good when its account was deleted, here or in another tab.

import { sourceAccountId } from '../../core/session/account_session';
import { accountHeaders } from '../../core/session/device';
import { accountStateKey, learnerUrl } from '../../core/session/learner_scope';
import { keepToast, showToast } from '../../core/shell/toast';
import { isText, parseJson } from '../../core/values/outside';
import { loadAfresh } from '../../core/routing/page_address';
import { forgetSession, trySaveLocal } from '../../core/storage/persistence';
import { purgeLearnerStorage } from '../../core/storage/purge';
import { go } from '../../core/routing/router';
import { failureStatus, fetchJsonPayload, uncachedRequest } from '../../core/session/transport';
import { emptySignInForms, state } from '../../core/state';
import { deviceStorage } from '../../core/storage/storage';
import {
  clearDeletedRecordings,
  DELETED_MESSAGE,
  deletionMarkerKey,
  deletionWasSent,
  noteDeletionSent,
  purgeDeletedAccounts,
  RECORDINGS_LEFT_MESSAGE,
} from './deleted_records';
import { deletionEndpoint, readDeletionReceipt } from './deletion_protocol';

/** For the answer to this page's own request. `accountId` is the account that was signed in when it was sent. */
export const completeAccountDeletion = (reply: unknown, accountId = sourceAccountId(state.account)): void => {
  if (!accountId) return;
  const { deletedAccountIds, deletedLearnerIds } = readDeletionReceipt(reply);
  const receipt = { deletedAccountIds: [...new Set([accountId, ...deletedAccountIds])], deletedLearnerIds };
  // Before the session goes, while its owner is still known.
  void clearDeletedRecordings(receipt, [accountStateKey()]).then((cleared) => {
    showToast(cleared ? DELETED_MESSAGE : RECORDINGS_LEFT_MESSAGE);
  });
  forgetSession({ preserve: false });
  purgeDeletedAccounts(receipt);
  Object.assign(state, emptySignInForms());
  trySaveLocal();
  go('login');
};

/**
 * For a start that finds no session. If the answer to a deletion was lost, the server still has the receipt for this
 * device. Says whether the page is being replaced.
 */
export const finishLostDeletion = async (): Promise<boolean> => {
  if (!deletionWasSent()) return false;
  const request = fetchJsonPayload(`${deletionEndpoint}status`, uncachedRequest(accountHeaders()));
  const receipt = readDeletionReceipt(
    await request.catch((failure: unknown) => {
      // There is no receipt, so the session has ended in another way.
      if (failureStatus(failure) === 401) noteDeletionSent(false);
    }),
  );
  if (receipt.deletedAccountIds.length === 0) return false;
  forgetSession({ preserve: false });
  purgeDeletedAccounts(receipt);
  keepToast((await clearDeletedRecordings(receipt)) ? DELETED_MESSAGE : RECORDINGS_LEFT_MESSAGE);
  loadAfresh(learnerUrl('./#login', ''));
  return true;
};

export const deletedAccountStorageListener = ({ key, newValue }: StorageEvent): void => {
  const accountId = sourceAccountId(state.account);
  const learnerIds = accountId && key === deletionMarkerKey(accountId) && parseJson(newValue);
  if (!Array.isArray(learnerIds)) return;
  forgetSession({ preserve: false });
  // This page may have saved since the other one has purged.
  purgeLearnerStorage(deviceStorage(), accountId, learnerIds.filter(isText));
  keepToast(DELETED_MESSAGE);
  loadAfresh(learnerUrl('./#login', ''));
};
