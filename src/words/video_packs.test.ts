/*
 * Checks when the key words of an episode may be offered: the cues must still match them, and the
 * media must have no known defect that rules them out. A real pack supplies the fields, and one
 * word laid over two cues, from 4 to 9 s, replaces its list. Most cases then change one property
 * of those cues.
 */
import { expect, test } from 'vitest';
import { videoPackMatchesCues, videoWordPacks, videoWordSourceAvailable } from './video_packs';

const sample = videoWordPacks()[0]!;
const word = {
  ...sample.words[0]!,
  start: 4,
  end: 9,
  cueCount: 2,
  sentence: 'Hi. Come in.',
  translation: '嗨。 请进。',
};
const pack = { ...sample, words: [word] };
const first = { start: 4, end: 6, en: 'Hi.', zh: '嗨。' };
const second = { start: 7, end: 9, en: 'Come in.', zh: '请进。' };

// Differences are rounded to milliseconds and must stay below 60 at the start and 120 at the end:
// 4.05 is 50 away and passes, 4.06 is 60 away and fails. In the last case the cue at 3.96 is found
// first, so the run ends at 6 instead of 9.
test.for([
  [
    'times just within the tolerances',
    [
      { ...first, start: 4.05 },
      { ...second, end: 8.89 },
    ],
    true,
  ],
  ['a start 0.06 s away', [{ ...first, start: 4.06 }, second], false],
  ['an end 0.12 s away', [first, { ...second, end: 9.12 }], false],
  ['other white space, and the text of a plain cue', [first, { ...second, en: '', text: 'Come\n\u3000in. ' }], true],
  ['another letter case', [first, { ...second, en: 'come in.' }], false],
  ['no Chinese', [first, { ...second, zh: '' }], false],
  ['a missing second cue', [first], false],
  ['an earlier cue within the tolerance', [{ ...first, start: 3.96, en: 'Oh.' }, first, second], false],
] as const)('cues with %s', ([, cues, matches]) => {
  expect(videoPackMatchesCues(pack, cues)).toBe(matches);
});

test('a known defect of the media withdraws the pack, or the words beyond its end', () => {
  const blocked = { ...pack, sourceSystem: 'kids', courseId: 'kids-content-slow-english-0014-1c1618a8' };
  const overrun = { ...pack, sourceSystem: 'learn', courseId: 'cbs-sunday-morning-20260712-xms3l3i51io' };
  expect(videoPackMatchesCues(blocked, [first, second])).toBe(false);
  // `undefined` asks about the whole pack, which stays available.
  const words = [undefined, { ...word, end: 199.5 }, { ...word, end: 200.5 }];
  expect(words.map((one) => videoWordSourceAvailable(overrun, one))).toEqual([true, true, false]);
});
