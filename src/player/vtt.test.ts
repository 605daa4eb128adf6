/*
 * Checks `parseVtt` from whole files down to single timing lines and cue texts, then the clean-up
 * of times between neighbouring cues. The last table depends on the order of cues, since each end
 * is fitted to the cue that follows.
 */
import { expect, test } from 'vitest';
import { parseVtt } from './vtt';

/**
 * Blocks are joined by an empty line, which is what the parser splits on.
 */
const file = (...blocks: string[]) => ['WEBVTT', ...blocks].join('\n\n');
const textsOf = (lines: string, preserveLines = false) =>
  parseVtt(file(`00:01.000 --> 00:03.000\n${lines}`), { preserveLines }).map(({ text }) => text);

// The extra blank lines put a line break in front of the last cue's timing, so the timing needn't
// be the first line of its block.
test.for(['\n', '\r\n'])('reads the cues among everything else that a file holds (line end %j)', (lineEnd) => {
  const text = file(
    'NOTE made by hand',
    'STYLE\n::cue { color: red }',
    'first\n00:00:01.000 --> 00:00:03.000 align:start position:0%\n  Salt &amp; pepper  ',
    '\n\n00:04.000 --> 00:06.000\nTea\n',
  );
  expect(parseVtt(text.replace(/\n/g, lineEnd))).toEqual([
    { start: 1, end: 3, text: 'Salt & pepper', en: 'Salt & pepper', zh: 'Salt & pepper' },
    { start: 4, end: 6, text: 'Tea', en: 'Tea', zh: 'Tea' },
  ]);
});

test.for(['', 'WEBVTT', '<html><p>Not found</p></html>'])('%j holds no cue', (text) => {
  expect(parseVtt(text)).toEqual([]);
});

// A comma counts as a decimal point only in a time with colons: `01:02:03,250` is 3600 + 120 +
// 3.25 = 3723.25, but `2,5` is no number and falls back to 0. A missing end is read as 0 too, and
// the shortest display of 0.8 s then makes it 5.8.
test.for([
  ['00:01.500 --> 00:04.000', 1.5, 4],
  ['01:02:03,250-->01:02:05,000', 3723.25, 3725],
  ['2.5 --> 7 --> 9', 2.5, 7],
  ['2,5 --> 7', 0, 7],
  ['00:05.000 later\t-->\t00:07.000\tline:0', 5, 7],
  ['00:05.000 -->', 5, 5.8],
] as const)('the timing line %j means %d to %d s', ([line, start, end]) => {
  expect(parseVtt(file(`${line}\nHello`))).toMatchObject([{ start, end }]);
});

// Tags are removed before references are decoded, so `&lt;i&gt;` survives as visible text.
// Decoding is a single pass, which leaves `&amp;lt;` as `&lt;`. A line with one blank does not end
// a block, so in the last row the second timing line becomes part of the text.
test.for([
  ['<v Ann><i>Yes</i>, <b>please</b>!', ['Yes, please!']],
  ['<i></i>', []],
  ['&nbsp;', []],
  ['said before\nand<00:00:01.500><c> now</c> this\nuntimed', ['and now this']],
  ['a <> b < c', ['a <> b < c']],
  ['&lt;i&gt;word&LT;/i&GT;', ['<i>word</i>']],
  ['&amp;lt; &quot;&apos;', [`&lt; "'`]],
  ['&#20320;&#X597d; &#x1F431;', ['你好 🐱']],
  ['&hellip; &constructor; &amp &#x110000;', ['&hellip; &constructor; &amp &#x110000;']],
  ['one \t two\u3000three\u00a0four\nfive', ['one two three four five']],
  ['one\n \nnext\n00:04.000 --> 00:05.000\ntwo', ['one next 00:04.000 --> 00:05.000 two']],
] as const)('the text %j is read as %j', ([lines, texts]) => {
  expect(textsOf(lines)).toEqual(texts);
});

test('the lines of a bilingual cue stay apart on request', () => {
  expect(textsOf('Good   morning. \n \n<i>早上\u3000好。</i>', true)).toEqual(['Good morning.\n早上 好。']);
});

// A cue is written as "start end text", in seconds.
test.for([
  ['a repeat is dropped', '1 3 a, 1 3 a, 4 5 a', '1 3 a, 4 5 a'],
  ['of two cues that start together the first has no length', '1 3 a, 1 3 b', '1 1 a, 1 3 b'],
  ['a short cue stays long enough to be read', '1 1.3 a, 5 6 b', '1 1.8 a, 5 6 b'],
  ['a transition stays until the next cue', '2 2.005 a, 4 5 b, 6 6.01 c', '2 4 a, 4 5 b, 6 6.8 c'],
  ['an overlap ends just before the next cue', '1 3 a, 2.5 4 b', '1 2.48 a, 2.5 4 b'],
  ['an overlapped cue keeps 80 ms where it can', '1 3 a, 1.09 4 b', '1 1.08 a, 1.09 4 b'],
  ['no cue runs into the next', '1 3 a, 1.05 4 b', '1 1.05 a, 1.05 4 b'],
  ['an unreadable time disturbs no neighbour', '1 3 a, 0:0x 2 b, 5 6 c', '1 3 a, NaN NaN b, 5 6 c'],
] as const)('%s', ([, written, cleaned]) => {
  // Only the first two words become the timing line; the rest is the text.
  const blocks = written.split(', ').map((cue) => cue.replace(/(\S+) (\S+) /, '$1 --> $2\n'));
  // Rounding to milliseconds hides floating-point noise in computed ends, and `Number` drops the
  // trailing zeros.
  const cues = parseVtt(file(...blocks)).map(({ start, end, text }) => `${start} ${Number(end.toFixed(3))} ${text}`);
  expect(cues.join(', ')).toBe(cleaned);
});
