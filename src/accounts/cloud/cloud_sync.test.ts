// The devices of one account, against the real server. Answers get lost on the way.

import { expect } from 'vitest';
import { OFFER, openDevice, type Send } from '../../../server/accounts/test_devices';
import type { RunningServer } from '../../../server/start';
import { test } from '../../../server/test_client';
import { learningOwnerId } from '../../core/session/learner_scope';
import { storedKeys } from '../../core/storage/storage';
import type { MirroredFamily } from '../../core/storage/storage_keys';
import { DAY } from '../../core/values/beijing_days';
import { asRecord, asTexts, parseJson } from '../../core/values/outside';
import { shortenStoredEvents } from '../../study/model/older_events';
import { journalCacheKey } from '../journal/journal_cache';
import { journalKey } from '../journal/journal_rules';
import { learnerAddress, readLearners } from '../profile/learner_profile';
import { nameSubjects } from './conflict_subjects';
import type { DocumentSet } from './cloud_documents';
import { documentId } from './cloud_keys';
import { syncCloudLearningBrowser } from './cloud_sync';
import { sharedVersions } from './shared_versions';

/**
 * LIST is the record most tests quarrel over. As a plain array, changed on both devices, it cannot
 * be merged without a question; as an object with `saved` and `queue` it can, as the table of
 * merges further down shows.
 */
const [LIST, STUDY, DAYS] = ['bcnBedtimeV1', 'bcnCourseStudyV1', 'bcnStudyDaysV1'];

/**
 * Each request is named by its method and path, the form in which `loseAnswer` gets it. FINISH is
 * what `finish` asks in a run, and DOCUMENTS is what `documents` asks right after it.
 */
const FINISH = 'POST /api/v3/cloud/sync';
const DOCUMENTS = 'GET /api/v3/cloud/browser';

/**
 * The text sits under entry 0, so two different notes compete for the same entry. Tests that need
 * entries beside each other write `thinking` out in full.
 */
const note = (text: string) => ({ thinking: { 0: text } });

/** Both hold the same list and the same note. */
const openTwo = async (server: RunningServer) => {
  const [phone, tablet] = [await openDevice(server), await openDevice(server)];
  phone.save(LIST, ['1']);
  phone.save(STUDY, note('old'));
  // The order matters: the phone's run puts both records into the cloud, and only then can the
  // tablet take them. From here on both devices know a version in common, so a later change can be
  // told apart as the work of one side or of both.
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  return { phone, tablet };
};

test.for([
  ['local', ['phone']],
  ['remote', ['tablet']],
] as const)('only the record that both have changed is asked about: %s', async ([choice, list], { server }) => {
  const { phone, tablet } = await openTwo(server);
  phone.save(LIST, ['phone']);
  phone.save(STUDY, note('newer'));
  tablet.save(LIST, ['tablet']);
  tablet.save('bcnWordSessionV1', { id: 'set' });
  // The tablet goes first, so that the phone is the one to meet a foreign list. `sync` gives the
  // kinds in question, here LIST alone: the note was changed by the phone only, and the word
  // session is new from the tablet, so neither needs an answer.
  expect([await tablet.sync(), await phone.sync()]).toEqual(['synced', [LIST]]);
  // While the question is open, the phone's list is not noted as shared, so it still counts as
  // unsent. The choice has to settle that too.
  expect(phone.hasUnsentWork()).toBe(true);
  expect([await phone.choose(LIST, choice), phone.hasUnsentWork()]).toEqual(['synced', false]);
  expect(await tablet.sync()).toBe('synced');
  for (const device of [phone, tablet]) {
    expect([device.read(LIST), device.read(STUDY)]).toEqual([list, note('newer')]);
    expect(device.read('bcnWordSessionV1')).toEqual({ id: 'set' });
  }
});

