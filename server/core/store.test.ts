/*
 * Opens stores on real folders to check that an older file is brought up to date, a later one is
 * refused, and deleted data leaves the disk. Two tests write the SQLite file by hand before
 * `openStore` sees it; the last goes through a running server and its deletion route.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'libsql';
import { expect, onTestFinished, test } from 'vitest';
import { startServer } from '../start';
import { member, registeredClient, temporaryFolder, uploadProgress } from '../test_client';
import { openStore } from './store';
import { tableSteps } from './tables';

const dataFolder = (setUp = ''): string => {
  const folder = temporaryFolder();
  const database = new Database(join(folder, 'learning.sqlite'));
  database.exec(setUp);
  database.close();
  return folder;
};

test('a store from before the tables had a version keeps its rows and gets the later steps, once', () => {
  // Only the first step is executed here, so `user_version` stays 0 and `openStore` runs that step
  // again over the existing tables.
  const folder = dataFolder(`${tableSteps[0]}
    INSERT INTO accounts VALUES ('a', 'login', NULL, 'learn', 0);
    INSERT INTO identities VALUES ('a', 'learn');
    INSERT INTO devices VALUES ('a', 'd', 'Phone', 1);
    INSERT INTO connections VALUES ('a', 'd', 'learn', 'a', 0);`);
  openStore(folder).close();
  // A second opening must skip the steps: adding the column `replacedId` twice would throw.
  const store = openStore(folder);
  expect(store.all('SELECT source, active FROM connections ORDER BY source')).toEqual([
    { source: 'kids', active: 1 },
    { source: 'learn', active: 0 },
  ]);
  store.close();
});

test('a store of a later version is left alone', () => {
  expect(() => openStore(dataFolder('PRAGMA user_version = 999'))).toThrow('newer version');
});

test('nothing of a deleted account can be read in the files, the log included', async () => {
  const folder = dataFolder();
  const server = await startServer({ dataFolder: folder, testing: true });
  onTestFinished(server.close);
  const client = await registeredClient(server);
  const onDisk = () => readdirSync(folder).some((file) => readFileSync(join(folder, file)).includes('private-course'));
  await uploadProgress(client, 'private-course', { time: 5 }, 0);
  // Shows that the search does find the course while it exists; otherwise the last check would
  // prove nothing.
  expect(onDisk()).toBe(true);
  await client.post('/api/auth/account/delete', { password: member.password });
  expect(onDisk()).toBe(false);
});
