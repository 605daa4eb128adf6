// Removing every record of a deleted account and of its learners from the device.

import { readAccountSession, sourceAccountId } from '../session/account_session';
import { learnerStorageKey, learningOwnerId, ownerStateKey } from '../session/learner_scope';
import { decodeAttr } from '../markup';
import { asList, asRecord, asText, parseJson } from '../values/outside';
import { soleSourceIdentities, sourceIdentitiesKey } from './source_identities';
import { storedKeys } from './storage';
import {
  EDITED_PLAYLIST_FAMILY,
  isInFamily,
  planTextKeys,
  STORAGE_KEY,
  STUDY_DAYS_FAMILY,
  studyKeyFamilies,
  TYPED_TEXTS_FAMILY,
} from './storage_keys';

const practiceFamilies = [
  'bcnBedtimeV1:',
  'bcnBedtimeResumeV1:',
  'bcnWordSessionV1:',
  'bcnWordWorkshopV2:',
  'bcnWordExposureV1:',
  STUDY_DAYS_FAMILY,
  EDITED_PLAYLIST_FAMILY,
  TYPED_TEXTS_FAMILY,
];

const ownerFamilies = (owner: string): string[] => [
  ownerStateKey(owner),
  `bcnWordSeenCuesV1:${encodeURIComponent(ownerStateKey(owner))}`,
  ...practiceFamilies.map((family) => family + encodeURIComponent(owner)),
  ...studyKeyFamilies(owner),
];

/** Some families name their owner as the first entry of a URI-encoded JSON list. */
const listedOwner = (key: string, family: string): string => {
  if (!key.startsWith(family)) return '';
  const [segment] = key.slice(family.length).split(':');
  return asText(asList(parseJson(decodeAttr(segment)))[0]);
};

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

  const siteKeys = keys.filter((key) => isInFamily(key, STORAGE_KEY) && namesAccount(key));
  const learners = [...learnerIds, ...siteKeys.map((key) => siteAccount(key)?.learnerId ?? '')].filter(Boolean);
  const owners = [
    accountId,
    ...learners.flatMap((learner) => [learningOwnerId(accountId, learner), JSON.stringify([accountId, learner])]),
  ];
  const families = [
    ...owners.flatMap(ownerFamilies),
    `bcnCloudConflictV1:${encodeURIComponent(accountId)}`,
    sourceIdentitiesKey(accountId),
    `bcnV3Learner:${encodeURIComponent(accountId)}`,
    `bcnV3SourcePosition:magazine:magazine-${accountId}`,
  ];
  const identities = soleSourceIdentities(storage, accountId);
  const snapshotKeys = owners.map(ownerStateKey);
  const studyOwners = [...owners, ...snapshotKeys];
  const learnerSuffixes = learners.map((learner) => learnerStorageKey('', learner));
  const unscopedKeys = siteKeys.includes(STORAGE_KEY) ? Object.values(planTextKeys) : [];

  const belongsToAccount = (key: string) =>
    siteKeys.includes(key) ||
    unscopedKeys.includes(withoutCopyMark(key)) ||
    families.some((family) => isInFamily(key, family)) ||
    learnerSuffixes.some((suffix) => withoutCopyMark(key).endsWith(suffix)) ||
    // The player's preferences and the mark of the first tour have the snapshot's key in theirs.
    snapshotKeys.some((snapshotKey) => `${key}:`.includes(`:${snapshotKey}:`)) ||
    learners.includes(positionOwner(key).learner) ||
    identities.includes(positionOwner(key).identity) ||
    listedOwner(key, 'bcnActionPlanV1:') === accountId ||
    ['bcnCourseStudyV1:', 'qlwRouteListV1:'].some((family) => studyOwners.includes(listedOwner(key, family)));

  for (const key of keys.filter(belongsToAccount)) storage.removeItem(key);
};
