// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { storedKeys } from '../../core/storage/storage';
import { collectCloudLearningStorage, readDocumentSet, writeDocument } from './cloud_documents';

const cloud = { account: 'u1', learners: [], sourceAccounts: {} };
const BEDTIME = 'bcnBedtimeV1';
const SNAPSHOT = 'quillonAccountStateV1';

const documentOf = (kind: string, value: unknown) => ({ kind, scope: 'owner', tail: '', value });
/**
 * The id is spelt out here instead of being taken from the code under test, so a change in its
 * form makes these tests fail.
 */
const setOf = (kind: string, value: unknown) => ({
  [JSON.stringify([kind, 'owner', ''])]: documentOf(kind, value),
});
const store = (kind: string, value: unknown) => localStorage.setItem(`${kind}:u1`, JSON.stringify(value));
const stored = (kind: string): unknown => JSON.parse(localStorage.getItem(`${kind}:u1`)!);
const collect = () => collectCloudLearningStorage(localStorage, cloud);

beforeEach(() => localStorage.clear());

test('secrets and recordings stay behind at every depth, also inside a plan text', () => {
  store(BEDTIME, { items: [{ id: 'c1', token: 't', take: { audioBase64: 'AAAA' } }] });
  // The phone number goes because the snapshot offers learning fields only, and account is not
  // one. The resume token sits inside a text, which has to be parsed before the token can be
  // dropped.
  store(SNAPSHOT, { account: { phone: '138' }, placementDraft: '{"step":2,"resumeToken":"t"}' });
  expect(collect()).toEqual({
    ...setOf(BEDTIME, { items: [{ id: 'c1', take: {} }] }),
    ...setOf(SNAPSHOT, { placementDraft: '{"step":2}' }),
  });
});

test('denied names do not come in either, nor does a document under a false id', () => {
  // Parsing is needed to get __proto__ as a field of its own, since in an object literal it would
  // set the prototype instead.
  const received = setOf(BEDTIME, JSON.parse('{"items":[],"__proto__":{"admin":true},"password":"p"}'));
  // A bedtime document stands under the snapshot's id, and null has no document shape at all, so
  // both are dropped.
  const falseId = { [Object.keys(setOf(SNAPSHOT, 1))[0]!]: documentOf(BEDTIME, []), other: null };
  expect(readDocumentSet({ ...received, ...falseId })).toEqual(setOf(BEDTIME, { items: [] }));
});

test('a damaged plan text is set aside, and costs the snapshot nothing else', () => {
  store(SNAPSHOT, { personalPlan: '{"cut', playlistQueue: ['c1'], own: 1 });
  expect(collect()).toEqual(setOf(SNAPSHOT, { personalPlan: null, playlistQueue: ['c1'] }));
  expect(stored(SNAPSHOT)).toEqual({ personalPlan: null, playlistQueue: ['c1'], own: 1 });
  // The text is looked for under every key, which leaves the name of the recovery key open.
  expect(storedKeys(localStorage).map((key) => localStorage.getItem(key))).toContain('{"cut');
});

test('a damaged lesson is set aside once', () => {
  const key = `bcnCourseStudyV1:${encodeURIComponent('["u1","self","c1"]')}`;
  localStorage.setItem(key, '{"cut');
  collect();
  const kept = storedKeys(localStorage);
  // The first collection has moved the text, so one key is left. The members are evaluated in
  // order: the second collection runs before the keys are read again, and must neither offer the
  // recovery copy nor copy it once more.
  expect([kept.length, collect(), storedKeys(localStorage)]).toEqual([1, {}, kept]);
});

test('a snapshot in which nothing was learnt is not offered, and keeps its other fields when one arrives', () => {
  store(SNAPSHOT, { progress: {}, playlistIndex: -1, playlistMode: 'sequential', personalPlan: null, own: 1 });
  expect(collect()).toEqual({});
  writeDocument(localStorage, documentOf(SNAPSHOT, { playlistQueue: ['c2'], own: 2 }), cloud);
  // The incoming own: 2 is no learning field and is ignored. The stored learning fields are
  // replaced as a whole, so progress and the playlist position are gone.
  expect(stored(SNAPSHOT)).toEqual({ playlistQueue: ['c2'], own: 1 });
});
