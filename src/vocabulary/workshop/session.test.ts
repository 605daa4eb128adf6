/*
 * Checks two functions of the session module on small sets made by hand: validSession, which
 * decides whether a stored set may be taken up again, and appendCorrection, which brings a missed
 * question back later in the set. Each case starts from one valid set and changes a few of its
 * fields, so the outcome can be traced to that change. The words are single letters, which lets
 * the order of the questions be written as a string.
 */
import { expect, test } from 'vitest';
import { appendCorrection, emptyDraft, validSession, type WordWorkshopSession } from './session';

/**
 * Each letter becomes the id of one word, so "abbac" stands for five spelling questions about
 * three words.
 */
const asked = (ids: string) => ids.split('').map((id) => ({ id, mode: 'spelling' as const }));
const miss = { index: 0, correct: false, assisted: false };

/**
 * The change is laid over the top level only: a new `draft` or `questions` replaces the old one
 * whole. The unchanged set has a wrong answer to its first question and has not moved on yet.
 */
const set = (change: object = {}): WordWorkshopSession => ({
  version: 3,
  id: 'set',
  purpose: 'practice',
  ids: ['a', 'b', 'c'],
  questions: asked('abc'),
  results: [miss],
  stage: 'practice',
  pos: 0,
  studyPos: 0,
  hint: false,
  draft: emptyDraft(),
  ...change,
});

// The older version is tried at its limit, 3 × 10 = 30 questions. The table below refuses 31 for
// it and 41 for the current one.
test('a set of the current version is taken, and so is a shorter one of the version before', () => {
  expect([set(), set({ version: 2, questions: asked('abc'.repeat(10)) })].map(validSession)).toEqual([true, true]);
});

test.for<[string, object]>([
  ['41 questions', { questions: asked('a'.repeat(41)) }],
  ['31 questions in the version before', { version: 2, questions: asked('a'.repeat(31)) }],
  ['a word that is not its own', { questions: asked('abx') }],
  ['a result out of place', { results: [{ ...miss, index: 1 }] }],
  ['an unhelped self-check', { results: [{ ...miss, selfChecked: true }] }],
  ['a skipped question', { pos: 2 }],
  ['an early report', { stage: 'report', pos: 3 }],
  ['an answer during study', { stage: 'study' }],
  ['a word to study past the last', { studyPos: 3 }],
  ['more in its draft', { draft: { ...emptyDraft(), more: 1 } }],
  ['a tile picked twice', { draft: { ...emptyDraft(), picked: [1, 1] } }],
  ['no right option', { questions: [{ id: 'a', mode: 'audio', options: ['x', 'y', 'z'], answer: 'w' }] }],
  ['no tiles', { questions: [{ id: 'a', mode: 'tiles' }] }],
  ['no gap', { questions: [{ id: 'a', mode: 'usage', sentence: 'Full.', answer: 'a' }] }],
  ['a repeat of another word', { questions: [...asked('a'), { id: 'b', mode: 'spelling', retryOf: 0 }] }],
  ['a challenge without a book', { purpose: 'challenge' }],
  ['a duel without players', { purpose: 'duel', book: '' }],
])('a stored set with %s is not taken', ([, change]) => {
  expect(validSession(set(change))).toBe(false);
});

// The repeat goes behind two different other words. In "abbac" the second b and the later a do not
// count, so it waits for c and gives "abbaca"; in "abcb" it goes in before the last b. With "abb"
// only one other word follows, and nothing is added.
test.for<[string, object, string]>([
  ['two other words follow', { questions: asked('abbac') }, 'abbaca'],
  ['more follow', { questions: asked('abcb') }, 'abcab'],
  ['only one follows', { questions: asked('abb') }, 'abb'],
  ['it was right', { results: [{ ...miss, correct: true }] }, 'abc'],
  ['it was a recall', { questions: [{ id: 'a', mode: 'recall' }, ...asked('bc')] }, 'abc'],
  ['it is a challenge', { purpose: 'challenge' }, 'abc'],
  ['the set is of the version before', { version: 2 }, 'abc'],
  ['the set is full', { questions: asked('abcc'.repeat(10)) }, 'abcc'.repeat(10)],
])('the questions after the first was answered and %s', ([, change, order]) => {
  const once = appendCorrection(set(change), 0);
  expect(once.questions.map(({ id }) => id).join('')).toBe(order);
  // The second call must return the very same object, so a question is not repeated twice for one
  // mistake.
  expect(appendCorrection(once, 0)).toBe(once);
});

test('a question that comes back has its answers in other places', () => {
  const options = ['学校', '家', '朋友'];
  const question = { id: 'a', mode: 'meaning', options, answer: '家' };
  // Only b and c follow the missed question, so its repeat is the last one.
  const repeat = appendCorrection(set({ questions: [question, ...asked('bc')] }), 0).questions.at(-1)!;
  expect(repeat).toMatchObject({ id: 'a', answer: '家' });
  // No option may stand where it stood before, so the answer cannot be found by remembering its
  // place. The next check makes sure that the options themselves are still the same.
  expect(options.filter((option, place) => repeat.options![place] === option)).toEqual([]);
  expect([...repeat.options!].sort()).toEqual([...options].sort());
});
