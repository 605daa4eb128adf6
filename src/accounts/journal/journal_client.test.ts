/*
 * Runs the journal client against a storage in memory and a server whose requests stay open until
 * the test answers them, so that edits, timers and replies can be interleaved at will. An edit
 * enters through the client, waits out a fake clock, shows up in a held request, and the reply
 * then changes the view, the status texts and the stored text. Opening a second client on the same
 * storage stands for a reload or for another tab. The clock has to be advanced by hand, and a
 * request must be inspected before it is answered.
 */
import { Storage } from 'happy-dom';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { storedKeys } from '../../core/storage/storage';
import { heldRequests } from '../test_replies';
import { createJournalClient, journalStatusTexts as texts } from './journal_client';
import { journalKey, type JournalFields, type JournalOp } from './journal_rules';

/**
 * Written out instead of built by journalCacheKey: a change in the form of the key would leave the
 * journals on devices unread, and should fail here.
 */
const CACHE_KEY = 'qlwLearningJournalV1:me';
const note = journalKey('abc', 'note', 0);
const otherNote = journalKey('abc', 'note', 1);
/**
 * Revision 0 is a field that the server has not confirmed: the merged view shows a waiting edit
 * with its base as the revision.
 */
const noteAt = (revision: number, value: unknown): JournalFields => ({ [note]: { value, revision } });
/**
 * The order of the members matters. The text must end with the empty pending and conflicts, since
 * hasNoEdits looks at nothing but that ending.
 */
const cacheOf = (fields: JournalFields) => JSON.stringify({ fields, pending: {}, conflicts: [] });

const storageWith = (text: string) => {
  const storage = new Storage();
  storage.setItem(CACHE_KEY, text);
  return storage;
};

/**
 * Wraps a storage so that one of its methods throws, by default on each call. For getItem the
 * predicate gets no text.
 */
const refusing = (storage: Storage, name: 'getItem' | 'setItem', refuses = (_key: string, _text: string) => true) => {
  const refuse = (key: string, text: string) => {
    if (refuses(key, text)) throw new Error('refused');
    return storage[name](key, text);
  };
  // Other members, the length among them, are read from the wrapped storage itself, so both see
  // the same entries.
  return new Proxy(storage, { get: (_, member) => (member === name ? refuse : Reflect.get(storage, member)) });
};

/** Takes only so many characters more. */
const withRoomFor = (room: number, storage: Storage) => {
  // Counts the texts and not the keys. A key without an entry counts as 0.
  const sizeOf = (key: string) => storage.getItem(key)?.length ?? 0;
  const size = () => storedKeys(storage).reduce((sum, key) => sum + sizeOf(key), 0);
  // Fixed once, when the storage is wrapped. What is removed later makes room again.
  const most = size() + room;
  // The old text under the key is given back before the new one is counted. With 300 characters
  // stored and no room, a text of 120 can be replaced by one of 120, but not by one of 121.
  return refusing(storage, 'setItem', (key, text) => size() - sizeOf(key) + text.length > most);
};

/**
 * Binds to the owner at once, so the first status in the list is the one that binding announces.
 * Passing the storage of an earlier journal continues with what that one stored.
 */
const openJournal = (storage = new Storage()) => {
  const server = heldRequests<{ operations: JournalOp[] }>();
  const statuses: string[] = [];
  const journal = createJournalClient({
    storage: () => storage,
    request: server.request,
    changed: (text) => statuses.push(text),
  });
  journal.bind('me');
  // The operations of the first request still held. A request that only fetches has no body, and
  // gives an empty list just as no request does.
  const sent = () => server.bodies()[0]?.operations ?? [];
  // Takes the ids from the held request, so it confirms whatever was sent. The reply's fields
  // replace those the client had, which is why a test passes the complete set it wants to see.
  const accept = (fields: JournalFields) =>
    server.answer({ fields, accepted: sent().map(({ id }) => id), conflicts: [] });
  // 800 ms is the pause after an edit before it is sent. With an exchange still under way, the
  // edit waits for that to end.
  const send = (key: string, value: string) => {
    journal.set(key, value);
    vi.advanceTimersByTime(800);
  };
  return { journal, server, storage, statuses, sent, accept, send };
};

