/*
 * Checks how cues are found by time, how English is paired with Chinese, and how a bilingual list
 * fills in for a missing language. The cues are built by hand with short, round times, so each
 * expected result can be worked out from the overlaps.
 */
import { expect, test } from 'vitest';
import { bilingualRows, completeCueSets, cueAt, lastCueStarted, translationOf } from './cue_lists';
import { makeCue, type Cue } from './vtt';

const shown = (cues: readonly Cue[]) => cues.map(({ start, end, text }) => `${start}-${end} ${text}`);

// A cue includes its start but not its end, so at 2 s the second one is already showing. In the
// gap at 3 s none is on screen, yet the second still counts as the last started.
test.for([
  [0.99, -1, -1],
  [1, 0, 0],
  [2, 1, 1],
  [3, -1, 1],
  [5.5, 2, 2],
  [60, -1, 2],
] as const)('at %d s cue %i is on screen and cue %i has started last', ([time, onScreen, started]) => {
  const cues = [makeCue(1, 2, 'a'), makeCue(2, 3, 'b'), makeCue(5, 6, 'c')];
  expect([cueAt(cues, time), lastCueStarted(cues, time)]).toEqual([onScreen, started]);
});

// The middle is 12 s. The cue from 9 to 12 s has just ended there, and one that starts at 12.5 s
// comes too late.
test('a translation is the Chinese in the middle of the sentence, or none', () => {
  const sentence = makeCue(10, 14, 'Hello');
  expect(translationOf(sentence, [makeCue(9, 12, '前'), makeCue(12, 13, '中')])).toBe('中');
  expect(translationOf(sentence, [makeCue(12.5, 14, '后')])).toBe('');
});

// English from 13 to 18 s has its middle outside the Chinese cue, but the shared second is enough
// to pair them. Starting at 13.1 s leaves 0.9 s, which isn't.
test.for([
  [13, 13.5, '你好'],
  [13, 18, '你好'],
  [13.1, 18, ''],
] as const)('English from %d to %d s is paired with %j of 10 to 14 s', ([start, end, zh]) => {
  const rows = bilingualRows({ en: [makeCue(start, end, 'Hello')], zh: [makeCue(10, 14, '你好')] });
  expect(rows).toEqual([{ start, end, en: 'Hello', zh }]);
});

// The Chinese from 2 to 6 s overlaps both sentences and appears in both rows, while the repeated
// text is joined only once. The cue with just a note and the one without length yield no row.
test('rows are sound English cues in time order, each with all its Chinese once', () => {
  const rows = bilingualRows({
    en: [makeCue(4, 8, '<i>Second</i>  one'), makeCue(0, 4, 'First'), makeCue(8, 9, '♪'), makeCue(9, 9, 'Empty')],
    zh: [makeCue(2, 6, '甲'), makeCue(6, 7, '乙'), makeCue(7, 8, '乙')],
  });
  expect(rows).toEqual([
    { start: 0, end: 4, en: 'First', zh: '甲' },
    { start: 4, end: 8, en: 'Second one', zh: '甲 乙' },
  ]);
});

/**
 * The first cue mixes both languages with a line that is only a note; the last holds nothing but a
 * bracketed remark, which ends up in neither list.
 */
const both = [makeCue(0, 2, 'Hello\nthere.\n你好，Ann。\n♪'), makeCue(2, 4, 'Bye.'), makeCue(4, 6, '（完）')];

test('a bilingual list alone gives both languages', () => {
  const { en, zh } = completeCueSets({ en: [], zh: [], both });
  expect(shown(en)).toEqual(['0-2 Hello there.', '2-4 Bye.']);
  expect(shown(zh)).toEqual(['0-2 你好，Ann。']);
});

test('only the missing language is filled in, and Chinese takes the times of the English', () => {
  const { en, zh } = completeCueSets({ en: [makeCue(0.5, 1.5, 'Hi.')], zh: [], both });
  expect([shown(en), shown(zh)]).toEqual([['0.5-1.5 Hi.'], ['0.5-1.5 你好，Ann。']]);
});
