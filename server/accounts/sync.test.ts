// The records that two devices edit: progress, journal, profile and plan.

import { describe, expect } from 'vitest';
import { isJournalField, journalKey } from '../../src/accounts/journal/journal_rules';
import { advanceWord } from '../../src/vocabulary/rules/word_memory';
import { answered, DAY } from '../../src/vocabulary/test_words';
import {
  addChild,
  basics,
  noteEdit,
  outcome,
  registeredClient,
  sampleClient,
  test,
  uploadProgress,
  type Client,
} from '../test_client';

describe('progress', () => {
  const path = '/api/learning/progress';

  // The last number of an upload is the revision it was based on. It must equal the stored one,
  // with 0 for a course that has no entry yet.
  test('an upload counts only on the stored revision; otherwise the stored copy comes back', async ({ server }) => {
    const client = await registeredClient(server);
    const first = { progress: { c1: { time: 10, revision: 1 } } };
    // The entry claims revision 7 and carries a conflict mark. Neither is kept: the server counts
    // for itself and stores revision 1.
    expect((await uploadProgress(client, 'c1', { time: 10, revision: 7, _v3Conflict: true }, 0)).body).toEqual({
      ...first,
      accepted: ['c1'],
      conflicts: [],
      userId: (await client.get('/api/auth/me')).body.user.userId,
    });
    // Still based on 0 while the stored revision is 1, so nothing is written and the device gets
    // the copy it has missed.
    expect((await uploadProgress(client, 'c1', { time: 3 }, 0)).body).toMatchObject({
      ...first,
      accepted: [],
      conflicts: ['c1'],
    });
    expect((await uploadProgress(client, 'c1', { time: 20 }, 1)).body.progress).toEqual({
      c1: { time: 20, revision: 2 },
    });
  });

  // Nothing is stored, so there is no copy to send back, yet the upload must not pass as a first
  // one.
  test('a revision that the server never gave is a conflict without a copy', async ({ server }) => {
    const { body } = await uploadProgress(await registeredClient(server), 'c1', { time: 3 }, 4);
    expect([body.conflicts, body.progress]).toEqual([['c1'], {}]);
  });

  test('in the legacy form the later entry wins, and only a change raises the revision', async ({ server }) => {
    const client = await registeredClient(server);
    // The legacy form names no base revision. Only `updatedAt` can tell which entry is later.
    const upload = async (time: number, updatedAt: string) =>
      (await client.post(path, { progress: { c1: { time, updatedAt } } })).body.progress.c1;
    await upload(10, '2026-03-02T00:00:00Z');
    expect(await upload(5, '2026-03-01T00:00:00Z')).toMatchObject({ time: 10, revision: 1 });
    // The same entry again changes nothing. A raised revision would make other devices' uploads
    // conflict for no reason.
    expect(await upload(10, '2026-03-02T00:00:00Z')).toMatchObject({ time: 10, revision: 1 });
    // Later but further back, 2 instead of 10: the date decides, not the furthest position.
    expect(await upload(2, '2026-03-03T00:00:00Z')).toMatchObject({ time: 2, revision: 2 });
  });

  test('a learner space has progress and an owner id of its own', async ({ server }) => {
    const client = await registeredClient(server);
    const child = await addChild(client);
    // This header selects the learner's space. The same cookie without it reaches the parent's
    // records.
    const space = { 'x-bcn-learner': child };
    const { userId } = (await uploadProgress(client, 'c1', { time: 3 }, 0, space)).body;
    const { user, learningLearner, progress } = (await client.get('/api/auth/me', space)).body;
    expect(userId).toBe(`v3-learner:["${user.userId}","${child}"]`);
    expect([learningLearner.name, progress.c1.time]).toEqual([basics.name, 3]);
    // The parent's own progress is untouched by the child's upload.
    expect((await client.get(path)).body.progress).toEqual({});
  });
});

