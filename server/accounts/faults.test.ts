// Two devices run the app's own code, from its storage to its transport, against a server process. The network loses,
// repeats, delays and reorders; pages are closed and the process is killed on the way. `FAULT_SEED` plays another story.

import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { compileFunction } from 'node:vm';
import * as esbuild from 'esbuild';
import { Storage } from 'happy-dom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { journalStatusTexts } from '../../src/accounts/journal/journal_client';
import type { ProgressEntry, ProgressMap } from '../../src/core/learning/progress_merge';
import { createLifetime, type Dispose } from '../../src/core/lifetime';
import { asText } from '../../src/core/values/outside';
import { STORAGE_KEY } from '../../src/core/storage/storage_keys';
import type { Learner } from '../../src/vocabulary/test_practice';
import { scriptOptions } from '../../tools/build';
import { sampleClient, temporaryFolder, type Client } from '../test_client';

const seed = Number(process.env.FAULT_SEED ?? 20240607);
const PLAYLIST = '/api/learning/playlist';
const STEPS = 2000;
/**
 * The server is killed at steps 570, 1170 and 1770 and is back at 600, 1200 and 1800. The last 200
 * steps run with the server up.
 */
const KILL_EVERY = 600;
/** The number of steps until the server is back. */
const DOWNTIME = 30;
const courses = Array.from({ length: 30 }, (_, index) => `fault-${index}`);
const notedCourses = courses.slice(0, 4);
const reviewedWords = ['anchor', 'beacon', 'canyon'];
const cardTerms = ['dune', 'ember', 'fjord', 'glacier', 'harbour', 'islet'];

/**
 * A small generator of repeatable numbers. `Math.imul` keeps the low 32 bits exact, where a plain
 * product would lose digits, and `>>> 0` makes them unsigned. From state 0 the next state is
 * 1013904223, about 0.236 of the range, so `below(10)` gives 2.
 */
const createDice = (state: number) => {
  const below = (limit: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * limit);
  };
  return { below, pick: <Item>(items: Item[]): Item => items[below(items.length)]! };
};

const spawnServer = async (dataFolder: string) => {
  // Port 0 lets the system choose a free port, so each start may get another one. The address is
  // therefore read from the first output of the process.
  const child = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts', '--port', '0', '--data', dataFolder]);
  const exited = once(child, 'exit');
  const kill = async () => {
    // SIGKILL gives the process no chance to finish its work, so what it has stored must already
    // be usable. Waiting for the exit keeps two servers from sharing the data folder.
    child.kill('SIGKILL');
    await exited;
  };
  onTestFinished(kill);
  // If the process ends before it prints anything, the exit wins the race. The pattern then finds
  // no address, and the test fails here instead of waiting for a greeting.
  const [greeting] = await Promise.race([once(child.stdout, 'data'), exited]);
  return { origin: /http:\/\/[\d.:]+/.exec(String(greeting))![0], kill };
};

/** A request or a reply, which waits until the story moves it. */
interface Packet {
  deliver: () => unknown;
  lose: () => void;
  refuse: () => void;
}

/** A request that its page has given up on still travels, and may still take effect. */
const fetchThrough =
  (underWay: Packet[], client: Client) =>
  (address: string, { body, signal }: { body?: string; signal: AbortSignal }) =>
    new Promise((resolve, reject) => {
      const reply = (status: number, json: unknown) =>
        resolve({ ok: status === 200, status, headers: new Headers(), text: async () => JSON.stringify(json) });
      // A promise settles once. A packet that is repeated, or lost after its reply came through,
      // therefore changes nothing for the page any more.
      const lose = () => reject(new TypeError('Failed to fetch'));
      const refuse = () => reply(502, {});
      // Delivering a request carries it out on the server and puts the reply under way as a packet
      // of its own. So an edit can take effect while its reply is lost, and a repeated request
      // reaches the server twice. If the server is down, the request counts as lost.
      const deliver = async () => {
        const answer = await (body ? client.post(address, JSON.parse(body)) : client.get(address)).catch(lose);
        if (!answer) return;
        expect(answer.status).toBe(200);
        underWay.push({ deliver: () => reply(200, answer.body), lose, refuse });
      };
      signal.addEventListener('abort', lose);
      underWay.push({ deliver, lose, refuse });
    });

type Send = ReturnType<typeof fetchThrough>;

