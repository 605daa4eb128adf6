/*
 * Checks how questions are built from word rows: first the parts (shuffling, options, gap
 * sentences, tiles), then the choice and order of modes for learners of different levels, and last
 * the example sentences that starter words borrow. The rows come from the shared test helpers and
 * are reused between tests, so a test that advances a word works on a copy. Time is fixed at NOW
 * where a schedule matters. Most draws are left random, so the expectations hold for any order or
 * sort the options first.
 */
import { expect, test } from 'vitest';
import type { QuestionMode } from '../../accounts/journal/word_values';
import { readLearnerProfileReply } from '../../accounts/profile/learner_profile';
import { STARTER_PACKS } from '../../words/starter_packs';
import type { WordCard } from '../../words/word_card';
import { answered, cardOf, DAY, NOW, rowOf, someCards } from '../test_words';
import { makeAdaptiveQuestions, makeQuestions, meaningOptions, shuffledIds, usageExample } from './questions';
import { withTeachingExample } from './teaching_examples';
import { advanceWord } from './word_memory';
import type { WordRow } from './word_rows';

const all = someCards(6).map((card) => rowOf(card));
const meaning = (term: string, basicMeaning: string) => rowOf(cardOf(term, { basicMeaning }));
const withGap = cardOf('tide', { practiceSentence: 'The ___ is coming in.' });

test('a shuffle never leaves the order as it was', () => {
  // When a draw changes nothing, the first item moves to the end, which turns [1, 2, 3] into [2,
  // 3, 1]. Lists of no or one item have no other order and come back equal.
  expect([[], [1], [1, 2], [1, 2, 3]].map((list) => shuffledIds(list, () => 0.999))).toEqual([
    [],
    [1],
    [2, 1],
    [2, 3, 1],
  ]);
});

test('no wrong option could also be taken for right', () => {
  const book = meaning('book', 'n. 书；书本');
  // Each is refused for its own reason: 书店 contains the gloss 书, "Book" is the same term but for
  // its capital, and "v." has no gloss left once the word class is removed.
  const unfit = [meaning('shop', '书店'), meaning('Book', '预订'), meaning('none', 'v.')];
  // 小狮子 contains 狮子, so whichever is drawn first keeps the other out. That leaves two options from
  // these rows, and core words fill the list up to four.
  const alike = [meaning('lion', '狮子'), meaning('cub', '小狮子')];
  const options = meaningOptions(book, [book, ...unfit, ...alike]);
  expect(options).toHaveLength(4);
  expect(options.filter((option) => unfit.some((row) => row.meaning === option))).toEqual([]);
  expect(options.filter((option) => option.includes('狮子'))).toHaveLength(1);
});

test('a question prints no English, and no choice stands out by it', () => {
  const felt = meaning('felt', '感觉（feel 的过去式）');
  // Only brackets with a Latin letter inside are cut, in either width and with the space before
  // them. 银行（机构） therefore stays whole.
  const others = [
    meaning('lot', '许多（a lot）'),
    meaning('bank', '银行（机构）'),
    meaning('rather', '宁愿 (rather than)'),
  ];
  // Saved words are tried before core words, and these three fill the list to four, so the options
  // are known and only their order is random.
  const [question] = makeQuestions([felt], ['meaning'], [felt, ...others]);
  expect(question?.answer).toBe('感觉');
  expect(question?.options?.sort()).toEqual(['宁愿', '感觉', '许多', '银行（机构）'].sort());
  // Without its bracket this meaning is empty, and neither spelling nor tiles can be asked without
  // a meaning.
  expect(makeQuestions([meaning('on', '（on）')], ['spelling', 'tiles'], all)).toEqual([]);
});

test.for<[string, WordCard, boolean]>([
  ['a core word', { coreWordId: 'c', meaningOptions: ['潮汐', '甲', '乙', '丙'] }, true],
  ['another meaning', { coreWordId: 'c', meaningOptions: ['潮水', '甲', '乙', '丙'] }, false],
  ['five options', { videoPackId: 'p', meaningOptions: ['潮汐', '甲', '乙', '丙', '丁'] }, false],
  ['a word from the dictionary', { meaningOptions: ['潮汐', '甲', '乙', '丙'] }, false],
])('authored options with %s', ([, card, used]) => {
  // The last value of a case tells whether 甲 may appear, which happens only if the authored
  // options are used. When they are refused, four options are still drawn from other words, with
  // the right one among them.
  const options = meaningOptions(rowOf(cardOf('tide', card)), all);
  expect([options.length, options.includes('潮汐'), options.includes('甲')]).toEqual([4, true, used]);
});