// Each run finishes and reads twice: before its offer, and after.
test.for([
  [OFFER, 1],
  [FINISH, 2],
  [DOCUMENTS, 2],
] as const)('newer work on a device whose last run lost %s outlasts a choice', async ([request, count], { server }) => {
  const { phone, tablet } = await openTwo(server);
  phone.save(STUDY, note('sent'));
  // In each of the three cases the offer has reached the server before the run breaks off. The
  // cloud then holds 'sent', but the phone has not yet read it back and noted it as shared.
  await phone.loseAnswer(request, count);
  phone.save(LIST, ['phone']);
  tablet.save(LIST, ['tablet']);
  expect([await tablet.sync(), tablet.read(STUDY)]).toEqual(['synced', note('sent')]);
  phone.save(STUDY, note('newer'));
  // `run` notes an offer before it sends it, so this run knows 'sent' in the cloud as the phone's
  // own and shares it first. 'newer' is then a change by the phone alone. Without that note, STUDY
  // would be asked about as well.
  expect(await phone.sync()).toEqual([LIST]);
  expect([await phone.choose(LIST, 'remote'), await tablet.sync()]).toEqual(['synced', 'synced']);
  for (const device of [phone, tablet]) {
    expect([device.read(LIST), device.read(STUDY)]).toEqual([['tablet'], note('newer')]);
  }
});

test('a record that went on elsewhere after a lost answer is asked about by its name', async ({ server }) => {
  const { phone, tablet } = await openTwo(server);
  phone.save(STUDY, note('sent'));
  await phone.loseAnswer(FINISH, 2);
  await tablet.sync();
  phone.save(LIST, ['phone']);
  tablet.save(LIST, ['tablet']);
  tablet.save(STUDY, note('sent, and worked on'));
  await tablet.sync();
  // The cloud's note is no longer the text that the phone offered, so it cannot pass for the
  // phone's own offer. The phone's 'sent' was never confirmed either, which leaves two versions
  // with unknown changes. The order of the two questions is left open.
  expect(await phone.sync()).toEqual(expect.arrayContaining([LIST, STUDY]));
  // Choosing for one record starts another run, which still finds the other record undecided and
  // names it. A choice for the list must not decide the note along with it.
  expect(await phone.choose(LIST, 'local')).toEqual([STUDY]);
  expect([await phone.choose(STUDY, 'remote'), await tablet.sync()]).toEqual(['synced', 'synced']);
  for (const device of [phone, tablet]) {
    expect([device.read(LIST), device.read(STUDY)]).toEqual([['phone'], note('sent, and worked on')]);
  }
});

test.for([
  ['local', 'phone'],
  ['remote', 'tablet'],
] as const)('a choice decides only what is in question within a record: %s', async ([choice, text], { server }) => {
  const { phone, tablet } = await openTwo(server);
  phone.save(STUDY, { thinking: { 0: 'phone', 1: 'of the phone alone' } });
  tablet.save(STUDY, { thinking: { 0: 'tablet', 2: 'of the tablet alone' } });
  expect([await tablet.sync(), await phone.sync()]).toEqual(['synced', [STUDY]]);
  expect([await phone.choose(STUDY, choice), await tablet.sync()]).toEqual(['synced', 'synced']);
  // Entry 0 is the only clash and follows the choice. Entries 1 and 2 were each written by one
  // device, so they survive either way: choosing 'local' does not drop the tablet's entry 2, nor
  // does 'remote' drop the phone's entry 1.
  const thinking = { 0: text, 1: 'of the phone alone', 2: 'of the tablet alone' };
  for (const device of [phone, tablet]) expect(device.read(STUDY)).toEqual({ thinking });
});

test('an entry that only one device has changed since is not asked about, though both have changed others', async ({
  server,
}) => {
  const { phone, tablet } = await openTwo(server);
  // This gives all three entries a common version. Afterwards entry 0 changes on the phone only,
  // entry 1 on the tablet only, and entry 2 on both. Just entry 2 is a clash, and 'remote' on the
  // tablet takes the phone's text for it.
  phone.save(STUDY, { thinking: { 0: 'one', 1: 'two', 2: 'three' } });
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  phone.save(STUDY, { thinking: { 0: 'one, and more', 1: 'two', 2: 'of the phone' } });
  tablet.save(STUDY, { thinking: { 0: 'one', 1: 'two, and more', 2: 'of the tablet' } });
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', [STUDY]]);
  expect([await tablet.choose(STUDY, 'remote'), await phone.sync()]).toEqual(['synced', 'synced']);
  const thinking = { 0: 'one, and more', 1: 'two, and more', 2: 'of the phone' };
  for (const device of [phone, tablet]) expect(device.read(STUDY)).toEqual({ thinking });
});

