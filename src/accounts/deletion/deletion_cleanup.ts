// How a main page signs out for good when its account was deleted, here or in another tab.

import { sourceAccountId } from '../../core/session/account_session';
import { accountStateKey, learnerUrl } from '../../core/session/learner_scope';
import { keepToast, showToast } from '../../core/shell/toast';
import { isText, parseJson } from '../../core/values/outside';
import { loadAfresh } from '../../core/routing/page_address';
import { forgetSession, trySaveLocal } from '../../core/storage/persistence';
import { purgeLearnerStorage } from '../../core/storage/purge';
import { go } from '../../core/routing/router';
import { emptySignInForms, state } from '../../core/state';
import { deviceStorage } from '../../core/storage/storage';
import {
  clearDeletedRecordings,
  DELETED_MESSAGE,
  deletionMarkerKey,
  purgeDeletedAccounts,
  RECORDINGS_LEFT_MESSAGE,
} from './deleted_records';
import { readDeletionReceipt } from './deletion_protocol';

/** After this page's own request. `accountId` is the one that was signed in when it was sent. */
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

export const deletedAccountStorageListener = ({ key, newValue }: StorageEvent): void => {
  const accountId = sourceAccountId(state.account);
  const learnerIds = accountId && key === deletionMarkerKey(accountId) && parseJson(newValue);
  if (!Array.isArray(learnerIds)) return;
  forgetSession({ preserve: false });
  // Once more, because this page may have saved since the other one purged.
  purgeLearnerStorage(deviceStorage(), accountId, learnerIds.filter(isText));
  keepToast(DELETED_MESSAGE);
  loadAfresh(learnerUrl('./#login', ''));
};
