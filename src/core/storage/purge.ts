// Removing every record of a deleted account and of its learners from the device.

import { readAccountSession, sourceAccountId } from '../session/account_session';
import { decodeAttr } from '../markup';
import { asRecord, parseJson } from '../values/outside';
import { soleSourceIdentities } from './source_identities';
import { storedKeys } from './storage';
import { accountNamedBy, planTextKeys, spaceKey, STORAGE_KEY, type StorageKey } from './storage_keys';

/** A position's key goes on with the source, the identity there, the learner and the course. */
const positionOwner = (key: string) => {
  const [, , identity = '', learner] = key.startsWith('bcnV3SourcePosition:') ? key.split(':') : [];
  return { identity, learner: decodeAttr(learner) };
};

/** A key, and the copies that were set aside or archived beside it. */
const withoutCopyMark = (key: string): string => key.replace(/:(archive|recovery):.*/, '');

export const purgeLearnerStorage = (storage: Storage, accountId: string, learnerIds: readonly string[]): void => {
  if (!accountId) return;
  const keys = storedKeys(storage);
  const siteAccount = (key: string) => readAccountSession(asRecord(parseJson(storage.getItem(key))).account);
  // A site state that was set aside no longer parses, but its text still names the account.
  const namesAccount = (key: string) =>
    key.includes(':recovery:')
      ? storage.getItem(key)?.includes(JSON.stringify(accountId))
      : sourceAccountId(siteAccount(key)) === accountId;

  const siteKeys = keys.filter((key) => key.split(':')[0] === STORAGE_KEY && namesAccount(key));
  const learners = [...learnerIds, ...siteKeys.map((key) => siteAccount(key)?.learnerId ?? '')].filter(Boolean);
  const planKeys = Object.values(planTextKeys);
  const spaceKeys: string[] = [
    ...learners.map((learner) => spaceKey(STORAGE_KEY, learner)),
    ...learners.flatMap((learner) => planKeys.map((key) => spaceKey(key, learner))),
    ...(siteKeys.includes(STORAGE_KEY) ? planKeys : []),
  ];
  const identities = [...soleSourceIdentities(storage, accountId), `magazine-${accountId}`];

  const belongsToAccount = (key: StorageKey) =>
    accountNamedBy(key) === accountId ||
    siteKeys.includes(key) ||
    spaceKeys.includes(withoutCopyMark(key)) ||
    learners.includes(positionOwner(key).learner) ||
    identities.includes(positionOwner(key).identity);

  for (const key of keys.filter(belongsToAccount)) storage.removeItem(key);
};