// The known sentence is "We wait for the tide." It is refused both as it stands and with its gap
// already cut. "tides" is not the whole word, and in "Tide follows tide." only the first match
// becomes a gap, so the word would still be printed.
test.for<[string, string | undefined]>([
  ['The Tide is high.', 'The ___ is high.'],
  ['The ___ is high.', 'The ___ is high.'],
  ['We wait for the tide.', undefined],
  ['We wait for the ___.', undefined],
  ['The tides are high.', undefined],
  ['Tide follows tide.', undefined],
  ['___ and ___', undefined],
])('the gap sentence made of "%s"', ([practiceSentence, sentence]) => {
  expect(usageExample(cardOf('tide', { practiceSentence, sentence: 'We wait for the tide.' }))?.sentence).toBe(
    sentence,
  );
});

test('a term is taken literally, and only a plain one is cut into tiles', () => {
  // Unescaped, the dot would match any letter, and "arm" would be taken for the term.
  expect(usageExample(cardOf('a.m', { practiceSentence: 'My arm hurts.' }))).toBeUndefined();
  const tilesOf = (term: string) => makeQuestions([meaning(term, '义')], ['tiles'], all)[0]?.tiles?.length;
  // The hyphen is a tile too, which makes nine. A term of 41 characters is one over the limit, and
  // "3d" does not begin with a letter.
  expect(['Ice-cream', 'a'.repeat(41), '3d'].map(tilesOf)).toEqual([9, undefined, undefined]);
});

test('a word without a meaning can only be asked by ear', () => {
  const modes = makeQuestions([meaning('zzz', '')], ['meaning', 'spelling', 'recall', 'listening'], all);
  expect(modes).toEqual([{ id: 'zzz', mode: 'listening' }]);
});

const settledMeaning = [20, 19, 16, 9].map((ago) => ({ at: NOW - ago * DAY, mode: 'meaning' as const }));
const failedSpelling = rowOf(withGap, answered(...settledMeaning, { at: NOW - DAY, correct: false }));
const allSkills = (['meaning', 'audio', 'spelling', 'usage'] as const).map((mode) => ({ at: NOW - 2 * DAY, mode }));
const allDueAfter = (...answers: Parameters<typeof answered>) => rowOf(withGap, answered(...allSkills, ...answers));
const miss = (mode: QuestionMode, hoursAgo: number) => ({ at: NOW - (hoursAgo * DAY) / 24, mode, correct: false });
/**
 * The later fields replace correct: false from miss, which leaves a right answer given with help.
 */
const hint = (hoursAgo: number) => ({ ...miss('listening', hoursAgo), correct: true, assisted: true });
/**
 * The profile goes through the real reader, so the test also covers the form in which it delivers
 * a grade without a school stage.
 */
const onlyGrade = readLearnerProfileReply({ profile: { grade: 'primary-2' } }).profile;
const heardOnce = rowOf(withGap, answered({ at: NOW - DAY, mode: 'audio' }));

// With one word, the modes appear in the order in which they are asked. Learning puts recall after
// the first question. A gap sentence adds usage, which drops meaning, so audio then leads. A
// review gives a single question.
test.for<[string, WordRow, Parameters<typeof makeAdaptiveQuestions>[2], string]>([
  ['an adult', rowOf(cardOf('tide')), { wordLevel: 2 }, 'meaning recall audio spelling'],
  ['an adult, with a gap sentence', rowOf(withGap), { wordLevel: 2 }, 'audio recall spelling usage'],
  ['a beginner', rowOf(withGap), { wordLevel: 1 }, 'meaning recall audio'],
  ['a child of seven', rowOf(withGap), { profile: { age: 7 } }, 'meaning recall audio'],
  ['a second-year pupil', rowOf(withGap), { profile: { schoolStage: 'primary-2' } }, 'meaning recall audio'],
  ['a pupil of whom only the grade is known', rowOf(withGap), { profile: onlyGrade }, 'meaning recall audio'],
  ['a review after a misspelling', failedSpelling, { purpose: 'review' }, 'spelling'],
  [
    "a beginner's review with the meaning due",
    failedSpelling,
    { purpose: 'review', wordLevel: 0, now: NOW + 9 * DAY },
    'meaning',
  ],
  ["a beginner's review after a misspelling", failedSpelling, { purpose: 'review', wordLevel: 0 }, 'meaning'],
  ['a review of what was only heard once', heardOnce, { purpose: 'review' }, 'usage'],
  ['a review after a hint for the sound', allDueAfter(hint(2)), { purpose: 'review' }, 'listening'],
  ['one after two hints in a row', allDueAfter(hint(3), hint(2)), { purpose: 'review' }, 'meaning'],
  ['one a month later', allDueAfter(hint(3), hint(2)), { purpose: 'review', now: NOW + 30 * DAY }, 'listening'],
  ['a review after two misses', allDueAfter(miss('meaning', 2), miss('audio', 1)), { purpose: 'review' }, 'listening'],
])('the questions for %s', ([, row, options, modes]) => {
  // The options are spread after now, so a case can bring its own clock.
  const questions = makeAdaptiveQuestions([row], all, { now: NOW, ...options });
  expect(questions.map(({ mode }) => mode).join(' ')).toBe(modes);
});