describe('journal', () => {
  const send = async (client: Client, ...operations: object[]) =>
    (await client.post('/api/learning/journal', { operations })).body;

  test('an edit on an old revision conflicts, and the others of its batch still count', async ({ server }) => {
    const client = await registeredClient(server);
    await send(client, noteEdit('c1', 'from the phone', 0), noteEdit('c3', 'untouched', 0));
    // The phone's note is at revision 1 by now, so the edit based on 0 is stale. The other goes to
    // a course without a note, where 0 is right.
    const [stale, fresh] = [noteEdit('c1', 'from the tablet', 0), noteEdit('c2', 'new', 0)];
    const { fields, accepted, conflicts } = await send(client, stale, fresh);
    // Accepted edits are named by their id, conflicts by the key of the field.
    expect([accepted, conflicts]).toEqual([[fresh.id], [stale.key]]);
    // The answer holds the whole journal, including the field this batch did not touch, so the
    // device can catch up on everything at once.
    expect(Object.values(fields)).toEqual(
      ['from the phone', 'untouched', 'new'].map((value) => ({ value, revision: 1 })),
    );
  });

  test('an edit that arrives again is accepted, and undoes nothing that came after it', async ({ server }) => {
    const client = await registeredClient(server);
    const first = noteEdit('c1', 'first', 0);
    await send(client, first);
    await send(client, noteEdit('c1', 'second', 1));
    const fields = { [first.key]: { value: 'second', revision: 2 } };
    // Its base of 0 is long outdated, but the server knows the id and does not call it a conflict.
    // The second text and its revision 2 stay.
    expect(await send(client, first)).toEqual({ fields, accepted: [first.id], conflicts: [] });
  });

  test("a value that breaks the app's rules is never stored", async ({ server }) => {
    // One value that is too long, and one key with a special meaning on plain JavaScript objects,
    // where assigning to it would replace the prototype.
    const edits = [noteEdit('c1', 'x'.repeat(1501), 0), { ...noteEdit('c1', '', 0), key: '__proto__' }];
    const conflicts = edits.map(({ key }) => key);
    expect(await send(await registeredClient(server), ...edits)).toEqual({ fields: {}, accepted: [], conflicts });
  });

  // The columns are the title, the shift of the server's clock and the expected revision. Without
  // a shift the date is corrected on arrival, within revision 1. In the second row the server runs
  // 366 days ahead while it stores the word, so nothing looks wrong yet. Once the clock is back,
  // the stored word lies in the future, and its correction makes revision 2.
  test.for<[string, number, number]>([
    ['takes it in', 0, 1],
    ['has it from before', 366 * DAY, 2],
  ])(
    'a word practised a year ahead can be practised on once the server %s',
    async ([, shift, revision], { server }) => {
      server.switches.shiftClock(shift);
      const client = await registeredClient(server);
      const key = journalKey('vocabulary', 'word', 'tide');
      // Two answers, five seconds apart, from a device whose clock is a year ahead. `Date.now()`
      // is the test's own clock and is not shifted.
      const value = answered({ at: Date.now() + 365 * DAY }, { at: Date.now() + 365 * DAY + 5000 });
      await send(client, { key, value, base: 0, id: 'ahead' });
      server.switches.shiftClock(-shift);

      const field = (await client.get('/api/learning/journal')).body.fields[key];
      expect([field.revision, isJournalField(key, field)]).toEqual([revision, true]);
      // Left as it was, the word would not come up for about a year.
      expect(field.value.dueAt).toBeLessThan(Date.now() + 3 * DAY);
      // The two earlier answers are kept and this one makes three: the correction moves the dates
      // without losing the practice.
      expect(advanceWord(field.value, { correct: true }, Date.now()).memory).toMatchObject({ attempts: 3 });
      // A second read finds the same field and revision, so the correction happens once and not on
      // each read.
      expect((await client.get('/api/learning/journal')).body.fields[key]).toEqual(field);
    },
  );

  test("the learners space writes into the journal of the learner's own space", async ({ server }) => {
    const client = await registeredClient(server);
    const child = await addChild(client);
    const edit = noteEdit('c1', 'for the child', 0);
    // Here the learner is named in the address, below in a header. Both must lead to the same
    // journal, and the parent's stays empty.
    const { fields } = (await client.post(`/api/v3/journal?learner=${child}`, { operations: [edit] })).body;
    expect(fields[edit.key].value).toBe(edit.value);
    expect((await client.get('/api/learning/journal', { 'x-bcn-learner': child })).body.fields).toEqual(fields);
    expect((await client.get('/api/learning/journal')).body.fields).toEqual({});
  });
});

describe('profile', () => {
  const path = '/api/v3/learner-profile';

  test('basics and appearance share one revision, and neither erases the other', async ({ server }) => {
    const client = await registeredClient(server);
    const appearance = { action: 'appearance', name: '林林', avatarId: 'rest' };
    expect((await client.get(path)).body).toMatchObject({ scope: 'owner', profile: null, complete: false });
    // Saves revision 1. A name and a picture alone do not complete a profile.
    expect((await client.post(path, { ...appearance, revision: 0 })).body.complete).toBe(false);
    // Based on 0 although the appearance has already raised the revision to 1. The two kinds of
    // save share one count, so this is a conflict.
    expect(outcome(await client.post(path, { ...basics, revision: 0 }))).toBe('409 PROFILE_CONFLICT');
    // The name is replaced by the one from the basics, while the picture chosen earlier survives.
    expect((await client.post(path, { ...basics, revision: 1 })).body).toMatchObject({
      complete: true,
      profile: { name: basics.name, avatarId: 'rest', revision: 2 },
    });
  });

  test('a child whose form is sent again, because its answer was lost, is added once', async ({ server }) => {
    const client = await registeredClient(server);
    const child = await addChild(client);
    expect(await addChild(client)).toBe(child);
    // One different answer in the form, the age, is enough to make it another child.
    const { learner } = (await client.post('/api/v3/learners', { ...basics, age: 5, kind: 'child' })).body;
    expect(learner.id).not.toBe(child);
    // Ten minutes later the same form no longer counts as a repeat, so a second child with equal
    // data can be added.
    server.switches.shiftClock(600_000);
    expect(await addChild(client)).not.toBe(child);
  });

  // Each row overrides part of a valid first save. Revision 0 is right for a new profile, so the
  // refusal cannot be a conflict.
  test.for([
    { name: '  ' },
    { age: 2 },
    { schoolStage: 'primary-7' },
    { confirmed: false },
    { action: 'appearance', avatarId: 'dog' },
  ])('a save with %o is refused', async (fault, { server }) => {
    const client = await registeredClient(server);
    expect(outcome(await client.post(path, { ...basics, revision: 0, ...fault }))).toBe('400 INVALID_REQUEST');
  });
});

