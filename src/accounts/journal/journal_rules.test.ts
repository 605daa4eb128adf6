/*
 * Checks what the journal admits, from the outer shape of an operation down to the members of each
 * kind's value. The first test expects a particular message for each refusal. The second starts
 * from a value that passes and changes it one fault at a time, so the shared samples below must
 * stay valid themselves.
 */
import { expect, test } from 'vitest';
import { isJournalOperation, validateJournalOperation } from './journal_rules';

/**
 * The key parts are untyped so that a case can give a numeric id or a surplus part.
 */
const edit = (key: unknown[], value: unknown) => ({ key: JSON.stringify(key), value, base: 0, id: 'op' });
const note = edit(['abc', 'note', '0'], '');

// The message tells which check refused: the operation's shape, then its key, then the rule of its
// kind. "constructor" must not pass as a kind through an inherited property, and "word-day" fails
// here only because its course is not "vocabulary".
test.for([
  [undefined, '无效学习记录'],
  [{ ...note, base: -1 }, '无效学习记录'],
  [{ ...note, id: 'x'.repeat(101) }, '无效学习记录'],
  [edit(['a/b', 'note', '0'], ''), '无效课程'],
  [edit(['abc', 'note', 0], ''), '无效课程'],
  [edit(['abc', 'note', '0', 'more'], ''), '无效课程'],
  [edit(['abc', 'note', '100'], ''), '学习记录格式不正确'],
  [edit(['abc', 'note', '0'], 'x'.repeat(1501)), '学习记录格式不正确'],
  [edit(['abc', 'step', 'seventh'], true), '学习记录格式不正确'],
  [edit(['abc', 'constructor', '0'], ''), '学习记录格式不正确'],
  [edit(['abc', 'word-day', '2024-03-01'], { version: 1, at: 1 }), '学习记录格式不正确'],
] as const)('refusal %#', ([op, message]) => {
  expect(() => validateJournalOperation(op)).toThrow(message);
});

/**
 * The faults below lean on these numbers: 21 lies just past `lastAt`, and 4 failures exceed 3
 * attempts.
 */
const times = { firstAt: 10, lastAt: 20 };
const tally = { ...times, attempts: 3, failures: 1, delayed: 1, lastQualifiedAt: 0, lastOutcome: 'correct' };
const legacy = { ...tally, version: 1, lastMode: 'spelling', assisted: false };
const skill = { ...tally, independent: 2, dueAt: 30, interval: 1, lastMode: 'audio', assisted: false };
const memory = { ...legacy, version: 2, attemptId: '', attemptIds: ['a'], skills: { listening: skill }, legacy };
const practice = { ...times, version: 1, attempts: 2, correct: 1, mode: 'audio', assisted: false, attemptId: '' };

/**
 * Each entry replaces whole top-level members of `memory`, so a fault inside a skill has to bring
 * the complete skill along.
 */
const memoryFaults = [
  { version: 3 },
  { failures: 4 },
  { lastQualifiedAt: 21 },
  { lastMode: 'tiles' },
  { lastMode: 'recall', assisted: true },
  { attemptIds: ['a', 'a'] },
  { legacy: { ...legacy, lastMode: 'audio' } },
  { skills: [] },
  { skills: { spelling: skill } },
  ...[{ lastAt: 21 }, { independent: 0 }, { recognitionDelayed: 3 }].map((fault) => ({
    skills: { listening: { ...skill, ...fault } },
  })),
];

// An extra `more` passes for "difficult" and "word", whose shapes ignore unknown members, but is a
// fault for the strict "experience".
test.for<[kind: string, id: string, value: object, faults: object[]]>([
  ['difficult', '', { status: 'clear', text: '', start: 0, dueAt: 0, interval: 60, more: 1 }, [{ interval: 61 }]],
  ['experience', 'v1', { goal: 'real', minutes: 5, feeling: 'fit', at: 1 }, [{ minutes: '5' }, { more: 1 }]],
  ['word', 'card', { dueAt: 0, interval: 0, more: 1 }, [{ dueAt: -1 }, { interval: 0.5 }]],
  ['word', 'card', { dueAt: 0, interval: 0, memory: legacy }, [{ memory: { ...legacy, skills: {} } }]],
  ['word', 'card', { dueAt: 0, interval: 0, memory }, memoryFaults.map((one) => ({ memory: { ...memory, ...one } }))],
  ['word-note', 'card', { unfamiliar: true, note: '', meaning: '' }, [{ meaning: 'x'.repeat(241) }]],
  ['word-practice', 'card', { ...practice, outcome: 'again' }, [{ outcome: 'self' }, { correct: 3 }, { firstAt: 21 }]],
  [
    'word-practice',
    'card',
    { ...practice, version: 2, outcome: 'correct', selfChecked: false, attemptIds: [] },
    [{ selfChecked: true }, { selfCorrect: true }, { mode: 'tiles' }, { mode: 'self' }],
  ],
  ['word-day', '2024-03-01', { version: 1, at: 1 }, [{ at: 0 }]],
  [
    'word-challenge',
    'round',
    { version: 1, book: '', ids: ['a'], correct: 3, total: 3, at: 1 },
    [{ correct: 4 }, { ids: [] }, { ids: ['a', 'a'] }],
  ],
  ['word-plan', 'v1', { version: 1, dailyNew: 5, book: '' }, [{ dailyNew: 4 }]],
  ['word-fit', 'v1', { version: 1, difficulty: 'easy', level: 4, at: 1 }, [{ level: 5 }]],
])('a %s value passes, and with any one fault it does not (%#)', ([kind, id, value, faults]) => {
  // The course is "vocabulary" because some kinds are refused under any other, while the rest
  // accept it too.
  const passes = (change: object) => isJournalOperation(edit(['vocabulary', kind, id], { ...value, ...change }));
  // Without this, a sample that is already invalid would make every fault look detected.
  expect(passes({})).toBe(true);
  // What remains in the list are the faults that were wrongly admitted, so a failure shows them.
  expect(faults.filter(passes)).toEqual([]);
});
