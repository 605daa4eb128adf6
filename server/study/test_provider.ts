// For tests: a stand-in for the AI provider on the loopback address, named in the environment until the test ends.

import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { onTestFinished, vi } from 'vitest';
import { COACH_PROVIDER } from '../../src/study/tools/coach_client';
import type { ProviderMessage } from './provider';

export const TEST_KEY = 'secret-of-the-operator';

export type Respond = (response: ServerResponse) => unknown;

export const saying =
  (content: string | object, finishReason = 'stop'): Respond =>
  (response) => {
    const message = { content: typeof content === 'string' ? content : JSON.stringify(content) };
    response.end(JSON.stringify({ choices: [{ message, finish_reason: finishReason }] }));
  };

/** Gives the answers one after the other, and then repeats the last. Returns the requests that came. */
export const startTestProvider = async (...answers: Respond[]) => {
  const asked: { path?: string; authorization?: string; messages: ProviderMessage[] }[] = [];
  const server = createServer((request, response) => {
    void json(request).then((body) => {
      asked.push({
        path: request.url,
        authorization: request.headers.authorization,
        messages: [],
        ...(body as object),
      });
      answers[Math.min(asked.length, answers.length) - 1]!(response);
    });
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  vi.stubEnv('AI_BASE_URL', `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1/`);
  vi.stubEnv('AI_API_KEY', TEST_KEY);
  vi.stubEnv('AI_MODEL', 'test-model');
  vi.stubEnv('AI_PROVIDER', COACH_PROVIDER);
  onTestFinished(() => {
    vi.unstubAllEnvs();
    server.closeAllConnections();
    server.close();
  });
  return asked;
};
