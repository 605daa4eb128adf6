/*
 * Checks which subtitle cues `practiceCues` keeps and where `startPosition` begins among them. The
 * limits are tested at their edges, and places are checked after cues have been dropped, since a
 * position in the kept list and a `cueIndex` then differ.
 */
import { expect, test } from 'vitest';
import { practiceCues, startPosition, type SourceCue } from './practice_cues';

const cue = (start: number, end: number, more: Partial<SourceCue> = {}) => ({ start, end, en: 'Hello.', ...more });

// Both "exactly" rows need the rounding allowance: as binary fractions, 32.2 − 12.2 comes out
// slightly above 20.
test.each<[string, SourceCue, boolean]>([
  ['exactly 0.35 s', cue(1.1, 1.45), true],
  ['exactly 20 s', cue(12.2, 32.2), true],
  ['over 20 s', cue(0, 20.01), false],
  ['too short to say', cue(0, 0.34), false],
  ['without a usable time', cue(NaN, 2), false],
  ['of 501 characters', cue(0, 9, { en: 'a'.repeat(501) }), false],
  ['of sounds and songs alone', cue(0, 2, { en: '[Music] (applause) ♪ la la ♪' }), false],
  ['with a laugh in it', cue(0, 2, { en: 'Hello (laughs)' }), true],
  ['that stands in for missing subtitles', cue(0, 2, { sourceLanguage: 'fallback' }), false],
])('a cue %s', (_, source, fit) => {
  expect(practiceCues([source])).toHaveLength(fit ? 1 : 0);
});

// The empty `en` falls back to the trimmed `text`, and `sourceEnd` 3.2 wins over `end` 4.7.
test('a sentence keeps its place in the subtitles, and ends where the speech does', () => {
  const spoken = cue(2, 4.7, { sourceEnd: 3.2, en: '', text: ' Bees dance. ', zh: '蜜蜂跳舞。' });
  expect(practiceCues([cue(0, 1, { en: '[Music]' }), spoken])).toMatchObject([
    { cueIndex: 1, start: 2, end: 3.2, en: 'Bees dance.', zh: '蜜蜂跳舞。' },
  ]);
});

// After the first cue the next may start from about 1.9, so 1.89 is dropped. Had that cue counted,
// its end at 9 would have shut out both later ones.
test('overlaps are measured against the last cue that was kept', () => {
  const kept = practiceCues([cue(0, 2), cue(1.89, 9), cue(1.9, 3), cue(3, 4)]);
  expect(kept.map(({ cueIndex }) => cueIndex)).toEqual([0, 2, 3]);
});

// The kept cues have `cueIndex` 0, 2 and 3 at positions 0, 1 and 2. A wanted index of 1 therefore
// leads to position 1.
test.each([
  ['the next fit one after the wanted sentence', 0, 1, 1],
  ['the sentence at the time, when none follows the wanted one', 4.5, 9, 2],
  ['the coming sentence in a pause', 1.5, undefined, 1],
  ['the first, after the last', 60, undefined, 0],
])('a session starts with %s', (_, time, cueIndex, position) => {
  const cues = practiceCues([cue(0, 1), cue(1, 2, { en: '♪♪' }), cue(2, 3), cue(4, 5)]);
  expect(startPosition(cues, time, cueIndex)).toBe(position);
});
