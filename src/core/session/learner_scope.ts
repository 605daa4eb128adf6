// Whose records these are: the learner of the page address, and the keys, headers and links that carry the scope.

import { sourceAccountId, type AccountSession } from './account_session';
import { localAddress, queryParameter } from '../routing/page_address';
import { state } from '../state';
import { recordKey, spaceKey, type SpaceKey, type StorageKey } from '../storage/storage_keys';

/** Empty outside a learner space. The id travels in a header, where other characters would make every request throw. */
export const browserLearnerId = (): string => {
  const learner = queryParameter('learner');
  return /^[\x20-\x7e]+$/.test(learner) ? learner : '';
};

export const learnerStorageKey = (key: SpaceKey, learner = browserLearnerId()): StorageKey => spaceKey(key, learner);

export const learnerHeaders = (): Record<string, string> => {
  const learner = browserLearnerId();
  return learner ? { 'X-BCN-Learner': learner } : {};
};

export const learningOwnerId = (accountId: string, learner: string): string =>
  learner ? `v3-learner:${JSON.stringify([accountId, learner])}` : accountId;

/** The same address inside the given learner's space; an empty learner means the account's own. */
export const learnerUrl = (address: string, learner = browserLearnerId()): string => {
  const url = new URL(address, location.href);
  if (url.origin !== location.origin) return address;
  if (learner) url.searchParams.set('learner', learner);
  else url.searchParams.delete('learner');
  return localAddress(url);
};

/** The owner as storage keys name it. */
export const accountOwner = (account: AccountSession | null = state.account): string =>
  account?.userId || account?.phone || '';

export const ownerStateKey = (owner: string): StorageKey | '' => owner && recordKey('quillonAccountStateV1', owner);

/** Names the account's snapshot, and serves everywhere as the owner that work and records belong to. */
export const accountStateKey = (account: AccountSession | null = state.account): StorageKey | '' =>
  ownerStateKey(accountOwner(account));

/** The request for the device's session. It names no account, since it asks for one. */
export const SESSION_ADDRESS = '/api/auth/me';

/**
 * Names the page's account in a request to the server. All tabs share one cookie, and the server refuses a request that
 * names another account than the cookie's. Learning records are the active learner's, all else is the account's own.
 */
export const addressForOwner = (address: string): string => {
  const isOpen = !/^\.?\/api\//.test(address) || address === SESSION_ADDRESS || /[?&]account=/.test(address);
  const owner = address.includes('/api/learning/') ? state.account?.userId : sourceAccountId(state.account);
  if (isOpen || !owner) return address;
  return `${address}${address.includes('?') ? '&' : '?'}account=${encodeURIComponent(owner)}`;
};
