/*
 * Follows the deletion of an account from proof to receipt. Preparing checks a proof for each
 * identity and yields an operation id, and committing needs that id together with the confirmation
 * phrase. Phone and tablet are two sessions of the same account, which shows what is bound to a
 * session and what to the account. Server switches move the clock and stall a deletion, so that
 * expiry and the pending state can be reached without waiting.
 */
import { expect } from 'vitest';
import { CONFIRMATION as confirmation } from '../../src/accounts/deletion/deletion_protocol';
import {
  addChild,
  cloudDocuments,
  createClient,
  member,
  outcome,
  registeredClient,
  requestCode,
  sampleClient,
  test,
  uploadProgress,
  verifiedClient,
  type Client,
} from '../test_client';
import { sampleAccount } from './sample_account';

const base = '/api/v3/account/deletion/';
const status = async (client: Client) => (await client.get(`${base}status`)).body;
const proof = { password: member.password };
/**
 * By default both identities are proved with the same password. Tests pass their own credentials
 * to leave one out or spoil it.
 */
const prepare = (client: Client, sourceCredentials: object = { learn: proof, kids: proof }) =>
  client.post(`${base}prepare`, { sourceCredentials, confirmation });
const commit = (client: Client, operationId: string) => client.post(`${base}commit`, { operationId, confirmation });

test('a deletion leaves no row of the account, and a receipt for each of its devices', async ({ server }) => {
  const tables = server.store.all<{ name: string }>(`SELECT name FROM sqlite_master WHERE type = 'table'`);
  // Copies all tables except the receipts, which are meant to outlast the account.
  const everything = () =>
    tables
      .filter(({ name }) => name !== 'deletionReceipts')
      .map(({ name }) => server.store.all(`SELECT * FROM ${name}`));
  // Taken before the account exists. Equality at the end therefore also exposes leftovers that no
  // longer mention the account's id, which a search by id would miss.
  const before = everything();
  const [phone, tablet] = [await registeredClient(server), await verifiedClient(server)];
  const { userId } = (await phone.get('/api/auth/me')).body.user;
  const child = await addChild(phone);
  await uploadProgress(phone, 'c1', { time: 5 }, 0, { 'x-bcn-learner': child });
  await phone.post('/api/v3/cloud/browser', { documents: cloudDocuments({ list: [1] }) });

  const { operationId } = (await prepare(phone)).body;
  // Preparing alone changes nothing for the learner: the session goes on working until the commit.
  expect(outcome(await phone.get('/api/auth/me'))).toBe('ok');
  const receipt = (await commit(phone, operationId)).body;

  expect(receipt).toMatchObject({ state: 'deleted', deletedAccountIds: [userId], deletedLearnerIds: [child] });
  expect(everything()).toEqual(before);
  expect(outcome(await tablet.get('/api/auth/me'))).toBe('401 AUTH_REQUIRED');
  // The tablet's session is refused elsewhere by now, yet status still gives it the receipt.
  // Repeating the commit returns the same receipt instead of an error, so a client that lost the
  // answer can ask again.
  expect([await status(tablet), (await commit(phone, operationId)).body]).toEqual([receipt, receipt]);
});

test.for([
  ['left out', undefined, '400 DELETION_SOURCE_REQUIRED'],
  ['without a proof', { password: '' }, '400 SOURCE_REAUTH_REQUIRED'],
  ['with a wrong password', { password: 'wrong2026' }, '403 DELETION_REAUTH_FAILED'],
  ['with a code that was never sent', { smsCode: '123456' }, '403 DELETION_REAUTH_FAILED'],
] as const)('a second identity %s prepares nothing', async ([, kids, refusal], { server }) => {
  const client = await sampleClient(server.origin);
  // The proof for learn is right in all rows, so the refusal depends on kids alone.
  expect(outcome(await prepare(client, { learn: { password: sampleAccount.password }, kids }))).toBe(refusal);
  expect((await status(client)).state).toBe('none');
});

test('an account without a password, and with one identity only, verifies by code', async ({ server }) => {
  const client = createClient(server.origin);
  await client.act('sms-login', { ...member, smsCode: await requestCode(server, client, 'sms-send') });
  // Accounts are created with an identity at each content source, so the second one has to be
  // removed by hand.
  server.store.run(`DELETE FROM identities WHERE source = 'kids'`);
  // toMatchObject compares the length of arrays, so this also shows that kids is no longer asked
  // for.
  expect((await status(client)).sources).toMatchObject([{ source: 'learn', authMethods: ['sms'] }]);
  await client.post(`${base}sms-send`, { source: 'learn' });
  // The code has to be read after the sms-send above, because signing in had already sent one to
  // the same number.
  const { body } = await prepare(client, { learn: { smsCode: server.switches.lastSmsCode(member.phone) } });
  expect(body.state).toBe('prepared');
});

test('a commit needs the phrase and a fresh verification of the same session', async ({ server }) => {
  const [phone, tablet] = [await registeredClient(server), await verifiedClient(server)];
  const { operationId } = (await prepare(phone)).body;
  expect(outcome(await phone.post(`${base}commit`, { operationId, confirmation: 'YES' }))).toBe('400 INVALID_REQUEST');
  expect(outcome(await commit(phone, 'another'))).toBe('409 DELETION_PREPARE_EXPIRED');
  // The id is right, but another session prepared it. The answer is the same as for an unknown id.
  expect(outcome(await commit(tablet, operationId))).toBe('409 DELETION_PREPARE_EXPIRED');
  // Ten minutes, 600,000 ms, are enough for the preparation to lapse.
  server.switches.shiftClock(10 * 60_000);
  expect(outcome(await commit(phone, operationId))).toBe('409 DELETION_PREPARE_EXPIRED');
  expect((await status(phone)).state).toBe('expired');
});

test('a pending deletion locks the account, never lapses, and can be finished elsewhere', async ({ server }) => {
  const [phone, tablet] = [await registeredClient(server), await verifiedClient(server)];
  server.switches.stallDeletion();
  expect((await commit(phone, (await prepare(phone)).body.operationId)).body.state).toBe('pending');
  // A whole day, far beyond the ten minutes after which a mere preparation has expired.
  server.switches.shiftClock(86_400_000);
  expect(outcome(await tablet.get('/api/auth/me'))).toBe('423 ACCOUNT_DELETING');
  expect(outcome(await uploadProgress(tablet, 'c1', {}, 0))).toBe('423 ACCOUNT_DELETING');
  expect(outcome(await prepare(tablet))).toBe('423 ACCOUNT_DELETING');
  // The tablet learns the operation id from status, which still answers while the account is
  // locked. Unlike a preparation, a pending deletion is not tied to the session that began it.
  expect((await commit(tablet, (await status(tablet)).operationId)).body.state).toBe('deleted');
});

test('the legacy address deletes in one step, against the password', async ({ server }) => {
  const client = await registeredClient(server);
  // A signed-in session is not enough here: without the password the request is refused and the
  // account remains for the next step.
  expect(outcome(await client.post('/api/auth/account/delete', {}))).toBe('403 DELETION_REAUTH_FAILED');
  expect((await client.post('/api/auth/account/delete', member)).body.deletedAccountIds).toHaveLength(1);
  expect(outcome(await client.act('signin', member))).toBe('401 SOURCE_AUTH_REQUIRED');
});
