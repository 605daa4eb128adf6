/*
 * Runs storage keys and cloud addresses through the translation in both directions, against one
 * account with a single learner and a single connected source. Keys that may travel are read into
 * an address and written back, and must come out unchanged. The other tables hold keys that have
 * to stay on the device and addresses that must not yield a key.
 */
import { expect, test } from 'vitest';
import { portable, storageKey } from './cloud_keys';

const encode = encodeURIComponent;
const list = (...items: string[]) => encode(JSON.stringify(items));
/**
 * Exactly 64 characters from a to f or 0 to 9, since an identity of any other form counts as none
 * and its position keys would not travel.
 */
const identity = 'a'.repeat(64);
const cloud = { account: 'u:1', learners: ['kid'], sourceAccounts: { learn: identity } };
const learnerOwner = 'v3-learner:["u:1","kid"]';
/**
 * Inside another key this whole text is encoded a second time, so that its own colon does not
 * split the outer key.
 */
const snapshotKey = (owner: string) => `quillonAccountStateV1:${encode(owner)}`;

test.for([
  ['bcnBedtimeV1:u%3A1', 'owner', ''],
  [snapshotKey(learnerOwner), 'kid', ''],
  ['qlwLessonWorkV1:u%3A1:a%3Ab', 'owner', 'a%3Ab'],
  [`bcnWordSeenCuesV1:${encode(snapshotKey(learnerOwner))}`, 'kid', ''],
  [`bcnActionPlanV1:${list('u:1', 'kid')}:result:7`, 'kid', '["kid","result:7",false]'],
  [`bcnCourseStudyV1:${list(snapshotKey('u:1'), 'self', 'c1')}`, 'owner', '["self","c1","",true]'],
  [`bcnCourseStudyV1:${list(learnerOwner, 'kid', 'c1')}:archive:5`, 'kid', '["kid","c1","archive:5",false]'],
  [`bcnV3SourcePosition:learn:${identity}:self:c1`, 'owner', '["learn","c1"]'],
  [`bcnV3SourcePosition:learn:${identity}:kid:c1`, 'kid', '["learn","c1"]'],
] as const)('%s travels and comes back under the same key', ([key, scope, tail]) => {
  const address = { kind: key.split(':')[0]!, scope, tail };
  expect(portable(key, cloud)).toEqual(address);
  expect(storageKey(address, cloud)).toBe(key);
});

test('a learner is also known by the bare list of account and learner', () => {
  // Only reading is tested: writing this address back would name the learner in the form of
  // `learnerOwner`, which is a different key.
  expect(portable(`bcnBedtimeV1:${list('u:1', 'kid')}`, cloud)?.scope).toBe('kid');
});

test.for([
  ['another account', 'bcnBedtimeV1:u%3A12'],
  ['an unknown learner', snapshotKey('v3-learner:["u:1","stranger"]')],
  ['a broken encoding', 'bcnBedtimeV1:u%3'],
  ['a recovery copy', 'qlwLearningJournalV1:u%3A1:recovery:1'],
  ['a family that is not mirrored', 'bcnBedtimeResumeV1:u%3A1'],
  ['lesson work without a course', 'qlwLessonWorkV1:u%3A1:'],
  ['the same learner id under another account', `bcnActionPlanV1:${list('u:2', 'kid')}`],
  ['another identity at the source', `bcnV3SourcePosition:learn:${'b'.repeat(64)}:self:c1`],
  ['a source that is not connected', `bcnV3SourcePosition:kids:${identity}:self:c1`],
] as const)('the key of %s stays on the device', ([, key]) => {
  // Owners are compared whole after decoding, so `u%3A12` becomes `u:12` and does not pass for
  // `u:1`.
  expect(portable(key, cloud)).toBeUndefined();
});

test.for([
  ['quillonSiteState', 'owner', ''],
  ['constructor', 'owner', ''],
  ['bcnBedtimeV1', 'stranger', ''],
  ['bcnBedtimeV1', 'owner', 'surplus'],
  ['qlwLessonWorkV1', 'owner', 'c1:recovery'],
  ['bcnActionPlanV1', 'owner', '["kid","",false]'],
  ['bcnCourseStudyV1', 'owner', 'no list'],
  ['bcnV3SourcePosition', 'owner', '["kids","c1"]'],
  ['bcnV3SourcePosition', 'owner', '["learn","../c1"]'],
] as const)('a document %s of %s with the tail "%s" gets no key', ([kind, scope, tail]) => {
  // Some of these can be written but fail on the way back: `["kid","",false]` under `owner` gives
  // a key that reads as scope `kid`.
  expect(storageKey({ kind, scope, tail }, cloud)).toBeUndefined();
});
