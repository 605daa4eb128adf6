// Removing every record of a deleted account and of its learners from the device.

import { readAccountSession, sourceAccountId } from '../session/account_session';
import { learnerStorageKey, learningOwnerId, ownerStateKey } from '../session/learner_scope';
import { decodeAttr } from '../markup';
import { asList, asRecord, asText, parseJson } from '../outside';
import { storedKeys } from './storage';
import { isInFamily, planTextKeys, STORAGE_KEY, studyKeyFamilies } from './storage_keys';

const practiceFamilies = [
  'bcnBedtimeV1:',
  'bcnBedtimeResumeV1:',
  'bcnWordSessionV1:',
  'bcnWordWorkshopV2:',
  'bcnWordExposureV1:',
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
const positionLearner = (key: string): string =>
  key.startsWith('bcnV3SourcePosition:') ? decodeAttr(key.split(':')[3]) : '';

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
    `bcnV3Learner:${encodeURIComponent(accountId)}`,
    `bcnV3SourcePosition:magazine:magazine-${accountId}`,
  ];
  const snapshotKeys = owners.map(ownerStateKey);
  const studyOwners = [...owners, ...snapshotKeys];
  const learnerSuffixes = learners.map((learner) => learnerStorageKey('', learner));
  const unscopedKeys = siteKeys.includes(STORAGE_KEY) ? Object.values(planTextKeys) : [];

  const belongsToAccount = (key: string) =>
    siteKeys.includes(key) ||
    unscopedKeys.includes(key) ||
    families.some((family) => isInFamily(key, family)) ||
    learnerSuffixes.some((suffix) => key.endsWith(suffix) || key.includes(`${suffix}:archive:`)) ||
    // The player's preferences and the mark of the first tour have the snapshot's key in theirs.
    snapshotKeys.some((snapshotKey) => `${key}:`.includes(`:${snapshotKey}:`)) ||
    learners.includes(positionLearner(key)) ||
    listedOwner(key, 'bcnActionPlanV1:') === accountId ||
    ['bcnCourseStudyV1:', 'qlwRouteListV1:'].some((family) => studyOwners.includes(listedOwner(key, family)));

  for (const key of keys.filter(belongsToAccount)) storage.removeItem(key);
};
