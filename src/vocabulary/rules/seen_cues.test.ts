// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';
import { videoWordPacks } from '../../words/video_packs';
import { DAY, NOW } from '../test_words';
import { isWordPackCue, readSeenCues, rememberSeenCue, wordWasSeen } from './seen_cues';
import { createWordExposure } from './word_exposure';

// The clock and the storage are shared by the tests, so both are reset.
afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
});

/**
 * Cue n runs from 2n to 2n + 2, so neighbours touch: cue 1 is 2 to 4, cue 2 is 4 to 6.
 */
const cue = (cueIndex: number, sentence = `Line ${cueIndex}.`) => ({
  courseId: 'film',
  start: cueIndex * 2,
  end: cueIndex * 2 + 2,
  cueIndex,
  sentence,
  at: NOW,
});
/**
 * Covers cues 1 to 3. The double space must not matter when their texts are joined and compared.
 */
const word = { start: 2, end: 8, cueIndex: 1, cueCount: 3, sentence: 'Line 1. Line 2.  Line 3.' };

test('the last hundred cues are kept, each once, and a damaged list starts anew', () => {
  localStorage.setItem('bcnWordSeenCuesV1:me', '[{"cut');
  // These are 101 cues, so cue 0 falls out.
  for (let index = 0; index <= 100; index += 1) rememberSeenCue(localStorage, 'me', cue(index));
  // The same film and start replace the old entry and move it to the end, so the length stays 100.
  rememberSeenCue(localStorage, 'me', cue(50, 'Again.'));
  const seen = readSeenCues(localStorage, 'me');
  expect([seen.length, seen[0]?.cueIndex, seen[99]?.sentence]).toEqual([100, 1, 'Again.']);
  expect([rememberSeenCue(localStorage, '', cue(1)), rememberSeenCue(localStorage, 'me', cue(1, ''))]).toEqual([
    false,
    false,
  ]);
});

// The first case is out of order on purpose. The extra cue from 4.5 to 6 fits inside the word, but
// makes four where three are expected.
test.for<[string, ReturnType<typeof cue>[], boolean]>([
  ['all three, among others', [cue(3), cue(0), cue(1), cue(2), cue(4)], true],
  ['two of them', [cue(1), cue(3)], false],
  ['a fourth inside', [cue(1), cue(2), cue(3), { ...cue(2), start: 4.5 }], false],
  ['another text', [cue(1), cue(2, 'Changed.'), cue(3)], false],
  ['another film', [cue(1), cue(2), { ...cue(3), courseId: 'other' }], false],
])('a word over three cues after %s', ([, cues, seen]) => {
  expect(wordWasSeen(word, 'film', cues)).toBe(seen);
});

test('a word on one cue asks for its times and text, not for its index', () => {
  const single = { ...cue(1), cueIndex: 7, cueCount: 1 };
  // The word starts at 2 and the tolerance is 0.05, so 2.04 passes and 2.06 doesn't.
  expect([2.04, 2.06].map((start) => wordWasSeen(single, 'film', [{ ...cue(1), start }]))).toEqual([true, false]);
});

test('only the cues of a pack word are worth remembering', () => {
  const real = videoWordPacks()[0]!;
  // The real word gets the times and text of `word`, so cue 4 lies past its last index, 3.
  const pack = { ...real, courseId: 'film', words: [{ ...real.words[0]!, ...word }] };
  const cues = [cue(2), cue(4), cue(2, 'Changed.'), { ...cue(2), courseId: 'other' }];
  expect(cues.map((one) => isWordPackCue(pack, one))).toEqual([true, false, false, false]);
});

test('the exposures of the last hour outlast a reload, but none from the future', () => {
  vi.useFakeTimers({ now: NOW });
  // `before` is exactly an hour old and already too old, `lately` is under 58 minutes old, and
  // `soon` lies a millisecond ahead.
  const stored = { before: NOW - DAY / 24, lately: NOW - DAY / 25, soon: NOW + 1 };
  localStorage.setItem('bcnWordExposureV1:me', JSON.stringify(stored));
  // Exposing a word is also what drops the old ones. The odd id must survive as an ordinary key.
  createWordExposure(localStorage, 'me').expose('__proto__');
  const { at } = createWordExposure(localStorage, 'me');
  expect(['__proto__', 'before', 'lately', 'soon'].map(at)).toEqual([NOW, 0, stored.lately, 0]);
});

test('with damaged exposures every word may just have been seen', () => {
  // A failed store answers with the current time, so the clock has to stand still.
  vi.useFakeTimers({ now: NOW });
  localStorage.setItem('bcnWordExposureV1:me', '{"cut');
  expect(createWordExposure(localStorage, 'me').at('any')).toBe(NOW);
});