// The clock must be faked before a journal opens, because both the pause before sending and the
// limit of 15 s on a reply are stepped through by hand.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// The edit begins while revision 3 is known, and revision 4 arrives before it is sent. Its base
// must stay 3: with base 4 the server would take it for an answer to the foreign text and write
// over that unnoticed.
test('keystrokes become one edit, on the revision that the first of them saw', async () => {
  const { journal, statuses, sent, accept } = openJournal(storageWith(cacheOf(noteAt(3, 'old'))));
  void journal.sync();
  journal.set(note, 'n');
  await accept(noteAt(4, 'from elsewhere'));
  vi.advanceTimersByTime(799);
  // Restarts the pause at 799 ms, so the edit goes at 1598 ms and not at 800.
  journal.set(note, 'new');
  vi.advanceTimersByTime(799);
  expect([sent(), journal.view(), statuses.at(-1)]).toEqual([[], noteAt(3, 'new'), texts.waiting]);
  vi.advanceTimersByTime(1);
  expect(sent()).toMatchObject([{ key: note, value: 'new', base: 3 }]);
});

// Binding the same owner again leaves the exchange running, and the second call shares its one
// answer. For another owner the first answer still belongs to the former one and is passed over;
// the records come with the second.
test.for([
  ['they', 'me', ['text']],
  ['those of another owner', 'other', ['from the other', 'text']],
] as const)('whoever asks for the records while %s are on their way gets them', async ([, owner, answers]) => {
  const { journal, accept } = openJournal();
  void journal.sync();
  journal.bind(owner);
  const records = journal.sync().then(journal.view);
  for (const text of answers) await accept(noteAt(1, text));
  expect(await records).toEqual(noteAt(1, 'text'));
});

// One exchange takes at most OPERATIONS_PER_EXCHANGE edits, and the rest follow after a further
// pause each.
test('250 edits go as 100, 100 and 50', async () => {
  const { journal, statuses, sent, accept } = openJournal();
  for (let course = 0; course < 250; course += 1) journal.set(journalKey(`c${course}`, 'note', 0), 'text');
  for (const size of [100, 100, 50]) {
    vi.advanceTimersByTime(800);
    expect(sent()).toHaveLength(size);
    // The reply must hold a field for each accepted edit; without it the client would count the
    // exchange as failed.
    await accept(Object.fromEntries(sent().map(({ key, value }) => [key, { value, revision: 1 }])));
  }
  // No timer is left once nothing waits, so an idle page does not go on asking.
  expect([statuses.at(-1), vi.getTimerCount()]).toEqual(['已同步到当前账号', 0]);
});

// The second edit may move to base 1 only if the server's field is still the first edit. When
// revision 2 holds a foreign text, the base stays 0, so that the server can refuse the edit
// instead of losing that text.
test.for([
  ['continues the accepted one', noteAt(1, 'first'), 1],
  ['does not pass over what another device wrote after that one', noteAt(2, 'from elsewhere'), 0],
] as const)('an edit made during an exchange %s', async ([, fields, base]) => {
  const { sent, accept, send } = openJournal();
  send(note, 'first');
  send(note, 'second');
  await accept(fields);
  vi.advanceTimersByTime(800);
  expect(sent()).toMatchObject([{ value: 'second', base }]);
});