test("a question about a child's answer names the child and the episode", async ({ server }) => {
  const { api, account } = await openDevice(server);
  const child = readLearners((await api(`/api/v3/learners?account=${account}`)).learners)[0]!;
  const mine = { kind: STUDY, scope: child.id, tail: JSON.stringify([child.id, 'news-harbour-lights', '', false]) };
  // The conflict is put together by hand, since naming needs no run before it: the child is found
  // through `scope` and the learners of the account, and the episode through the course in `tail`.
  const conflict = { mine: { ...mine, value: note('mine') }, theirs: { ...mine, value: note('theirs') }, clashes: [] };
  const cloud = { account, learners: [child.id], sourceAccounts: {} };
  expect(await nameSubjects([{ ...conflict, cloud }], api, account)).toMatchObject([
    { subject: '朵朵 · 风暴过后，港口重新亮灯' },
  ]);
});

test('a choice holds only for the versions that were shown', async ({ server }) => {
  const { phone, tablet } = await openTwo(server);
  phone.save(LIST, ['phone']);
  tablet.save(LIST, ['tablet']);
  expect([await tablet.sync(), await phone.sync()]).toEqual(['synced', [LIST]]);
  // The phone's question showed ['tablet'], and the cloud moves on before the answer. `settle`
  // notes only the version shown as shared, so the next run finds a cloud list the phone has not
  // seen beside its own unsent one, and asks again instead of overwriting 'and more'.
  tablet.save(LIST, ['tablet', 'and more']);
  await tablet.sync();
  expect(await phone.choose(LIST, 'local')).toEqual([LIST]);
});

test('an offer that arrives once more, after a later one, takes nothing back', async ({ server }) => {
  const { phone, tablet } = await openTwo(server);
  phone.save(LIST, ['2']);
  await phone.loseAnswer(OFFER, 1);
  phone.save(LIST, ['3']);
  await phone.sync();
  // The first offer, with ['2'], comes in again after ['3'] has been stored. If it counted as new,
  // both devices would end with ['2'].
  await phone.repeatOffer();
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  expect([phone.read(LIST), tablet.read(LIST)]).toEqual([['3'], ['3']]);
});

const plan = (work: object) => ({
  courseIds: ['c1'],
  work: { c1: work },
  recommendations: { assignments: { c1: {} } },
});
/**
 * Looks at words are dated from the present, because those a day old are expected to leave the
 * cloud and could not show how a merge works.
 */
const now = Date.now();
const [early, late] = ['2026-03-01T08:00:00Z', '2026-03-02T08:00:00Z'];
const visit = (courseId: string, updatedAt: string) => ({ courseId, panel: 'transcript', updatedAt });
const steps = (courseId: string) => ({ [courseId]: { steps: { listen: true } } });

