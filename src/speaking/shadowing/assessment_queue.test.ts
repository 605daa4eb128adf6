/*
 * Runs the queue on a fake clock and checks when each request starts and what becomes of its take.
 * `openQueue` notes the start times and hands out the prepared answers, while the queue writes its
 * verdicts into the attempts that `add` returns. The clock starts at 0, so expected starts are
 * plain milliseconds. Tests add takes first and then let all timers run, except where the state
 * right after adding is what counts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PronunciationResult } from '../../core/learning/pronunciation';
import { ApiError } from '../../core/session/transport';
import { createAssessmentQueue, type AssessTake } from './assessment_queue';
import type { PracticeAttempt } from './attempts';

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

const scored = async (): Promise<PronunciationResult> => ({ scores: { overall: 90 } });
/**
 * Ignores its signal too, so only the queue's own time limit can end the wait.
 */
const never = () => new Promise<never>(() => {});
const limited = (retryAfter: number) => () => Promise.reject(new ApiError('请稍候。', { status: 429, retryAfter }));

/** The answers are given in turn; after them every take is scored. */
const openQueue = (...answers: AssessTake[]) => {
  const starts: number[] = [];
  const onChange = vi.fn();
  // `push` returns the new length, so less one it is the number of this call. A retry is a call as
  // well and takes the next answer.
  const assess: AssessTake = (...request) => (answers[starts.push(Date.now()) - 1] ?? scored)(...request);
  const queue = createAssessmentQueue(assess, onChange, { maxBytes: 10 });
  const add = (bytes = 1) => {
    const attempt: PracticeAttempt = { cueIndex: 0, start: 0, end: 1, en: 'Hello.', status: 'pending' };
    queue.add(attempt, new Blob(['x'.repeat(bytes)]));
    return attempt;
  };
  return { add, close: queue.close, starts, onChange };
};

// The second request starts at 5500 and is given up at 5500 + 45,000 = 50,500. Its successor was
// due at 11,000, so it starts at once.
test('requests keep their pace from start to start, and one that hangs holds up the next for 45 s', async () => {
  const { add, starts } = openQueue(scored, never);
  const attempts = [add(), add(), add()];
  await vi.runAllTimersAsync();
  expect(starts).toEqual([0, 5500, 50_500]);
  expect(attempts).toMatchObject([
    { status: 'scored', result: { scores: { overall: 90 } } },
    { status: 'failed', error: '评分超时，请稍后重练。' },
    { status: 'scored' },
  ]);
});

// A wait of 3 s is raised to 6, none named counts as 60, and 61 is over the limit. A take is
// retried once, so the second refusal fails it.
test.each([
  ['a short wait', [limited(3)], [0, 6000], 'scored'],
  ['no wait named', [limited(0)], [0, 60_000], 'scored'],
  ['too long a wait', [limited(61)], [0], 'failed'],
  ['a second refusal', [limited(10), limited(10)], [0, 10_000], 'failed'],
])('a rate limit with %s', async (_, answers, expectedStarts, status) => {
  const { add, starts } = openQueue(...answers);
  const attempt = add();
  await vi.runAllTimersAsync();
  expect([starts, attempt.status]).toEqual([expectedStarts, status]);
});

test.each<[AssessTake, string]>([
  [async () => ({ scores: { overall: 90, fluency: 101 } }), '评分服务返回的数据不完整或超出范围，请稍后重练。'],
  [() => Promise.reject(new ApiError('没有听到声音。', { status: 422 })), '没有听到声音。'],
  [
    () => {
      // Thrown before there is a promise, and still it must become this take's verdict. The
      // learner sees the general message, not the technical one.
      throw new TypeError('Failed to fetch');
    },
    '评分失败，请稍后重练。',
  ],
])('a bad answer fails its own take: %#', async (answer, error) => {
  const { add } = openQueue(answer);
  const attempts = [add(), add()];
  await vi.runAllTimersAsync();
  expect(attempts).toMatchObject([{ status: 'failed', error }, { status: 'scored' }]);
});

// The take under way counts too: 6 + 5 = 11 is over 10 bytes, while 6 + 4 = 10 just fits. The
// first is 'assessing' already, since the queue starts without waiting when nothing is due later.
test('only the take that would overfill the queue is left out', () => {
  const { add } = openQueue(never);
  expect([add(6), add(5), add(4)].map(({ status }) => status)).toEqual(['assessing', 'unscored', 'pending']);
});

test('closing aborts the request, drops its late answer and sends nothing more', async () => {
  // Answers the abort with a valid score, the very answer that a closed queue must not write into
  // its attempt.
  const answerAtAbort: AssessTake = (_attempt, _audio, signal) =>
    new Promise((resolve) => signal.addEventListener('abort', () => resolve(aborted())));
  const aborted = vi.fn(scored);
  const { add, close, starts, onChange } = openQueue(answerAtAbort);
  const attempts = [add(), add()];
  // Adding has called `onChange` already; from here on, a single call would fail the test.
  onChange.mockClear();
  close();
  await vi.runAllTimersAsync();
  expect(aborted).toHaveBeenCalledOnce();
  expect(attempts.map(({ status }) => status)).toEqual(['unscored', 'unscored']);
  expect([starts, onChange.mock.calls]).toEqual([[0], []]);
});
