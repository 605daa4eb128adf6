/*
 * These tests follow a word from single answers to the learner's overall progress: the tally, the
 * flags of a row, the choice of words for a day, the streak and the levels. Journal values are
 * built by hand or with the helpers for test words, put under their journal keys, and read back
 * through the rules. Times are given relative to the fixed NOW, so results do not hang on the real
 * clock. Many cases compare joined ids or flags, which checks order and content at once.
 */
import { expect, test } from 'vitest';
import { wordReviewKey } from '../../accounts/journal/journal_reviews';
import { isJournalOperation } from '../../accounts/journal/journal_rules';
import { answered, cardOf, DAY, fieldsOf, NOW, rowOf } from '../test_words';
import type { AnswerEvidence } from './answer_evidence';
import { bookChallenges, challengeStars, dueWords, inBook, learnedToday, studyStreak } from './daily_practice';
import { challengeKey, dayKey, nextPractice, practiceKey } from './practice_records';
import { correctSpelling, wordNoteKey, wordRows, type WordRow } from './word_rows';

const idsOf = (rows: WordRow[]) => rows.map(({ card }) => card.id).join(' ');

/**
 * Feeds the answers one after another into the tally, starting from nothing. Each gets the id a0,
 * a1 and so on unless it brings its own, and all share one time, so equal times must be accepted.
 */
const tallyOf = (answers: Partial<AnswerEvidence>[], at = NOW) =>
  answers.reduce<unknown>(
    (old, answer, index) => nextPractice(old, { correct: true, attemptId: `a${index}`, ...answer }, at),
    undefined,
  );

// Only the fields named in a row are compared. The pairs show that help changes neither way: tiles
// after a miss leave needsReview true, and "yes" after a success leaves the count of right answers
// at 1.
test.for<[string, Partial<AnswerEvidence>[], object]>([
  ['a right answer', [{}], { attempts: 1, correct: 1, needsReview: false, outcome: 'correct' }],
  ['the same attempt again', [{}, { attemptId: 'a0', correct: false }], { attempts: 1, outcome: 'correct' }],
  ['letter tiles', [{ mode: 'tiles' }], { correct: 0, assisted: true, needsReview: false }],
  ['letter tiles after a miss', [{ correct: false }, { mode: 'tiles' }], { correct: 0, needsReview: true }],
  ['"yes" after a miss', [{ correct: false }, { mode: 'recall' }], { correct: 0, needsReview: true, outcome: 'self' }],
  ['"yes" after a success', [{}, { mode: 'recall' }], { correct: 1, needsReview: false, selfCorrect: true }],
  ['"not sure"', [{}, { mode: 'recall', correct: false }], { needsReview: true, selfCorrect: false }],
])('the tally after %s', ([, answers, expected]) => {
  const value = tallyOf(answers);
  expect(value).toMatchObject(expected);
  // The tally must also pass the journal's own check, or it could be computed but not stored.
  expect(isJournalOperation({ key: practiceKey(cardOf('tide')), value, base: 0, id: 'a' })).toBe(true);
});

test('the tally refuses an answer without an id, a self-review, and a clock that was set back', () => {
  expect(() => tallyOf([{ attemptId: '' }])).toThrow('无效专项练习');
  expect(() => tallyOf([{ mode: 'self' }])).toThrow('无效专项练习');
  // The stored tally is from NOW, so an answer one millisecond earlier is refused.
  expect(() => nextPractice(tallyOf([{}]), { correct: true, attemptId: 'b' }, NOW - 1)).toThrow('无效专项练习');
});

const tide = cardOf('tide');

// The last column lists the flags in the fixed order fresh, due, hard, consolidated. A miss is
// hard at once, but due only after a pause: the one just made is not due, the one 600,000 ms old
// is. The schedule with three hours left was answered 0.875 of a day, or 21 hours, ago and already
// counts as due.
test.for<[string, Record<string, unknown>, string]>([
  ['nothing', {}, 'fresh'],
  ['only a due time', { [wordReviewKey(tide)]: { interval: 1, dueAt: NOW } }, 'due'],
  ['only a tally of yesterday', { [practiceKey(tide)]: tallyOf([{}], NOW - DAY) }, 'due'],
  ['only a tally from the future', { [practiceKey(tide)]: tallyOf([{}], NOW + 1) }, 'fresh'],
  ['a helped answer', { [wordReviewKey(tide)]: answered({ at: NOW, assisted: true }) }, ''],
  ['a wrong answer', { [wordReviewKey(tide)]: answered({ at: NOW, correct: false }) }, 'hard'],
  [
    'a wrong answer ten minutes ago',
    { [wordReviewKey(tide)]: answered({ at: NOW - 600_000, correct: false }) },
    'due hard',
  ],
  ['a schedule that ends in three hours', { [wordReviewKey(tide)]: answered({ at: NOW - 0.875 * DAY }) }, 'due'],
  ['a mark', { [wordNoteKey(tide)]: { unfamiliar: true, note: '', meaning: '' } }, 'fresh hard'],
])('a word with %s in the journal', ([, values, flags]) => {
  const [row] = wordRows([tide], fieldsOf(values), NOW);
  expect((['fresh', 'due', 'hard', 'consolidated'] as const).filter((flag) => row![flag]).join(' ')).toBe(flags);
});

