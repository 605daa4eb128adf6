// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { answerWith, lateReply } from '../../accounts/test_replies';
import { startAppState, state } from '../../core/state';
import { forgetReviewRefresh, refreshReviewData } from './review_refresh';

const CARDS = '/api/word-cards';

// Only `Date` is faked, so promises settle as usual. The returned function is the cleanup: the
// last refresh is kept in the module and would otherwise hold back the next test's.
beforeEach(() => {
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a' } });
  vi.useFakeTimers({ toFake: ['Date'] });
  return () => {
    forgetReviewRefresh();
    vi.useRealTimers();
  };
});

test('an account is refreshed once in 30 seconds, unless the learner asks while none is running', async () => {
  const received = answerWith({});
  // Starts the calls together, then counts the card requests of the whole test so far.
  const refreshesAfter = async (wait: number, ...forced: boolean[]) => {
    vi.advanceTimersByTime(wait);
    await Promise.all(forced.map(refreshReviewData));
    return received.filter(({ path }) => path === CARDS).length;
  };
  // The forced call joins the one already running, hence 1. Later, 29,999 ms is still too early,
  // and one more reaches the limit.
  expect(await refreshesAfter(0, false, true)).toBe(1);
  expect(await refreshesAfter(29_999, false)).toBe(1);
  expect(await refreshesAfter(1, false)).toBe(2);
  expect(await refreshesAfter(0, true)).toBe(3);
});

test('the next account starts over at once, and hears nothing of the refresh before it', async () => {
  const late = lateReply();
  answerWith({ [CARDS]: [late.reply, { cards: [] }], '/api/pronunciation/history': [{}, {}] });
  const first = refreshReviewData();
  Object.assign(state, { account: { userId: 'b' }, reviewSessionCompleted: 3 });
  await refreshReviewData();
  expect(state).toMatchObject({ reviewSessionCompleted: 0, reviewSyncMessage: '词卡与跟读记录已刷新。' });

  // A marker: the first account's late answer must not overwrite it, because its refresh is no
  // longer the latest.
  state.reviewSyncMessage = 'untouched';
  late.send({ cards: [] });
  await first;
  expect(state.reviewSyncMessage).toBe('untouched');
});