/** Runs the bundled code afresh, with the little of a browser that it needs. A closed page hears nothing any more. */
const openPage = (script: string, localStorage: Storage, send: Send) => {
  const page = createLifetime();
  const globals = {
    localStorage,
    window: { localStorage },
    document: { hidden: false },
    navigator: { onLine: true },
    screen: {},
    // The page gets the cancelling function itself as its timer id, which is why `clearTimeout`
    // merely calls it.
    setTimeout: (work: () => void, delay: number) => page.after(delay, work),
    clearTimeout: (stop: Dispose) => stop(),
    // Once the page has ended, its promise stays open for ever, so none of its code runs on a late
    // reply. Failures take the same way as replies: resolving with a rejected promise rejects the
    // outer one.
    fetch: (...request: Parameters<typeof send>) =>
      new Promise((resolve) => {
        const reply = send(...request);
        const pass = () => page.ended || resolve(reply);
        reply.then(pass, pass);
      }),
  };
  const run = compileFunction(`${script}; return app.learner;`, Object.keys(globals));
  const learner: Learner = run(...Object.values(globals));
  return { learner, close: page.end };
};

const createDevice = (name: string, script: string, account: { userId: string }, send: Send) => {
  const storage = new Storage();
  storage.setItem(STORAGE_KEY, JSON.stringify({ authed: true, account }));
  // The object stays the same while its `learner` and `close` are replaced by each new page. Code
  // that works with a device later has to read `learner` from it again, not keep an old one.
  const device = {
    name,
    ...openPage(script, storage, send),
    /** Another page has the storage for itself. */
    isSynchronising: false,
    restart: () => {
      device.close();
      Object.assign(device, openPage(script, storage, send), { isSynchronising: false });
      device.learner.start();
    },
    synchronise: async (choice: 'local' | 'remote') => {
      device.close();
      Object.assign(device, openPage(script, storage, send), { isSynchronising: true });
      // The network may make the synchronisation fail, which is part of the story. The device
      // restarts either way, and that restart clears `isSynchronising`.
      await device.learner.synchronise(account.userId, choice).catch(() => undefined);
      device.restart();
    },
  };
  device.learner.start();
  return device;
};

type Device = ReturnType<typeof createDevice>;

const bundleLearner = async () => {
  const entry = { entryPoints: ['src/vocabulary/test_practice.ts'], globalName: 'app', minify: false };
  return (await esbuild.build({ ...scriptOptions, ...entry, write: false })).outputFiles[0]!.text;
};

const wordsOf = (note: unknown) => asText(note).split(' ').filter(Boolean);

/** The learner, shown both versions, keeps the words of both. Says how many conflicts there were. */
const settleConflicts = ({ learner }: Device): number => {
  const contested = notedCourses.filter(learner.conflict);
  for (const courseId of contested) {
    const { local, remote } = learner.conflict(courseId)!;
    // The set drops words that both versions have: remote "w3 w9" and local "w3 w7" become "w3 w9
    // w7". The order depends on who settles, so the test sorts the words before it compares them.
    learner.writeNote(courseId, [...new Set([...wordsOf(remote), ...wordsOf(local)])].join(' '));
    learner.resolve(courseId, true);
  }
  return contested.length + reviewedWords.filter(learner.settleSchedule).length;
};

/**
 * One step is one second: step 75 becomes 2024-01-01T00:01:15.000Z. A later step therefore has a
 * later time, whichever device it happens on.
 */
const timeOf = (step: number) => new Date(Date.UTC(2024, 0, 1, 0, 0, step)).toISOString();

/**
 * Progress does not go backwards: 20 percent after 40 stays 40, and a mastered course stays
 * mastered. 95 percent is not yet enough for mastery, 96 is. The time and the date do follow the
 * latest play.
 */
const playedOn = (entry: ProgressEntry | undefined, step: number, watchPercent: number): ProgressEntry => ({
  time: step,
  watchPercent: Math.max(watchPercent, entry?.watchPercent ?? 0),
  masteryCompleted: entry?.masteryCompleted || watchPercent > 95,
  updatedAt: timeOf(step),
});

const planOf = (step: number) => ({
  schemaVersion: 2,
  planVersion: 'personal-learning-plan-v2.0.0',
  level: 'B1',
  pathId: 'news',
  updatedAt: timeOf(step),
});

