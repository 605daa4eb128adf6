// For tests: the devices of one account, each with a storage of its own. Answers get lost on the way.

import { expect } from 'vitest';
import {
  hasUnsentWork,
  resolveCloudBrowserConflict,
  syncCloudLearningBrowser,
  type BrowserConflict,
  type CloudSyncStatus,
} from '../../src/accounts/cloud/cloud_sync';
import type { CloudChoice } from '../../src/accounts/cloud/document_merge';
import { parseJson, type JsonRecord } from '../../src/core/values/outside';
import type { RunningServer } from '../start';
import { sampleClient } from '../test_client';

/** What follows the family's name in each key. */
const places: Record<string, (account: string) => string> = {
  bcnWordSeenCuesV1: (account) => encodeURIComponent(`quillonAccountStateV1:${account}`),
  qlwLessonWorkV1: (account) => `${account}:c1`,
  bcnActionPlanV1: (account) => `${encodeURIComponent(JSON.stringify([account, 'self']))}:r1`,
  bcnCourseStudyV1: (account) => encodeURIComponent(JSON.stringify([account, 'self', 'c1'])),
};

export const OFFER = 'POST /api/v3/cloud/browser';

/** `limit` is in characters, of which the keys are some. */
export const emptyStorage = (limit = Infinity): Storage => {
  const texts = new Map<string, string>();
  const room = () => limit - [...texts].reduce((sum, entry) => sum + entry[0].length + entry[1].length, 0);
  return {
    get length() {
      return texts.size;
    },
    key: (index) => [...texts.keys()][index] ?? null,
    getItem: (key) => texts.get(key) ?? null,
    setItem: (key, text) => {
      if (text.length - (texts.get(key)?.length ?? 0) > room()) throw new Error('The storage is full');
      texts.set(key, text);
    },
    removeItem: (key) => void texts.delete(key),
    clear: () => texts.clear(),
  };
};

export type Send = () => Promise<{ body: JsonRecord }>;

/** `carry` is the network, or a service that refuses what it is asked. */
export const openDevice = async (
  { origin }: RunningServer,
  carry = (send: Send, _body?: object) => send(),
  storageLimit = Infinity,
) => {
  const client = await sampleClient(origin);
  const account: string = (await client.get('/api/auth/me')).body.user.userId;
  const storage = emptyStorage(storageLimit);
  const requests: [name: string, send: Send][] = [];
  let isLost = (_name: string, _earlier: number) => false;
  const api = async (path: string, body?: object): Promise<JsonRecord> => {
    const name = `${body ? 'POST' : 'GET'} ${path.replace(/\?.*/, '')}`;
    const send = () => (body ? client.post(path, body) : client.get(path));
    const earlier = requests.filter((request) => request[0] === name).length;
    requests.push([name, send]);
    const answer = await carry(send, body);
    if (isLost(name, earlier)) throw new TypeError('Failed to fetch');
    return answer.body;
  };
  const connection = { api, storage, account, learners: [], isCurrent: () => true };
  const keyOf = (kind: string) => `${kind}:${places[kind]?.(account) ?? account}`;
  let questions: BrowserConflict[] = [];
  const questionAbout = (kind: string) => questions.find(({ mine }) => mine.kind === kind);
  const told = ({ state, browserConflicts = [] }: CloudSyncStatus) => {
    questions = browserConflicts;
    return questions.length > 0 ? questions.map(({ mine }) => mine.kind) : state;
  };
  return {
    account,
    api,
    storage,
    keyOf,
    save: (kind: string, value: unknown) => storage.setItem(keyOf(kind), JSON.stringify(value)),
    read: (kind: string) => parseJson(storage.getItem(keyOf(kind))),
    hasUnsentWork: () => hasUnsentWork(connection),
    /** The state, or the kinds of the records that the learner is asked about. */
    sync: async () => told(await syncCloudLearningBrowser(connection)),
    choose: async (kind: string, choice: CloudChoice) =>
      told(await resolveCloudBrowserConflict(connection, questionAbout(kind)!, choice)),
    /** The cloud's version in the question to the learner. Undefined when there is no question. */
    shown: (kind: string) => questionAbout(kind)?.theirs.value,
    /** A run whose request of this name arrives, the `count`th time, but gets no answer. */
    loseAnswer: async (lost: string, count: number) => {
      requests.length = 0;
      isLost = (name, earlier) => name === lost && earlier === count - 1;
      const run = syncCloudLearningBrowser(connection);
      await expect(run.finally(() => (isLost = () => false))).rejects.toThrow('Failed to fetch');
    },
    /** The network delivers the run's first offer once more. */
    repeatOffer: () => requests.find(([name]) => name === OFFER)![1](),
  };
};
