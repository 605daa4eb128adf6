// What a test can do to a server that it has started: disturb single answers, see which requests came, and move the
// clock. No address leads here, and a server that was not started for testing does not have the switches.

import type { IncomingHttpHeaders } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { createAnswerDelays, type AnswerDelay } from './answer_delays';
import { Refusal } from './failures';

/** A path without its query, such as '/api/auth/me'; with a method in front; or a pattern for 'METHOD /path'. */
type Address = string | RegExp;

interface ReceivedRequest {
  method: string;
  path: string;
  query: Record<string, string>;
  headers: IncomingHttpHeaders;
  body: unknown;
}

interface Hold {
  /** Settles when a request is being held. */
  arrived: Promise<void>;
  release(): void;
}

interface Failure {
  status?: number;
  code?: string;
  error?: string;
  details?: Record<string, unknown>;
  /** How many requests fail; `Infinity` until `reset`. */
  times?: number;
}

export interface Switches {
  /** From now on each answer of the API comes late by a time of its own, also after `reset`. */
  delayAll(delay: AnswerDelay): void;
  /** The next answer comes late. */
  delay(address: Address, milliseconds: number): void;
  /** The next request is carried out, but its answer waits for `release`. */
  hold(address: Address): Hold;
  /** The next request waits for `release` before it is carried out. */
  holdRequest(address: Address): Hold;
  /** The next request is refused, and not carried out. The status is 500 by default. */
  fail(address: Address, failure?: Failure): void;
  /** The next JSON answer is replaced by what `edit` makes of it. */
  change<Answer>(address: Address, edit: (answer: Answer) => unknown, times?: number): void;
  /** The next request is carried out, and the connection breaks in the middle of its answer. */
  drop(address: Address): void;
  /** The next commit of an account deletion ends in "pending". */
  stallDeletion(): void;
  /** The next authorisation of an episode names a new media address, whatever the player has loaded. */
  moveMedia(): void;
  /** The requests received so far, oldest first. */
  requests(address?: Address): ReceivedRequest[];
  /** The code of the last SMS to this number. Throws when none was sent. */
  lastSmsCode(phone: string): string;
  shiftClock(milliseconds: number): void;
  /** Releases what is held, and forgets unused disturbances and the received requests. The clock stays. */
  reset(): void;
}

interface Disturbance {
  address: Address;
  times: number;
  beforeWork?: () => Promise<void>;
  beforeAnswer?: (payload: unknown, reply: FastifyReply) => unknown;
}

const matches = (address: Address, { method, path }: ReceivedRequest) =>
  typeof address === 'string' ? [path, `${method} ${path}`].includes(address) : address.test(`${method} ${path}`);

const describe = ({ method, url, headers, body }: FastifyRequest): ReceivedRequest => {
  const [path = '', query] = url.split('?');
  return { method, path, query: Object.fromEntries(new URLSearchParams(query)), headers, body };
};

const createGate = () => {
  let open = () => {};
  const opened = new Promise<void>((resolve) => (open = resolve));
  return { open, opened };
};

// The head is sent first. If a connection closes before the first byte, a browser repeats the request by itself.
const breakConnection = (reply: FastifyReply) =>
  new Promise<void>((resolve) => {
    const { socket } = reply.request.raw;
    const cookie = [reply.getHeader('set-cookie') ?? []].flat().map((value) => `set-cookie: ${value}\r\n`);
    const head = `HTTP/1.1 200 OK\r\ncontent-type: application/json\r\n${cookie.join('')}content-length: 2\r\n\r\n`;
    socket.write(`${head}{`, () => {
      socket.destroy();
      resolve();
    });
  });

/** Returns the switches, and what the server uses in place of its real clock, SMS and course services. */
export const installSwitches = (app: FastifyInstance) => {
  let disturbances: Disturbance[] = [];
  let received: ReceivedRequest[] = [];
  let clockShift = 0;
  let deletionStalls = false;
  let mediaMoves = false;
  const releases = new Set<() => void>();
  const smsCodes = new Map<string, string>();
  const chosen = new WeakMap<FastifyRequest, Disturbance>();
  let delayOf: ReturnType<typeof createAnswerDelays> | undefined;
  const delays: Promise<void>[] = [];

  app.addHook('preHandler', async (request) => {
    const description = describe(request);
    received.push(description);
    const disturbance = disturbances.find(({ address, times }) => times > 0 && matches(address, description));
    if (!disturbance) return;
    disturbance.times -= 1;
    chosen.set(request, disturbance);
    await disturbance.beforeWork?.();
  });
  app.addHook('onSend', async (request, reply, payload) => {
    if (delayOf && request.url.startsWith('/api/')) {
      const { method, path } = describe(request);
      const delay = wait(delayOf(`${method} ${path}`));
      delays.push(delay);
      await delay;
    }
    return (await chosen.get(request)?.beforeAnswer?.(payload, reply)) ?? payload;
  });

  // The store is closed afterwards, and a transaction that comes later would end the whole process.
  app.addHook('onClose', () => Promise.all(delays));

  const disturb = (address: Address, steps: Partial<Disturbance>) => {
    disturbances.push({ address, times: 1, ...steps });
  };

  const holdAt = (step: 'beforeWork' | 'beforeAnswer') => (address: Address) => {
    const arrival = createGate();
    const exit = createGate();
    releases.add(exit.open);
    disturb(address, {
      [step]: () => {
        arrival.open();
        return exit.opened;
      },
    });
    return { arrived: arrival.opened, release: exit.open };
  };

  const switches: Switches = {
    delayAll: (delay) => {
      delayOf = createAnswerDelays(delay);
    },
    delay: (address, milliseconds) => disturb(address, { beforeAnswer: () => wait(milliseconds) }),
    hold: holdAt('beforeAnswer'),
    holdRequest: holdAt('beforeWork'),
    fail: (address, { status = 500, code = 'SERVER_ERROR', error = '服务暂时不可用。', details, times = 1 } = {}) =>
      disturb(address, { times, beforeWork: () => Promise.reject(new Refusal(status, code, error, details)) }),
    change: (address, edit, times = 1) =>
      disturb(address, { times, beforeAnswer: (payload) => JSON.stringify(edit(JSON.parse(String(payload)))) }),
    drop: (address) => disturb(address, { beforeAnswer: (_payload, reply) => breakConnection(reply) }),
    stallDeletion: () => {
      deletionStalls = true;
    },
    moveMedia: () => {
      mediaMoves = true;
    },
    requests: (address) => received.filter((request) => address === undefined || matches(address, request)),
    lastSmsCode: (phone) => {
      const code = smsCodes.get(phone);
      if (!code) throw new Error(`No SMS was sent to ${phone}.`);
      return code;
    },
    shiftClock: (milliseconds) => {
      clockShift += milliseconds;
    },
    reset: () => {
      for (const release of releases) release();
      releases.clear();
      disturbances = [];
      received = [];
      deletionStalls = false;
      mediaMoves = false;
    },
  };

  return {
    switches,
    now: () => Date.now() + clockShift,
    deliverSms: (phone: string, code: string) => {
      smsCodes.set(phone, code);
    },
    sourcesConfirmDeletion: () => {
      const confirmed = !deletionStalls;
      deletionStalls = false;
      return confirmed;
    },
    mediaHasMoved: () => {
      const moved = mediaMoves;
      mediaMoves = false;
      return moved;
    },
  };
};