const createStory = (devices: Device[], underWay: Packet[], queue: string[]) => {
  const dice = createDice(seed);
  /** What one learner with a perfect memory would have. */
  const memory = {
    played: {} as ProgressMap,
    words: new Map<string, string[]>(),
    schedules: new Map<string, object>(),
    confirmedCards: new Set<string>(),
    queue: new Set(queue),
    /** By device. Only that device writes them: a note, letter by letter, and a draft that only the cloud carries. */
    typed: new Map(devices.map(({ name }) => [name, ''])),
    drafts: new Map(devices.map(({ name }) => [name, ''])),
    plan: {},
    conflicts: 0,
  };

  // Takes any packet, not the oldest, which is how packets overtake each other. With none under
  // way, `splice` returns an empty list and the result is undefined, so callers use `?.`.
  const takePacket = () => underWay.splice(dice.below(underWay.length), 1)[0];
  const deliver = () => takePacket()?.deliver();
  const deeds: Record<string, [weight: number, happen: (device: Device, step: number) => unknown]> = {
    play: [
      8,
      ({ learner }, step) => {
        const [courseId, percent] = [dice.pick(courses), dice.below(101)];
        learner.play(courseId, playedOn(learner.records().progress[courseId], step, percent));
        memory.played[courseId] = playedOn(memory.played[courseId], step, percent);
      },
    ],
    write: [
      8,
      ({ learner }, step) => {
        const courseId = dice.pick(notedCourses);
        // The step makes each word unique, so a word missing at the end points to the edit that
        // was lost.
        learner.writeNote(courseId, `${learner.note(courseId)} w${step}`);
        memory.words.set(courseId, [...(memory.words.get(courseId) ?? []), `w${step}`]);
      },
    ],
    type: [
      8,
      ({ learner, name }, step) => {
        memory.typed.set(name, memory.typed.get(name) + 'abc'[step % 3]!);
        learner.writeNote(name, memory.typed.get(name)!);
      },
    ],
    draft: [
      2,
      ({ learner, name }, step) => {
        learner.keepDraft(name, `draft ${step}`);
        memory.drafts.set(name, `draft ${step}`);
        // Both devices write this draft and `memory` does not record it. The test asks at the end
        // that the devices agree on it, not which text has won.
        if (dice.below(2) === 0) learner.keepDraft('shared', `draft ${step}`);
      },
    ],
    synchronise: [2, (device) => void device.synchronise(dice.pick(['local', 'remote']))],
    review: [
      3,
      ({ learner }, step) => {
        const word = dice.pick(reviewedWords);
        learner.forgetWord(word, Date.parse(timeOf(step)));
        memory.schedules.set(word, learner.schedule(word));
      },
    ],
    card: [
      2,
      ({ learner }) => {
        const term = dice.pick(cardTerms);
        // Not awaited, because the answer depends on packets that later steps deliver. A card
        // counts as expected once its saving is confirmed; an unconfirmed one may or may not have
        // been stored.
        void learner.saveCard(term).then((confirmed) => confirmed && memory.confirmedCards.add(term));
      },
    ],
    enqueue: [
      3,
      ({ learner }, step) => {
        learner.enqueue(`queued-${step}`);
        memory.queue.add(`queued-${step}`);
      },
    ],
    dequeue: [
      2,
      ({ learner }) => {
        const courseId = dice.pick(learner.queue());
        learner.dequeue(courseId);
        memory.queue.delete(courseId);
      },
    ],
    plan: [1, ({ learner }, step) => learner.changePlan((memory.plan = planOf(step)))],
    look: [6, ({ learner }) => learner.refresh()],
    settle: [6, (device) => (memory.conflicts += settleConflicts(device))],
    restart: [1, (device) => device.restart()],
  };
  const weather: Record<string, [weight: number, happen: () => unknown]> = {
    wait: [6, () => vi.advanceTimersByTimeAsync(dice.below(5000))],
    lose: [4, () => takePacket()?.lose()],
    refuse: [2, () => takePacket()?.refuse()],
    repeat: [6, () => underWay.length > 0 && dice.pick(underWay).deliver()],
    deliver: [66, deliver],
  };
  // Repeats each event as often as its weight says, so that an even pick from the list follows the
  // weights. The weights here add up to 52 for the deeds and 84 for the weather.
  const lotsOf = <Happen>(events: Record<string, [weight: number, happen: Happen]>) =>
    Object.values(events).flatMap(([weight, happen]) => Array.from({ length: weight }, () => happen));
  const lots = [
    // A learner waits for a synchronisation to end.
    ...lotsOf(deeds).map(
      (happen): typeof happen =>
        (device, step) =>
          device.isSynchronising ? deliver() : happen(device, step),
    ),
    ...lotsOf(weather),
  ];

  return {
    memory,
    advance: async (step: number) => {
      await dice.pick(lots)(dice.pick(devices), step);
      // Advancing by nothing runs the timers that are already due and lets promises go on, so the
      // consequences of this step can start before the next one.
      await vi.advanceTimersByTimeAsync(0);
    },
    deliverAll: async () => {
      await vi.advanceTimersByTimeAsync(0);
      // Delivering a request adds its reply, and a reply may cause new requests. The loop
      // therefore goes on until nothing is under way.
      while (underWay.length > 0) {
        await deliver();
        await vi.advanceTimersByTimeAsync(0);
      }
    },
  };
};