// Each row has the kind, the phone's value, the tablet's value and the merged one. Per word the
// later look wins: `loaf` at now - 300 and now - 200 gives now - 200. Cues and practice events are
// joined and put in order of time, so the cue at 3 comes before the one at 5. Lists are joined
// without duplicates. Days are in text order, which puts '2026-3-9' after '2026-3-11'. A word set
// is not mixed: the tablet's stands whole.
test.for([
  [
    'bcnWordExposureV1',
    { loaf: now - 300, nap: now - 100 },
    { loaf: now - 200, kite: now - 400 },
    { loaf: now - 200, nap: now - 100, kite: now - 400 },
  ],
  [
    'bcnWordSeenCuesV1',
    [{ courseId: 'c1', start: 1, at: 5 }],
    [{ courseId: 'c1', start: 2, at: 3 }],
    [
      { courseId: 'c1', start: 2, at: 3 },
      { courseId: 'c1', start: 1, at: 5 },
    ],
  ],
  [
    LIST,
    { saved: ['s1'], queue: ['q1', 'q2'], current: 'q2' },
    { saved: ['s2'], queue: ['q1', 'q3'], current: 'q3' },
    { saved: ['s1', 's2'], queue: ['q1', 'q2', 'q3'] },
  ],
  ['bcnWordWorkshopV2', { id: 'set of the phone' }, { id: 'set of the tablet' }, { id: 'set of the tablet' }],
  ['bcnStudyDaysV1', ['2026-3-10', '2026-3-9'], ['2026-3-11', '2026-3-10'], ['2026-3-10', '2026-3-11', '2026-3-9']],
  ['bcnActionPlanV1', plan({ done: { t1: true } }), plan({ opened: { t1: early } }), plan({ done: { t1: true } })],
  [
    'bcnActionPlanV1',
    plan({ done: { t1: true } }),
    plan({ done: { t2: true }, notes: { t1: 'note' } }),
    plan({ done: { t1: true, t2: true }, notes: { t1: 'note' } }),
  ],
  [
    'bcnCourseStudyV1',
    { answers: { q1: 'a' }, practiceEvents: [{ kind: 'listen', at: late }], readingIndex: 1 },
    { answers: { q2: 'b' }, practiceEvents: [{ kind: 'read', at: early }], readingIndex: 2 },
    {
      answers: { q1: 'a', q2: 'b' },
      practiceEvents: [
        { kind: 'read', at: early },
        { kind: 'listen', at: late },
      ],
    },
  ],
] as const)(
  'a %s of two devices becomes one without a question',
  async ([kind, ofPhone, ofTablet, both], { server }) => {
    const [phone, tablet] = [await openDevice(server), await openDevice(server)];
    phone.save(kind, ofPhone);
    tablet.save(kind, ofTablet);
    // The phone needs its second run: the first only puts its value into the cloud, the tablet
    // then merges and offers the result, and the phone has still to fetch it.
    expect([await phone.sync(), await tablet.sync(), await phone.sync()]).toEqual(['synced', 'synced', 'synced']);
    // Members that a row leaves out of its last value, such as `current` or `readingIndex`, are
    // not compared, so nothing is claimed about which device's position remains.
    for (const device of [phone, tablet]) expect(device.read(kind)).toMatchObject(both);
    expect([phone.hasUnsentWork(), tablet.hasUnsentWork()]).toEqual([false, false]);
  },
);

test("yesterday's looks at words, which the device has dropped, leave the cloud, and are no records of another device", async ({
  server,
}) => {
  const phone = await openDevice(server);
  const looks = 'bcnWordExposureV1';
  for (const shown of [{ loaf: now - DAY }, { nap: now }]) {
    phone.save(looks, shown);
    // The second round is the one that counts: the cloud still has `loaf` from the first, and a
    // plain union would write it back to the phone.
    expect([await phone.sync(), phone.read(looks)]).toEqual(['synced', shown]);
  }
  const { documents } = await phone.api('/api/v3/cloud/browser');
  expect(Object.values(asRecord(documents)).map((document) => asRecord(document).value)).toEqual([{ nap: now }]);
});

test('events that an older script has stored are shortened without a change by the learner', async ({ server }) => {
  const [phone, tablet] = [await openDevice(server), await openDevice(server)];
  const replay = { kind: 'replay', cueKey: 'cue:%5B1000%2C3000%2C%22Bees%20dance.%22%5D', at: early };
  const older = { ...note('old'), choiceAnswers: { q1: { selected: 1 } }, practiceEvents: [replay] };
  const document = { kind: STUDY, scope: 'owner', tail: JSON.stringify(['self', 'c1', '', false]), value: older };
  // `OFFER.slice(5)` drops 'POST ' and leaves the path. The document goes to the server directly,
  // without a run, so the cloud holds the events in their long form.
  await phone.api(`${OFFER.slice(5)}?account=${phone.account}`, { documents: { [documentId(document)]: document } });
  for (const { account, storage, save } of [phone, tablet]) {
    save(STUDY, older);
    // This puts the device in the state after an earlier run: the long version is in its storage
    // and known as shared.
    sharedVersions(storage, account).share([document]);
  }
  const newer = { ...note(''), choiceAnswers: { q1: { selected: 2 } } };
  tablet.save(STUDY, { ...older, ...newer });
  for (const { storage } of [phone, tablet]) shortenStoredEvents(storage);
  // Shortening rewrites the stored text, yet must not look like the learner's work. The phone
  // therefore has nothing to send, and the tablet only its new answer and its emptied note.
  // Otherwise both would have changed the same record, and a question would follow.
  expect([phone.hasUnsentWork(), tablet.hasUnsentWork()]).toEqual([false, true]);
  expect([await tablet.sync(), await phone.sync()]).toEqual(['synced', 'synced']);
  for (const device of [phone, tablet]) {
    // The emptied note stays empty, so clearing a text counts as a change like others. The event
    // keeps its kind and a cue key, but no longer its time.
    expect(device.read(STUDY)).toEqual({ ...newer, practiceEvents: [{ kind: 'replay', cueKey: expect.any(String) }] });
  }
});

