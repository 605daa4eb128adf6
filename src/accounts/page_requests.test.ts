// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { createPageRequest } from './page_requests';
import { answerWith, refusal } from './test_replies';

/**
 * The stored headers are read when the request function is created, so a test has to fill the
 * storage before it calls this.
 */
const openPage = () =>
  createPageRequest({
    headersKey: 'headers',
    timeout: 1000,
    timeoutMessage: '超时',
    failureMessage: '未完成',
    knownMessages: { KNOWN: '已知的原因' },
  });

test('only well-formed device headers are sent, and the id of the device fills a gap', async () => {
  localStorage.setItem('quillonDeviceId', 'device-1');
  // Each entry breaks one rule: a name outside `X-Device-`, a value that is no text, 2001
  // characters where 2000 are allowed, and a line break. As the stored id is dropped, it cannot
  // overwrite `device-1`.
  const refused = { 'X-BCN-Learner': 'kid', 'X-Device-Id': 7, 'X-Device-A': 'a'.repeat(2001), 'X-Device-B': 'a\nb' };
  sessionStorage.setItem('headers', JSON.stringify({ ...refused, 'X-Device-Name': 'phone' }));
  answerWith({ '/a': {} });
  const sent = vi.spyOn(globalThis, 'fetch');
  await openPage()('/a');
  expect(sent.mock.calls[0]?.[1]?.headers).toEqual({ 'X-Device-Id': 'device-1', 'X-Device-Name': 'phone' });
});

// The code `toString` exists on every plain object by inheritance, so that row fails if known
// messages are looked up without asking for an own key.
test.for([
  ['a known code', [refusal(403, { code: 'KNOWN', error: '别的话' })], '已知的原因'],
  ['a text of the server', [refusal(500, { code: 'toString', error: '别的话' })], '别的话'],
  ['a technical text', [refusal(502, { error: 'Bad Gateway' })], '未完成'],
  ['a page in place of JSON', [new Response('<html>')], '未完成'],
  ['a lost connection', [], '未完成'],
] as const)('%s is told in words for the learner', async ([, replies, message]) => {
  answerWith({ '/a': [...replies] });
  await expect(openPage()('/a')).rejects.toThrow(message);
});

/**
 * Like the real fetch it rejects once its signal aborts; otherwise it stays pending, so only the
 * time limit can end the request.
 */
const neverAnswer = (_address: string, { signal }: RequestInit) =>
  new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(new Error('aborted'))));

test('a request that runs out of time says so', async () => {
  vi.stubGlobal('fetch', neverAnswer);
  onTestFinished(() => void vi.unstubAllGlobals());
  await expect(openPage()('/a', undefined, 1)).rejects.toThrow('超时');
});

// At 20 characters per millisecond, 5,000,000 characters add 250 s to the timeout of 1 s, while 10
// add next to nothing.
test.for([
  ['few', 10, 1],
  ['many', 5_000_000, 250],
] as const)('a request that sends %s lessons has the time for it on a weak line', async ([, length, seconds]) => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', neverAnswer);
  onTestFinished(() => void vi.useRealTimers().unstubAllGlobals());
  const isOver = vi.fn();
  openPage()('/a', { lessons: 'x'.repeat(length) }).catch(isOver);
  // The first check falls 10 ms before the given second, the next 1090 ms after it. The long
  // request ends at about 251 s, between the two.
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 10);
  expect(isOver).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1100);
  expect(isOver).toHaveBeenCalledOnce();
});
