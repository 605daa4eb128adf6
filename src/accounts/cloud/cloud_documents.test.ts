// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { collectCloudLearningStorage, readDocumentSet, restoreCloudLearningStorage } from './cloud_documents';
import { ownText } from './own_records';

const cloud = { account: 'u1', learners: [], sourceAccounts: {} };
const BEDTIME = 'bcnBedtimeV1';
const SNAPSHOT = 'quillonAccountStateV1';

const idOf = (kind: string) => JSON.stringify([kind, 'owner', '']);
const setOf = (kind: string, value: unknown) => ({ [idOf(kind)]: { kind, scope: 'owner', tail: '', value } });
const store = (kind: string, value: unknown) => localStorage.setItem(`${kind}:u1`, JSON.stringify(value));
const stored = (kind: string): unknown => JSON.parse(localStorage.getItem(`${kind}:u1`)!);
const collect = () => collectCloudLearningStorage(localStorage, cloud);
const restore = (kind: string, value: unknown, replace = false) =>
  restoreCloudLearningStorage(localStorage, setOf(kind, value), cloud, { replace });

beforeEach(() => localStorage.clear());

test('secrets and recordings stay behind at every depth, also inside a plan text', () => {
  store(BEDTIME, { items: [{ id: 'c1', token: 't', take: { audioBase64: 'AAAA' } }] });
  store(SNAPSHOT, { account: { phone: '138' }, placementDraft: '{"step":2,"resumeToken":"t"}' });
  expect(collect()).toEqual({
    ...setOf(BEDTIME, { items: [{ id: 'c1', take: {} }] }),
    ...setOf(SNAPSHOT, { placementDraft: '{"step":2}' }),
  });
});

test('a record with a secret is not in conflict with its own document, and keeps the secret', () => {
  store(BEDTIME, { items: ['c1'], token: 't' });
  expect(restoreCloudLearningStorage(localStorage, collect(), cloud)).toMatchObject({
    restored: [],
    conflicts: [],
  });
  expect(stored(BEDTIME)).toEqual({ items: ['c1'], token: 't' });
});

test('denied names do not come in either, nor does a document under a false id', () => {
  restore(BEDTIME, JSON.parse('{"items":[],"__proto__":{"admin":true},"password":"p"}'));
  expect(localStorage.getItem('bcnBedtimeV1:u1')).toBe('{"items":[]}');
  expect(readDocumentSet({ [idOf(SNAPSHOT)]: setOf(BEDTIME, [])[idOf(BEDTIME)], other: null })).toEqual({});
});

test.for([
  ['bcnBedtimeV1:u1', '{"items":', '学习草稿损坏，请先保留当前资料'],
  ['quillonAccountStateV1:u1', '{"personalPlan":"{cut"}', '学习计划或测评草稿损坏，请先保留当前资料'],
] as const)('a damaged %s stops the collection', ([key, text, message]) => {
  localStorage.setItem(key, text);
  expect(collect).toThrow(message);
});

test('a snapshot in which nothing was learnt is not offered, and gives way without a conflict', () => {
  store(SNAPSHOT, { progress: {}, playlistIndex: -1, playlistMode: 'sequential', personalPlan: null, own: 1 });
  expect(collect()).toEqual({});
  expect(restore(SNAPSHOT, { playlistQueue: ['c1'] }).conflicts).toEqual([]);
  expect(stored(SNAPSHOT)).toMatchObject({ playlistQueue: ['c1'], own: 1 });
});

test('what the server keeps too is no conflict, and the copy that the device has of it stays', () => {
  store(SNAPSHOT, { progress: { c2: {} }, playlistQueue: [], documentHistory: [] });
  expect(restore(SNAPSHOT, { progress: { c1: {} }, playlistQueue: ['c1'] })).toMatchObject({
    restored: [],
    details: [],
  });
  restore(SNAPSHOT, { progress: { c1: {} }, playlistQueue: ['c1'], documentHistory: [{ courseId: 'c1' }] });
  expect(stored(SNAPSHOT)).toEqual({
    progress: { c2: {} },
    playlistQueue: [],
    documentHistory: [{ courseId: 'c1' }],
  });
});

test.for([
  ['bcnV3SourcePosition', { time: 3, duration: 9 }, { time: 5, duration: 9 }],
  ['qlwLearningJournalV1', { fields: { a: 1 }, pending: { b: 1 } }, { fields: {}, pending: { c: 1 } }],
  ['bcnCourseStudyV1', { answers: { q1: 'a' }, visited: {} }, { answers: { q1: 'a' }, visited: { think: true } }],
  [
    'bcnActionPlanV1',
    { courseIds: ['c1'], work: { c1: { done: {} } }, recommendations: { assignments: { c1: {} } } },
    { courseIds: [], work: {}, uiPage: 'stage' },
  ],
] as const)('two copies of a %s that differ by chance are the same to the learner', ([kind, one, other]) => {
  expect(ownText({ kind, scope: 'owner', tail: '', value: one })).toBe(
    ownText({ kind, scope: 'owner', tail: '', value: other }),
  );
});

test('a record that differs is left alone and described', () => {
  const mine = { items: ['c1'], updatedAt: '2026-03-01T08:00:00Z' };
  store(BEDTIME, mine);
  expect(restore(BEDTIME, ['c1', 'c2', 'c3'])).toMatchObject({
    restored: [],
    details: [{ id: idOf(BEDTIME), local: { items: 2, updatedAt: mine.updatedAt }, remote: { items: 3 } }],
  });
  expect(stored(BEDTIME)).toEqual(mine);
});

test('replacing a snapshot exchanges all its learning fields and keeps the others', () => {
  store(SNAPSHOT, { playlistQueue: ['c1'], personalPlan: '{}', own: 1 });
  restore(SNAPSHOT, { playlistQueue: ['c2'], own: 2 }, true);
  expect(stored(SNAPSHOT)).toEqual({ playlistQueue: ['c2'], own: 1 });
});