test('two courses studied on two devices leave nothing to choose', async ({ server }) => {
  const { phone, tablet } = await openTwo(server);
  const snapshot = 'quillonAccountStateV1';
  phone.save(snapshot, { learningMethods: steps('c1'), documentHistory: [visit('c1', early)] });
  tablet.save(snapshot, { learningMethods: steps('c2'), documentHistory: [visit('c2', late)] });
  expect([await phone.sync(), await tablet.sync(), await phone.sync()]).toEqual(['synced', 'synced', 'synced']);
  // The history is joined with the latest visit first. `learningMethods` is not: each device keeps
  // the steps it wrote itself, and the exact comparison shows that the other's course has not been
  // added.
  const documentHistory = [visit('c2', late), visit('c1', early)];
  expect(phone.read(snapshot)).toEqual({ learningMethods: steps('c1'), documentHistory });
  expect(tablet.read(snapshot)).toEqual({ learningMethods: steps('c2'), documentHistory });
});

test('a plan that the app has filled on two devices becomes the same, and stays so when one adds to it', async ({
  server,
}) => {
  const { phone, tablet } = await openTwo(server);
  const plan = 'bcnActionPlanV1';
  const filled = (...courseIds: string[]) => ({
    courseIds,
    recommendations: { assignments: Object.fromEntries(courseIds.map((id) => [id, {}])) },
  });
  phone.save(plan, filled('a', 'b'));
  await phone.sync();
  tablet.save(plan, filled('b', 'c'));
  expect([await tablet.sync(), await phone.sync()]).toEqual(['synced', 'synced']);
  // Neither plan holds work, so the phone's, which was in the cloud first, stands on both, and the
  // tablet's 'c' is not joined to it. Once the plan is shared, adding 'c' is a change by one
  // device and does reach the other.
  for (const device of [phone, tablet]) expect(device.read(plan)).toMatchObject({ courseIds: ['a', 'b'] });
  tablet.save(plan, filled('a', 'b', 'c'));
  expect([await tablet.sync(), await phone.sync()]).toEqual(['synced', 'synced']);
  expect(phone.read(plan)).toMatchObject({ courseIds: ['a', 'b', 'c'] });
});

test('a note that was written in turn on two devices is in the journal, and nobody is asked about its copies', async ({
  server,
}) => {
  const { phone, tablet } = await openTwo(server);
  const lesson = 'qlwLessonWorkV1';
  phone.save(lesson, { notes: { 0: 'one' } });
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  tablet.save(lesson, { notes: { 0: 'one two' } });
  expect([await tablet.sync(), tablet.hasUnsentWork()]).toEqual(['synced', false]);
  // The phone has not yet fetched 'one two', so both devices have changed entry 0 since their
  // common version. In a STUDY record that would be a question; here the run ends without one, and
  // the phone keeps its longer text.
  phone.save(lesson, { notes: { 0: 'one two three' } });
  expect([await phone.sync(), phone.read(lesson)]).toEqual(['synced', { notes: { 0: 'one two three' } }]);
});

test('of notes the cloud keeps only those that the journal lacks, since an older script takes them for the newest', async ({
  server,
}) => {
  const { phone, tablet } = await openTwo(server);
  const lesson = 'qlwLessonWorkV1';
  phone.save(lesson, { notes: { 0: 'old', 1: 'only here' } });
  await phone.sync();
  // The journal has a value for note 0, which makes the lesson's 'old' a mere copy. Note 1 has no
  // field there, so the lesson record is the only place to carry it to the tablet.
  const fields = { [journalKey('c1', 'note', 0)]: { value: 'newer', revision: 2 } };
  phone.save('qlwLearningJournalV1', { fields, pending: {}, conflicts: [] });
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  expect(tablet.read(lesson)).toEqual({ notes: { 1: 'only here' }, difficult: {} });
});

