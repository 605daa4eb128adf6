/*
 * Sends JSON that is nested too deep to three routes, and has readBody check a list full of
 * faults.
 */
import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import { expect, vi } from 'vitest';
import { registeredClient, test } from '../test_client';
import { readBody } from './input';

/**
 * Two levels give [[]]. The body is built as text, because JSON.stringify would itself fail at
 * 200,000 levels.
 */
const nest = (levels: number) => '['.repeat(levels) + ']'.repeat(levels);

test.for([
  ['/api/learning/progress', (value: string) => `{"progress":{"c1":{"note":${value}}}}`],
  ['/api/learning/personal-plan', (value: string) => `{"personalPlan":{"note":${value}}}`],
  [
    '/api/v3/cloud/browser',
    (value: string) =>
      `{"documents":{"[\\"list\\",\\"owner\\",\\"\\"]":{"kind":"list","scope":"owner","tail":"","value":${value}}}}`,
  ],
] as const)('%s refuses what is nested too deep to be kept', async ([path, bodyWith], { server }) => {
  const { cookie } = await registeredClient(server);
  const send = (levels: number) =>
    fetch(server.origin + path, {
      method: 'POST',
      headers: { cookie, 'content-type': 'application/json' },
      body: bodyWith(nest(levels)),
    });
  // With the objects around it, 50 levels stay below the limit of 200 in readBody.
  expect((await send(50)).status).toBe(200);
  expect((await send(200_000)).status).toBe(400);
});

test('a list is refused at its first fault, whatever else is wrong with it', () => {
  // Refuses every entry, so a single call proves that the check stopped after the first.
  const isFine = vi.fn(() => false);
  const read = () => readBody({ body: [{}, {}, {}] } as FastifyRequest, v.array(v.custom(isFine)));
  expect(read).toThrow('请求内容不正确');
  expect(isFine).toHaveBeenCalledOnce();
});
