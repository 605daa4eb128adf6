// What the account-deletion page and the server say to each other: verify every course identity, then commit.

import { CONTENT_SOURCES, type ContentSource } from '../../core/session/account_session';
import { asList, asRecord, asText, isOneOf, isText } from '../../core/values/outside';

export const deletionEndpoint = '/api/v3/account/deletion/';

/** Part of each "prepare" and "commit" request, so that no stray request can delete an account. */
export const CONFIRMATION = 'DELETE_MY_ACCOUNT';

const DELETION_STATES = ['none', 'prepared', 'pending', 'deleted', 'expired'] as const;
const AUTH_METHODS = ['password', 'sms'] as const;

export interface DeletionSource {
  source: ContentSource;
  /** "deleted" and "committed" mean that this identity has been dealt with. */
  state: string;
  authMethods: (typeof AUTH_METHODS)[number][];
}

export interface DeletionReceipt {
  deletedAccountIds: string[];
  deletedLearnerIds: string[];
}

export interface DeletionStatus extends DeletionReceipt {
  state: (typeof DELETION_STATES)[number];
  sources: DeletionSource[];
  operationId: string;
}

export const deletionMessages = {
  AUTH_REQUIRED: '请先登录当前账号。',
  SOURCE_REAUTH_REQUIRED: '请验证全部已关联课程的身份。',
  DELETION_REAUTH_FAILED: '身份验证未通过，请检查后重试。',
  DELETION_SOURCE_REQUIRED: '还有关联课程未验证，请重新检查注销范围。',
  DELETION_PREPARE_EXPIRED: '验证已过期，请重新检查状态并验证。',
  DELETION_HUB_OFFLINE: '注销服务暂时无法连接，已提交的状态会保留。',
};

const readIds = (value: unknown): string[] => asList(value).filter(isText).filter(Boolean);

export const readDeletionReceipt = (reply: unknown): DeletionReceipt => ({
  deletedAccountIds: readIds(asRecord(reply).deletedAccountIds),
  deletedLearnerIds: readIds(asRecord(reply).deletedLearnerIds),
});

const readSources = (value: unknown): DeletionSource[] =>
  asList(value).flatMap((entry) => {
    const { source, state, authMethods } = asRecord(entry);
    if (!isOneOf(CONTENT_SOURCES, source)) return [];
    const allowed = AUTH_METHODS.filter((method) => !Array.isArray(authMethods) || authMethods.includes(method));
    return { source, state: asText(state), authMethods: allowed };
  });

/** Undefined unless the reply names one of the five states. */
export const readDeletionStatus = (reply: unknown): DeletionStatus | undefined => {
  const { state, sources, operationId } = asRecord(reply);
  if (!isOneOf(DELETION_STATES, state)) return undefined;
  return { state, sources: readSources(sources), operationId: asText(operationId), ...readDeletionReceipt(reply) };
};
