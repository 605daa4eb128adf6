/*
 * Checks how single answers move a word through its review schedule, and that the records this
 * produces pass the journal's rules. Most tests feed `answered` a list of timed answers, or carry
 * the value from one `advanceWord` or `nextWordReview` call into the next. They then compare the
 * word's `interval` and `dueAt` with the per-skill records from `memorySkills`. The order of
 * answers matters, since an answer dated before the last one throws. Times are offsets from the
 * fixed `NOW`, so results don't depend on the real clock.
 */
import { expect, test } from 'vitest';
import { isJournalOperation } from '../../accounts/journal/journal_rules';
import { answered, DAY, NOW } from '../test_words';
import { advanceWord, hasSettled, memorySkills, nextWordReview, type WordMemory } from './word_memory';

const MINUTES_10 = 600_000;
/**
 * Gives an object to spread into an answer. Fractions work too: `day(3.98)` is about 29 minutes
 * before `day(4)`.
 */
const day = (days: number) => ({ at: NOW + days * DAY });

const isStorable = (value: WordMemory) => isJournalOperation({ key: '["c","word","w"]', value, base: 0, id: 'a' });

/**
 * Has no `skills` and only a single `attemptId`. `memorySkills` can therefore rebuild just one
 * skill from it, the one named by `lastMode`.
 */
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
    // The empty value has no `dueAt`, so the first answer is given at `NOW` and each later one
    // exactly when it falls due.
    value = advanceWord(value, { correct: true }, value.dueAt ?? NOW);
    return [value.interval, hasSettled(value), isStorable(value)];
  });
  // The fourth step is `[14, true, true]`: the first answer only starts the ladder, and the third
  // one after it settles the word. The last 60 repeats because the ladder goes no higher.
  expect(steps).toEqual([1, 3, 7, 14, 30, 60, 60].map((days) => [days, days >= 14, true]));
});

test('recognising a word settles it only when both its meaning and its sound are known', () => {
  // The gaps of 1, 3 and 7 days match the ladder, so each answer after the first is on time and
  // the fourth leaves 14 days.
  const days = [0, 1, 4, 11].map(day);
  const byMeaning = days.map((at) => ({ ...at, mode: 'meaning' as const }));
  const value = answered(...byMeaning);
  expect(value).toMatchObject({ interval: 14, memory: { skills: { meaning: { recognitionDelayed: 3, delayed: 0 } } } });
  expect(hasSettled(value)).toBe(false);
  // The same days with a sound question beside each meaning question. With both skills begun,
  // `hasSettled` no longer asks for a skill that produces the word.
  expect(hasSettled(answered(...byMeaning.flatMap((asked) => [asked, { ...asked, mode: 'audio' as const }])))).toBe(
    true,
  );
});

// Each row replaces parts of an answer on day 4, when a word with an interval of 3 days is due. An
// interval of 3 with `dueIn` 1 means the answer earned no step: the skill is still due, so
// `scheduleOf` puts it off until tomorrow. On day 2.5 nothing is due yet, so the old date stands:
// 2.5 + 1.5 = 4.
test.for([
  { what: 'a right answer', answer: {}, interval: 7, dueIn: 7 },
  { what: 'one a few hours early', answer: { at: day(3.85).at }, interval: 7, dueIn: 7 },
  { what: 'one two hours after a look', answer: { exposedAt: day(3.9).at }, interval: 7, dueIn: 7 },
  { what: 'one half an hour after a look', answer: { exposedAt: day(3.98).at }, interval: 3, dueIn: 1 },
  { what: 'one with a hint', answer: { assisted: true }, interval: 0, dueIn: MINUTES_10 / DAY },
  { what: 'letter tiles', answer: { mode: 'tiles' }, interval: 3, dueIn: 1 },
  { what: 'one on the day before', answer: { at: day(2.5).at }, interval: 3, dueIn: 1.5 },
  { what: 'a wrong answer', answer: { correct: false }, interval: 0, dueIn: MINUTES_10 / DAY },
  { what: 'a failed recall', answer: { mode: 'recall', correct: false }, interval: 0, dueIn: MINUTES_10 / DAY },
] as const)('$what to a word that is due leaves $interval days', ({ answer, interval, dueIn }) => {
  // `answer` is spread last so that a row's own `at` replaces day 4.
  const last = { ...day(4), ...answer };
  const value = answered(day(0), day(1), last);
  expect(value).toMatchObject({ interval, dueAt: last.at + dueIn * DAY });
  expect(isStorable(value)).toBe(true);
});

test('a word is due with its soonest skill', () => {
  // The first two answers make spelling due on day 4. Listening is first asked on day 2, while the
  // word isn't due, so it starts at 1 day and its day 3 comes first.
  expect(answered(day(0), day(1), { ...day(2), mode: 'audio' })).toMatchObject({ interval: 1, dueAt: day(3).at });
});