// The client cannot tell whether the lost edit reached the server. A refusal whose field already
// has the same text therefore counts as an acceptance, and the later edit goes on from base 1.
// With another text in the field, the learner has to choose.
test.for<[string, boolean, JournalFields, object[]]>([
  ['knows it again', true, noteAt(1, 'half'), [{ value: 'half a note', base: 1 }]],
  ['refuses it, and has it', false, noteAt(1, 'half'), [{ value: 'half a note', base: 1 }]],
  ['has another text', false, noteAt(1, 'from elsewhere'), []],
])(
  'an edit whose answer was lost goes again before the later one; a server that %s',
  async ([, knows, fields, next]) => {
    const before = openJournal();
    before.send(note, 'half');
    const [lost] = before.sent();
    await before.server.fail();

    const { journal, server, sent, send } = openJournal(before.storage);
    send(note, 'half a');
    journal.set(note, 'half a note');
    // The same operation with its old id, though the note has changed twice since: the later text
    // is kept behind it until this one is settled.
    expect(sent()).toEqual([lost]);
    await server.answer({ fields, accepted: knows ? [lost!.id] : [], conflicts: knows ? [] : [note] });
    vi.advanceTimersByTime(800);
    expect(sent()).toMatchObject(next);
    // Each row has either one next edit and no conflict, or no next edit and one conflict. The
    // learner's latest text stays in view in both cases.
    expect([journal.conflicts().length, journal.view()[note]?.value]).toEqual([1 - next.length, 'half a note']);
  },
);

// Keeping the own text gives it the base 2, the revision the learner has now seen, so the server
// can accept it. Giving it up removes the edit, and nothing is sent.
test.for([
  [true, [{ value: 'mine, longer', base: 2 }], 'mine, longer'],
  [false, [], 'theirs'],
] as const)('a refused edit waits, also over a restart, for the choice (keep: %s)', async ([keep, resent, shown]) => {
  const before = openJournal();
  before.send(note, 'mine');
  await before.server.answer({ fields: noteAt(2, 'theirs'), accepted: [], conflicts: [note] });

  const { journal, server, statuses, sent, accept, send } = openJournal(before.storage);
  send(note, 'mine, longer');
  // The exchange still takes place, but without operations: typing on does not lift the refusal,
  // which was stored with the edit.
  expect(server.bodies()).toEqual([undefined]);
  await accept(noteAt(2, 'theirs'));
  expect(journal.conflicts()).toEqual([{ key: note, local: 'mine, longer', remote: 'theirs' }]);
  journal.resolve(note, keep);
  // The clock has not moved since the choice, so the kept edit goes without the usual pause.
  expect(sent()).toMatchObject(resent);
  expect([journal.conflicts(), journal.view()]).toEqual([[], noteAt(2, shown)]);
  expect(statuses.slice(-2)).toEqual([texts.conflict, texts.resolved]);
});

/**
 * The one number sets the due time, the times of the answer and the attempt id, while the count of
 * attempts stays 1. So two of these differ in time alone.
 */
const answeredAt = (at: number) => {
  const tally = { attempts: 1, failures: 0, delayed: 0, firstAt: at, lastAt: at, lastQualifiedAt: at };
  const answer = { lastOutcome: 'correct', lastMode: 'spelling', assisted: false, attemptId: `attempt ${at}` };
  return { interval: 3, dueAt: at, memory: { version: 1, ...tally, ...answer } };
};

/**
 * Here the number is the count of attempts as well, so the later record is also the one with more
 * practice.
 */
const practisedAt = (at: number) => {
  const tally = { version: 1, firstAt: 1, lastAt: at, attempts: at, correct: 0 };
  return { ...tally, mode: 'spelling', assisted: false, attemptId: '', outcome: 'again' };
};

/** The other device has answered the word more often, and this one had no record of that. */
const begunAnewAt = (at: number) => {
  // Attempts run against time: this device, at 2, has one attempt, and the other, at 1, has two.
  // The record with more attempts must win although it is older.
  const { memory, ...schedule } = answeredAt(at);
  return { ...schedule, memory: { ...memory, attempts: 3 - at } };
};

const explainedBy = (device: number) => ({ unfamiliar: false, note: device === MINE ? 'text' : '', meaning: '' });

const judgedBy = (device: number) => ({ unfamiliar: device === MINE, note: '', meaning: '' });

/**
 * Moment 1 gives a clear sentence and moment 2 a hard one, so two devices disagree on the status
 * and not just on the time.
 */
const markedAt = (at: number) => ({ status: at > 1 ? 'hard' : 'clear', text: 'A', start: 0, dueAt: at, interval: 0 });

const hardAt = (at: number) => ({ ...markedAt(at), status: 'hard' });

