// The frame under every address: transactions, bodies, and the switches on which the browser tests rely.

import { describe, expect, vi } from 'vitest';
import { startServer } from './start';
import { outcome, registeredClient, sampleClient, test, uploadProgress, type Client } from './test_client';

const path = '/api/learning/progress';
/**
 * Asks over HTTP, so each call is itself a request to this path and appears in the log of the
 * switches.
 */
const storedIds = async (client: Client) => Object.keys((await client.get(path)).body.progress);

test('a full disk refuses the whole upload, and the next one that fits is stored', async ({ server }) => {
  const client = await registeredClient(server);
  // The server looks up console.log each time it prints, so a spy set after its start still
  // catches the line.
  const terminal = vi.spyOn(console, 'log').mockImplementation(() => {});
  // SQLite never sets the limit below the present size.
  server.store.all('PRAGMA max_page_count = 1');
  // The small entry shares the upload with the large one, so its absence from the last check shows
  // that nothing of a refused upload is kept.
  const progress = { small: { time: 1 }, large: { padding: 'x'.repeat(7900) } };
  expect(outcome(await client.post(path, { progress }))).toBe('507 STORAGE_UNAVAILABLE');
  expect(terminal.mock.calls).toEqual([[expect.stringContaining('is full')]]);
  terminal.mockRestore();
  server.store.all('PRAGMA max_page_count = 10000');
  await uploadProgress(client, 'later', {}, 0);
  expect(await storedIds(client)).toEqual(['later']);
});

test('a post that a form of another site could make changes nothing', async ({ server }) => {
  const client = await sampleClient(server.origin);
  expect(outcome(await client.post('/api/auth/logout', {}, { 'content-type': 'text/plain' }))).toBe(
    '415 JSON_REQUIRED',
  );
  expect(outcome(await client.send('POST', '/api/auth/logout'))).toBe('400 INVALID_REQUEST');
  // Still being signed in proves that neither logout was carried out.
  expect(outcome(await client.get('/api/auth/me'))).toBe('ok');
});

describe('switches', () => {
  test('a failed request is not carried out, a dropped one is, and each switch acts once', async ({ server }) => {
    const client = await registeredClient(server);
    // The first upload uses up the failure, the second the drop, and the third meets neither.
    server.switches.fail(`POST ${path}`, { status: 503, code: 'BUSY' });
    server.switches.drop(`POST ${path}`);
    expect(outcome(await uploadProgress(client, 'failed', {}, 0))).toBe('503 BUSY');
    await expect(uploadProgress(client, 'dropped', {}, 0)).rejects.toThrow();
    await uploadProgress(client, 'plain', {}, 0);
    expect(await storedIds(client)).toEqual(['dropped', 'plain']);
    // The failed and the dropped upload are logged too, and the GET comes from storedIds.
    expect(server.switches.requests(path).map(({ method }) => method)).toEqual(['POST', 'POST', 'POST', 'GET']);
  });

  // With hold the upload is stored and only its answer waits, while holdRequest stops it before
  // the store.
  test.for([
    ['hold', ['held']],
    ['holdRequest', []],
  ] as const)('during %s the store holds %j', async ([name, meanwhile], { server }) => {
    const client = await registeredClient(server);
    const hold = server.switches[name](path);
    // Not awaited yet, because the answer comes only after the release below.
    const answer = uploadProgress(client, 'held', {}, 0);
    // Without this, the store could be read before the upload has reached the server, and the
    // empty list would prove nothing.
    await hold.arrived;
    expect(await storedIds(client)).toEqual(meanwhile);
    hold.release();
    expect((await answer).body.accepted).toEqual(['held']);
  });

  test('an answer can be changed', async ({ server }) => {
    server.switches.change(/progress$/, (answer: object) => ({ ...answer, userId: 'another' }));
    expect((await (await registeredClient(server)).get(path)).body).toEqual({ progress: {}, userId: 'another' });
  });

  test('a server that closes waits for the answers that are late', async () => {
    // Starts a server of its own because the test closes it.
    const server = await startServer({ testing: true });
    const edit = vi.fn(() => ({}));
    server.switches.delayAll({ least: 500, most: 500, seed: '' });
    server.switches.change(path, edit);
    // The connection may break while the server closes, and the catch keeps that from becoming an
    // unhandled rejection.
    const answer = fetch(server.origin + path).catch(() => undefined);
    // Closing earlier could come before the request, and then there would be no late answer to
    // wait for.
    await vi.waitFor(() => expect(server.switches.requests()).toHaveLength(1));
    await server.close();
    // Checked before the answer is awaited, so the edit must have run by the time close resolved.
    expect(edit).toHaveBeenCalled();
    await answer;
  });
});
