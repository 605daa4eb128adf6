// The keys of saved positions name an identity at a content source, not an account. The device notes which identities
// an account has used, so that its positions can be found when it is deleted.

import { asTexts, parseJson } from '../values/outside';
import { storedKeys, tryStore } from './storage';
import { recordKey } from './storage_keys';

const identitiesKey = (accountId: string) => recordKey('bcnSourceIdentitiesV1', accountId);

const notedUnder = (storage: Storage, key: string): string[] => asTexts(parseJson(storage.getItem(key)));

export const noteSourceIdentities = (storage: Storage, accountId: string, identities: unknown[]): void => {
  const key = identitiesKey(accountId);
  const noted = notedUnder(storage, key);
  const added = asTexts(identities).filter((identity) => !noted.includes(identity));
  if (accountId && added.length > 0) tryStore(storage, key, JSON.stringify([...noted, ...added]));
};

/** An identity that another account of this device uses too keeps its positions. */
export const soleSourceIdentities = (storage: Storage, accountId: string): string[] => {
  const ownKey = identitiesKey(accountId);
  const ofOthers = storedKeys(storage)
    .filter((key) => key.startsWith(identitiesKey('')) && key !== ownKey)
    .flatMap((key) => notedUnder(storage, key));
  return notedUnder(storage, ownKey).filter((identity) => !ofOthers.includes(identity));
};