/**
 * The numbers serve as moments too, so this device is the later one unless a row turns them round
 * with 3 - at.
 */
const [THEIRS, MINE] = [1, 2];

/** Databases may have an order of their own. */
const reordered = (value: object | string) =>
  typeof value === 'string' ? value : Object.fromEntries(Object.entries(value).reverse());

// The last two columns say how a refusal ends: synced takes the server's record, waiting sends the
// own one again, and conflict leaves the choice to the learner while the own record stays in view.
test.for<[string, Parameters<typeof journalKey>[1], string, (moment: number) => object | string, string, number]>([
  ['wrote the same', 'note', '0', () => 'same', texts.synced, THEIRS],
  ['practised on the same day', 'word-day', '2026-03-20', (at) => ({ version: 1, at }), texts.synced, THEIRS],
  ['answered a word alike, this one first,', 'word', 'card', (at) => answeredAt(3 - at), texts.synced, THEIRS],
  ['answered a word alike, this one last,', 'word', 'card', answeredAt, texts.waiting, MINE],
  ['answered a word differently', 'word', 'card', (at) => ({ ...answeredAt(at), interval: at }), texts.waiting, MINE],
  ['practised a word differently', 'word-practice', 'card', (at) => practisedAt(3 - at), texts.synced, THEIRS],
  ['answered a word, this one as if for the first time,', 'word', 'card', begunAnewAt, texts.synced, THEIRS],
  ['noted a word, only this one with a text,', 'word-note', 'card', explainedBy, texts.waiting, MINE],
  ['noted a word, only this one as unfamiliar,', 'word-note', 'card', judgedBy, texts.waiting, MINE],
  ['marked a sentence alike', 'difficult', 'cue', () => markedAt(MINE), texts.synced, THEIRS],
  ['marked a sentence alike, this one last,', 'difficult', 'cue', hardAt, texts.waiting, MINE],
  ['marked a sentence differently', 'difficult', 'cue', markedAt, texts.conflict, MINE],
])('two devices that %s leave a choice only if there is one', async ([, kind, id, valueAt, status, shown]) => {
  const { journal, server, statuses } = openJournal();
  const key = journalKey('vocabulary', kind, id);
  journal.set(key, valueAt(MINE));
  vi.advanceTimersByTime(800);
  // The server's copy has its members in reverse, so a comparison of JSON texts would see a
  // difference where there is none.
  const fields = { [key]: { value: reordered(valueAt(THEIRS)), revision: 1 } };
  await server.answer({ fields, accepted: [], conflicts: [key] });
  expect([journal.conflicts().length, statuses.at(-1)]).toEqual([status === texts.conflict ? 1 : 0, status]);
  expect(journal.view()[key]?.value).toEqual(valueAt(shown));
});

// A reply counts as a whole or not at all. Taking over part of it could drop an edit that the
// server never stored, or remove fields that it left out.
test.for<[string, (opened: ReturnType<typeof openJournal>) => Promise<unknown>]>([
  ['a lost connection', ({ server }) => server.fail()],
  ['a reply without lists', ({ server }) => server.answer({ fields: noteAt(1, 'mine') })],
  ['one bad field', ({ accept }) => accept({ ...noteAt(1, 'mine'), [otherNote]: { value: 7, revision: 1 } })],
  ['an accepted edit without its field', ({ accept }) => accept({})],
  ['a reply after 15 s', ({ accept }) => vi.advanceTimersByTimeAsync(15_000).then(() => accept(noteAt(1, 'mine')))],
])('after %s nothing changes, and the same edit goes with the next exchange', async ([, disturb]) => {
  const opened = openJournal();
  const { journal, statuses, sent, send } = opened;
  send(note, 'mine');
  // Read before the disturbance, because an answered request is no longer held.
  const first = sent();
  await disturb(opened);
  expect([journal.view(), statuses.at(-1), vi.getTimerCount()]).toEqual([noteAt(0, 'mine'), texts.failed, 0]);
  void journal.sync();
  // The id is compared as well. A server that did store the edit can then recognise it instead of
  // taking it for a new one.
  expect(sent()).toEqual(first);
});

