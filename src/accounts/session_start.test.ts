// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { afterPaint } from '../core/lifetime';
import { signals } from '../core/signals';
import { startAppState, state } from '../core/state';
import { learningJournal } from './journal/journal';
import { loadCatalog } from './legacy_catalogue';
import { resetProgressSync } from './progress/progress_sync';
import { setAuthenticated } from './session_start';
import { answerWith, lateReply, refusal } from './test_replies';

const COURSES = '/api/courses';
const PATHS = '/api/upgrade/learning-paths';
const progress = { c: { time: 5 } };

/**
 * The value that `listen` returns is handed to `onTestFinished`, so the spy stops counting when
 * its test ends. It therefore has to be called from inside a running test.
 */
const countRedraws = () => {
  const redraw = vi.fn();
  onTestFinished(signals.redrawWanted.listen(redraw));
  return redraw;
};

// Vitest runs the returned function after each test. Without it, the progress context held in the
// module for account "a" would be taken up again by the next test, because the owner is the same.
beforeEach(() => {
  localStorage.clear();
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a' } });
  return resetProgressSync;
});

// A reply that names no user leaves account "a" signed in. With `learner=K` in the address, the
// owner key combines account and learner, and `setAuthenticated` skips `mergeProgress`, so the
// saved progress stays empty although the reply has some.
test.for([
  ['', { user: { userId: 'b' }, progress }, 'b', progress],
  ['', { progress }, 'a', progress],
  ['&learner=K', { user: { userId: 'b' }, progress }, 'v3-learner:["b","K"]', {}],
] as const)('at "?v3=0%s" the sign-in %j becomes the session of %s', async ([query, reply, owner, merged]) => {
  history.replaceState(null, '', `/?v3=0${query}`);
  answerWith({ '/api/word-cards': { cards: [{ id: 1 }] } });
  await setAuthenticated(reply);
  // Read from storage and not from `state`, which shows that the save comes after the merge.
  const saved = JSON.parse(localStorage.getItem(`quillonAccountStateV1:${encodeURIComponent(owner)}`)!);
  expect([state.account?.userId, learningJournal.owner, saved.progress]).toEqual([owner, owner, merged]);
  // `setAuthenticated` does not wait for the word cards, so they have to be polled for. The
  // numeric id 1 arrives as the text "1".
  await expect.poll(() => state.wordCards).toEqual([{ id: '1' }]);
});

// `startAccountSyncs` asks for a redraw from two separate chains, yet "home" may be redrawn only
// once.
test.for([
  ['home', 1],
  ['learn', 0],
] as const)('what arrives after a sign-in redraws the view "%s" %i times', async ([view, redraws]) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  answerWith({ '/api/word-cards': { cards: [{ id: 1 }] } });
  const redraw = countRedraws();
  await setAuthenticated({ user: { userId: 'b' } });
  state.view = view;
  // The async variant also lets promises settle between timers, so both the replies and the
  // delayed redraw fit into the simulated second.
  await vi.advanceTimersByTimeAsync(1000);
  expect([state.wordCards.length, redraw.mock.calls.length]).toEqual([1, redraws]);
});

test('a device without room signs in too, and says what it could not keep', async () => {
  history.replaceState(null, '', '/?v3=0');
  answerWith({});
  // `expect.fail` throws, as a full storage would. The save catches it, so it does not fail the
  // test but leads to the toast.
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => expect.fail('full') });
  onTestFinished(() => void vi.unstubAllGlobals());
  await setAuthenticated({ user: { userId: 'b' } });
  expect(document.querySelector('.toast')?.textContent).toContain('存储空间不足');
});

test('whoever signs in next finds nothing that was typed before, and the sign-in form as it is', async () => {
  answerWith({});
  // `busy` belongs to the sign-in form still at work and has to survive the change of account that
  // clears the typed texts.
  Object.assign(state, { query: 'kite', v3Library: { query: 'kite' }, busy: true });
  state.profilePasswordDraft.password = 'half-typed-1';
  await setAuthenticated({ user: { userId: 'b' } });
  expect(JSON.stringify(state)).not.toMatch(/kite|half-typed/);
  expect(state.busy).toBe(true);
});

test('a failed course list keeps the previous one, an empty one does not, and both say why', async () => {
  // The replies are used up in order, one per request. The refusal keeps course "c" from the first
  // load, while the empty list replaces it, though `currentId` still names "c" afterwards.
  answerWith({ [COURSES]: [{ courses: [{ id: 'c' }] }, refusal(503, { error: '正在维护' }), { courses: [] }] });
  state.topic = '已下架的分类';
  for (const [count, catalogError] of [
    [1, ''],
    [1, '正在维护'],
    [0, '当前没有可用课程，请稍后重试。'],
  ] as const) {
    await loadCatalog();
    expect(state.courses).toHaveLength(count);
    expect(state).toMatchObject({ catalogError, catalogLoaded: true, currentId: 'c', topic: '全部' });
  }
});

test('while the course list is asked for again, the rest of the app stays open', async () => {
  answerWith({ [COURSES]: { courses: [] } });
  state.catalogLoaded = true;
  const loading = loadCatalog();
  // Checked before the await, while the request is still out: a reload must not lower the flag at
  // its start.
  expect(state.catalogLoaded).toBe(true);
  await loading;
});

test('a course list for a former account is dropped', async () => {
  const late = lateReply();
  answerWith({ [COURSES]: late.reply });
  const loading = loadCatalog();
  // The account has to change between the request and its reply; changed any earlier, the list
  // would belong to the new account.
  state.account = { userId: 'b', phone: '' };
  late.send({ courses: [{ id: 'c' }] });
  await loading;
  expect(state.courses).toEqual([]);
});

test('a late course list is drawn without waiting for the learning paths', async () => {
  state.view = 'home';
  // The reply for the paths is never sent, so `loadCatalog` would hang here if it waited for them.
  answerWith({ [COURSES]: { courses: [{ id: 'c' }] }, [PATHS]: lateReply().reply });
  const redraw = countRedraws();
  await loadCatalog();
  await new Promise<void>((resolve) => void afterPaint(resolve));
  expect(redraw).toHaveBeenCalledOnce();
});

// A reply without a list gives null, a refusal gives an empty list.
test.for([
  { reply: { paths: [{ id: 'p' }] }, typing: false, paths: [{ id: 'p' }] },
  { reply: {}, typing: true, paths: null },
  { reply: refusal(500), typing: false, paths: [] },
])('the learning paths become $paths, and are drawn unless the learner types', async ({ reply, typing, paths }) => {
  const stale = [{ id: 'stale' }];
  Object.assign(state, { view: 'home', learningPaths: stale });
  // An element can take the focus only while it is in the document.
  const field = document.body.appendChild(document.createElement('textarea'));
  onTestFinished(() => field.remove());
  if (typing) field.focus();
  answerWith({ [COURSES]: { courses: [] }, [PATHS]: reply });
  const redraw = countRedraws();
  await loadCatalog();
  // Compared by identity, so null also counts as an arrival.
  await vi.waitUntil(() => state.learningPaths !== stale && !state.transcriptIndexLoading);
  // The redraw waits for the next picture, and so for the one after which this goes on.
  await new Promise<void>((resolve) => void afterPaint(resolve));
  expect([state.learningPaths, redraw.mock.calls.length]).toEqual([paths, typing ? 0 : 1]);
});