test('a note that is in the journal already is no news from another device', async ({ server }) => {
  const { phone, tablet } = await openTwo(server);
  const fields = { [journalKey('c1', 'note', 0)]: { value: 'a note', revision: 1 } };
  phone.save('qlwLearningJournalV1', { fields, pending: {}, conflicts: [] });
  phone.save('qlwLessonWorkV1', { notes: { 0: 'a note' }, difficult: {}, version: 1 });
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  // With its one note in the journal, nothing is left of the lesson record once copies are taken
  // out. An empty copy is not offered, so the tablet gets no record at all.
  expect(tablet.read('qlwLessonWorkV1')).toBeUndefined();
});

test("of two versions of a child's note only the device that has both asks, and the parent reads where", async ({
  server,
}) => {
  const [phone, tablet] = [await openDevice(server), await openDevice(server)];
  const { api, account, storage } = phone;
  const child = readLearners((await api(`/api/v3/learners?account=${account}`)).learners)[0]!;
  const edit = { key: journalKey('c1', 'note', 0), value: 'from elsewhere', base: 0, id: 'first' };
  await api(learnerAddress('journal', account, child.id), { operations: [edit] });
  // Both edits start from base 0 of the same note, but the server already has the first. The
  // phone's pending one differs in value and id, so it cannot simply follow.
  const pending = { [edit.key]: { ...edit, value: 'written here', id: 'second' } };
  const journal = journalCacheKey(learningOwnerId(account, child.id));
  storage.setItem(journal, JSON.stringify({ fields: {}, pending, conflicts: [] }));
  // The run is called directly because the test needs the whole status. `learners` can be empty:
  // the run asks the server for the ids. The open choice shows in `choosers` and `hasUnsentWork`,
  // while the state is still 'synced'.
  const run = syncCloudLearningBrowser({ api, account, storage, learners: [], isCurrent: () => true });
  expect(await run).toMatchObject({ state: 'synced', hasUnsentWork: true, choosers: [child.name] });
  await tablet.sync();
  expect(parseJson(tablet.storage.getItem(journal))).toMatchObject({ pending: {}, conflicts: [] });
});

/** All that a service is sure to know. */
const sentKinds = [
  'bcnActionPlanV1',
  'bcnBedtimeV1',
  'bcnCourseStudyV1',
  'bcnV3SourcePosition',
  'bcnWordExposureV1',
  'bcnWordSeenCuesV1',
  'bcnWordSessionV1',
  'bcnWordWorkshopV2',
  'qlwLearningJournalV1',
  'qlwLessonWorkV1',
  'quillonAccountStateV1',
];

/**
 * The type demands a sample for each mirrored family, so a family added later does not compile
 * until it has one here and is tried against the strict service below.
 */
const everyRecord: Record<MirroredFamily, unknown> = {
  bcnActionPlanV1: plan({ done: { t1: true } }),
  bcnBedtimeV1: ['1'],
  bcnCourseStudyV1: note('thought'),
  bcnStudyDaysV1: ['2026-3-10'],
  bcnV3SourcePosition: { time: 3 },
  bcnWordExposureV1: { loaf: 100 },
  bcnWordSeenCuesV1: [{ courseId: 'c1', start: 1, at: 5 }],
  bcnWordSessionV1: { id: 'set' },
  bcnWordWorkshopV2: { id: 'set' },
  qlwLearningJournalV1: { fields: { a: 1 } },
  qlwLessonWorkV1: { notes: { 0: 'one' } },
  quillonAccountStateV1: { learningMethods: steps('c1') },
};

test('the days of study reach another device through a service that refuses documents of unknown kinds', async ({
  server,
}) => {
  const strictly = (send: Send, body: { documents?: DocumentSet } = {}) => {
    // The refusal comes before `send`, so nothing of such an offer reaches the server. DAYS is not
    // among the kinds allowed: the days can only get through if `toSentForm` gives them another
    // form, which `toStoredForm` turns back on the tablet.
    const unknown = Object.values(body.documents ?? {}).filter(({ kind }) => !sentKinds.includes(kind));
    return unknown.length > 0 ? Promise.reject(new TypeError(`refused: ${unknown[0]!.kind}`)) : send();
  };
  const [phone, tablet] = [await openDevice(server, strictly), await openDevice(server, strictly)];
  for (const [kind, value] of Object.entries(everyRecord)) phone.save(kind, value);
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  expect(tablet.read(DAYS)).toEqual(['2026-3-10']);
});