test.for([
  ['an adult', 2, 'spelling listening meaning usage spelling'],
  ['a beginner', 0, 'audio meaning audio meaning audio'],
] as const)('from review to review, the due skills of %s take turns', ([, wordLevel, modes]) => {
  let row = allDueAfter();
  const asked = modes.split(' ').map(() => {
    // The clock jumps to the moment the word falls due, so each round needs the dueAt that the
    // last answer set.
    const now = row.value.dueAt!;
    const { mode } = makeAdaptiveQuestions([row], all, { purpose: 'review', now, wordLevel })[0]!;
    // The mode just asked is recorded as the answer, since the next review begins its turn after
    // the skill that was last practised. The shared row itself is not changed.
    row = { ...row, value: advanceWord(row.value, { correct: true, mode }, now) };
    return mode;
  });
  expect(asked.join(' ')).toBe(modes);
});

test.for([
  ['that was only self-checked', rowOf(cardOf('tide'), answered({ at: NOW - DAY, mode: 'recall' })), 'audio'],
  ['without a meaning', rowOf(cardOf('zzxq'), answered({ at: NOW - DAY, mode: 'listening' })), 'listening'],
  [
    'whose meaning is English',
    rowOf(cardOf('on', { basicMeaning: '（on）' }), answered({ at: NOW - DAY, mode: 'listening' })),
    'listening',
  ],
] as const)("a beginner's only word, one %s, can be reviewed", ([, row, modes]) => {
  // The word is its own whole collection, so other options could only come from core words. The
  // last two cases have no usable meaning and fall back to listening, which needs none.
  const questions = makeAdaptiveQuestions([row], [row], { now: NOW, purpose: 'review', wordLevel: 0 });
  expect(questions.map(({ mode }) => mode).join(' ')).toBe(modes);
});

test('five words take turns', () => {
  const round = all.slice(0, 5).map(({ card }) => card.id);
  // The sixth word is left out because a set holds five. The three rounds are meaning, recall and
  // audio, and each keeps the words in their given order.
  expect(makeAdaptiveQuestions(all, all, { wordLevel: 0 }).map(({ id }) => id)).toEqual([...round, ...round, ...round]);
});

test('every starter word has a short example that uses it', () => {
  const cards = Object.values(STARTER_PACKS).flatMap(({ words }) =>
    words.map(({ term }) => withTeachingExample({ term })),
  );
  for (const { term, sentence, translation } of cards) {
    // The term must occur as a whole word in any case. With the closing mark, a sentence has 18 to
    // 50 characters and a translation 4 to 16.
    expect(sentence).toMatch(new RegExp(`^(?=.*\\b${term}\\b).{17,49}[.?!]$`, 'i'));
    expect(translation).toMatch(/^.{3,15}[。？！]$/);
  }
});

test('only a card without a sentence borrows one', () => {
  // The old translation goes too, since it would not belong to the borrowed sentence. The term
  // keeps its capital although the lookup ignores it.
  expect(withTeachingExample({ term: 'Cat', translation: '旧' })).toEqual({
    term: 'Cat',
    sentence: 'The cat is sleeping on my bed.',
    translation: '猫正在我的床上睡觉。',
  });
  // "constructor" is a name that every plain object inherits, so it must not count as a starter
  // word. toBe asks for the very same object, not a copy.
  for (const card of [{ term: 'cat', sentence: 'A cat.' }, { term: 'constructor' }, {}]) {
    expect(withTeachingExample(card)).toBe(card);
  }
});

test('a beginner can begin with three words whose meanings are alike', () => {
  const rows = [meaning('pen', '钢笔，笔'), meaning('pencil', '铅笔'), meaning('pencil box', '铅笔盒')];
  const asked = makeAdaptiveQuestions(rows, rows, { wordLevel: 0 }).filter(({ mode }) => mode === 'meaning');
  expect(asked.map(({ options }) => options?.length)).toEqual([4, 4, 4]);
  // All three meanings share 笔, so none can be a wrong option for another. Each question shows it
  // once, in its own answer, and core words supply the rest.
  expect(asked.flatMap(({ options = [] }) => options.filter((option) => option.includes('笔')))).toHaveLength(3);
});
