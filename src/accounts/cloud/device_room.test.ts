/*
 * Checks which lessons keep their work on a phone with little room. Lessons are written straight
 * into the storage of a tablet and a phone. The tablet synchronises first, so that the cloud
 * already has the work when the phone's run decides what may go.
 */
import { expect } from 'vitest';
import { openDevice, type Send } from '../../../server/accounts/test_devices';
import { test } from '../../../server/test_client';
import { storedKeys } from '../../core/storage/storage';
import { DAY } from '../../core/values/beijing_days';
import { isRecord } from '../../core/values/outside';

const STUDY = 'bcnCourseStudyV1';

interface Device {
  account: string;
  storage: Storage;
}

/**
 * Below half the reserve of 1,000,000 characters, so a refused lesson of this size still counts as
 * lacking room. Four of them take over 800,000.
 */
const work = { thinking: { 0: 'x'.repeat(200_000) } };

const saveLesson = ({ account, storage }: Device, id: string, daysAgo: number, content: object = work) =>
  storage.setItem(
    `${STUDY}:${encodeURIComponent(JSON.stringify([account, 'self', id]))}`,
    JSON.stringify({ ...content, updatedAt: new Date(Date.now() - daysAgo * DAY) }),
  );

/**
 * Finds the long text, not the record: a lesson that is stored without its work isn't listed. The
 * id is the third item of the decoded key.
 */
const lessonsWithWork = ({ storage }: Device): string[] =>
  storedKeys(storage)
    .filter((key) => key.startsWith(STUDY) && storage.getItem(key)!.includes('xxx'))
    .map((key) => JSON.parse(decodeURIComponent(key.slice(STUDY.length + 1)))[2]);

/** As a database may answer. */
const inOtherOrder = async (send: Send) =>
  JSON.parse(JSON.stringify(await send()), (_name, member: unknown) =>
    isRecord(member) ? Object.fromEntries(Object.entries(member).reverse()) : member,
  );

test('a full phone leaves old lessons to the cloud, also when they were merely opened again, but none of this month', async ({
  server,
}) => {
  const [tablet, phone] = [await openDevice(server), await openDevice(server, inOtherOrder, 1_000_000)];
  for (const id of ['a', 'b', 'c', 'd']) saveLesson(tablet, id, 60);
  await tablet.sync();
  // The cloud's copies are all 60 days old, so `c` and `d` stay because of the phone's own times,
  // which lie within 30 days.
  for (const [id, daysAgo] of Object.entries({ a: 60, b: 40, c: 20, d: 0 })) saveLesson(phone, id, daysAgo);
  expect(await phone.sync()).toBe('synced');
  expect(lessonsWithWork(phone)).toEqual(['c', 'd']);
});

test('the work on an old lesson comes back to a nearly full phone once it is opened there, and stays', async ({
  server,
}) => {
  const [tablet, phone] = [await openDevice(server), await openDevice(server, undefined, 1_000_000)];
  saveLesson(tablet, 'old', 60);
  await tablet.sync();
  for (const id of ['b', 'c']) saveLesson(phone, id, 2);
  await phone.sync();
  expect(lessonsWithWork(phone)).toEqual(['b', 'c']);
  // This record holds only a visit, so the long text can come from nowhere but the cloud.
  saveLesson(phone, 'old', 0, { visited: { listen: true } });
  // The second run would show if the returned lesson were cleared away again.
  for (const _run of ['first', 'second']) {
    await phone.sync();
    expect(lessonsWithWork(phone)).toEqual(['b', 'c', 'old']);
  }
});