test('rows take the first card of an id, and no placeholder for a meaning', () => {
  // The second card shares the id of the first and is dropped, although its term differs. The
  // third has no term and gives no row.
  const cards = [cardOf('tide', { basicMeaning: '释义待补充' }), cardOf('hive', { id: 'tide' }), { id: 'nameless' }];
  expect(wordRows(cards, {}).map(({ card, meaning }) => [card.term, meaning])).toEqual([['tide', '']]);
});

test('an own meaning of mere blanks is none', () => {
  const note = { unfamiliar: false, note: '', meaning: '  ' };
  expect(wordRows([tide], fieldsOf({ [wordNoteKey(tide)]: note }))[0]!.meaning).toBe('潮汐');
});

test('spelling forgives letter case, curly apostrophes, wide letters, blanks and the full stop of two blanks', () => {
  // The full stop and the double blank are what a phone's keyboard may add by itself.
  expect(correctSpelling(' Ｄon’t  go. ', "don't go")).toBe(true);
  // A missing apostrophe is still a mistake, and an empty answer is wrong even against an empty
  // term.
  expect([correctSpelling('dont go', "don't go"), correctSpelling('', '')]).toEqual([false, false]);
});

test('a book holds the words of its theme, or those met in its course', () => {
  // This card's own course is another one; it belongs to the book through its sources.
  const met = cardOf('hive', { courseId: 'other', sources: [{ courseId: 'bees' }] });
  const rows = [cardOf('Cat'), cardOf('tide', { courseId: 'bees' }), met].map((card) => rowOf(card));
  const books = ['', 'pack:early', 'course:bees', 'pack:constructor'];
  // The last book is named after a property that plain objects inherit, so a bare lookup in a
  // table of themes would find something. It must hold no words.
  expect(books.map((book) => idsOf(inBook(rows, book)))).toEqual(['Cat tide hive', 'Cat', 'tide hive', '']);
});

test('only a word first answered today uses up the daily amount', () => {
  // In turn: first answered a second ago, first answered yesterday and again now, answered in the
  // future, and not answered at all. The first alone counts.
  const schedules = [
    answered({ at: NOW - 1000 }),
    answered({ at: NOW - DAY }, { at: NOW }),
    answered({ at: NOW + 1 }),
    {},
  ];
  const rows = schedules.map((value) => rowOf(tide, value));
  expect(learnedToday(rows, NOW)).toBe(1);
});

test('missed words are reviewed before the others, and in both groups first what has waited longest', () => {
  // An interval of 0 marks the missed words, here w5 and w6. w0 is not due and must not appear,
  // despite its dueAt.
  const rows = [5, 2, 6, 2, 1, 3, 4].map((dueAt, index) => ({
    ...rowOf(cardOf(`w${index}`), { dueAt, interval: index > 4 ? 0 : 1 }),
    due: index > 0,
  }));
  // The missed words come with due times 3 and 4, then the others with 1, 2, 2 and 6. w1 and w3
  // tie and keep their order.
  expect(idsOf(dueWords(rows))).toBe('w5 w6 w4 w1 w3 w2');
});

// A day without practice so far today does not break the streak, so [1, 2] gives 2. A gap ends it,
// as in [0, 1, 3], and a day ahead of today adds nothing.
test.for<[number[], number]>([
  [[0, 1, 2], 3],
  [[1, 2], 2],
  [[0, 1, 3], 2],
  [[2, 3], 0],
  [[-1, 0], 1],
])('practice %j days ago, by the calendar of where it was, is a streak of %i', ([daysAgo, streak]) => {
  // The time inside each record lies 14.4 hours before the moment that names its day. The streak
  // therefore has to go by the day in the key.
  const days = daysAgo.map((ago) => [dayKey(NOW - ago * DAY), { version: 1, at: NOW - (ago + 0.6) * DAY }]);
  expect(studyStreak(fieldsOf(Object.fromEntries(days)), NOW)).toBe(streak);
});

test('stars begin at three of five', () => {
  expect([2, 3, 4, 5].map((correct) => challengeStars({ correct, total: 5 }))).toEqual([0, 1, 2, 3]);
});

test('a level keeps the words of its first attempt, and its best attempt opens the next', () => {
  const rows = 'abcdefghijkl'.split('').map((id) => rowOf(cardOf(id)));
  // Each attempt is a string of one-letter ids, stored with times rising from 1. A level is
  // printed as its words and then its stars, or "locked".
  const levelsAfter = (...attempts: [ids: string, correct: number, book?: string][]) => {
    const results = attempts.map(([ids, correct, book = ''], at) => [
      challengeKey(`s${at}`),
      { version: 1, book, ids: ids.split(''), correct, total: 5, at: at + 1 },
    ]);
    const levels = bookChallenges(rows, fieldsOf(Object.fromEntries(results)), '');
    return levels.map((level) => `${idsOf(level.rows)} ${level.unlocked ? level.stars : 'locked'}`);
  };
  // The attempt belongs to another book, so it neither earns stars nor opens a level here. Twelve
  // words make levels of 5, 5 and 2.
  expect(levelsAfter(['abcde', 5, 'pack:early'])).toEqual(['a b c d e 0', 'f g h i j locked', 'k l locked']);
  // Both attempts hold the same three words, so they count for one level. It keeps the order l k b
  // of the first and the 2 stars of the better one. That opens the next level, which is filled
  // from the words left over.
  expect(levelsAfter(['lkb', 4], ['bkl', 1])).toEqual(['l k b 2', 'a c d e f 0', 'g h i j locked']);
});
