// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { readLearningUpgradeJson } from '../learning/personal_plan';
import { readPersonalPlan } from '../learning/placement_records';
import { accountStateKey } from '../session/learner_scope';
import { signals } from '../signals';
import { anyRecord } from '../values/readers';
import { anotherOwnerIsStored, forgetSession, loadLocal, saveLocal, switchAccount } from './persistence';
import { CLOUD_EPOCH_KEY } from './restore_guard';
import { startAppState, state, type AppState } from '../state';
import { purgeLearnerStorage } from './purge';
import { storedKeys } from './storage';
import { PERSONAL_PLAN_STORAGE_KEY, STORAGE_KEY } from './storage_keys';

const account = (userId: string) => ({ userId, phone: '' });
const store = (key: string, value: unknown) => localStorage.setItem(key, JSON.stringify(value));
/**
 * Reads through the global `localStorage`, so while `fillDevice` is in force, with its length of
 * 0, the stored keys can't be counted here.
 */
const setAsideTexts = () =>
  storedKeys(localStorage).flatMap((key) => (key.includes(':recovery:') ? localStorage.getItem(key) : []));

/**
 * Stands for a page load. The record in memory is reset before loading, so whatever a test finds
 * afterwards came from storage or the address; a second call is a reload.
 */
const open = (address = '/') => {
  history.replaceState(null, '', address);
  startAppState();
  loadLocal();
};
const signIn = (userId: string) => {
  state.authed = true;
  switchAccount(account(userId));
};
/**
 * Changes one record held in `state` and one that lives under a storage key of its own. The save
 * comes last, so that it can take in both.
 */
const learn = (courseId: string) => {
  state.playlistQueue = [courseId];
  localStorage.setItem(PERSONAL_PLAN_STORAGE_KEY, `plan of ${courseId}`);
  saveLocal();
};
/** Refuses the writes that `isTooMuch` picks, until the globals are restored. */
const fillDevice = (isTooMuch: (key: string, text: string) => boolean) => {
  const real = localStorage;
  vi.stubGlobal('localStorage', {
    length: 0,
    getItem: (key: string) => real.getItem(key),
    removeItem: (key: string) => real.removeItem(key),
    setItem: (key: string, text: string) => {
      if (isTooMuch(key, text)) throw new Error('full');
      real.setItem(key, text);
    },
  });
};
const records = () => [state.playlistQueue, localStorage.getItem(PERSONAL_PLAN_STORAGE_KEY)];

// Storage is emptied before the page is opened, so each test begins signed out, at the plain
// address and with the start values.
beforeEach(() => {
  localStorage.clear();
  open();
});
afterEach(() => void vi.unstubAllGlobals());

test.each<[string, object, Partial<AppState>]>([
  ['a speed in a text', { speed: '1.5' }, { speed: 1.5 }],
  ['values that are not offered', { speed: 1.25, subtitleMode: 'fr' }, { speed: 1, subtitleMode: 'both' }],
  ['a closed panel', { studyMetaOpen: false, playlistPanelOpen: 0 }, { studyMetaOpen: false, playlistPanelOpen: true }],
  ['half a character in the owner', { authed: true, account: account('A\ud800') }, { account: account('A\ufffd') }],
  ['records without a session', { account: account('A'), playlistQueue: ['c'] }, { account: null, playlistQueue: [] }],
  [
    'foreign values among the records',
    {
      authed: true,
      account: account('A'),
      progress: { a: null },
      playlistQueue: ['c', 7, '', 'c'],
      documentHistory: 'x',
    },
    { progress: {}, playlistQueue: ['c'], documentHistory: [] },
  ],
])('loading %s', (_, saved, loaded) => {
  store(STORAGE_KEY, saved);
  open();
  // Spreading `state` first limits the comparison to the fields that the row names.
  expect(state).toEqual({ ...state, ...loaded });
});

test('a skin in the address wins over the saved one', () => {
  store(STORAGE_KEY, { skin: 'prism' });
  open('/?skin=studio');
  expect(state.skin).toBe('studio');
});

test('each account finds its own records again, across reloads and a sign-out', () => {
  signIn('A');
  learn('a');
  signIn('B');
  // B must find neither A's queue nor A's plan, though the plan's key is the same for both.
  expect(records()).toEqual([[], null]);
  learn('b');
  open();
  expect(records()).toEqual([['b'], 'plan of b']);
  forgetSession();
  expect(records()).toEqual([[], null]);
  signIn('A');
  expect(records()).toEqual([['a'], 'plan of a']);
});

test('the same account again leaves unsaved records alone', () => {
  signIn('A');
  // Left out of storage on purpose: if the second sign-in loaded the records again, this value
  // would be lost.
  state.playlistQueue = ['unsaved'];
  signIn('A');
  expect(state.playlistQueue).toEqual(['unsaved']);
});