// One invalid field makes readJournalReply reject the whole reply. An older page would thus never
// synchronise again if it took unknown kinds for invalid.
test('a field of a kind that only newer scripts know is kept as it came, and stops no synchronisation', async () => {
  const { journal, storage, statuses, accept } = openJournal();
  const newer = { [JSON.stringify(['abc', 'picture', 'first'])]: { value: ['sea', 7], revision: 1 } };
  void journal.sync();
  await accept({ ...noteAt(1, 'text'), ...newer });
  expect([statuses.at(-1), journal.view()]).toEqual([texts.synced, { ...noteAt(1, 'text'), ...newer }]);
  const later = openJournal(storage);
  // A status of connecting, and not of damage, shows that reading the stored text accepts the
  // unknown kind, too.
  expect([later.statuses, later.journal.view()]).toEqual([[texts.connecting], journal.view()]);
});

// The reply comes after the change and must not reach the new owner's view. The edit is stored
// under its own learner's key, so it is there again, still unconfirmed, when that learner returns.
test.for([
  ['other', [undefined], texts.connecting],
  ['', [], texts.guest],
] as const)('a change of owner to "%s" drops the reply under way, not the edit', async ([owner, asked, status]) => {
  const { journal, server, statuses, accept, send } = openJournal();
  send(note, 'mine');
  journal.bind(owner);
  await accept(noteAt(1, 'mine'));
  await vi.advanceTimersByTimeAsync(1);
  expect([journal.view(), server.bodies(), statuses.at(-1)]).toEqual([{}, asked, status]);
  journal.bind('me');
  expect(journal.view()).toEqual(noteAt(0, 'mine'));
});

// The full pause passes in send, so the empty list of requests means that none is made, not that
// one is still to come.
test("a guest's edits stay on the device", () => {
  const { journal, server, storage, send } = openJournal();
  journal.bind();
  send(note, 'by a guest');
  expect([server.bodies(), storedKeys(storage)]).toEqual([[], ['qlwLearningJournalV1:']]);
});

// The edit must be checked and stored before the view, the status or the timer change. Otherwise
// the page would show a text that a reload loses.
test.for([
  ['is invalid', new Storage(), 7, '学习记录格式不正确'],
  ['finds no room', refusing(new Storage(), 'setItem'), 'text', 'refused'],
] as const)('an edit that %s throws and leaves no trace', ([, storage, value, message]) => {
  const { journal, statuses } = openJournal(storage);
  expect(() => journal.set(note, value)).toThrow(message);
  expect([journal.view(), statuses, vi.getTimerCount()]).toEqual([{}, [texts.connecting], 0]);
});

test('a word book is whole until a reload, which leaves the most urgent words and all that was written', async () => {
  // A due time of its own lets a word be practised lately and yet be due late.
  const recordsOf = (at: number, dueAt = at, note = ''): JournalFields => ({
    [journalKey('abc', 'word', at)]: { value: { ...answeredAt(at), dueAt }, revision: 1 },
    [journalKey('abc', 'word-practice', at)]: { value: practisedAt(at), revision: 1 },
    [journalKey('abc', 'word-note', at)]: { value: { unfamiliar: true, note, meaning: '' }, revision: 1 },
  });
  const answeredFrom = (from: number, to: number, dueAt?: number): JournalFields =>
    Object.assign({}, ...Array.from({ length: to - from }, (_, index) => recordsOf(from + index, dueAt)));
  // Of 120 words 100 are stored. The 20 practised last are 101 to 120, the 80 longest due are 1 to
  // 80, and so 81 to 100 fall out.
  const distant = answeredFrom(81, 101);
  // Word 900 has no schedule at all, so nothing but its text keeps this note.
  const explained = journalKey('abc', 'word-note', 900);
  const written = { [explained]: recordsOf(900, 0, 'text')[explained]!, ...noteAt(1, 'text') };
  const near = { ...answeredFrom(1, 81), ...answeredFrom(101, 121, 999), ...written };
  const { journal, storage, statuses, accept } = openJournal();
  void journal.sync();
  await accept({ ...distant, ...near });
  // The selection applies to the stored text alone; the open page keeps each word it was sent.
  expect([statuses.at(-1), journal.view()]).toEqual([texts.synced, { ...distant, ...near }]);
  expect(openJournal(storage).journal.view()).toEqual(near);
});

