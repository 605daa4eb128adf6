/*
 * Checks how subtitle rows become dictation items, and how blanks and typed answers are worked out
 * from a sentence. The tests of the items go through rowsOf, while those of answers and blanks
 * work on plain strings. Most are tables whose cases sit just inside or outside a limit, so
 * changing a constant in the code under test may require new rows here.
 */
import { expect, test } from 'vitest';
import { compareDictation, dictationSentences, keywordExercise, preparedDictation } from './dictation';
import { rowsOf } from './test_rows';

/**
 * All words differ, so no phrase repeats and the length alone decides. counting(3) gives "w0 w1
 * w2."
 */
const counting = (words: number) => `${Array.from({ length: words }, (_, index) => `w${index}`).join(' ')}.`;

// In the case of the long pause, "home." starts a new run and is too short by itself. In that of
// the six rows, the seventh makes the run too long, and everything up to its full stop is dropped.
test.for<[string, (string | number)[], string[]]>([
  ['rows in a run', ['Hello there,', 0.5, 'how are you?'], ['Hello there, how are you?']],
  ['a long pause', ['We all went', 1.3, 'home.'], []],
  [
    'six rows, with their rest',
    ['a', 'b', 'c', 'd', 'e', 'f', 'and so it ends.', 'Here is the next.'],
    ['Here is the next.'],
  ],
  ['35 words, not 36', [counting(36), counting(35)], [counting(35)]],
  ['a repeated phrase', ['I think I can, I think I can.'], []],
  ['a repeated sentence', ['We all went home.', 'We all went home!'], ['We all went home.']],
  [
    'endings and noise',
    ['He said “go home now.”', 'So [Music] we all sang.', 'And then it was…'],
    ['He said “go home now.”'],
  ],
])('sentences for dictation: %s', ([, lines, sentences]) => {
  expect(dictationSentences(rowsOf(...lines)).map(({ en }) => en)).toEqual(sentences);
});

test('ten of many sentences are spread from the first to the last', () => {
  const rows = rowsOf(...Array.from({ length: 14 }, (_, index) => `This is line ${index}.`));
  expect(dictationSentences(rows).map(({ start }) => start / 2)).toEqual([0, 1, 2, 4, 5, 7, 8, 10, 11, 13]);
});

// The tolerance is 0.08 seconds. A start of 0.05 still admits the row at 0, but 0.1 doesn't, so
// the first words are missing. The last case fails by its wording alone.
test.for([
  [{ start: 0.05, end: 3.95, en: 'we went home' }, 1],
  [{ start: 0.1, end: 4, en: 'We went home.' }, 0],
  [{ start: 0, end: 4, en: 'We ran home.' }, 0],
] as const)('the prepared sentence %o gives %i items', ([sentence, items]) => {
  expect(preparedDictation(rowsOf('We went', 'home.'), [sentence])).toHaveLength(items);
});

// The score divides by the longer side: one match among three typed words gives 33. Alignment runs
// from the end, so the last "go" is the correct one.
test.for([
  ['The cat sat.', 'the dog sat', 'correct the, missing cat, extra dog, correct sat', 67],
  ['Don’t stop!', "don't STOP", "correct don't, correct stop", 100],
  ['The cafe isn’t far.', 'the café isn＇t far', "correct the, correct cafe, correct isn't, correct far", 100],
  ['Go.', 'go go go', 'extra go, extra go, correct go', 33],
  ['…', '', '', 0],
] as const)('"%s" typed as "%s"', ([expected, typed, differences, score]) => {
  const comparison = compareDictation(expected, typed);
  expect(comparison.differences.map(({ type, word }) => `${type} ${word}`).join(', ')).toBe(differences);
  expect(comparison).toMatchObject({ score, correct: score === 100 });
});

// Five words of the first sentence are telling, so places 1 and 3 go blank. The second has none
// and uses all its words. With a single candidate both places are 0, which leaves one blank.
test.for([
  ['The quick brown fox jumps over the lazy dog.', 'The quick _ fox jumps _ the lazy dog.', ['brown', 'over']],
  ['I am a cat', 'I _ _ cat', ['am', 'a']],
  ['It is Tom’s.', 'It is _.', ['Tom’s']],
] as const)('the blanks of "%s"', ([en, blanked, answers]) => {
  const exercise = keywordExercise({ en });
  expect([exercise.texts.join('_'), exercise.answers]).toEqual([blanked, answers]);
});
