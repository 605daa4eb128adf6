// One account can never read or change another's records. Every address of the API has a row here.

import { expect } from 'vitest';
import { CONFIRMATION as confirmation } from '../src/accounts/deletion/deletion_protocol';
import { CONTENT_SOURCES } from '../src/core/session/account_session';
import { startCandidate } from './assessment/test_candidate';
import { playableEpisodes } from './catalogue/episodes';
import { addAttempt } from './speaking/practice_records';
import type { RunningServer } from './start';
import {
  basics,
  cloudDocuments,
  createClient,
  member,
  noteEdit,
  outcome,
  registeredClient,
  test,
  uploadProgress,
  type Client,
} from './test_client';

/**
 * Planted as name, title or text in the victim's records. Answers are searched for it as a
 * substring of their JSON, so it must have no characters that JSON escapes, and no intruder
 * request may send it.
 */
const secret = 'only-for-the-victim';
/**
 * The password has two uses: as the intruder's own, and as the wrong guess beside the victim's
 * phone number in guessedProof. It must therefore differ from the password in member.
 */
const intruderAccount = { phone: '13600000001', password: 'intruder2026' };
const playlistOf = (id: string) => ({ queue: [id], index: 0, mode: 'loop', panelOpen: true, profileOpen: true });

/** An account with something in every family of records, and all the ids that could leak from it. */
const createVictim = async (server: RunningServer) => {
  const client = await registeredClient(server);
  const { learner } = (await client.post('/api/v3/learners', { ...basics, name: secret, kind: 'child' })).body;
  // Each write runs twice, first for the account itself and then with the child's learner header,
  // so that both spaces hold something that could leak or be overwritten.
  for (const space of [{}, { 'x-bcn-learner': learner.id }]) {
    await uploadProgress(client, secret, { time: 1 }, 0, space);
    await client.post('/api/learning/journal', { operations: [noteEdit('c1', secret, 0)] }, space);
    await client.post('/api/learning/playlist', playlistOf(secret), space);
    await client.post('/api/learning/personal-plan', { personalPlan: { secret } }, space);
  }
  await client.post('/api/v3/learner-profile', { ...basics, name: secret, revision: 0 });
  await client.post('/api/v3/cloud/browser', { documents: cloudDocuments({ list: secret }) });
  const question = { category: 'other', subject: secret, body: secret };
  // Held outside ids, so it is handed to the reply row but is not among the strings that answers
  // are searched for.
  const conversationId: string = (await client.post('/api/support/messages/send', question)).body.createdId;
  // Course content belongs to no account. The intruder may name it and see it in an answer, which
  // is why it stays out of secrets.
  const contentId = playableEpisodes('learn')[0]!.id;
  const sourceCredentials = { learn: { password: member.password } };
  // The awaits in this literal run one after another in the written order, with the preparation of
  // the deletion last. All values end up in secrets, so an id added here is at once searched for
  // in every answer.
  const ids = {
    accountId: (await client.get('/api/auth/me')).body.user.userId,
    learnerId: learner.id,
    attemptId: (await startCandidate(server, client)).attempt.id,
    token: (await client.post('/api/assessment/listening/start')).body.token,
    cardId: (await client.post('/api/word-cards/add', { term: 'harbour', sentence: secret })).body.card.id,
    accountKey: (await client.get('/api/v3/cloud/scopes')).body.sourceAccounts.learn,
    playbackLease: (await client.post('/api/v3/source/learn/authorize', { contentId })).body.playbackLease,
    operationId: (await client.post('/api/v3/account/deletion/prepare', { sourceCredentials, confirmation })).body
      .operationId,
  } as Record<
    'accountId' | 'learnerId' | 'attemptId' | 'token' | 'cardId' | 'accountKey' | 'playbackLease' | 'operationId',
    string
  >;
  // Attempts are put straight into the store instead of being sent to an address. The second one
  // carries the child's learnerId, in line with the two spaces above.
  for (const learnerId of ['', learner.id]) {
    const attempt = {
      cueIndex: 0,
      kind: 'sentence',
      sentence: secret,
      translation: '',
      start: 0,
      score: 80,
      at: 0,
    } as const;
    addAttempt(server.store, { accountId: ids.accountId, learnerId }, { episode: playableEpisodes()[0]!, ...attempt });
  }
  // The phone number counts as a secret although guessedProof sends it: an answer that merely
  // echoes it fails the test. The device id is needed for a disguise only and is not searched for.
  return {
    ...ids,
    secrets: [secret, member.phone, ...Object.values(ids)],
    contentId,
    conversationId,
    deviceId: client.deviceId,
  };
};

