/*
 * Checks how the server delivers the web folder: addresses, content types, caching, byte ranges
 * and refusals. Each case writes the same small files to a new folder, starts its own server on it
 * and reads one address through the test client. That client does not follow redirects, so a test
 * can look at the redirect itself.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startServer } from '../start';
import { createClient, outcome, temporaryFolder } from '../test_client';

/**
 * The hash in the manifest is the version expected on the script's address in the main page. The
 * clip is ten bytes long, and each digit equals its position, so a range can be read off its
 * content.
 */
const files = {
  'index.html':
    'main <script data-token="__QLW_BRIDGE_TOKEN__" data-tablet="__QLW_TABLET__"> <script src="/__qlw_android__/frontend.js">',
  'manifest.json': '{"sharedFrontendSHA256":"abc"}',
  'v3-account-deletion.html': 'deletion',
  'look.html': 'look',
  'frontend.js': 'script',
  'assets/clip.mp4': '0123456789',
};

const visitor = async (development = false) => {
  const webFolder = temporaryFolder();
  mkdirSync(join(webFolder, 'assets'));
  for (const [name, content] of Object.entries(files)) writeFileSync(join(webFolder, name), content);
  const server = await startServer({ webFolder, development });
  onTestFinished(() => server.close());
  return createClient(server.origin);
};

test.for(['/', '/study/', '/study/index.html', '/__web101/'])(
  '%s is the main page, without placeholders and with the version of its script',
  async (path) => {
    expect((await (await visitor()).get(path)).body).toBe(
      'main <script data-token="" data-tablet=""> <script src="/__qlw_android__/frontend.js?v=abc">',
    );
  },
);

test.for([
  ['/study/v3-account-deletion.html', 'text/html', 'deletion'],
  ['/__qlw_android__/frontend.js', 'javascript', 'script'],
  ['/study/assets/clip.mp4', 'video/mp4', '0123456789'],
] as const)('%s is served as %s', async ([path, type, content]) => {
  const { headers, body } = await (await visitor()).get(path);
  expect([headers.get('content-type'), body]).toEqual([expect.stringContaining(type), content]);
});

// A version in the query earns lasting caching only if the file exists. A missing file is not
// stored even with one, so it can be found once it is there.
test.for([
  ['/assets/clip.mp4?v=2', /immutable/],
  ['/assets/clip.mp4', /^no-cache$/],
  ['/__qlw_android__/frontend.js?v=abc', /immutable/],
  ['/__qlw_android__/frontend.js', /^no-cache$/],
  ['/assets/missing.png?v=2', /^no-store$/],
  ['/', /^no-store$/],
] as const)('%s is cached as %s', async ([path, rule]) => {
  expect((await (await visitor()).get(path)).headers.get('cache-control')).toMatch(rule);
});

// The escaped space must come through as it was written, neither decoded nor escaped again.
test('the short address of the placement page keeps its query', async () => {
  const { headers } = await (await visitor()).get('/study/assessment?learner=a%20b');
  expect(headers.get('location')).toBe('/study/assessment.html?learner=a%20b');
});

// The last byte is number 9. An end beyond it is cut back, so 7-99 gives three bytes, but a start
// at 10 has nothing to give and is refused.
test.for([
  ['bytes=2-4', 206, 'bytes 2-4/10', '234'],
  ['bytes=7-99', 206, 'bytes 7-9/10', '789'],
  ['bytes=10-', 416, 'bytes */10', expect.objectContaining({ code: 'RANGE_NOT_SATISFIABLE' })],
] as const)('the range %s is answered with %i', async ([range, ...expected]) => {
  const { status, headers, body } = await (await visitor()).get('/assets/clip.mp4', { range });
  expect([status, headers.get('content-range'), body]).toEqual(expected);
});

// The first path holds an escaped slash and would lead out of `assets` to a file that exists, so
// the 404 is not just a missing file. `%zz` cannot be decoded at all. `/look` has its file too,
// but this server is not in development.
test.for([
  ['/assets/..%2Flook.html', '404 NOT_FOUND'],
  ['/assets/missing.png', '404 NOT_FOUND'],
  ['/assets/%zz', '400 INVALID_REQUEST'],
  ['/api/unknown', '404 NOT_FOUND'],
  ['/look', '404 NOT_FOUND'],
] as const)('%s is refused in the one form of failures', async ([path, refusal]) => {
  const answer = await (await visitor()).get(path);
  expect([outcome(answer), answer.body.error]).toEqual([refusal, expect.stringMatching(/^[\u4e00-\u9fff]/)]);
});

test('the page of components is there in development', async () => {
  expect((await (await visitor(true)).get('/look')).body).toBe('look');
});
