// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { lessonWorkKey } from '../../core/learning/lesson_work';
import { wait } from '../../core/lifetime';
import { learningOwnerId } from '../../core/session/learner_scope';
import { startAppState, state } from '../../core/state';
import { syncV3Profile } from '../profile/profile_sync';
import { answerWith, lateReply, refusal } from '../test_replies';
import {
  bindLearningJournal,
  installLearningJournal,
  journalFields,
  journalIsComplete,
  journalSet,
  journalStatus,
  learningJournal,
  unbindLearningJournal,
} from './journal';
import { journalCacheKey } from './journal_cache';
import { journalStatusTexts } from './journal_client';
import { journalKey, type JournalFields } from './journal_rules';

/**
 * Belongs to the user id set in `beforeEach`. A finished import leaves '1' under this key, and an
 * unfinished one leaves nothing.
 */
const MARKER = 'qlwJournalImportedV1:a b';
const note = journalKey('abc', 'note', 0);
/**
 * Has no `interval` or `dueAt`; the import is expected to add both.
 */
const mark = { status: 'hard', text: 'Hello.', start: 1 };

const store = (key: string, record: object) => localStorage.setItem(key, JSON.stringify(record));
/**
 * Drops the revisions, so that tests compare plain values by key.
 */
const values = () => Object.fromEntries(Object.entries(journalFields()).map(([key, { value }]) => [key, value]));
const toast = () => document.querySelector('.toast')?.textContent;

const bindOffline = async () => {
  // No address has an answer, so the first sync fails and the journal stays bound without the
  // server's records.
  const received = answerWith({});
  bindLearningJournal();
  await vi.waitUntil(() => journalStatus() === journalStatusTexts.failed);
  return received;
};

/** The server answers only at the second try. */
const bindOnline = async (fields: JournalFields = {}) => {
  const reply = { fields, accepted: [], conflicts: [] };
  const received = answerWith({ '/api/learning/journal': [refusal(500), reply] });
  bindLearningJournal();
  await vi.waitUntil(() => journalStatus() === journalStatusTexts.failed);
  // Nothing may be imported before the server's fields are known, or an old local note could pass
  // for a newer one.
  expect(values()).toEqual({});
  await learningJournal.sync();
  return received;
};

beforeEach(() => {
  localStorage.clear();
  document.querySelector('.toast')?.remove();
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a b', phone: '139' } });
  // Vitest runs a function returned from `beforeEach` after the test, so each test ends unbound.
  return unbindLearningJournal;
});

// The site state counts only if it names the signed-in user. The step `unknown` is dropped in both
// cases.
test.for([
  ['a b', { [journalKey('abc', 'step', 'first-listen')]: true }],
  ['somebody else', {}],
] as const)('what the account turns out to lack is imported, with the site state of %s', async ([userId, steps]) => {
  const learningMethods = { abc: { completedStepIds: ['first-listen', 'unknown'] } };
  store('quillonSiteState', { account: { userId }, learningMethods });
  installLearningJournal();
  // Removed before binding, so the imported step shows that installing the journal has already
  // read the site state.
  localStorage.removeItem('quillonSiteState');
  // Note 0 also exists on the server, whose 'newer' must win. Note 1 exists only here and must be
  // added.
  store(lessonWorkKey('a b', 'abc'), { notes: { 0: 'older', 1: 'only here' }, difficult: { '1.00:hello': mark } });
  // Note 2 is missing from the expected values: records under the phone number are not imported
  // while the account has a user id.
  store(lessonWorkKey('139', 'abc'), { notes: { 2: 'under the phone number' } });
  await bindOnline({ [note]: { value: 'newer', revision: 1 } });
  expect(values()).toEqual({
    [note]: 'newer',
    [journalKey('abc', 'note', 1)]: 'only here',
    [journalKey('abc', 'difficult', '1.00:hello')]: { ...mark, interval: 0, dueAt: expect.any(Number) },
    ...steps,
  });
  expect([localStorage.getItem(MARKER), toast()]).toEqual(['1', undefined]);
});

