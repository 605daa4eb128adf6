// For the server's own tests: a fresh server for each test, and devices that talk to it over HTTP with a cookie.

import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test as base } from 'vitest';
import { sampleAccount } from './accounts/sample_account';
import { startServer, type RunningServer } from './start';

// oxlint-disable-next-line typescript/no-explicit-any -- A test's assertions are what checks the shape of a reply.
type Json = any;

export interface Answer {
  status: number;
  body: Json;
  headers: Headers;
}

export const createClient = (origin: string, deviceId: string = randomUUID()) => {
  const client = {
    origin,
    deviceId,
    cookie: '',
    send: async (method: string, path: string, body?: unknown, headers: object = {}): Promise<Answer> => {
      const response = await fetch(client.origin + path, {
        method,
        redirect: 'manual',
        body: body === undefined ? undefined : JSON.stringify(body),
        headers: {
          cookie: client.cookie,
          'x-device-id': deviceId,
          'x-device-name-encoded': encodeURIComponent(`手机 ${deviceId}`),
          'x-bcn-source-request': '1',
          ...(body === undefined ? {} : { 'content-type': 'application/json' }),
          ...headers,
        },
      });
      client.cookie = response.headers.get('set-cookie')?.split(';')[0] ?? client.cookie;
      const isJson = response.headers.get('content-type')?.includes('json');
      return { status: response.status, headers: response.headers, body: await response[isJson ? 'json' : 'text']() };
    },
    get: (path: string, headers?: object) => client.send('GET', path, undefined, headers),
    post: (path: string, body: unknown = {}, headers?: object) => client.send('POST', path, body, headers),
    /** An action of the sign-in screen, with the terms accepted. */
    act: (type: string, fields: object) => client.post(`/api/v3/account/${type}`, { acceptedTerms: true, ...fields }),
  };
  return client;
};

export type Client = ReturnType<typeof createClient>;

/** 'ok', or the status and code of a refusal. */
export const outcome = ({ status, body }: Answer) => (status < 400 ? 'ok' : `${status} ${body.code}`);

export const sampleClient = async (origin: string) => {
  const client = createClient(origin);
  expect(outcome(await client.act('signin', sampleAccount))).toBe('ok');
  return client;
};

export const member = { phone: '13912345678', password: 'spring2026' };

/** Has a code sent and returns it. */
export const requestCode = async (server: RunningServer, client: Client, type: string, account = member) => {
  expect((await client.act(type, account)).body).toEqual({ cooldownSeconds: 60 });
  return server.switches.lastSmsCode(account.phone);
};

export const registeredClient = async (server: RunningServer, account = member) => {
  const client = createClient(server.origin);
  const smsCode = await requestCode(server, client, 'sms-send', account);
  expect(outcome(await client.act('register', { ...account, smsCode }))).toBe('ok');
  return client;
};

/** One more device of a registered account, through the new-device check. */
export const verifiedClient = async (server: RunningServer, account = member) => {
  const client = createClient(server.origin);
  const smsCode = await requestCode(server, client, 'device-sms-send', account);
  expect(outcome(await client.act('signin', { ...account, smsCode }))).toBe('ok');
  return client;
};

export const basics = {
  name: '小林',
  age: 30,
  schoolStage: 'graduated',
  englishLevel: 'unsure',
  goal: '',
  confirmed: true,
};

export const addChild = async (client: Client): Promise<string> =>
  (await client.post('/api/v3/learners', { ...basics, kind: 'child' })).body.learner.id;

export const uploadProgress = (client: Client, courseId: string, entry: object, base: number, headers?: object) =>
  client.post(
    '/api/learning/progress',
    { syncProtocol: 'v3-revision', progress: { [courseId]: entry }, baseRevisions: { [courseId]: base } },
    headers,
  );

export const noteEdit = (courseId: string, value: unknown, base: number) => ({
  key: JSON.stringify([courseId, 'note', '0']),
  value,
  base,
  id: randomUUID(),
});

/** A set of cloud documents of one scope, from kind to value. */
export const cloudDocuments = (values: Record<string, unknown>, scope = 'owner') =>
  Object.fromEntries(
    Object.entries(values).map(([kind, value]) => [
      JSON.stringify([kind, scope, '']),
      { kind, scope, tail: '', value },
    ]),
  );

export const temporaryFolder = () => {
  const folder = mkdtempSync(join(tmpdir(), 'learning-server-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
};

export const test = base.extend<{ server: RunningServer }>({
  // oxlint-disable-next-line no-empty-pattern -- Vitest reads a fixture's needs from this pattern.
  server: async ({}, use) => {
    const server = await startServer({ testing: true });
    await use(server);
    await server.close();
  },
});