test('a right answer counts for each due skill, but for none that was missed last', () => {
  const skills = (['spelling', 'usage', 'audio'] as const).map((mode) => ({ ...day(0), mode }));
  // All three skills fall due on day 1, and one sound answer moves each to 3 days. The others keep
  // their own `lastMode`, which is why spelling and usage count under `delayed` but listening
  // under `recognitionDelayed`.
  const allDue = answered(...skills, { ...day(1), mode: 'audio' });
  expect(allDue).toMatchObject({ interval: 3, dueAt: day(4).at });
  expect(memorySkills(allDue)).toMatchObject({
    spelling: { delayed: 1, interval: 3, lastMode: 'spelling' },
    usage: { delayed: 1, interval: 3, lastMode: 'usage' },
    listening: { delayed: 0, recognitionDelayed: 1, interval: 3 },
  });
  expect(isStorable(allDue)).toBe(true);

  for (const miss of [{ correct: false }, { assisted: true }]) {
    // The miss on day 1 hits spelling. On day 2 the sound answer lifts usage to 3 days but leaves
    // spelling at 0. Spelling is still due then, so the word returns a day later, on day 3.
    const missed = answered(...skills, { ...day(1), ...miss }, { ...day(2), mode: 'audio' });
    expect(missed).toMatchObject({ dueAt: day(3).at });
    expect(memorySkills(missed)).toMatchObject({ spelling: { interval: 0 }, usage: { interval: 3 } });
  }
});

test('a skill that is first asked in a review comes back with the others', () => {
  // The word is due on day 1, so listening joins at 3 days instead of the 1 day it would get
  // between reviews.
  const value = answered(day(0), { ...day(1), mode: 'audio' });
  expect(value).toMatchObject({ interval: 3, dueAt: day(4).at });
  expect(memorySkills(value).listening).toMatchObject({ interval: 3, dueAt: day(4).at });
  expect(isStorable(value)).toBe(true);
});

test.for([
  ['soon after a look', { exposedAt: day(0.99).at }],
  ['with help', { assisted: true }],
  ['that is wrong', { correct: false }],
] as const)('an answer %s counts for the asked skill alone', ([, answer]) => {
  // Both skills are due on day 1, so a plain right answer to the sound question would move
  // spelling as well.
  const known = answered({ ...day(0), mode: 'audio' }, day(0));
  const value = advanceWord(known, { correct: true, mode: 'audio', ...answer }, day(1).at);
  expect(memorySkills(value).spelling).toEqual(memorySkills(known).spelling);
});

test('the same attempt, and a successful recall of a known word, change nothing', () => {
  const value = answered({ ...day(0), attemptId: 'a' });
  // `toBe` demands the very same object, which is how callers can tell that nothing changed. The
  // repeated id wins even though this answer is wrong.
  expect(advanceWord(value, { correct: false, attemptId: 'a' }, day(1).at)).toBe(value);
  expect(advanceWord(value, { correct: true, mode: 'recall' }, day(1).at)).toBe(value);

  // The 65 ids run from `a0` to `a64` and a record keeps the last 64, so `a0` is dropped and `a1`
  // is the oldest one still recognised.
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
  // Attempts go from 4 to 5, while the rebuilt listening skill takes its 7 days from the word's
  // own interval.
  const value = advanceWord(old, { correct: true, mode: 'meaning', attemptId: 'new' }, NOW);
  expect(value.memory).toMatchObject({ version: 2, attempts: 5, attemptIds: ['old', 'new'], legacy: firstVersion });
  expect(memorySkills(value)).toMatchObject({ listening: { interval: 7, independent: 1 }, meaning: { interval: 1 } });
  expect(isStorable(value)).toBe(true);
});

test('a word that is judged as remembered waits longer each time, and that adds no success', () => {
  let value = answered({ ...day(0), mode: 'audio' }, day(0));
  const judge = (result: 'good' | 'again') => {
    // Each judgement is made at the moment the word is due, so after `again` the next one follows
    // ten minutes later.
    value = nextWordReview(value, result, value.dueAt);
    return value.interval;
  };
  expect([judge('good'), judge('good'), judge('good')]).toEqual([3, 7, 14]);
  expect([judge('again'), judge('good'), judge('good')]).toEqual([0, 1, 3]);
  // Three `good` judgements reached 14 days, yet `attempts` and `delayed` stay as the two real
  // answers left them.
  expect(memorySkills(value)).toMatchObject({ spelling: { attempts: 1, delayed: 0 }, listening: { attempts: 1 } });
  expect([isStorable(value), hasSettled(value)]).toEqual([true, false]);
});

test('a judgement goes on from the schedules of earlier versions', () => {
  // Without a memory there are no skills to take a date from, so the word's own interval is
  // advanced: 40 isn't a rung and goes on to 60.
  expect(nextWordReview({ interval: 40, dueAt: 1 }, 'good', NOW)).toMatchObject({ interval: 60, dueAt: day(60).at });
  const value = nextWordReview({ interval: 7, dueAt: NOW, memory: firstVersion }, 'again', NOW);
  expect(value).toMatchObject({ dueAt: NOW + MINUTES_10, memory: { lastOutcome: 'self', legacy: firstVersion } });
  expect(isStorable(value)).toBe(true);
});
