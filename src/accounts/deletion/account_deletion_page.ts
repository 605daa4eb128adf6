// The account-deletion page: it opens the dialog at once and, when the server confirms, clears the device.

import { partOf } from '../../core/elements';
import { asRecord, asText, parseJson } from '../../core/values/outside';
import { after, createLifetime, type Dispose } from '../../core/lifetime';
import { tabStorage } from '../../core/storage/storage';
import { learnerUrl } from '../../core/session/learner_scope';
import { DELETION_HEADERS_KEY } from '../../core/session/transport';
import { createPageRequest, WORKSPACE_HEADERS_KEY } from '../page_requests';
import {
  clearDeletedRecordings,
  DELETED_MESSAGE,
  purgeDeletedAccounts,
  RECORDINGS_LEFT_MESSAGE,
} from './deleted_records';
import { mountAccountDeletion } from './deletion_dialog';
import { deletionMessages, type DeletionReceipt } from './deletion_protocol';

/** How long the line stays that says that the account is gone, before the sign-in screen takes its place. */
const READING_TIME = 2500;

const finish = async (receipt: DeletionReceipt, statusLine: HTMLElement): Promise<void> => {
  if (receipt.deletedAccountIds.length === 0) throw new Error('服务器尚未返回完整注销回执，请重新检查状态。');
  purgeDeletedAccounts(receipt);
  for (const key of [DELETION_HEADERS_KEY, WORKSPACE_HEADERS_KEY]) tabStorage().removeItem(key);
  // Leaving the page would cut the clearing short.
  const cleared = await clearDeletedRecordings(receipt);
  statusLine.textContent = cleared ? DELETED_MESSAGE : RECORDINGS_LEFT_MESSAGE;
  if (!cleared) throw new Error(RECORDINGS_LEFT_MESSAGE);
  after(READING_TIME, () => location.replace('./#login'));
};

/** The page speaks for the account, and only the headers that were left for it say whose space it was opened from. */
const returnAddress = (): string => {
  const headers = asRecord(parseJson(tabStorage().getItem(DELETION_HEADERS_KEY)));
  return learnerUrl('./#profile', asText(headers['X-BCN-Learner']));
};

export const mountDeletionWorkspace = (root: HTMLElement): Dispose => {
  const lifetime = createLifetime();
  const api = createPageRequest({
    headersKey: DELETION_HEADERS_KEY,
    timeout: 30_000,
    timeoutMessage: '连接等待超时，请重新检查注销状态。',
    failureMessage: '暂时未完成，请检查状态后重试。',
    knownMessages: deletionMessages,
  });
  const statusLine = partOf(root, '[data-workspace-status]');
  lifetime.add(mountAccountDeletion(root, { api, onDeleted: (receipt) => finish(receipt, statusLine) }));
  lifetime.listen(partOf(root, '[data-deletion-return]'), 'click', () => location.replace(returnAddress()));
  partOf(root, '[data-account-delete-open]').click();
  return lifetime.end;
};
