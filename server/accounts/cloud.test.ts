/*
 * Plays several devices of one account against the cloud addresses, to show when an offer is
 * stored and when it is held back. A run asks for the scopes, reads, offers its documents, syncs
 * and reads once more. That last read is what records the revisions a device holds, so the helpers
 * split a run just before it. Each client counts as its own device, and the outcome depends on the
 * order of their runs.
 */
import { expect } from 'vitest';
import type { RunningServer } from '../start';
import { cloudDocuments, outcome, sampleClient, test, type Client } from '../test_client';

const base = '/api/v3/cloud/';
/**
 * Not a mere look: straight after a sync, or after choosing the remote side, this read marks the
 * device as holding the latest revisions. At other times it records nothing.
 */
const stored = async (client: Client) => (await client.get(`${base}browser`)).body.documents;
const state = async (client: Client) => (await client.get(`${base}status`)).body.state;

/** A run as the app makes it, up to its last read. */
const beginRun = async (client: Client, local: Record<string, unknown>) => {
  await client.get(`${base}scopes`);
  // Local documents are laid over those just read, so a run offers everything stored plus its own
  // changes. Unchanged documents equal the stored ones and cannot conflict.
  await client.post(`${base}browser`, { documents: { ...(await stored(client)), ...cloudDocuments(local) } });
  return (await client.post(`${base}sync`)).body;
};

const run = async (client: Client, local: Record<string, unknown>) => {
  const status = await beginRun(client, local);
  // Completes the run. After a conflict the app has nothing to fetch yet, so the read is left out.
  if (status.state === 'synced') await stored(client);
  return status.state;
};

/** Both devices held the list [1]; then the tablet changed it. */
const outdatedPhone = async ({ origin }: RunningServer) => {
  const [phone, tablet] = [await sampleClient(origin), await sampleClient(origin)];
  await run(phone, { list: [1] });
  await run(tablet, {});
  expect(await run(tablet, { list: [1, 2] })).toBe('synced');
  return { phone, tablet };
};

test('devices that change different documents never conflict', async ({ server }) => {
  const [phone, tablet] = [await sampleClient(server.origin), await sampleClient(server.origin)];
  const states = [await run(phone, { list: [1] }), await run(tablet, { plan: 'a' }), await run(phone, { list: [2] })];
  expect(states).toEqual(['synced', 'synced', 'synced']);
  // The phone's second list raised the revision from 1 to 2. The tablet still holds 1, hence
  // 'idle', which is no conflict.
  expect([await state(phone), await state(tablet)]).toEqual(['synced', 'idle']);
  expect(await stored(tablet)).toEqual(cloudDocuments({ list: [2], plan: 'a' }));
});

test('a device may offer all that it can store', async ({ server }) => {
  const client = await sampleClient(server.origin);
  // Just under the route's limit of 16 MiB, 16,777,216 bytes, with room left for the JSON around
  // it.
  const documents = cloudDocuments({ list: 'a'.repeat(15_000_000) });
  expect(outcome(await client.post(`${base}browser`, { documents }))).toBe('ok');
});

test('an outdated device has its whole offer held back until it chooses', async ({ server }) => {
  const { phone, tablet } = await outdatedPhone(server);
  expect(await beginRun(phone, { list: [1], plan: 'a' })).toMatchObject({
    state: 'conflict',
    conflicts: [{ key: 'browser/owner', kind: 'list' }],
  });
  expect(await run(phone, { list: [1], plan: 'a' })).toBe('conflict');
  expect([await state(phone), await state(tablet)]).toEqual(['conflict', 'synced']);
  // The plan is missing although nobody else had touched it: one outdated document holds back the
  // entire offer.
  expect(await stored(tablet)).toEqual(cloudDocuments({ list: [1, 2] }));
});

test('choosing the local side stores it, and makes the other device the outdated one', async ({ server }) => {
  const { phone, tablet } = await outdatedPhone(server);
  await run(phone, { list: [3] });
  await phone.post(`${base}conflict`, { key: 'browser/owner', choice: 'local' });
  expect(await stored(tablet)).toEqual(cloudDocuments({ list: [3] }));
  // The choice stored [3] as revision 3, which the phone now holds. The tablet's read above came
  // outside a run, so it still holds 2 and its differing list conflicts.
  expect([await run(phone, { list: [3] }), await run(tablet, { list: [1, 2] })]).toEqual(['synced', 'conflict']);
});

test('choosing the cloud side drops the offer, and the device goes on from there', async ({ server }) => {
  const { phone } = await outdatedPhone(server);
  await run(phone, { list: [3] });
  await phone.post(`${base}conflict`, { key: 'browser/owner', choice: 'remote' });
  // This read is needed for the next step: it records revision 2 for the phone, which may then
  // overwrite the list.
  expect(await stored(phone)).toEqual(cloudDocuments({ list: [1, 2] }));
  expect(await run(phone, { list: [1, 2, 4] })).toBe('synced');
});

test('a run that broke off before fetching gives no right to overwrite what it never got', async ({ server }) => {
  const [phone, tablet] = [await sampleClient(server.origin), await sampleClient(server.origin)];
  await run(tablet, { list: [1] });
  await beginRun(phone, { plan: 'a' });
  // The phone sent back the list [1] unchanged but never made its last read, so it holds no
  // revision of the list, only of its plan.
  expect(await run(phone, { plan: 'b', list: [9] })).toBe('conflict');
  expect(await run(phone, { plan: 'b' })).toBe('synced');
});

// A document's id must be the JSON text of its kind, scope and tail, and its scope 'owner' or a
// learner of the account. Each row breaks one of the two rules.
test.for([
  ['under an id that is not its own', { other: { kind: 'list', scope: 'owner', tail: '', value: 1 } }],
  ['of an unknown learner', cloudDocuments({ list: 1 }, 'stranger')],
] as const)('a document %s is refused', async ([, documents], { server }) => {
  const client = await sampleClient(server.origin);
  expect(outcome(await client.post(`${base}browser`, { documents }))).toBe('400 INVALID_REQUEST');
});