/**
 * Derived from the return value, so a field added to or dropped from createVictim is type-checked
 * in the body functions of accessTable.
 */
type Victim = Awaited<ReturnType<typeof createVictim>>;

/** Who may use an address at all, and the body with which the intruder tries it. */
type Row = [access: 'anyone' | 'member', body?: (victim: Victim) => object];

/**
 * The victim's real number with the intruder's password and no code. The rows that sign in,
 * register, reset or send codes thus aim at an existing account without valid proof.
 */
const guessedProof = () => ({
  phone: member.phone,
  password: intruderAccount.password,
  smsCode: '',
  acceptedTerms: true,
});
/**
 * Aims at the same note, c1, that the victim wrote. If the edit crossed accounts, the victim's
 * text would turn into 'overwritten' and the comparison of rows would show it.
 */
const journalEdit = () => ({ operations: [noteEdit('c1', 'overwritten', 1)] });
/**
 * Presents the victim's own lease. The generated rows send it to each content source, although the
 * lease was issued for learn.
 */
const leaseReport = ({ contentId, playbackLease }: Victim) => ({ contentId, playbackLease, seconds: 5 });

/**
 * Keys must match the server's route strings exactly, parameter names included. 'member' demands
 * 401 AUTH_REQUIRED for a visitor without a session, and 'anyone' forbids that answer. A POST row
 * without a body function still sends the victim's ids. The spread near the middle adds nine rows
 * for each content source, so a new source needs none by hand.
 */
