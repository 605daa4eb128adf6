/*
 * Checks `meet` on small pairs of documents: which version the device and the cloud end up with,
 * and which entries the learner is asked about. Where a test uses `toBe`, it matters that the
 * given document itself comes back, since that is how `meet` says that nothing changes.
 */
import { expect, test } from 'vitest';
import { meet } from './document_merge';

const documentOf = (kind: string, value: unknown) => ({ kind, scope: 'owner', tail: '', value });

test('of what the server keeps too the copy that the device has stays', () => {
  const mine = documentOf('quillonAccountStateV1', { progress: { c2: {} }, playlistQueue: [], personalPlan: null });
  const theirs = documentOf('quillonAccountStateV1', {
    progress: { c1: {} },
    playlistQueue: ['c1'],
    personalPlan: '{}',
    reviewSentences: [1],
  });
  const { here, there } = meet(mine, theirs, { mine: false, theirs: true, shared: new Set() });
  // A `null` record counts as lacking and an empty list doesn't, so the plan comes from the cloud
  // while the empty queue stays.
  expect(here.value).toEqual({
    progress: { c2: {} },
    playlistQueue: [],
    personalPlan: '{}',
    reviewSentences: [1],
  });
  expect(there).toBe(theirs);
});

/**
 * Without shared marks no entry is known to be unchanged on one side, so the contents alone
 * decide.
 */
const changedOnBoth = { mine: true, theirs: true, shared: new Set<string>() };

test.for([
  ['dictation', { text: '' }, { text: 'heard' }],
  ['dictation', { text: 'heard' }, { text: '' }],
  ['cloze', { values: ['', ''] }, { values: ['heard', ''] }],
] as const)('nobody has to choose between an emptied %s and an answer', ([field, ...answers]) => {
  // The first two rows are the same pair with the sides exchanged, as the answer has to win from
  // either side.
  const [mine, theirs] = answers.map((answer) => documentOf('bcnCourseStudyV1', { [field]: { d1: answer } }));
  const { here, clashes } = meet(mine!, theirs!, changedOnBoth);
  expect([clashes, JSON.stringify(here)]).toEqual([[], expect.stringContaining('heard')]);
});

// Neither side has words for `d1`, and the other side has no entry there at all, so the empty one
// is kept.
test('a dictation that was handed in empty stays beside other work', () => {
  const mine = documentOf('bcnCourseStudyV1', { dictation: { d1: { text: '', submitted: true } } });
  const theirs = documentOf('bcnCourseStudyV1', { dictation: { d2: { text: 'heard' } } });
  const dictation = { d1: { text: '', submitted: true }, d2: { text: 'heard' } };
  expect(meet(mine, theirs, changedOnBoth).here.value).toEqual({ dictation });
});

// `lookAt` ends like the name of a time. It stands at the second level of its place, where ids
// are, so the later text doesn't simply win.
test('of two notes in a plan the learner chooses, whatever the id of their course', () => {
  const planWith = (note: string) => documentOf('bcnActionPlanV1', { work: { lookAt: { notes: { t1: note } } } });
  expect(meet(planWith('one'), planWith('two'), changedOnBoth).clashes).toEqual([['one', 'two']]);
});

test('a journal in which nothing stands yet is no record from another device', () => {
  // A new object each time, so that `toBe` can tell the device's journal from the cloud's equal
  // one.
  const empty = () => documentOf('qlwLearningJournalV1', { fields: {}, pending: {}, conflicts: [] });
  const mine = empty();
  expect(meet(mine, empty(), { mine: false, theirs: false, shared: new Set() }).here).toBe(mine);
});
