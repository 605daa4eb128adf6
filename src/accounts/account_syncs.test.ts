// @vitest-environment happy-dom
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { parseJson } from '../core/values/outside';
import { startAppState, state } from '../core/state';
import { forgetSession } from '../core/storage/persistence';
import { LISTENING_PLACEMENT_STORAGE_KEY, PERSONAL_PLAN_STORAGE_KEY } from '../core/storage/storage_keys';
import { syncAiStatus, syncPersonalLearningProfile, syncPronunciationHistory, syncWordCards } from './account_syncs';
import { answerWith, lateReply, refusal, type Reply } from './test_replies';

beforeEach(() => {
  // Storage is emptied before the state starts, so that nothing stored by an earlier test can
  // reach it.
  localStorage.clear();
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a' } });
});

describe('plan and placement result', () => {
  // The fields that the plan copies share. A plan without them is not accepted, as a test below
  // shows.
  const shape = { schemaVersion: 2, planVersion: 'personal-learning-plan-v2.0.0', level: 'B1', pathId: 'news' };
  // The days go into the dates as single digits: `copies('local', 2, 3)` has a plan of 2024-03-02
  // and a result of 2024-03-03. `createdAt` is equal on both sides, so it cannot decide between
  // two plans. `side` shows afterwards whose copy was kept.
  const copies = (side: string, planDay: number, placementDay: number) => ({
    personalPlan: { ...shape, side, createdAt: '2024-03-09', updatedAt: `2024-03-0${planDay}` },
    placementResult: { side, completedAt: `2024-03-0${placementDay}` },
  });
  const local = copies('local', 2, 2);

  const stored = () => ({
    personalPlan: parseJson(localStorage.getItem(PERSONAL_PLAN_STORAGE_KEY)),
    placementResult: parseJson(localStorage.getItem(LISTENING_PLACEMENT_STORAGE_KEY)),
  });

  /** Returns what was posted. */
  const syncWith = async (reply: Reply) => {
    const received = answerWith({ '/api/learning/personal-plan': reply });
    await syncPersonalLearningProfile();
    // Requests without a body, such as the read, become empty lists and vanish. What remains are
    // the posted bodies.
    return received.flatMap(({ body }) => body ?? []);
  };

  // Runs after the outer hook, which has cleared the storage, so each test begins with the local
  // copies in place.
  beforeEach(() => {
    localStorage.setItem(PERSONAL_PLAN_STORAGE_KEY, JSON.stringify(local.personalPlan));
    localStorage.setItem(LISTENING_PLACEMENT_STORAGE_KEY, JSON.stringify(local.placementResult));
  });

  test("a tie goes to the server's copies, and nothing is posted", async () => {
    const remote = copies('remote', 2, 2);
    // Both sides have day 2 for plan and result, and `side` in the stored copies is now "remote".
    expect([await syncWith(remote), stored()]).toEqual([[], remote]);
  });

  test('each has its own winner, and both winners are posted', async () => {
    // The server's plan of day 1 loses to the local day 2, while its result of day 3 beats the
    // local day 2.
    const remote = copies('remote', 1, 3);
    const winners = { ...remote, personalPlan: local.personalPlan };
    expect([await syncWith(remote), stored()]).toEqual([[winners], winners]);
  });

  test('a later plan that is no plan does not replace the local one', async () => {
    // The date is later than the local 2024-03-02, so the date alone would let it win. It is
    // turned down because the other fields of a plan are lacking.
    await syncWith({ personalPlan: { updatedAt: '2024-03-03' } });
    expect(stored()).toEqual(local);
  });

  test('after a failed read the local copies are offered', async () => {
    expect([await syncWith(refusal(500)), stored()]).toEqual([[local], local]);
  });

  test('a full device does not post its older copies over the newer ones', async () => {
    // The local copies were written before this point. From here on each write throws, so the
    // newer copies of day 3 cannot be kept on the device.
    const write = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new Error('full');
    });
    // Registered with the test, so that `setItem` works again for the next one even if the
    // expectation fails.
    onTestFinished(() => write.mockRestore());
    expect([await syncWith(copies('remote', 3, 3)), stored()]).toEqual([[], local]);
  });
});

describe.for([
  { path: '/api/word-cards', sync: syncWordCards, list: 'wordCards', load: 'wordCardsLoadState' },
  {
    path: '/api/pronunciation/history',
    sync: syncPronunciationHistory,
    list: 'pronunciationRecords',
    load: 'pronunciationLoadState',
  },
] as const)('$path', ({ path, sync, list, load }) => {
  const items = [{ courseId: 'c1', term: 'bee' }];
  const held = [expect.objectContaining({ courseId: 'c1' })];
  // Has the list under both names, so that one reply serves either route.
  const reply = { cards: items, records: items };

  test('a failed read keeps what is held', async () => {
    // The replies of an array are used in turn: the first read succeeds, the second fails.
    answerWith({ [path]: [reply, refusal(500)] });
    await sync();
    expect([state[list], state[load]]).toEqual([held, 'ready']);
    await sync();
    // The list is unchanged, and the load state alone tells of the failure.
    expect([state[list], state[load]]).toEqual([held, 'unavailable']);
  });

  test('a reply that comes after the sign-out is dropped', async () => {
    const late = lateReply();
    answerWith({ [path]: late.reply });
    const reading = sync();
    expect(state[load]).toBe('loading');
    // The session ends while the request is still open, so the reply sent in the next line belongs
    // to nobody who is signed in.
    forgetSession();
    late.send(reply);
    await reading;
    // Neither the list nor the load state may be touched by the late reply. "ready" here would
    // claim that the next account's list had been read.
    expect([state[list], state[load]]).toEqual([[], 'idle']);
  });
});

test('cards that have come stay known while they are read anew', async () => {
  const late = lateReply();
  answerWith({ '/api/word-cards': [{ cards: [] }, late.reply] });
  await syncWordCards();
  const reading = syncWordCards();
  // Checked while the second reply is outstanding. Even an empty list counts as known once it has
  // come, so the state does not fall back to "loading".
  expect(state.wordCardsLoadState).toBe('ready');
  late.send({ cards: [] });
  // Lets the second read end within this test, so that it cannot change the state of the next one.
  await reading;
});

test('a reply without a list is a failure, and no proof that there are no cards', async () => {
  // The second reply succeeds but has no `cards`. Taken for an empty list, it would wipe the card
  // that is held.
  answerWith({ '/api/word-cards': [{ cards: [{ id: 'a' }] }, { ok: true }] });
  await syncWordCards();
  await syncWordCards();
  expect([state.wordCards.length, state.wordCardsLoadState]).toEqual([1, 'unavailable']);
});

test("the assistant's status is unknown again after a failed read", async () => {
  answerWith({ '/api/ai/status': [{ quota: { remaining: 0 } }, refusal(500)] });
  await syncAiStatus();
  // The reply has no `settings`, so the limit of 500 is filled in when it is read.
  expect(state.aiStatus).toMatchObject({ settings: { maxInputChars: 500 }, quota: { remaining: 0 } });
  await syncAiStatus();
  // Unlike the lists above, the old status is not kept, so a quota of 0 does not outlast a failed
  // read.
  expect(state.aiStatus).toBeNull();
});