test('the days that an older script has sent stay, and its copy of the newer ones is no record of its own', async ({
  server,
}) => {
  const [older, phone, tablet] = [await openDevice(server), await openDevice(server), await openDevice(server)];
  const id = JSON.stringify([DAYS, 'owner', '']);
  const documents = { [id]: { kind: DAYS, scope: 'owner', tail: '', value: ['2026-3-8'] } };
  expect((await older.api('/api/v3/cloud/browser', { documents })).state).toBe('pending');
  phone.save(DAYS, ['2026-3-9']);
  // This study record named 'study-days' has a day of its own, 2026-3-1. It must not be read as a
  // source of days: the exact lists below would show it.
  phone.storage.setItem(
    `${STUDY}:${encodeURIComponent(JSON.stringify([phone.account, 'self', 'study-days']))}`,
    '{"visited":{"2026-3-1":true}}',
  );
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  for (const device of [phone, tablet]) expect(device.read(DAYS)).toEqual(['2026-3-8', '2026-3-9']);
});

/** Each has one answer, and is named by the days since it was studied. */
const saveLessons = ({ account, storage }: { account: string; storage: Storage }, lengths: Record<number, number>) =>
  Object.entries(lengths).map(([daysAgo, length]) => {
    // `Object.entries` gives whole-number names in ascending order, so the keys returned run from
    // the latest lesson to the oldest, however the argument is written. The tests rely on it when
    // they cut the list with `slice`.
    const key = `${STUDY}:${encodeURIComponent(JSON.stringify([account, 'self', `c${daysAgo}`]))}`;
    const updatedAt = new Date(now - Number(daysAgo) * DAY);
    storage.setItem(key, JSON.stringify({ thinking: { 0: 'x'.repeat(length) }, updatedAt }));
    return key;
  });

const lessonsOn = ({ storage }: { storage: Storage }) => storedKeys(storage).filter((key) => key.startsWith(STUDY));

const [LONG, SHORT] = [300_000, 50_000];

test('a new phone takes the latest lessons as long as it keeps room for new ones', async ({ server }) => {
  const [tablet, phone] = [await openDevice(server), await openDevice(server, undefined, 1_800_000)];
  const lessons = saveLessons(tablet, { 1: LONG, 10: LONG, 20: LONG, 40: SHORT, 50: SHORT });
  expect([await tablet.sync(), await phone.sync(), await phone.sync()]).toEqual(['synced', 'synced', 'synced']);
  // The thinking of the five lessons comes to 1,000,000 characters, below the phone's limit of
  // 1,800,000, yet only the two latest are taken, since room is kept for new ones. The phone's
  // second run shows that the selection holds.
  expect([lessonsOn(phone), lessonsOn(tablet)]).toEqual([lessons.slice(0, 2), lessons]);
});