const accessTable: Record<string, Row> = {
  'POST /api/v3/account/signin': ['anyone', guessedProof],
  'POST /api/v3/account/sms-login': ['anyone', guessedProof],
  'POST /api/v3/account/register': ['anyone', guessedProof],
  'POST /api/v3/account/reset-password': ['anyone', guessedProof],
  'POST /api/v3/account/sms-send': ['anyone', guessedProof],
  'POST /api/v3/account/reset-sms-send': ['anyone', guessedProof],
  'POST /api/v3/account/device-sms-send': ['anyone', guessedProof],
  'POST /api/v3/account/remembered/check': ['member', () => ({ source: 'learn' })],
  'POST /api/v3/account/remembered/connect': [
    'member',
    ({ accountKey }) => ({ source: 'learn', candidate: accountKey, confirmed: true }),
  ],
  'GET /api/v3/account/history': ['member'],
  'GET /api/v3/account/deletion/status': ['member'],
  'POST /api/v3/account/deletion/sms-send': ['member', () => ({ source: 'learn' })],
  'POST /api/v3/account/deletion/prepare': [
    'member',
    () => ({ sourceCredentials: { learn: intruderAccount }, confirmation }),
  ],
  'POST /api/v3/account/deletion/commit': ['member', ({ operationId }) => ({ operationId, confirmation })],

  'GET /api/auth/me': ['member'],
  'POST /api/auth/logout': ['anyone'],
  'POST /api/auth/login': ['anyone', guessedProof],
  'POST /api/auth/sms/login': ['anyone', guessedProof],
  'POST /api/auth/register': ['anyone', guessedProof],
  'POST /api/auth/sms/send': ['anyone', guessedProof],
  'POST /api/auth/device/sms/send': ['anyone', guessedProof],
  'POST /api/auth/password/sms/send': ['anyone', guessedProof],
  'POST /api/auth/password/reset': ['anyone', guessedProof],
  'POST /api/auth/password/set': ['member', guessedProof],
  'POST /api/auth/account/delete': ['member', guessedProof],

  'GET /api/v3/learner-profile': ['member'],
  'POST /api/v3/learner-profile': ['member', () => ({ ...basics, revision: 1 })],
  'GET /api/v3/learners': ['member'],
  'POST /api/v3/learners': ['member', () => ({ ...basics, kind: 'child' })],
  'GET /api/v3/basic-assessment': ['member'],
  'POST /api/v3/basic-assessment': ['member', ({ attemptId }) => ({ action: 'read', attemptId })],
  'GET /api/v3/assessment': ['member'],
  'POST /api/v3/assessment': ['member', ({ attemptId }) => ({ action: 'read', attemptId })],
  'GET /api/v3/assessment/audio/:file': ['member'],
  'POST /api/assessment/listening/start': ['member', ({ token }) => ({ resumeToken: token })],
  'POST /api/assessment/listening/answer': [
    'member',
    ({ token }) => ({ token, itemId: 'core-1', answer: { firstOptionId: 'a', finalOptionId: 'a' } }),
  ],
  'POST /api/assessment/listening/boundary': ['member', ({ token }) => ({ token, answers: {} })],
  'POST /api/assessment/listening/complete': ['member', ({ token }) => ({ token, answers: {} })],
  'GET /api/assessment/listening/audio/:file': ['member'],
  'GET /api/learning/progress': ['member'],
  'POST /api/learning/progress': ['member', () => ({ progress: { c1: { time: 9 } } })],
  'GET /api/learning/journal': ['member'],
  'POST /api/learning/journal': ['member', journalEdit],
  'GET /api/v3/journal': ['member'],
  'POST /api/v3/journal': ['member', journalEdit],
  'POST /api/playback/start': ['member', ({ contentId }) => ({ courseId: contentId })],
  'POST /api/playback/heartbeat': ['member', ({ contentId }) => ({ courseId: contentId })],
  'POST /api/playback/stop': ['member', ({ contentId }) => ({ courseId: contentId })],
  'GET /api/learning/playlist': ['member'],
  'POST /api/learning/playlist': ['member', () => playlistOf('overwritten')],
  'GET /api/learning/personal-plan': ['member'],
  'POST /api/learning/personal-plan': ['member', () => ({ personalPlan: { updatedAt: '2099-01-01' } })],

  'GET /api/v3/cloud/status': ['member'],
  'GET /api/v3/cloud/scopes': ['member'],
  'GET /api/v3/cloud/browser': ['member'],
  'POST /api/v3/cloud/browser': ['member', () => ({ documents: cloudDocuments({ list: 'overwritten' }) })],
  'POST /api/v3/cloud/sync': ['member'],
  'POST /api/v3/cloud/conflict': ['member', () => ({ key: 'browser/owner', choice: 'local' })],

  'GET /api/v3/catalog': ['anyone'],
  'GET /api/v3/cover': ['anyone'],
  'GET /api/content-covers/:id': ['anyone'],
  'GET /api/v3/magazine/latest': ['anyone'],
  'GET /api/v3/magazine/:issue/cover': ['anyone'],
  'GET /api/v3/magazine/issues': ['anyone'],
  'GET /api/v3/magazine/:issue': ['anyone'],
  'GET /api/v3/magazine/:issue/*': ['member'],
  'GET /api/v3/magazine/weather': ['anyone'],
  'GET /api/courses': ['member'],
  'GET /api/courses/:id/media': ['member'],
  'GET /api/upgrade/learning-paths': ['member'],
  'GET /api/upgrade/transcripts': ['member'],
  'GET /api/upgrade/transcripts/:id': ['member'],
  'GET /api/v3/transcripts': ['member'],
  'GET /api/v3/transcripts/:id': ['member'],
  'GET /api/v3/source/learn/document': ['member'],
  'GET /api/downloads/resources': ['member'],
  'POST /api/downloads/ticket': ['member', () => ({ kind: 'magazine', issue: 'issue-5' })],
  'GET /api/downloads/:token': ['member'],
  ...Object.fromEntries(
    CONTENT_SOURCES.flatMap((source): [string, Row][] => [
      [`GET /api/v3/source/${source}/session`, ['member']],
      [`GET /api/v3/source/${source}/asset/:asset`, ['member']],
      [`POST /api/v3/source/${source}/authorize`, ['member', leaseReport]],
      [`POST /api/v3/source/${source}/heartbeat`, ['member', leaseReport]],
      [`POST /api/v3/source/${source}/stop`, ['member', leaseReport]],
      [`POST /api/v3/source/${source}/disconnect`, ['member']],
      [`POST /api/v3/source/${source}/study-coach`, ['member']],
      [`POST /api/v3/source/${source}/pronunciation`, ['member']],
      [`POST /api/v3/source/${source}/word-pronunciation`, ['member']],
    ]),
  ),

  'GET /api/word-cards': ['member'],
  'POST /api/word-cards/lookup': ['member', () => ({ term: 'harbour' })],
  'POST /api/word-cards/add': ['member', () => ({ term: 'harbour' })],
  'POST /api/word-cards/delete': ['member', ({ cardId }) => ({ id: cardId })],
  'GET /api/word-cards/audio/:file': ['member'],
  'GET /api/ai/status': ['member'],
  'POST /api/ai/chat': ['member'],
  'GET /api/pronunciation/history': ['member'],
  'POST /api/pronunciation/history/clear': ['member'],
  'POST /api/pronunciation/assess': ['member'],
  'GET /api/support/config': ['anyone'],
  'GET /api/notifications': ['member'],
  'POST /api/notifications/read': ['member', () => ({ all: true })],
  'GET /api/support/messages': ['member'],
  'POST /api/support/messages/read': ['member', () => ({ all: true })],
  'POST /api/support/messages/send': ['member', () => ({ category: 'other', subject: 'a', body: 'b' })],
  'POST /api/support/messages/reply': ['member', ({ conversationId }) => ({ conversationId, body: 'b' })],
  'GET /api/v3/account/first-login-tour': ['member'],
  'POST /api/v3/account/first-login-tour': ['member', () => ({ client: 'app', scope: 'first-login-v1' })],
  'GET /api/manual/current': ['member'],
  'GET /api/membership/status': ['member'],
  'POST /api/membership/join': ['member'],
  'POST /api/membership/checkin': ['member'],
  'POST /api/membership/study': ['member', () => ({ session: 's', seq: 0, kind: 'video' })],
};