// The reply is used in memory although it cannot be stored. The stored text is then simply older:
// it still has the edit, which a reload would send again.
test('an answer that finds no room counts until the page is closed, and its edits are not lost', async () => {
  let isFull = false;
  const { journal, storage, statuses, accept, send } = openJournal(refusing(new Storage(), 'setItem', () => isFull));
  send(note, 'mine');
  isFull = true;
  await accept({ ...noteAt(1, 'mine'), [otherNote]: { value: 'from elsewhere', revision: 4 } });
  expect([statuses.at(-1), journal.hasArrived]).toEqual([texts.failed, true]);
  expect(journal.view()).toEqual({ ...noteAt(1, 'mine'), [otherNote]: { value: 'from elsewhere', revision: 4 } });
  expect(openJournal(storage).journal.view()).toEqual(noteAt(0, 'mine'));

  isFull = false;
  // The next write that finds room stores the whole state, including the answer that failed
  // before. The edit's base is 4, from a field that had been in memory only.
  journal.set(otherNote, 'longer');
  expect(openJournal(storage).journal.view()).toEqual({
    ...noteAt(1, 'mine'),
    [otherNote]: { value: 'longer', revision: 4 },
  });
});

// The first exchange takes 100 edits, of which 99 are accepted, and the second the other 50.
// Storing must work although no reply fits: the accepted edits make room for their own fields, and
// the refused one must survive with the server's version beside it.
test.for(['with the fields', 'beside them'])(
  'on a full device only the refused one of 150 edits %s stays',
  async (place) => {
    const keys = Array.from({ length: 150 }, (_, cue) => journalKey('abc', 'difficult', cue));
    const edits = Object.fromEntries(
      keys.map((key, id) => [key, { key, value: markedAt(MINE), base: 0, id: `${id}` }]),
    );
    const isBeside = place === 'beside them';
    const storage = storageWith(JSON.stringify({ fields: {}, pending: isBeside ? {} : edits, conflicts: [] }));
    // The text beside the journal is the bare record of edits, without fields or conflicts.
    if (isBeside) storage.setItem(`${CACHE_KEY}:edits`, JSON.stringify(edits));

    const { journal, server, sent } = openJournal(withRoomFor(0, storage));
    const refused = keys[7]!;
    const own: JournalFields = { [refused]: { value: markedAt(THEIRS), revision: 2 } };
    void journal.sync();
    // Ends because a refused edit is not sent again before the learner's choice.
    while (sent().length > 0) {
      const accepted = sent().filter(({ key }) => key !== refused);
      for (const { key, value } of accepted) own[key] = { value, revision: 1 };
      await server.answer({
        fields: { ...large, ...own },
        accepted: accepted.map(({ id }) => id),
        conflicts: [refused],
      });
      vi.advanceTimersByTime(800);
    }
    const later = openJournal(storage).journal;
    expect(later.conflicts()).toEqual([{ key: refused, local: markedAt(MINE), remote: markedAt(THEIRS) }]);
    // The large fields found no room and are missing after the reload, which the next exchange
    // makes good.
    expect(later.view()).toEqual({ ...own, [refused]: { value: markedAt(MINE), revision: 0 } });
  },
);

test('a device without room for the word book goes on keeping answers and notes', async () => {
  const words = Array.from({ length: 50 }, (_, card) => journalKey('abc', 'word', card));
  const fields: JournalFields = Object.fromEntries(words.map((key) => [key, { value: answeredAt(1), revision: 1 }]));
  const { journal, storage, accept } = openJournal(withRoomFor(1000, new Storage()));
  void journal.sync();
  // A copy, since the client keeps the object it is given and remembers its text by identity.
  // Changing that object later would leave the remembered text out of date.
  await accept({ ...fields });
  for (const key of [...words, note]) {
    const value = key === note ? 'text' : answeredAt(2);
    journal.set(key, value);
    // Read through a new client each time, first as a waiting edit and then as a confirmed field:
    // neither may exist in memory alone.
    expect(openJournal(storage).journal.view()[key]?.value).toEqual(value);
    vi.advanceTimersByTime(800);
    fields[key] = { value, revision: (fields[key]?.revision ?? 0) + 1 };
    await accept({ ...fields });
    expect(openJournal(storage).journal.view()[key]).toEqual(fields[key]);
  }
});

