// Two devices of one account, against the real server.

import { expect } from 'vitest';
import type { RunningServer } from '../../../server/start';
import { sampleClient, test } from '../../../server/test_client';
import { parseJson, type JsonRecord } from '../../core/values/outside';
import {
  DOCUMENT_SET_CONFLICT,
  resolveCloudLearningConflict,
  syncCloudLearningBrowser,
  type CloudChoice,
} from './cloud_sync';

const emptyStorage = (): Storage => {
  const texts = new Map<string, string>();
  return {
    get length() {
      return texts.size;
    },
    key: (index) => [...texts.keys()][index] ?? null,
    getItem: (key) => texts.get(key) ?? null,
    setItem: (key, text) => void texts.set(key, text),
    removeItem: (key) => void texts.delete(key),
    clear: () => texts.clear(),
  };
};

const openDevice = async ({ origin }: RunningServer) => {
  const client = await sampleClient(origin);
  const account: string = (await client.get('/api/auth/me')).body.user.userId;
  const storage = emptyStorage();
  const api = async (path: string, body?: object): Promise<JsonRecord> =>
    (await (body ? client.post(path, body) : client.get(path))).body;
  const connection = { api, storage, account, learners: [], isCurrent: () => true };
  return {
    save: (kind: string, value: unknown) => storage.setItem(`${kind}:${account}`, JSON.stringify(value)),
    read: (kind: string) => parseJson(storage.getItem(`${kind}:${account}`)),
    sync: async () => (await syncCloudLearningBrowser(connection)).state,
    choose: (choice: CloudChoice) => resolveCloudLearningConflict(connection, DOCUMENT_SET_CONFLICT, choice),
  };
};

test('only a record that both devices have changed is a conflict, and only it is overwritten by choice', async ({
  server,
}) => {
  const [phone, tablet] = [await openDevice(server), await openDevice(server)];
  const [LIST, WORDS] = ['bcnBedtimeV1', 'bcnWordSessionV1'];
  phone.save(LIST, ['1']);
  phone.save(WORDS, ['loaf']);
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  phone.save(WORDS, ['loaf', 'nap']);
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  expect(tablet.read(WORDS)).toEqual(['loaf', 'nap']);

  phone.save(LIST, ['2']);
  phone.save(WORDS, ['kite']);
  tablet.save(LIST, ['3']);
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'conflict']);
  await tablet.choose('local');
  expect([await tablet.sync(), await phone.sync()]).toEqual(['synced', 'synced']);
  for (const device of [phone, tablet]) expect([device.read(LIST), device.read(WORDS)]).toEqual([['3'], ['kite']]);
});

test("the cloud's version of one record costs a device none of its other work", async ({ server }) => {
  const [phone, tablet] = [await openDevice(server), await openDevice(server)];
  const [LIST, WORDS, SET] = ['bcnBedtimeV1', 'bcnWordSessionV1', 'bcnWordWorkshopV2'];
  phone.save(LIST, ['1']);
  phone.save(WORDS, ['loaf']);
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  tablet.save(LIST, ['2']);
  phone.save(LIST, ['3']);
  expect([await tablet.sync(), await phone.sync()]).toEqual(['synced', 'conflict']);

  phone.save(WORDS, ['loaf', 'nap']);
  phone.save(SET, ['new']);
  await phone.choose('remote');
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  for (const device of [phone, tablet]) {
    expect([device.read(LIST), device.read(WORDS), device.read(SET)]).toEqual([['2'], ['loaf', 'nap'], ['new']]);
  }
});
