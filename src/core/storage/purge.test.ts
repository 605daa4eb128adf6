// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { learningOwnerId, ownerStateKey } from '../session/learner_scope';
import { purgeLearnerStorage } from './purge';
import { storedKeys } from './storage';

/**
 * Fills `localStorage` with the records of two accounts, purges one and compares the keys that are
 * left. `recordsOf` builds an account's share and calls `ownerKeys` twice, for the account and for
 * its learner. The ids are chosen as prefixes of each other, 12 of 123 and `k:1` of `k:10`, so a
 * purge that compared only beginnings would take too much.
 */
const encode = encodeURIComponent;
/**
 * The owners become one percent-encoded JSON array, in which a colon turns into `%3A`; the colon
 * in `k:1` therefore cannot pass for a separator of the key.
 */
const listKey = (family: string, ...owner: string[]) => family + encode(JSON.stringify(owner));

/**
 * The same owner appears raw, percent-encoded, as a state key and inside a list, partly with a
 * recovery or archive ending, and the purge has to recognise each form.
 */
const ownerKeys = (owner: string) => [
  ownerStateKey(owner),
  `${ownerStateKey(owner)}:recovery:1`,
  ...[
    'bcnBedtimeV1',
    'bcnBedtimeResumeV1',
    'bcnEditedPlaylistV1',
    'bcnStudyDaysV1',
    'bcnTypedTextsV1',
    'bcnWordSessionV1',
    'bcnWordWorkshopV2',
    'bcnWordExposureV1',
    'qlwLearningCenterTabV1',
    'qlwLearningJournalV1',
  ].map((family) => `${family}:${encode(owner)}`),
  `bcnWordSeenCuesV1:${encode(ownerStateKey(owner))}`,
  `qlwLearningJournalV1:${encode(owner)}:recovery:1`,
  `qlwLessonWorkV1:${encode(owner)}:course`,
  `qlwJournalImportedV1:${owner}`,
  `bcnV3PlayerPrefs:${ownerStateKey(owner)}:self`,
  `bcnV3CaptionStyle:${ownerStateKey(owner)}:`,
  `bcnFirstLoginTourPending:v1:web:${ownerStateKey(owner)}`,
  listKey('qlwRouteListV1:', ownerStateKey(owner), '', 'path', 'first'),
  `${listKey('bcnCourseStudyV1:', ownerStateKey(owner), 'self', 'course')}:archive:1`,
];

/** Everything that an account with one learner leaves on a device. */
const recordsOf = (account: string, learner: string): Record<string, string> => ({
  ...Object.fromEntries(
    [
      ...ownerKeys(account),
      ...ownerKeys(learningOwnerId(account, learner)),
      `bcnV3Learner:${account}`,
      `bcnV3SourcePosition:learn:identity-of-${account}:self:course`,
      `bcnCloudConflictV1:${account}:document`,
      `bcnV3SourcePosition:magazine:magazine-${account}:self:issue`,
      `bcnV3SourcePosition:learn:identity:${encode(learner)}:course`,
      `${listKey('bcnActionPlanV1:', account, 'any learner')}:result`,
      `quillonPersonalLearningPlanV1:learner:${encode(learner)}`,
      `quillonListeningPlacementDraftV1:learner:${encode(learner)}:archive:1`,
    ].map((key) => [key, '{}']),
  ),
  [`quillonSiteState:learner:${encode(learner)}`]: JSON.stringify({
    account: { sourceAccountId: account, learnerId: learner },
  }),
  [`bcnSourceIdentitiesV1:${account}`]: JSON.stringify([`identity-of-${account}`, 'shared']),
  [`quillonSiteState:recovery:${account}`]: `{"account":{"userId":"${account}"`,
});

// The purge is given no learner ids, so it can learn of `k:1` only from the site state that names
// both account 12 and this learner.
test('a purge takes all of the account and of the learners that the device knows, and nothing else', () => {
  // Both accounts list the identity `shared`, so a position under it cannot be put down to 12
  // alone. `%da` in the last key is no valid UTF-8 sequence, on which `decodeURIComponent` throws;
  // the purge has to get past it.
  const kept = {
    ...recordsOf('123', 'k:10'),
    'bcnV3SourcePosition:kids:shared:self:course': '{}',
    quillonDeviceId: 'device',
    'bcnV3DeletedAccount:12': '[]',
    'bcnActionPlanV1:%damaged': '{}',
  };
  // The placement keys name no account. They go because the site state without a learner names 12,
  // and the copy goes by its key, since its text `{` cannot be parsed.
  const deleted = {
    ...recordsOf('12', 'k:1'),
    quillonSiteState: JSON.stringify({ account: { userId: '12' } }),
    quillonListeningPlacementV1: '{}',
    'quillonListeningPlacementV1:recovery:1': '{',
  };
  for (const [key, text] of Object.entries({ ...kept, ...deleted })) localStorage.setItem(key, text);
  purgeLearnerStorage(localStorage, '12', []);
  expect(storedKeys(localStorage).sort()).toEqual(Object.keys(kept).sort());
});
