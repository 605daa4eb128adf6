import { expect, test } from 'vitest';
import { isJournalOperation } from '../../accounts/journal/journal_rules';
import { answered, DAY, NOW } from '../test_words';
import { advanceWord, hasSettled, memorySkills, nextWordReview, type WordMemory } from './word_memory';

const MINUTES_10 = 600_000;
const day = (days: number) => ({ at: NOW + days * DAY });

const isStorable = (value: WordMemory) => isJournalOperation({ key: '["c","word","w"]', value, base: 0, id: 'a' });

const firstVersion = {
  version: 1,
  attempts: 4,
  failures: 1,
  delayed: 2,
  firstAt: NOW - 9 * DAY,
  lastAt: NOW - 3 * DAY,
  lastQualifiedAt: NOW - 3 * DAY,
  lastOutcome: 'correct',
  lastMode: 'listening',
  assisted: false,
  attemptId: 'old',
} as const;

test('answers given when they are due climb the ladder, and the word settles with the third', () => {
  let value: WordMemory = {};
  const steps = Array.from({ length: 7 }, () => {
    value = advanceWord(value, { correct: true }, value.dueAt ?? NOW);
    return [value.interval, hasSettled(value), isStorable(value)];
  });
  expect(steps).toEqual([1, 3, 7, 14, 30, 60, 60].map((days) => [days, days >= 14, true]));
});

test('recognising a word settles it only when both its meaning and its sound are known', () => {
  const days = [0, 1, 4, 11].map(day);
  const byMeaning = days.map((at) => ({ ...at, mode: 'meaning' as const }));
  const value = answered(...byMeaning);
  expect(value).toMatchObject({ interval: 14, memory: { skills: { meaning: { recognitionDelayed: 3, delayed: 0 } } } });
  expect(hasSettled(value)).toBe(false);
  expect(hasSettled(answered(...byMeaning.flatMap((asked) => [asked, { ...asked, mode: 'audio' as const }])))).toBe(
    true,
  );
});

test.for([
  { what: 'a right answer', answer: {}, interval: 7, dueIn: 7 },
  { what: 'one a few hours early', answer: { at: day(3.85).at }, interval: 7, dueIn: 7 },
  { what: 'one half a day after a look', answer: { exposedAt: day(3.5).at }, interval: 7, dueIn: 7 },
  { what: 'one an hour after a look', answer: { exposedAt: day(3.96).at }, interval: 3, dueIn: 1 },
  { what: 'one with a hint', answer: { assisted: true }, interval: 3, dueIn: 1 },
  { what: 'letter tiles', answer: { mode: 'tiles' }, interval: 3, dueIn: 1 },
  { what: 'one on the day before', answer: { at: day(2.5).at }, interval: 3, dueIn: 1.5 },
  { what: 'a wrong answer', answer: { correct: false }, interval: 0, dueIn: MINUTES_10 / DAY },
  { what: 'a failed recall', answer: { mode: 'recall', correct: false }, interval: 0, dueIn: MINUTES_10 / DAY },
] as const)('$what to a word that is due leaves $interval days', ({ answer, interval, dueIn }) => {
  const last = { ...day(4), ...answer };
  const value = answered(day(0), day(1), last);
  expect(value).toMatchObject({ interval, dueAt: last.at + dueIn * DAY });
  expect(isStorable(value)).toBe(true);
});

test('a word is due with its soonest skill', () => {
  expect(answered(day(0), day(1), { ...day(2), mode: 'audio' })).toMatchObject({ interval: 1, dueAt: day(3).at });
});

test('after a right answer, a skill that was not asked although it is due keeps the word until tomorrow', () => {
  const value = answered(day(0), { ...day(0), mode: 'meaning' }, day(1));
  expect(value).toMatchObject({ interval: 1, dueAt: day(2).at });
});

test('the same attempt, and a successful recall of a known word, change nothing', () => {
  const value = answered({ ...day(0), attemptId: 'a' });
  expect(advanceWord(value, { correct: false, attemptId: 'a' }, day(1).at)).toBe(value);
  expect(advanceWord(value, { correct: true, mode: 'recall' }, day(1).at)).toBe(value);

  const many = answered(...Array.from({ length: 65 }, (_, index) => ({ ...day(index), attemptId: `a${index}` })));
  expect(isStorable(many)).toBe(true);
  expect(advanceWord(many, { correct: true, attemptId: 'a1' }, day(70).at)).toBe(many);
});

test('an answer from before the last one, or one that could not be stored, is refused', () => {
  expect(() => answered(day(1), day(0))).toThrow('单词记录时间早于已有记录');
  expect(() => answered({ ...day(0), attemptId: 'a'.repeat(201) })).toThrow('无效单词训练记录');
});

test('the first answer keeps a record of the first version, and takes its one skill along', () => {
  const old = { interval: 7, dueAt: NOW + 4 * DAY, memory: firstVersion };
  expect(advanceWord(old, { correct: true, attemptId: 'old' }, NOW)).toBe(old);
  const value = advanceWord(old, { correct: true, mode: 'meaning', attemptId: 'new' }, NOW);
  expect(value.memory).toMatchObject({ version: 2, attempts: 5, attemptIds: ['old', 'new'], legacy: firstVersion });
  expect(memorySkills(value)).toMatchObject({ listening: { interval: 7, independent: 1 }, meaning: { interval: 1 } });
  expect(isStorable(value)).toBe(true);
});

test('a self-review doubles an older schedule, and moves a word with skills by its date alone', () => {
  expect(nextWordReview({ interval: 40, dueAt: 1 }, 'good', NOW)).toEqual({ interval: 60, dueAt: day(60).at });
  expect(nextWordReview({ interval: 7, dueAt: 1, memory: firstVersion }, 'again', NOW)).toMatchObject({
    dueAt: NOW + MINUTES_10,
    memory: { version: 1, delayed: 0, lastOutcome: 'again', lastMode: 'self', assisted: true },
  });
  const known = answered(day(-3));
  const [remembered, forgotten] = (['good', 'again'] as const).map((result) => nextWordReview(known, result, NOW));
  expect([remembered!.dueAt, forgotten!.dueAt]).toEqual([day(1).at, NOW + MINUTES_10]);
  expect([remembered!, forgotten!].map(memorySkills)).toEqual([memorySkills(known), memorySkills(known)]);
});