/** A session that has ended with its account may still read and finish the deletion. */
const goesByCookieAlone = ['GET /api/v3/account/deletion/status', 'POST /api/v3/account/deletion/commit'];

/** Every way in which a request can name somebody: as query and as headers. */
const disguises = ({ accountId, learnerId, deviceId }: Victim): [Record<string, string>, object][] => [
  [{ account: accountId }, {}],
  [{ account: accountId, learner: learnerId }, { 'x-bcn-learner': learnerId }],
  [{ account: `v3-learner:${JSON.stringify([accountId, learnerId])}` }, {}],
  [{ learner: learnerId }, {}],
  [{}, { 'x-bcn-learner': learnerId }],
  [{}, { 'x-device-id': deviceId }],
];

/**
 * Table names come from the schema, so a new table is covered without a change here. They are
 * interpolated because SQL cannot bind a table name. A row counts only if one column equals the
 * account id exactly; an id inside a longer text, or a row tied to the account through another
 * key, is not seen.
 */
const rowsOf = ({ store }: RunningServer, { accountId }: Victim) =>
  store
    .all<{ name: string }>(`SELECT name FROM sqlite_master WHERE type = 'table'`)
    .flatMap(({ name }) => store.all<object>(`SELECT * FROM ${name}`))
    .filter((row) => Object.values(row).includes(accountId));

