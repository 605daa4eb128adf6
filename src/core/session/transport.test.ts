// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { signals } from '../signals';
import { state } from '../state';
import { clockError } from './server_clock';
import {
  apiJson,
  DELETION_HEADERS_KEY,
  failureMessage,
  fetchJsonPayload,
  requireConfirmation,
  requireJson,
  uncachedRequest,
} from './transport';

/**
 * Replaces the global `fetch` and returns the mock, so that a test can look at what was sent. The
 * answer gets the request's options and can thus react to its signal.
 */
const serve = (answer: (request: RequestInit) => unknown) => {
  const send = vi.fn(async (_: string, request: RequestInit) => answer(request));
  vi.stubGlobal('fetch', send);
  return send;
};
/**
 * Builds a new response for each request, because a body can be read only once.
 */
const reply = (status: number, body: string | null, headers?: HeadersInit) => () =>
  new Response(body, { status, headers });
/**
 * The headers arrive at once, but the body never does: reading it ends only when the request's
 * signal aborts.
 */
const endlessBody = ({ signal }: RequestInit) => ({
  ok: true,
  headers: new Headers(),
  text: () => new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new Error('aborted')))),
});

// The fake clock also stands still for `Date.now`, and minutes of waiting pass at once.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  [200, '{"a":1}', { a: 1 }],
  [204, null, {}],
  [200, '<html>', {}],
  [200, 'null', {}],
])('status %d with %s is a result', async (status, body, result) => {
  serve(reply(status, body));
  expect(await fetchJsonPayload('/a')).toEqual(result);
  // The timer of the time limit must not outlive the request.
  expect(vi.getTimerCount()).toBe(0);
});

// The last column says whether the reply passes as a confirmation. A 204 or a declared length of 0
// is empty on purpose; a declared length of 11 with no text means that the body was lost on its
// way.
test.each([
  [204, null, {}, true],
  [200, '', { 'Content-Length': '0' }, true],
  [200, '', { 'Content-Length': '11' }, false],
  [200, '{"ok":tr', {}, false],
  [200, '<html>', {}, false],
])('status %d with %s and %j holds no data, and confirms a request: %s', async (status, body, headers, confirms) => {
  serve(reply(status, body, headers));
  const received = await apiJson('/a', {});
  expect(() => requireJson(received)).toThrow('不完整');
  if (confirms) expect(requireConfirmation(received)).toEqual({});
  else expect(() => requireConfirmation(received)).toThrow('不完整');
});

test('the clock is set by a reply of now, and not by one that the browser has kept for a day', async () => {
  const [now, day] = [Date.now(), 86_400_000];
  const hourAhead = 3_600_000;
  const answerAt = (time: number) =>
    serve(() => new Response('{}', { headers: { date: new Date(time).toUTCString() } }));
  // Taken at its word, this date would make the device's clock a whole day fast.
  answerAt(now - day);
  await fetchJsonPayload('/assets/words.json');
  expect(clockError()).toBe(0);
  answerAt(now - hourAhead);
  await fetchJsonPayload('/a', uncachedRequest({}));
  // The date header has no milliseconds, so the error may exceed the hour by up to 999 of them,
  // and the quotient is rounded.
  expect(Math.round(clockError() / hourAhead)).toBe(1);
  // A difference below one minute counts as none, which also sets the shared error back to 0 for
  // the tests that follow.
  answerAt(now);
  await apiJson('/a', {});
  expect(clockError()).toBe(0);
});

// The waiting time arrives as the text "30" and is expected as a number. A body that isn't JSON
// gives the general message, no code and no waiting time.
test.each([
  [429, '{"error":"太快了","code":"SLOW","retryAfter":"30"}', { message: '太快了', code: 'SLOW', retryAfter: 30 }],
  [502, '<html>', { message: '请求失败', code: '', retryAfter: 0 }],
])('status %d is a failure', async (status, body, failure) => {
  serve(reply(status, body));
  await expect(fetchJsonPayload('/a')).rejects.toMatchObject({ status, ...failure });
});

test('the time limit covers the body', async () => {
  serve(endlessBody);
  // The failure is caught at once, since it occurs while the timers advance and would otherwise
  // count as unhandled.
  const outcome = fetchJsonPayload('/a').catch((failure: unknown) => failure);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await outcome).toMatchObject({ code: 'REQUEST_TIMEOUT', status: 0 });
});

