// For unit tests: a `fetch` that answers from a table.

import { onTestFinished, vi } from 'vitest';

/** A record is sent as JSON with the status 200. */
export type Reply = object | Response | Promise<object | Response>;

export const refusal = (status: number, body: object = {}, headers?: HeadersInit): Response =>
  new Response(JSON.stringify(body), { status, headers });

/** Replies by path. A list is used up in its order. A request without a reply fails like a lost connection. */
export const answerWith = (replies: Record<string, Reply | Reply[]>) => {
  const waiting = new Map(Object.entries(replies).map(([path, reply]) => [path, [reply].flat()]));
  const received: { path: string; body?: Record<string, unknown>; signal?: AbortSignal | null }[] = [];
  vi.stubGlobal('fetch', async (address: string, { body, signal }: RequestInit) => {
    const [path = ''] = address.split('?');
    received.push({ path, body: typeof body === 'string' ? JSON.parse(body) : undefined, signal });
    const reply = await waiting.get(path)?.shift();
    if (!reply) throw new TypeError('Failed to fetch');
    return reply instanceof Response ? reply : new Response(JSON.stringify(reply));
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  return received;
};

/** A reply that comes when the test says so. */
export const lateReply = () => {
  let send: (reply: object) => void = () => {};
  const reply = new Promise<object>((resolve) => (send = resolve));
  return { reply, send };
};

/** A `request` whose calls wait until the test settles them, oldest first. Needs fake timers. */
export const heldRequests = <Body>() => {
  const open: { body?: Body; resolve: (reply: Record<string, unknown>) => void; reject: (why: Error) => void }[] = [];
  const settle = async (outcome: (request: (typeof open)[number]) => void) => {
    outcome(open.shift()!);
    await vi.advanceTimersByTimeAsync(0);
  };
  return {
    request: (body?: Body) =>
      new Promise<Record<string, unknown>>((resolve, reject) => open.push({ body, resolve, reject })),
    /** The bodies of the waiting requests; undefined for a read. */
    bodies: () => open.map(({ body }) => body),
    answer: (reply: Record<string, unknown>) => settle(({ resolve }) => resolve(reply)),
    fail: (why: Error = new TypeError('Failed to fetch')) => settle(({ reject }) => reject(why)),
  };
};
