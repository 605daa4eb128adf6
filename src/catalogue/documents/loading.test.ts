// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';
import { settings } from '../../core/settings';
import { documentLoadError, documentRequestOptions, openDocument } from './loading';

/**
 * The mock below is moved above the imports, so what it uses has to be hoisted too. The promise of
 * an opening never settles: a load in these tests ends only by failing or by running out of time.
 */
const { destroy, startOpening } = vi.hoisted(() => {
  const destroy = vi.fn(async () => undefined);
  return { destroy, startOpening: vi.fn(() => ({ promise: new Promise(() => undefined), destroy })) };
});
vi.mock('./renderer', () => ({ loadRenderer: async () => 'renderer', startOpening }));

/**
 * Gives the learner's message for a failed load. The signal is never aborted, so the failure comes
 * from the load itself.
 */
const messageFor = (url: string) => openDocument(url, {}, new AbortController().signal).then(String, documentLoadError);

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  // Empties the recorded calls, on which the checks for no call and for a single call depend.
  vi.clearAllMocks();
});

// The third header matches neither permitted name and is dropped. An address that begins with two
// slashes names another host, so there are no options for it at all.
test('only the device and the learner are named to our own origin, and to no other', () => {
  const headers = { 'X-Device-Id': 'd', 'X-BCN-Learner': 'l', 'X-BCN-Source-Request': '1' };
  const optionsFor = (url: string) => documentRequestOptions(url, 'https://app.example/study/', headers);
  expect(optionsFor('./api/manual/current')?.headers).toEqual({ 'X-Device-Id': 'd', 'X-BCN-Learner': 'l' });
  expect(optionsFor('//media.example/a.pdf')).toBeUndefined();
});

// The first row has the reason of the third, but a 404 is decided before the reason is looked at.
// In the second row the body claims to be JSON and can't be parsed, so the status alone decides.
test.for([
  [404, '{"reason":"Media file is not registered in course catalog."}', '这份 PDF 暂时不可用'],
  [401, 'no JSON', '登录状态已失效'],
  [403, '{"reason":"Media file is not registered in course catalog."}', '这份 PDF 尚未正确关联课程'],
  [403, '{}', '文稿服务暂时拒绝了这次读取'],
  [500, '{}', 'PDF 暂时无法加载'],
] as const)('a %i with %s reads "%s"', async ([status, body, message]) => {
  vi.stubGlobal('fetch', async () => new Response(body, { status, headers: { 'content-type': 'application/json' } }));
  expect(await messageFor('/a.pdf')).toContain(message);
});

// Three parts at intervals of 20 seconds take 60 in all, twice the permitted silence. Each part
// starts the wait anew, so the load goes on.
test('a file that keeps arriving is waited for, however long it takes', async () => {
  vi.useFakeTimers();
  let sent = 0;
  const body = new ReadableStream({
    async pull(stream) {
      await new Promise((resolve) => setTimeout(resolve, 20_000));
      stream.enqueue(new Uint8Array([(sent += 1)]));
      if (sent === 3) stream.close();
    },
  });
  vi.stubGlobal('fetch', async () => new Response(body));
  const message = messageFor('/a.pdf');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(startOpening).toHaveBeenCalledWith('renderer', { data: new Uint8Array([1, 2, 3]).buffer });
  // All bytes have been handed over, but the opening stays silent. That wait has the same limit of
  // 30 seconds.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await message).toContain('PDF 暂时无法加载');
});

test('of other origins only the media host is opened, and given up after 30 silent seconds', async () => {
  vi.useFakeTimers();
  settings.mediaHost = 'media.example';
  // The host is refused before the renderer is asked to open anything.
  expect(await messageFor('https://other.example/a.pdf')).toContain('PDF 暂时无法加载');
  expect(startOpening).not.toHaveBeenCalled();

  const message = messageFor('https://media.example/a.pdf');
  await vi.advanceTimersByTimeAsync(29_999);
  expect(startOpening).toHaveBeenCalledWith('renderer', { url: 'https://media.example/a.pdf', withCredentials: true });
  // openDocument sets onProgress on the object that the mock returned, so calling it here stands
  // for bytes arriving at the renderer.
  const [task] = startOpening.mock.results.map(({ value }) => value as { onProgress: () => void });
  task!.onProgress();
  // Almost 60 seconds since the start, but only 29,999 ms since the last progress. One more
  // millisecond ends the load and destroys the task.
  await vi.advanceTimersByTimeAsync(29_999);
  expect(destroy).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(await message).toContain('PDF 暂时无法加载');
  expect(destroy).toHaveBeenCalledOnce();
});