test('a learner space is an owner of its own', () => {
  signIn('A');
  learn('a');
  open('/?learner=K');
  signIn('A');
  expect(state.account).toMatchObject({ userId: 'v3-learner:["A","K"]', sourceAccountId: 'A', learnerId: 'K' });
  expect(state.playlistQueue).toEqual([]);
  saveLocal();
  // Back at the plain address, A's own records must be untouched by the empty queue just saved in
  // the space of K.
  open();
  expect(records()).toEqual([['a'], 'plan of a']);
});

test('damaged texts are set aside, once, before anything is saved over them', () => {
  localStorage.setItem(STORAGE_KEY, '{"authed":tr');
  // The site state is read when the page opens, this snapshot only at the sign-in, so both steps
  // come before the save that would write over them.
  localStorage.setItem(accountStateKey(account('A')), '{"progress":{"c');
  open();
  open();
  signIn('A');
  saveLocal();
  expect(new Set(setAsideTexts())).toEqual(new Set(['{"authed":tr', '{"progress":{"c']));
});

test('after a cloud synchronisation the snapshot is the truth, unless it is damaged', () => {
  signIn('A');
  learn('old');
  store(CLOUD_EPOCH_KEY, { phase: 'ready' });
  store(accountStateKey(), { playlistQueue: ['restored'] });
  open();
  // The restored snapshot has no plan, so the plan of the older state has to go as well instead of
  // being mixed in.
  expect(records()).toEqual([['restored'], null]);
  localStorage.setItem(accountStateKey(), '{');
  // A new id makes this another synchronisation, which would be taken in again. As its snapshot
  // can't be read, the records of the site state stay and the damaged text is set aside.
  store(CLOUD_EPOCH_KEY, { phase: 'ready', id: 'next' });
  open();
  expect([state.playlistQueue, setAsideTexts()]).toEqual([['restored'], ['{']]);
});

test("a deletion removes the owner's keys and spares those of a longer id", () => {
  signIn('12');
  saveLocal();
  // The id 12 is also the beginning of 123, so a match by bare prefix would delete a stranger's
  // records. The copy set aside for 12 has to go with the rest.
  const spared = ['qlwLessonWorkV1:123:c', 'qlwLearningJournalV1:123'];
  for (const key of [...spared, 'qlwLessonWorkV1:12:c', 'qlwLearningJournalV1:12:recovery:1']) store(key, {});
  forgetSession({ preserve: false });
  purgeLearnerStorage(localStorage, '12', []);
  expect(storedKeys(localStorage).sort()).toEqual(spared.sort());
});

test('on a full device a sign-out gives up the site state rather than the records', () => {
  signIn('A');
  learn('saved');
  // Every write fails while the site state exists, so only its removal lets the snapshot with the
  // unsaved course be stored.
  fillDevice(() => localStorage.getItem(STORAGE_KEY) !== null);
  state.playlistQueue = ['saved', 'unsaved'];
  expect(saveLocal).toThrow('full');
  forgetSession();
  signIn('A');
  expect(state.playlistQueue).toEqual(['saved', 'unsaved']);
});

test("a save after the address has left a learner's space still goes to that space", () => {
  open('/?learner=K');
  signIn('A');
  // Only the address changes here; nothing is loaded again. The save must therefore go by the
  // space that was opened, not by the address of the moment.
  history.replaceState(null, '', '/');
  saveLocal();
  expect(storedKeys(localStorage).filter((key) => key.startsWith(STORAGE_KEY))).toEqual([`${STORAGE_KEY}:learner:K`]);
});

test('a synchronisation is taken in once, so a draft that another page wrote after it stays', () => {
  signIn('A');
  learn('a');
  store(CLOUD_EPOCH_KEY, { phase: 'ready' });
  open();
  // The mark of the synchronisation is still stored at the next load. Were it taken in a second
  // time, the snapshot's plan would replace this text.
  localStorage.setItem(PERSONAL_PLAN_STORAGE_KEY, 'written later');
  open();
  expect(records()).toEqual([['a'], 'written later']);
});

test('a plan that finds no room at a sign-in stays in the snapshot, and comes out when there is room', () => {
  signIn('A');
  learn('a');
  forgetSession();
  const told = vi.fn();
  onTestFinished(signals.storageFull.listen(told));
  fillDevice((key) => key === PERSONAL_PLAN_STORAGE_KEY);
  signIn('A');
  open();
  // The plan's own key is empty during this save. Taking that for a deleted plan would wipe the
  // last copy, the one in the snapshot.
  saveLocal();
  // The sign-in, the reload and the save all meet the full device, but the learner is told once.
  expect([records(), told.mock.calls.length]).toEqual([[['a'], null], 1]);
  vi.unstubAllGlobals();
  open();
  expect(records()).toEqual([['a'], 'plan of a']);
});