test(`two devices end with the same records and none is lost (seed ${seed})`, { timeout: 180_000 }, async () => {
  console.info(`Fault seed: ${seed}`);
  const script = await bundleLearner();
  const dataFolder = temporaryFolder();
  let server = await spawnServer(dataFolder);
  const clients = [await sampleClient(server.origin), await sampleClient(server.origin)];
  const stored = async (path: string) => (await clients[0]!.get(path)).body;
  const { user } = await stored('/api/auth/me');
  // Only these two timers are faked, and only in this process. The server process keeps its real
  // clock and timers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const underWay: Packet[] = [];
  const devices = clients.map((client, index) =>
    createDevice(`device-${index}`, script, user, fetchThrough(underWay, client)),
  );
  const { memory, advance, deliverAll } = createStory(devices, underWay, (await stored(PLAYLIST)).playlist.queue);

  for (let step = 1; step <= STEPS; step += 1) {
    if (step % KILL_EVERY === KILL_EVERY - DOWNTIME) await server.kill();
    if (step % KILL_EVERY === 0) {
      server = await spawnServer(dataFolder);
      // The new process listens at another address. The clients are changed in place, because the
      // devices' `fetch` holds on to these same objects.
      for (const client of clients) client.origin = server.origin;
    }
    await advance(step);
  }

  // The network recovers, and each device is opened a few more times.
  for (const device of [...devices, ...devices, ...devices]) {
    await deliverAll();
    settleConflicts(device);
    await deliverAll();
    // Awaiting this would block the test: it waits for replies that the next line delivers.
    void device.synchronise('remote');
    await deliverAll();
  }

  const { progress } = await stored('/api/learning/progress');
  const { fields } = await stored('/api/learning/journal');
  const { playlist } = await stored(PLAYLIST);
  const terms: string[] = (await stored('/api/word-cards')).cards.map(({ term }: { term: string }) => term);
  // Without a conflict, the checks below would pass without having tested how conflicts are
  // settled.
  expect(memory.conflicts).toBeGreaterThan(0);
  expect(progress).toMatchObject(memory.played);
  expect(memory.confirmedCards.size).toBeGreaterThan(0);
  expect(terms).toEqual(expect.arrayContaining([...memory.confirmedCards]));
  expect(terms).toEqual([...new Set(terms)]);
  // Compared as sets, because `memory` does not model the order. The loop below does require the
  // devices to have the server's order.
  expect(new Set(playlist.queue)).toEqual(memory.queue);
  for (const { learner } of devices) {
    expect([learner.savedTerms(), learner.queue()]).toEqual([terms, playlist.queue]);
    for (const word of reviewedWords) expect(learner.schedule(word)).toEqual(memory.schedules.get(word));
    expect(learner.records()).toEqual({ progress, fields, plan: memory.plan });
    expect(learner.statuses()).toEqual({ progress: 'synced', journal: journalStatusTexts.synced });
    for (const [name, text] of memory.typed) expect(learner.note(name)).toBe(text);
    for (const [name, text] of memory.drafts) expect(learner.draft(name)).toBe(text);
    expect(learner.draft('shared')).toEqual(devices[0]!.learner.draft('shared'));
    for (const [courseId, words] of memory.words) expect(wordsOf(learner.note(courseId)).sort()).toEqual(words.sort());
  }
});
