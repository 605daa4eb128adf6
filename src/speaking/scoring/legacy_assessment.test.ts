// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { answerWith, lateReply, refusal, type Reply } from '../../accounts/test_replies';
import { readPronunciationRecords } from '../../core/learning/pronunciation';
import { startAppState, state } from '../../core/state';
import { assessLegacyTake } from './legacy_assessment';

/**
 * The word at cue 4 shares course and cue with the sentence scored below, so it shows that the
 * kind counts too when records are matched.
 */
const earlier = readPronunciationRecords([
  { courseId: 'bees', cueIndex: 3 },
  { courseId: 'bees', cueIndex: 4 },
  { courseId: 'bees', cueIndex: 4, kind: 'word', sentence: 'Hi' },
]);
/**
 * The record's `cueIndex` comes as the text '4' and is expected back as the number 4. A null
 * `fluency` does not spoil the score, since `overall` is finite.
 */
const scored = {
  result: { scores: { overall: 80, fluency: null } },
  record: { courseId: 'bees', cueIndex: '4', attempts: 2 },
};

/**
 * Hands back the outcome without awaiting it, so that a test can change the state while the
 * request is under way.
 */
const send = (reply: Reply) => {
  const received = answerWith({ '/api/pronunciation/assess': reply });
  const take = { courseId: 'bees', cueIndex: 4, referenceText: 'Hi.', translation: '', start: 0, durationMs: 900 };
  return { received, outcome: assessLegacyTake({ ...take, blob: new Blob(['abc']) }) };
};

beforeEach(() => {
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a' }, pronunciationRecords: earlier });
});

test('the record of a score goes to the head, in place of the earlier one of its sentence alone', async () => {
  await send({ ...scored, summary: { totalAttempts: 3 } }).outcome;
  expect(state.pronunciationRecords).toMatchObject([{ cueIndex: 4, attempts: 2 }, { cueIndex: 3 }, { kind: 'word' }]);
  expect(state.pronunciationSummary.totalAttempts).toBe(3);
});

// The first reply has no finite `overall`. The second has one, but 101 fails the stricter reading
// after it. The third gets a new message in place of the unexplained one, yet keeps its status and
// wait.
test.for<[Reply, object]>([
  [new Response('<html>'), { message: '未取得有效评分，请稍后重练。' }],
  [
    { ...scored, result: { scores: { overall: 101 } } },
    { message: '评分服务返回的数据不完整或超出范围，请稍后重练。' },
  ],
  [refusal(429, { retryAfter: 6 }), { message: '评分失败，请稍后重练。', status: 429, retryAfter: 6 }],
])('a failure changes no record: %#', async ([reply, failure]) => {
  await expect(send(reply).outcome).rejects.toMatchObject(failure);
  // Compares identity: a merge assigns a new array, so even one with equal records would fail
  // here.
  expect(state.pronunciationRecords).toBe(earlier);
});

test('a score for an earlier owner is dropped', async () => {
  const late = lateReply();
  const { received, outcome } = send(late.reply);
  // Without this wait the owner would change before the request is sent, and the check ahead of
  // sending would cancel it. The check after the reply would then go untested.
  await vi.waitFor(() => expect(received).toHaveLength(1));
  state.account = null;
  late.send(scored);
  await expect(outcome).rejects.toMatchObject({ name: 'AbortError' });
  expect(state.pronunciationRecords).toBe(earlier);
});