test('a sign-out whose snapshot finds no room completes in memory, and no later save touches what is stored', () => {
  signIn('A');
  learn('a');
  // With A's snapshot gone and its rewriting refused below, whatever else is stored is the last
  // trace of these records.
  localStorage.removeItem(accountStateKey());
  fillDevice((key) => key === accountStateKey(account('A')));
  forgetSession();
  expect([state.authed, state.playlistQueue]).toEqual([false, []]);
  signIn('B');
  expect(saveLocal).toThrow('本机存储空间不足');
  // B must not be shown A's plan, even though A's records have to remain stored for the sign-in at
  // the end.
  expect(readLearningUpgradeJson(PERSONAL_PLAN_STORAGE_KEY, anyRecord)).toBeNull();
  forgetSession();
  signIn('A');
  expect(records()).toEqual([['a'], 'plan of a']);
});

test('a site state with a text for its progress is mended from the snapshot', () => {
  signIn('A');
  state.progress = { c: { time: 5 } };
  saveLocal();
  // This is valid JSON with a wrong type inside, so parsing alone doesn't reveal the loss; the
  // progress has to come from the snapshot saved before.
  store(STORAGE_KEY, { authed: true, account: account('A'), progress: 'lost' });
  open();
  expect([state.progress, setAsideTexts()]).toEqual([{ c: { time: 5 } }, [expect.stringContaining('"lost"')]]);
});

test('a cut-off site state stays until there is room for its copy, and the snapshot keeps what is learnt meanwhile', () => {
  signIn('A');
  const cutOff = '{"authed":true,"progress":{"c';
  localStorage.setItem(STORAGE_KEY, cutOff);
  // Only the copies set aside are refused, so the cut-off text can't be moved and must not be
  // overwritten.
  fillDevice((key) => key.includes(':recovery:'));
  open();
  signIn('A');
  // The save reports the failure, yet the snapshot has taken the course, as the last expectation
  // shows.
  expect(() => learn('a')).toThrow('本机存储空间不足');
  open();
  expect(localStorage.getItem(STORAGE_KEY)).toBe(cutOff);

  vi.unstubAllGlobals();
  open();
  // The cut-off site state names no account, so opening the page alone doesn't bring the records
  // back.
  signIn('A');
  expect([records(), setAsideTexts()]).toEqual([[['a'], 'plan of a'], [cutOff]]);
});

test.for([
  ['a snapshot', () => signIn('A')],
  ['a plan', () => readLearningUpgradeJson(PERSONAL_PLAN_STORAGE_KEY, readPersonalPlan)],
] as const)('%s with a text for a list is set aside when it is read', ([name, read]) => {
  const plan = { schemaVersion: 2, planVersion: 'personal-learning-plan-v2.0.0', level: 'B1', pathId: 'news' };
  // One text serves both rows: `playlistQueue` is wrong for a snapshot and `courseIds` for a plan.
  // The copy must equal it to the letter.
  const text = JSON.stringify({ ...plan, playlistQueue: 'lost', courseIds: 'lost' });
  localStorage.setItem(name === 'a plan' ? PERSONAL_PLAN_STORAGE_KEY : accountStateKey(account('A')), text);
  read();
  expect(setAsideTexts()).toEqual([text]);
});

test('a plan that is cut off is set aside when it is read', () => {
  localStorage.setItem(PERSONAL_PLAN_STORAGE_KEY, '{"level":');
  expect([readLearningUpgradeJson(PERSONAL_PLAN_STORAGE_KEY, anyRecord), setAsideTexts()]).toEqual([
    null,
    ['{"level":'],
  ]);
});

// A changed speed is no change of owner. A learner's space follows the account it belongs to, so a
// sign-out stored under the plain key counts there too.
test.for([
  ['/', 'the same account', { authed: true, account: account('A'), speed: 2 }, false],
  ['/', 'another account', { authed: true, account: account('B') }, true],
  ['/', 'a sign-out', { authed: false }, true],
  ['/?learner=K', 'the same account', { authed: true, account: account('A') }, false],
  ['/?learner=K', 'a sign-out', { authed: false }, true],
] as const)('a page at %s notices whether another page has stored %s', ([address, , site, isAnother]) => {
  open(address);
  signIn('A');
  // Written straight to storage, as another tab would, while `state` in this page still holds A.
  store(STORAGE_KEY, site);
  expect(anotherOwnerIsStored()).toBe(isAnother);
});