test('nothing is imported a second time, and binding the same owner again asks nothing', async () => {
  localStorage.setItem(MARKER, '1');
  store(lessonWorkKey('a b', 'abc'), { notes: { 0: 'older' } });
  const received = await bindOffline();
  bindLearningJournal();
  // The one request is that of the first binding. The set marker keeps 'older' out.
  expect([values(), received.length]).toEqual([{}, 1]);
});

test('an import that stops at a refused entry says so, sends what it has, and will be tried again', async () => {
  // Integer-like keys are walked in ascending order, so note 0 is taken before note 100 is
  // refused. The missing marker is what allows another try.
  store(lessonWorkKey('a b', 'abc'), { notes: { 0: 'fine', 100: 'no such note' } });
  const received = await bindOnline();
  await learningJournal.sync();
  expect(received.at(-1)?.body?.operations).toMatchObject([{ value: 'fine' }]);
  expect([localStorage.getItem(MARKER), toast()]).toEqual([null, '旧记录尚未全部迁移，原本机记录仍保留。']);
});

test('between an account switch and the next binding the journal can be neither read nor written', async () => {
  await bindOffline();
  expect(journalSet(note, 'mine')).toBe(true);
  state.account = { userId: 'next', phone: '' };
  // The state already names the next account while the journal is still bound to the last one. The
  // write is refused without a toast and the old value is not shown.
  expect([journalSet(note, 'theirs'), values(), toast()]).toEqual([false, {}, undefined]);
});

test('a refused edit tells the learner why, and to copy it', async () => {
  await bindOffline();
  expect([journalSet(note, 'x'.repeat(1501)), toast()]).toEqual([
    false,
    expect.stringContaining('格式不正确，请先复制笔记'),
  ]);
});

test("the account's records stay complete while an own edit cannot be sent, and not for the next account", async () => {
  // The first sync uses up the good reply, and the later attempt to send the edit meets the
  // refusal.
  answerWith({ '/api/learning/journal': [{ fields: {}, accepted: [], conflicts: [] }, refusal(500)] });
  bindLearningJournal();
  expect(journalIsComplete()).toBe(false);
  await vi.waitUntil(() => journalStatus() === journalStatusTexts.synced);
  journalSet(note, 'mine');
  // Completeness is about having received the account's records, so neither a waiting nor a failed
  // edit takes it back. Only unbinding does.
  expect([journalStatus(), journalIsComplete()]).toEqual([journalStatusTexts.waiting, true]);
  await learningJournal.sync();
  expect([journalStatus(), journalIsComplete()]).toEqual([journalStatusTexts.failed, true]);
  unbindLearningJournal();
  expect(journalIsComplete()).toBe(false);
});

test.for([
  ['is sent from here', 'closed', ['/api/v3/journal']],
  ['is left to that tab', 'open in another tab', []],
] as const)("an edit of a child %s if the child's space is %s", async ([, space, requests]) => {
  const journal = journalCacheKey(learningOwnerId('a b', 'kid'));
  // An edit left in the child's stored journal, not yet accepted by the server.
  const edit = { key: note, value: 'half a', base: 0, id: '1' };
  store(journal, { fields: {}, pending: { [note]: edit }, conflicts: [] });
  // A held lock named after the child's journal key stands for another tab that has this space
  // open.
  const query = async () => ({ held: space === 'closed' ? [] : [{ name: journal }] });
  vi.stubGlobal('navigator', { locks: { query, request: async () => {} } });
  const profile = lateReply();
  const received = answerWith({
    '/api/learning/journal': { fields: {}, accepted: [], conflicts: [] },
    '/api/v3/learner-profile': profile.reply,
  });
  const reading = syncV3Profile();
  bindLearningJournal();
  await vi.waitUntil(() => journalStatus() === journalStatusTexts.synced);
  // Forgets the requests made so far, so that only those set off by the profile are compared.
  received.length = 0;
  // Only the profile names the child, and it often comes last.
  profile.send({ complete: true, learners: [{ id: 'kid' }] });
  await reading;
  // Gives a request that follows the profile the chance to start. Without it the case that expects
  // none could pass too early.
  await wait(0);
  expect(received.map(({ path }) => path)).toEqual(requests);
});