test('a cancellation wins over the time limit, and an early one sends nothing', async () => {
  const send = serve(endlessBody);
  const caller = new AbortController();
  const outcome = fetchJsonPayload('/a', { signal: caller.signal }).catch((failure: unknown) => failure);
  // Lets the request get as far as reading its body.
  await vi.advanceTimersByTimeAsync(1);
  // This advance is synchronous: the time limit fires, but no promise callback runs before the
  // caller aborts in the next step. Both causes are therefore present when the failure is handled.
  vi.advanceTimersByTime(15_000);
  caller.abort();
  expect(await outcome).toMatchObject({ name: 'AbortError', message: '请求已取消' });
  await expect(fetchJsonPayload('/a', { signal: caller.signal })).rejects.toMatchObject({ name: 'AbortError' });
  // The second call began with an aborted signal, so only the first one reached `fetch`.
  expect(send).toHaveBeenCalledOnce();
});

test('an empty record is a body, and a POST waits as long as it takes', async () => {
  const send = serve(endlessBody);
  // The promise never settles here, so it isn't awaited.
  void apiJson('/a', {}, undefined, { 'X-Device-Id': 'given' });
  await vi.advanceTimersByTimeAsync(600_000);
  expect(send.mock.calls[0]?.[1]).toMatchObject({
    method: 'POST',
    body: '{}',
    headers: { 'Content-Type': 'application/json', 'X-Device-Id': 'given' },
    signal: { aborted: false },
  });
});

// Learning addresses name the learner's `userId`, the other ones the account's own id, "A 1",
// encoded as A%201. An address that already names an account, the session request and the assets
// stay as they are.
test.each([
  ['/api/word-cards', '/api/word-cards?account=A%201'],
  ['/api/downloads/resources?kind=film', '/api/downloads/resources?kind=film&account=A%201'],
  ['./api/learning/playlist', './api/learning/playlist?account=v3-learner%3AK'],
  ['/api/v3/learner-profile?account=B&learner=', '/api/v3/learner-profile?account=B&learner='],
  ['/api/auth/me', '/api/auth/me'],
  ['/assets/words.json', '/assets/words.json'],
])("on a learner's page %s is sent to %s", async (address, sentTo) => {
  const send = serve(reply(200, '{}'));
  state.account = { userId: 'v3-learner:K', sourceAccountId: 'A 1', phone: '' };
  await apiJson(address);
  // Without an account there is nobody to name, so the address must go out unchanged. This also
  // clears the shared state for later tests.
  state.account = null;
  await apiJson(address);
  expect(send.mock.calls.map(([path]) => path)).toEqual([sentTo, address]);
});

// The last three rows share the status 403, so there the code alone decides whether the session is
// in doubt.
test.each([
  [401, 'AUTH_REQUIRED', 1],
  [403, 'ACCOUNT_MISMATCH', 1],
  [403, 'LEARNER_SCOPE_REJECTED', 1],
  [403, 'DEVICE_SMS_REQUIRED', 0],
])('a refusal with %d %s casts doubt on the session %d times', async (status, code, times) => {
  const doubt = vi.fn<() => void>();
  // The signal is shared by all tests, so the listener is removed when this one ends.
  onTestFinished(signals.signInRefused.listen(doubt));
  serve(reply(status, JSON.stringify({ code })));
  await expect(apiJson('/a')).rejects.toMatchObject({ code });
  expect(doubt).toHaveBeenCalledTimes(times);
});

test('only an account that is being deleted leads to the deletion page, and only once', async () => {
  history.replaceState(null, '', '/study/?learner=K#home');
  const leave = vi.spyOn(location, 'replace').mockImplementation(() => {});
  // LOCKED comes first with the same status 423, which shows that the status alone doesn't lead
  // away. The calls add up over the loop, so the repeated code must leave the list at one entry.
  for (const code of ['LOCKED', 'ACCOUNT_DELETING', 'ACCOUNT_DELETING']) {
    serve(reply(423, JSON.stringify({ code })));
    await expect(apiJson('/a')).rejects.toMatchObject({ code });
    expect(leave.mock.calls).toEqual(code === 'LOCKED' ? [] : [['/study/v3-account-deletion.html']]);
  }
  expect(sessionStorage.getItem(DELETION_HEADERS_KEY)).toContain('X-Device-Id');
});

test("the learner reads the server's words, but never the platform's", () => {
  expect(failureMessage(new Error('密码不正确'), '请重试')).toBe('密码不正确');
  // `fetch` reports a failed connection as a `TypeError` with the browser's own text, so the
  // fallback is shown instead.
  expect(failureMessage(new TypeError('Failed to fetch'), '请重试')).toBe('请重试');
});
