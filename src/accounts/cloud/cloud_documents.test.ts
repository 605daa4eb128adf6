// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { storedKeys } from '../../core/storage/storage';
import { collectCloudLearningStorage, readDocumentSet, writeDocument } from './cloud_documents';
import { meet, ownText } from './document_rules';

const cloud = { account: 'u1', learners: [], sourceAccounts: {} };
const BEDTIME = 'bcnBedtimeV1';
const SNAPSHOT = 'quillonAccountStateV1';

const documentOf = (kind: string, value: unknown) => ({ kind, scope: 'owner', tail: '', value });
const setOf = (kind: string, value: unknown) => ({
  [JSON.stringify([kind, 'owner', ''])]: documentOf(kind, value),
});
const store = (kind: string, value: unknown) => localStorage.setItem(`${kind}:u1`, JSON.stringify(value));
const stored = (kind: string): unknown => JSON.parse(localStorage.getItem(`${kind}:u1`)!);
const collect = () => collectCloudLearningStorage(localStorage, cloud);

beforeEach(() => localStorage.clear());

test('secrets and recordings stay behind at every depth, also inside a plan text', () => {
  store(BEDTIME, { items: [{ id: 'c1', token: 't', take: { audioBase64: 'AAAA' } }] });
  store(SNAPSHOT, { account: { phone: '138' }, placementDraft: '{"step":2,"resumeToken":"t"}' });
  expect(collect()).toEqual({
    ...setOf(BEDTIME, { items: [{ id: 'c1', take: {} }] }),
    ...setOf(SNAPSHOT, { placementDraft: '{"step":2}' }),
  });
});

test('denied names do not come in either, nor does a document under a false id', () => {
  const received = setOf(BEDTIME, JSON.parse('{"items":[],"__proto__":{"admin":true},"password":"p"}'));
  const falseId = { [Object.keys(setOf(SNAPSHOT, 1))[0]!]: documentOf(BEDTIME, []), other: null };
  expect(readDocumentSet({ ...received, ...falseId })).toEqual(setOf(BEDTIME, { items: [] }));
});

test('a damaged plan text is set aside, and costs the snapshot nothing else', () => {
  store(SNAPSHOT, { personalPlan: '{"cut', playlistQueue: ['c1'], own: 1 });
  expect(collect()).toEqual(setOf(SNAPSHOT, { personalPlan: null, playlistQueue: ['c1'] }));
  expect(stored(SNAPSHOT)).toEqual({ personalPlan: null, playlistQueue: ['c1'], own: 1 });
  expect(storedKeys(localStorage).map((key) => localStorage.getItem(key))).toContain('{"cut');
});

test('a damaged lesson is set aside once', () => {
  const key = `bcnCourseStudyV1:${encodeURIComponent('["u1","self","c1"]')}`;
  localStorage.setItem(key, '{"cut');
  collect();
  const kept = storedKeys(localStorage);
  expect([kept.length, collect(), storedKeys(localStorage)]).toEqual([1, {}, kept]);
});

test('a snapshot in which nothing was learnt is not offered, and keeps its other fields when one arrives', () => {
  store(SNAPSHOT, { progress: {}, playlistIndex: -1, playlistMode: 'sequential', personalPlan: null, own: 1 });
  expect(collect()).toEqual({});
  writeDocument(localStorage, documentOf(SNAPSHOT, { playlistQueue: ['c2'], own: 2 }), cloud);
  expect(stored(SNAPSHOT)).toEqual({ playlistQueue: ['c2'], own: 1 });
});

test('of what the server keeps too the copy that the device has stays', () => {
  const mine = documentOf(SNAPSHOT, { progress: { c2: {} }, playlistQueue: [], personalPlan: null });
  const theirs = documentOf(SNAPSHOT, {
    progress: { c1: {} },
    playlistQueue: ['c1'],
    personalPlan: '{}',
    reviewSentences: [1],
  });
  const { here, there } = meet(mine, theirs, { mine: false, theirs: true, shared: new Set() });
  expect(here.value).toEqual({
    progress: { c2: {} },
    playlistQueue: [],
    personalPlan: '{}',
    reviewSentences: [1],
  });
  expect(there).toBe(theirs);
});

const changedOnBoth = { mine: true, theirs: true, shared: new Set<string>() };

test.for([
  ['dictation', { text: '' }, { text: 'heard' }],
  ['dictation', { text: 'heard' }, { text: '' }],
  ['cloze', { values: ['', ''] }, { values: ['heard', ''] }],
] as const)('nobody has to choose between an emptied %s and an answer', ([field, ...answers]) => {
  const [mine, theirs] = answers.map((answer) => documentOf('bcnCourseStudyV1', { [field]: { d1: answer } }));
  const { here, clashes } = meet(mine!, theirs!, changedOnBoth);
  expect([clashes, JSON.stringify(here)]).toEqual([[], expect.stringContaining('heard')]);
});

test('a dictation that was handed in empty stays beside other work', () => {
  const mine = documentOf('bcnCourseStudyV1', { dictation: { d1: { text: '', submitted: true } } });
  const theirs = documentOf('bcnCourseStudyV1', { dictation: { d2: { text: 'heard' } } });
  const dictation = { d1: { text: '', submitted: true }, d2: { text: 'heard' } };
  expect(meet(mine, theirs, changedOnBoth).here.value).toEqual({ dictation });
});

test('of two notes in a plan the learner chooses, whatever the id of their course', () => {
  const planWith = (note: string) => documentOf('bcnActionPlanV1', { work: { lookAt: { notes: { t1: note } } } });
  expect(meet(planWith('one'), planWith('two'), changedOnBoth).clashes).toEqual([['one', 'two']]);
});

test('a journal in which nothing stands yet is no record from another device', () => {
  const empty = () => documentOf('qlwLearningJournalV1', { fields: {}, pending: {}, conflicts: [] });
  const mine = empty();
  expect(meet(mine, empty(), { mine: false, theirs: false, shared: new Set() }).here).toBe(mine);
});

test.for([
  ['bcnV3SourcePosition', { time: 3, duration: 9 }, { time: 5, duration: 9 }],
  ['qlwLearningJournalV1', { fields: { a: 1 }, pending: { b: 1 } }, { fields: {}, pending: { c: 1 } }],
  ['bcnWordWorkshopV2', null, {}],
  ['bcnBedtimeV1', { saved: ['c1'], current: 'c1' }, { saved: ['c1'], current: '' }],
  ['bcnCourseStudyV1', { answers: { q1: 'a' }, visited: {} }, { answers: { q1: 'a' }, visited: { think: true } }],
  [
    'bcnActionPlanV1',
    { courseIds: ['c1'], work: { c1: { opened: { t1: 'today' } } }, recommendations: { assignments: { c1: {} } } },
    { courseIds: [], work: {}, uiPage: 'stage' },
  ],
] as const)('two copies of a %s that differ by chance are the same to the learner', ([kind, one, other]) => {
  expect(ownText({ kind, value: one })).toBe(ownText({ kind, value: other }));
});