test('plan and placement result each keep their later copy', async ({ server }) => {
  const client = await registeredClient(server);
  const path = '/api/learning/personal-plan';
  // Its `updatedAt` is what counts. The second plan below was created later, on 1 February, but
  // this one was changed on 1 March and stays.
  const personalPlan = { createdAt: '2026-01-01', updatedAt: '2026-03-01' };
  const placementResult = { completedAt: '2026-02-01' };
  await client.post(path, { personalPlan, placementResult: { completedAt: '2026-01-01' } });
  // The two halves are decided separately: this plan loses, while the placement result of February
  // replaces the one of January.
  await client.post(path, { personalPlan: { createdAt: '2026-02-01' }, placementResult });
  // A device that has neither sends null, which must not erase what is stored.
  await client.post(path, { personalPlan: null, placementResult: null });
  expect((await client.get(path)).body).toEqual({ personalPlan, placementResult });
});

test.for([
  ['progress', { progress: { c1: { time: 3 } } }],
  ['personal-plan', { personalPlan: { id: 'c1' } }],
] as const)(
  '%s is refused when it names another account, and taken when it names none',
  async ([name, body], { server }) => {
    const client = await registeredClient(server);
    const path = `/api/learning/${name}`;
    // Compared as text, so that one check fits the different shapes of both answers.
    const stored = async () => JSON.stringify((await client.get(path)).body);
    expect(outcome(await client.post(`${path}?account=former`, body))).toBe('403 ACCOUNT_MISMATCH');
    expect(outcome(await client.get(`${path}?account=former`))).toBe('403 ACCOUNT_MISMATCH');
    // The refused upload must not have been written before the refusal.
    expect(await stored()).not.toContain('"c1"');
    await client.post(path, body);
    expect(await stored()).toContain('"c1"');
  },
);

describe('history', () => {
  const path = '/api/v3/account/history';

  test("records are grouped by course, and another learner's are marked as archived", async ({ server }) => {
    const client = await registeredClient(server);
    const child = await addChild(client);
    const updatedAt = '2026-03-01T08:00:00Z';
    // The child's entry is what the parent's history shows below: 65 seconds become `1:05`, and
    // 40.2 percent is shown as 40.
    await uploadProgress(client, 'c1', { time: 65, watchPercent: 40.2, updatedAt }, 0, { 'x-bcn-learner': child });
    await uploadProgress(client, 'c3', { time: 5, updatedAt: '2026-02-01T08:00:00Z' }, 0);
    // The note for `c2` is empty, so that course must not appear in the history.
    await client.post('/api/learning/journal', {
      operations: [noteEdit('c1', '要再听一遍', 0), noteEdit('c2', '', 0)],
    });
    const { courses, localOwners } = (await client.get(path)).body;
    expect(localOwners).toHaveLength(2);
    // The array must match in length and order: `c1` with its March record comes before `c3` from
    // February, and there is no third course.
    expect(courses).toMatchObject([
      {
        courseId: 'c1',
        available: false,
        records: [
          { label: '小林的播放进度', at: updatedAt, archived: true, lines: ['播放到 1:05，已学 40%'] },
          { label: '学习笔记', archived: false, lines: ['要再听一遍'] },
        ],
      },
      { courseId: 'c3', records: [{ label: '播放进度' }] },
    ]);
  });

  test("a child's space holds neither the notes of the parent nor those of another child", async ({ server }) => {
    const client = await registeredClient(server);
    const [child, sister] = [await addChild(client), await addChild(client)];
    const writeNote = (text: string, headers?: object) =>
      client.post('/api/learning/journal', { operations: [noteEdit('c1', text, 0)] }, headers);
    await writeNote('of the parent');
    await writeNote('of the child', { 'x-bcn-learner': child });
    await writeNote('of the sister', { 'x-bcn-learner': sister });
    const { courses, localOwners } = (await client.get(path, { 'x-bcn-learner': child })).body;
    expect(courses).toMatchObject([{ records: [{ label: '学习笔记', archived: false, lines: ['of the child'] }] }]);
    // Asked from the child's space, the history has a single owner, whereas the parent's view
    // above has two.
    expect(localOwners).toEqual([expect.stringContaining(child)]);
  });

  test('the sample history points at courses that can be played', async ({ server }) => {
    const { courses } = (await (await sampleClient(server.origin)).get(path)).body;
    // The set reduces the courses to the distinct values. One unplayable course would add `false`,
    // and an empty history would give an empty set, so both fail.
    expect(new Set(courses.map((course: { available: boolean }) => course.available))).toEqual(new Set([true]));
  });
});
