/*
 * Runs `fetchCues` against a stubbed page address and a stubbed `fetch`, so address check, request
 * options, time limit and parsing are tested together. `serve` must come before `load`, which
 * reads both globals when it is called.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fetchCues } from './subtitle_files';

const headers = { 'X-Device-Id': 'phone', 'x-device-name': 'Mine', 'X-BCN-Learner': 'child' };

const serve = (answer: (request: RequestInit) => Response | Promise<Response>) => {
  const fetch = vi.fn(async (_address: string, request: RequestInit) => answer(request));
  vi.stubGlobal('location', new URL('https://learn.example/study/#watch'));
  vi.stubGlobal('fetch', fetch);
  return fetch;
};

const load = (address = 'both.vtt', signal = new AbortController().signal) =>
  fetchCues(address, { headers, signal, preserveLines: true });

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('asks with the device headers alone, follows no redirect, and keeps the cues with sound times', async () => {
  // Only the third block survives. The second starts together with the third, so the parser cuts
  // its end back to 1 and leaves it no length. The last has a start that reads as NaN.
  const blocks = ['-2 --> -1\nEarly', '1 --> 3\nNo length', '1 --> 3\nHello\n你好', '0:0x --> 9\nUnreadable'];
  const fetch = serve(() => new Response(blocks.join('\n\n')));
  expect(await load()).toMatchObject([{ start: 1, end: 3, text: 'Hello\n你好' }]);
  expect(fetch).toHaveBeenCalledExactlyOnceWith(
    'https://learn.example/study/both.vtt',
    expect.objectContaining({ headers: { 'X-Device-Id': 'phone', 'x-device-name': 'Mine' }, redirect: 'error' }),
  );
});

// All four resolve to another origin than the page: another host, another scheme, a backslash that
// the URL parser reads as a slash, and a data address, whose origin is opaque.
test.for(['//other.example/en.vtt', 'http://learn.example/en.vtt', '/\\other.example/en.vtt', 'data:text/vtt,WEBVTT'])(
  'the foreign address %s is never requested',
  async (address) => {
    const fetch = serve(() => new Response(''));
    await expect(load(address)).rejects.toThrow('字幕地址不属于当前学习服务');
    expect(fetch).not.toHaveBeenCalled();
  },
);

// Both bodies hold a readable cue, so it is the status or the length, one character over the
// limit, that makes them fail.
test.for([
  ['404', new Response('1 --> 2\nNot found', { status: 404 })],
  ['too long', new Response('1 --> 2\n'.padEnd(2_000_001, 'a'))],
] as const)('a file that is %s fails', async ([reason, reply]) => {
  serve(() => reply);
  await expect(load()).rejects.toThrow(reason);
});

test('a silent server is given up when the player goes, or after 15 s', async () => {
  vi.useFakeTimers();
  // The stub rejects with the bare abort event, so the expected name and code must come from the
  // loading code.
  serve(({ signal }) => new Promise((_resolve, reject) => signal?.addEventListener('abort', reject)));
  const player = new AbortController();
  const outcomes = Promise.allSettled([load('en.vtt', player.signal), load('zh.vtt')]);
  player.abort();
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await outcomes).toMatchObject([{ reason: { name: 'AbortError' } }, { reason: { code: 'REQUEST_TIMEOUT' } }]);
});
