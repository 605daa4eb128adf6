// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { DAY } from '../../core/values/beijing_days';
import { planTextKeys } from '../../core/storage/storage_keys';
import { BANK_VERSION, validatePublicListeningBank } from './bank';
import { newRun, resumableRun, saveDraft } from './draft';
import { canLock, newHearing, type Hearing } from './hearing';

/**
 * Checks which question banks are refused, which drafts can be resumed and in what state, and when
 * an answer can be locked. The bank of eight valid questions is the common base, and each case
 * changes only what it is about. Drafts make the whole way through `localStorage`, which is
 * cleared before each test.
 */
const items = Array.from({ length: 8 }, (_, place) => ({
  id: `q${place}`,
  phase: 'core',
  audio: { src: 'q.mp3', durationSeconds: 20 },
  options: ['a', 'b', 'c', 'd'].map((id) => ({ id, text: id })),
}));
/**
 * Only the first question is changed, and its members are replaced whole: a new `audio` without a
 * duration has none.
 */
const bankWith = (first: object) => ({ version: BANK_VERSION, items: [{ ...items[0], ...first }, ...items.slice(1)] });
const attempt = { token: 'token', items: validatePublicListeningBank(bankWith({})) };

/**
 * Saves a real draft at time 0 and then overwrites some of its top members, so that each case
 * differs from a valid draft in just those. The run began at -90,000 ms, which makes 90 elapsed
 * seconds in the draft.
 */
const resumeWith = (changes: object, now = 0) => {
  saveDraft(newRun(attempt, -90_000), 0);
  const draft: unknown = JSON.parse(localStorage.getItem(planTextKeys.placementDraft)!);
  localStorage.setItem(planTextKeys.placementDraft, JSON.stringify(Object.assign({}, draft, changes)));
  return resumableRun(attempt, now);
};

beforeEach(() => localStorage.clear());

test.for([
  ['of another version', { version: 'listening-placement-v1.0.1', items }, '听力题库版本无效'],
  ['with a question too few', { version: BANK_VERSION, items: items.slice(1) }, '听力题库缺少固定核心题'],
  ['with an id that comes twice', bankWith({ id: 'q1' }), '听力题目编号无效'],
  ['with a recording of unknown length', bankWith({ audio: { src: 'q.mp3' } }), 'q0 缺少音频'],
  ['with a question of three options', bankWith({ options: [{}, {}, {}] }), 'q0 的选项无效'],
  ['with what the scoring needs', bankWith({ transcript: '' }), '浏览器题库包含不应公开的评分数据'],
] as const)('a bank %s is refused', ([, bank, message]) => {
  expect(() => validatePublicListeningBank(bank)).toThrow(message);
});

test('a draft is offered for two days, and its clock stands still meanwhile', () => {
  // The 90 seconds already used are counted back from the new time, so the two days away add
  // nothing.
  expect(resumeWith({}, 2 * DAY - 1)?.startedAt).toBe(2 * DAY - 1 - 90_000);
  // The limit itself is already too late, because the age has to be less than two days.
  expect(resumeWith({}, 2 * DAY)).toBeUndefined();
});

// Index 8 is one past the last of eight questions, and 0.5 finds none either. The date "never"
// parses to `NaN`, with which the comparison of the age is false.
test.for([
  { assessmentToken: 'other' },
  { schemaVersion: 1 },
  { index: 8 },
  { index: 0.5 },
  { sequence: [...items.map(({ id }) => id), 'unknown'] },
  { savedAt: 'never' },
])('a draft with %j is not offered', (changes) => {
  expect(resumeWith(changes)).toBeUndefined();
});

const locked = { q0: { firstOptionId: 'a', finalOptionId: 'b', playCount: 1, firstListenedSeconds: 9 } };

// The stored 9000 seconds are cut to 1800. Two passes without a locked answer don't fit together,
// so the question starts afresh and "c" is dropped. After the lock, a stored count of 0 is raised
// to 1, and the unknown option "x" gives way to the final answer "b". In the second pass, the 9
// seconds of the first come from the answer.
test.for<[string, object, object, Partial<Hearing>]>([
  [
    'in the first pass',
    {},
    { playCount: 1, listenSeconds: { first: 9000 }, selectedOptionId: 'c' },
    { pass: 'interrupted', listenSeconds: { first: 1800, second: 0 }, selectedOptionId: 'c' },
  ],
  ['in a second pass without a lock', {}, { playCount: 2, selectedOptionId: 'c' }, newHearing()],
  [
    'after the lock',
    locked,
    { playCount: 0, completed: true, selectedOptionId: 'x' },
    { firstLocked: true, playCount: 1, pass: 'ended', selectedOptionId: 'b' },
  ],
  [
    'in the second pass',
    locked,
    { playCount: 2, listenSeconds: { second: 4 } },
    { playCount: 2, pass: 'interrupted', listenSeconds: { first: 9, second: 4 } },
  ],
])('a question that was left %s is taken up again', ([, answers, current, hearing]) => {
  expect(resumeWith({ answers, current: { itemId: 'q0', ...current } })?.hearing).toMatchObject(hearing);
});

// While playing, three seconds are just enough. An interrupted pass can't be locked even after 12
// seconds, and an ended one still needs an option.
test.for([
  ['playing', 2.9, 'a', false],
  ['playing', 3, 'a', true],
  ['interrupted', 12, 'a', false],
  ['ended', 20, '', false],
  ['ended', 20, 'a', true],
] as const)(
  'a pass that is %s at %d s with the option "%s" can be locked: %s',
  ([pass, first, selectedOptionId, can]) => {
    expect(
      canLock({ ...newHearing(), playCount: 1, pass, selectedOptionId, listenSeconds: { first, second: 0 } }),
    ).toBe(can);
  },
);