// The longest due are 0 to 19 and the last practised 80 to 99, which together are the 40 of
// WORDS_OF_SET. Word 0 is the one answered, so 1 to 19 must still be there.
test('an answer that finds no room leaves the other words of its set on the device', () => {
  const words = Array.from({ length: 100 }, (_, card) => journalKey('abc', 'word', card));
  const fields = Object.fromEntries(words.map((key, at) => [key, { value: answeredAt(at), revision: 1 }]));
  const storage = storageWith(cacheOf(fields));
  openJournal(withRoomFor(0, storage)).journal.set(words[0]!, answeredAt(200));
  const next = Object.fromEntries(words.slice(1, 20).map((key) => [key, fields[key]]));
  expect(openJournal(storage).journal.view()).toMatchObject(next);
});

// The same revision must give back the very object from before, which toBe checks, as noteAt makes
// a new one each time. Validating a whole word book with each answer would hold up the page.
test('of a reply only the new revisions are read', async () => {
  const { journal, accept } = openJournal();
  const viewAfter = async (fields: JournalFields) => {
    void journal.sync();
    await accept(fields);
    return journal.view()[note];
  };
  const first = await viewAfter(noteAt(1, 'text'));
  expect(await viewAfter(noteAt(1, 'text'))).toBe(first);
  expect(await viewAfter(noteAt(2, 'new'))).toEqual({ value: 'new', revision: 2 });
});

// The first tab still has the shorter note in memory. Before it writes, it has to take in the
// stored edits, or it would put that old text back.
test("a tab's write keeps what another tab has stored and not yet sent", () => {
  const older = openJournal();
  older.journal.set(note, 'begun');
  openJournal(older.storage).journal.set(note, 'begun and finished');
  older.journal.set(otherNote, 'another');
  expect(openJournal(older.storage).journal.view()).toEqual({
    ...noteAt(0, 'begun and finished'),
    [otherNote]: { value: 'another', revision: 0 },
  });
});

// Settling the first edit also rewrites the one that follows it, and must do so on the stored
// text, which is ahead of this tab's memory.
test("an answer to one tab's edit keeps what another tab has made of the next", async () => {
  const { journal, storage, accept, send } = openJournal();
  send(note, 'begun');
  journal.set(note, 'begun and');
  openJournal(storage).journal.set(note, 'begun and finished');
  await accept(noteAt(1, 'begun'));
  expect(openJournal(storage).journal.view()[note]?.value).toBe('begun and finished');
});

/**
 * 150 texts of 1500 characters make 225,000, above the 200,000 of LARGE_JOURNAL. They are notes,
 * so the selection of urgent words leaves none out.
 */
const large = Object.fromEntries(
  Array.from({ length: 150 }, (_, course) => [
    journalKey(`c${course}`, 'note', 0),
    { value: 'x'.repeat(1500), revision: 1 },
  ]),
);

test('beside a large journal an edit is stored by itself, until an answer comes', async () => {
  const { journal, storage, sent, accept } = openJournal(storageWith(cacheOf({ ...large, ...noteAt(1, 'text') })));
  const whole = storage.getItem(CACHE_KEY);
  journal.set(note, 'longer');
  expect(storage.getItem(CACHE_KEY)).toBe(whole);

  const otherTab = openJournal(storage);
  otherTab.journal.set(otherNote, 'of another tab');
  journal.set(note, 'longer still');
  const edited = { ...large, ...noteAt(1, 'longer still'), [otherNote]: { value: 'of another tab', revision: 0 } };
  expect(openJournal(storage).journal.view()).toEqual(edited);

  vi.advanceTimersByTime(800);
  // The edit of the other tab goes along, because this one read it from the storage.
  expect(sent()).toHaveLength(2);
  const confirmed = { ...edited, ...noteAt(2, 'longer still'), [otherNote]: { value: 'of another tab', revision: 1 } };
  await accept(confirmed);
  // The answer is written with the whole journal, and the separate text must go: left behind, it
  // would lay settled edits over the new fields.
  expect([storedKeys(storage), openJournal(storage).journal.view()]).toEqual([[CACHE_KEY], confirmed]);
});

