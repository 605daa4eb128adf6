/*
 * Checks the name that a sentence gets in the journal, and the search for a phrase across
 * neighbouring cues, on made-up subtitles without a page or player.
 */
import { expect, test } from 'vitest';
import { lessonCueKey, matchLessonAnchor } from './anchors';
import { cuesOf } from './test_cues';

// 1.005 is stored slightly below its written value and gives 1.00, while 12.125 is stored exactly
// and rounds up.
test.each([
  [0, 'Hello, World!', '0.00:hello world'],
  [1.005, 'Yes.', '1.00:yes'],
  [12.125, 'OK', '12.13:ok'],
  [61.5, 'It ’s  time!', "61.50:it's time"],
])('the key of a cue at %d reading %j', (start, en, key) => {
  expect(lessonCueKey({ start, en })).toBe(key);
});

// The last cue holds the phrase alone, but the earlier run wins. `Well.` is left out because the
// run holds the phrase without it.
test('an anchor across two cues plays from the first to where the speech of the second ends', () => {
  expect(matchLessonAnchor(cuesOf('Well.', 'The lights were', 'back on.', 'Were back on!'), 'were back on')).toEqual({
    cueIndex: 1,
    endIndex: 2,
    start: 2,
    end: 5,
    text: 'The lights were back on.',
  });
});

test.each([
  ['a split apostrophe', cuesOf('Hi.', 'Don ’t go.'), "don't", 1],
  ['another wording', cuesOf('Do not go.'), "don't", undefined],
  ['a part of a word', cuesOf('The lighthouse.'), 'light', undefined],
  ['no English in the anchor', cuesOf('', 'Hi.'), '你好', undefined],
  ['a Chinese cue in between', cuesOf('back', { sourceLanguage: 'zh' }, 'on'), 'back on', undefined],
  ['six cues', cuesOf('a', 'b', 'c', 'd', 'e', 'f'), 'a b c d e f', undefined],
  ['a first match without times', cuesOf({ en: 'Back on.', start: NaN }, 'Back on.'), 'back on', 1],
])('matching with %s', (_case, cues, anchor, cueIndex) => {
  expect(matchLessonAnchor(cues, anchor)?.cueIndex).toBe(cueIndex);
});