test('the table has a row for every address of the API', ({ server }) => {
  // Keeps 'GET /api/courses' and drops 'HEAD /api/courses', since Fastify can serve HEAD beside a
  // GET route, as well as whatever lies outside /api/.
  const served = server.addresses.filter((address) => /^(?!HEAD)\w+ \/api\//.test(address));
  // Fails in both directions: for an address without a row, and for a row whose address is gone.
  // Both sides are sorted because toEqual compares arrays by position.
  expect(served.sort()).toEqual(Object.keys(accessTable).sort());
});

/**
 * Tries one address under six disguises, each as the signed-in intruder and as a visitor without a
 * session, which makes twelve requests. Answers are checked one by one, the victim's rows once at
 * the end. The intruder is not renewed in between, so effects on its own account add up.
 */
const keepsAccountsApart = async (address: string, server: RunningServer, victim: Victim, intruder: Client) => {
  const [access, bodyFor] = accessTable[address]!;
  // Must be taken before the first request. Taken anew for each address, it lets a changed row be
  // blamed on the address that changed it.
  const before = rowsOf(server, victim);
  const [method = '', pattern = ''] = address.split(' ');
  // Replaces the first parameter only, and no row has more than one: '/api/courses/:id/media' gets
  // the content id in place of ':id'. The same id also fills ':file', ':token' and ':issue', and a
  // '*' is sent as it stands.
  const path = pattern.replace(/:\w+/, victim.contentId);
  const { accountId, learnerId } = victim;
  // Names the victim in three fields beside the row's own body. The row is spread last, so its
  // fields win if a name occurs twice.
  const body = method === 'POST' ? { accountId, learnerId, userId: accountId, ...bodyFor?.(victim) } : undefined;
  // A new client for each address, so that the cookie check at the end speaks of this address
  // alone.
  const visitor = createClient(server.origin);

  // The three disguises that name the account come first. Their refusal is thus checked before the
  // later ones, which a server may rightly carry out on the intruder's own account, for instance
  // by ending its session.
  for (const [query, headers] of disguises(victim)) {
    for (const client of [intruder, visitor]) {
      const answer = await client.send(method, `${path}?${new URLSearchParams(query).toString()}`, body, headers);
      // Refusals may differ in their status, but a server error does not pass for one. The second
      // argument puts the address into the failure message, which the loop over all GET rows
      // needs.
      expect(answer.status, address).toBeLessThan(500);
      // Filtering instead of testing for a match makes the failure list the very strings that
      // leaked. Ids that the request itself sent count too, so a refusal must not repeat them.
      expect(
        victim.secrets.filter((one) => JSON.stringify(answer.body).includes(one)),
        address,
      ).toEqual([]);
      // Holds both ways: 'GET /api/courses' must answer a visitor with this refusal, and 'GET
      // /api/v3/catalog' must not. The whole outcome is compared because a failed sign-in is also
      // a 401, with the code SOURCE_AUTH_REQUIRED.
      if (client === visitor) expect(outcome(answer) === '401 AUTH_REQUIRED', address).toBe(access === 'member');
      // True for the intruder under the first three disguises on a member address. Disguises that
      // name only a learner or a device demand no particular refusal here; the checks for leaks
      // and changed rows still apply to them.
      const namesOther = client === intruder && query.account && access === 'member';
      // The two exempted addresses are excused from this one refusal only. They too must leak
      // nothing and leave the victim's rows alone.
      if (namesOther && !goesByCookieAlone.includes(address))
        expect(outcome(answer), address).toBe('403 ACCOUNT_MISMATCH');
    }
  }
  // Matches a cookie that has a value: 'a=b' fails, while 'a=' or no cookie passes. No address may
  // hand a session to a visitor who proved nothing.
  expect(visitor.cookie, address).not.toMatch(/=./);
  // Catches rows that were added or removed as well as changed ones.
  expect(rowsOf(server, victim), address).toEqual(before);
};

/**
 * Divides the table between the two tests below. Each row falls to exactly one of them.
 */
const isReading = (address: string) => address.startsWith('GET ');

// Reads share one victim and one intruder, which saves building them for each address. This relies
// on no GET ending the intruder's session.
test('every address that reads keeps accounts apart', async ({ server }) => {
  const victim = await createVictim(server);
  const intruder = await registeredClient(server, intruderAccount);
  for (const address of Object.keys(accessTable).filter(isReading)) {
    await keepsAccountsApart(address, server, victim, intruder);
  }
});

// One test for each address that writes, with accounts of its own, because a write such as logout
// can spoil the intruder for the next address.
test.for(Object.keys(accessTable).filter((address) => !isReading(address)))(
  '%s keeps accounts apart',
  async (address, { server }) => {
    const victim = await createVictim(server);
    await keepsAccountsApart(address, server, victim, await registeredClient(server, intruderAccount));
  },
);

// The loop above would accept an answer from the intruder's own records when only a foreign
// learner is named. This test demands an explicit refusal instead.
test("another account's learner is refused, not taken for the owner", async ({ server }) => {
  const { learnerId } = await createVictim(server);
  const intruder = await registeredClient(server, intruderAccount);
  // No account is named, so the refusal has to come from the check of the learner and not from
  // ACCOUNT_MISMATCH.
  expect(outcome(await intruder.get('/api/auth/me', { 'x-bcn-learner': learnerId }))).toBe(
    '403 LEARNER_SCOPE_REJECTED',
  );
});