// Edits beside the journal are laid over those within it. Were the unchanged note copied there
// along with the new edit, its old text would cover what the other tab writes into the journal
// later.
test('an edit beside a large journal does not hide a note that goes on in a tab with an older script', () => {
  const writtenThere = (value: string) =>
    JSON.stringify({ fields: large, pending: { [note]: { key: note, value, base: 0, id: value } }, conflicts: [] });
  const { journal, storage } = openJournal(storageWith(writtenThere('begun')));
  journal.set(otherNote, 'one');
  storage.setItem(CACHE_KEY, writtenThere('begun and finished'));
  journal.set(otherNote, 'one two');
  expect(openJournal(storage).journal.view()).toMatchObject({
    [note]: { value: 'begun and finished' },
    [otherNote]: { value: 'one two' },
  });
});

describe('a damaged cache', () => {
  // Filed under one key but naming another. It is dropped, and its entry among the conflicts with
  // it.
  const misfiled = { [otherNote]: { key: note, value: 'text', base: 0, id: 'op' } };

  test.for([
    ['no JSON', '{"fields":{"[', {}],
    ['a list for a record', JSON.stringify({ fields: noteAt(1, 'good'), pending: [], conflicts: [] }), {}],
    ['a bad field', cacheOf({ ...noteAt(1, 'good'), [otherNote]: { value: '', revision: 0 } }), noteAt(1, 'good')],
    ['a misfiled edit', JSON.stringify({ fields: {}, pending: misfiled, conflicts: [otherNote] }), {}],
  ] as const)('with %s keeps its good entries, and is set aside at the first write', ([, text, kept]) => {
    const { journal, storage, statuses } = openJournal(storageWith(text));
    // One entry in the storage: reading a damaged text reports it but writes nothing yet.
    expect([journal.view(), journal.conflicts(), statuses, storage.length]).toEqual([kept, [], [texts.damaged], 1]);
    journal.set(note, 'once');
    journal.set(note, 'twice');
    const copies = storedKeys(storage).filter((key) => key.startsWith(`${CACHE_KEY}:recovery:`));
    // Two writes, one copy: the first write replaces the damaged text, so the second has nothing
    // to set aside.
    expect(copies.map((key) => storage.getItem(key))).toEqual([text]);
  });

  test('of edits beside a journal is set aside, too', () => {
    const storage = storageWith(cacheOf(noteAt(1, 'good')));
    storage.setItem(`${CACHE_KEY}:edits`, '{"[');
    const { journal, statuses } = openJournal(storage);
    journal.set(otherNote, 'text');
    expect(statuses[0]).toBe(texts.damaged);
    expect(storedKeys(storage).map((key) => storage.getItem(key))).toContain('{"[');
  });

  test('is not written over while its copy finds no room', () => {
    // Writing over the damaged text itself would succeed here; just the copy is refused. The edit
    // must fail then, as the text would otherwise be lost for good.
    const { journal, storage } = openJournal(refusing(storageWith('{"fie'), 'setItem', (key) => key !== CACHE_KEY));
    expect(() => journal.set(note, 'text')).toThrow('本机存储空间不足');
    expect(storage.getItem(CACHE_KEY)).toBe('{"fie');
  });

  test('is reported also when the storage cannot be read at all', () => {
    // Binding must not throw either, or the page would be left without a journal.
    expect(openJournal(refusing(new Storage(), 'getItem')).statuses).toEqual([texts.damaged]);
  });
});