test.for([
  ['nearly full', 850_000],
  ['full', 400_500],
] as const)(
  'a phone that is %s leaves old lessons to the cloud, where new work on one joins the old',
  async ([, limit], { server }) => {
    const [phone, tablet] = [await openDevice(server, undefined, limit), await openDevice(server)];
    const lessons = saveLessons(phone, { 1: LONG, 40: SHORT, 50: SHORT });
    // Lessons leave only in a round with nothing to offer. The phone's first run thus offers all
    // three, and the following round, which finds them in the cloud, may remove the old ones. The
    // tablet can still fetch each of them.
    expect([await phone.sync(), await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced', 'synced']);
    expect([lessonsOn(phone), lessonsOn(tablet)]).toEqual([lessons.slice(0, 1), lessons]);

    const oldest = lessons[2]!;
    // The phone no longer has this lesson, so the new record lacks `thinking`. That must not pass
    // for a deletion: the run calls `versions.forget` for the lessons it removes, and the old text
    // is joined with the new answer.
    phone.storage.setItem(oldest, '{"answers":{"q1":"of the phone"}}');
    expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
    const both = { answers: { q1: 'of the phone' }, thinking: { 0: 'x'.repeat(SHORT) } };
    expect(parseJson(tablet.storage.getItem(oldest))).toMatchObject(both);
  },
);

test("today's lesson reaches a phone in place of its oldest ones, and for one that may never fit none leaves", async ({
  server,
}) => {
  const [phone, tablet] = [await openDevice(server, undefined, 1_900_000), await openDevice(server)];
  const lessons = saveLessons(phone, { 1: LONG, 40: LONG, 50: LONG, 60: LONG });
  await phone.sync();
  // A browser may store the same lesson with escapes.
  const oldest = lessons[3]!;
  phone.storage.setItem(oldest, phone.storage.getItem(oldest)!.replace('x', '\\u0078'));
  // A lesson of 600,000 characters beside the 1,200,000 already there does not fit with the room
  // to be kept. Removing old lessons for it might gain nothing, so all four stay.
  saveLessons(tablet, { 2: 2 * LONG });
  expect([await tablet.sync(), await phone.sync(), lessonsOn(phone)]).toEqual(['synced', 'synced', lessons]);

  const [today] = saveLessons(tablet, { 0: SHORT });
  await tablet.sync();
  // Today's short lesson is worth the two oldest, which go. The second run must give the same
  // list: what has left may not come back from the cloud and push something else out.
  for (const _run of ['first', 'second']) {
    expect([await phone.sync(), lessonsOn(phone)]).toEqual(['synced', [...lessons.slice(0, 2), today]]);
  }
});

test('a damaged record is set aside, its sound copy comes back, and the others are sent', async ({ server }) => {
  const { phone, tablet } = await openTwo(server);
  phone.storage.setItem(phone.keyOf(STUDY), '{"thinking":{"0":"cut');
  phone.save(LIST, ['2']);
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  expect([phone.read(STUDY), tablet.read(LIST)]).toEqual([note('old'), ['2']]);
  // The cut text is still in the storage, under whichever key it was moved to, so the learner's
  // damaged work is not overwritten by the copy from the cloud.
  expect(storedKeys(phone.storage).map(phone.storage.getItem)).toContain('{"thinking":{"0":"cut');
});

test.for([7, 10, 11])(
  'no entry of three devices is lost on a bad network, with the dice at %i',
  async (seed, { server }) => {
    let dice = seed;
    const below = (limit: number) => {
      // `Math.imul` and `>>> 0` keep the state an unsigned 32-bit number, so a seed gives the same
      // course of draws each time. `below(15)` yields whole numbers from 0 to 14.
      dice = (Math.imul(dice, 1664525) + 1013904223) >>> 0;
      return Math.floor((dice / 2 ** 32) * limit);
    };
    const late: Send[] = [];
    let isBad = true;
    const carry = async (send: Send) => {
      // With 0 the request is held back, with 1 it is lost, and with 2 it arrives but its answer
      // is lost; the other numbers go through. For the caller the first three look alike, so it
      // cannot know whether the server has acted.
      const luck = isBad ? below(15) : 15;
      if (luck === 0) late.push(send);
      const answer = luck > 1 && (await send());
      // In one of six calls the request held back last arrives now, long after its run failed.
      // This goes on when the network is good again, so old offers also turn up among the final
      // runs.
      if (below(6) === 0) await late.pop()?.();
      if (!answer || luck === 2) throw new TypeError('Failed to fetch');
      return answer;
    };
    const devices = [await openDevice(server, carry), await openDevice(server, carry), await openDevice(server, carry)];
    const listOn = ({ read }: (typeof devices)[0]) => asTexts(read(LIST));
    const added: string[] = [];

    /** The learner keeps all of two lists. */
    const synchronise = (device: (typeof devices)[0]) => {
      const shown = device.shown(LIST);
      if (!shown) return device.sync();
      // The union is saved before the choice, because `settle` reads the record afresh from the
      // storage. 'local' then keeps the entries of both lists; choosing first would drop the
      // cloud's.
      device.save(LIST, [...new Set([...asTexts(shown), ...listOn(device)])]);
      return device.choose(LIST, 'local');
    };
    for (let step = 0; step < 400; step += 1) {
      const device = devices[below(3)]!;
      if (below(3) === 0) {
        added.push(`c${step}`);
        device.save(LIST, [...listOn(device), `c${step}`]);
      } else await synchronise(device).catch(() => {});
    }
    isBad = false;
    // The devices run one after another, several times over: an entry reaches the others only in
    // their later runs, and questions still open have to be answered on the way.
    for (const device of [...devices, ...devices, ...devices, ...devices]) await synchronise(device);
    // Both sides are sorted since the order of entries is not promised. Each name comes from its
    // own step, so equality also rules out an entry that appears twice.
    for (const device of devices) expect(listOn(device).sort()).toEqual(added.sort());
  },
);
