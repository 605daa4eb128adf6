/*
 * Checks how English and Chinese cues become one list, which sentence is active at a given time,
 * and what the picture and the generated track show. The later tests also build their sentences
 * with `pairCues`, so a change in pairing can make them fail too.
 */
import { expect, test } from 'vitest';
import { makeCue, parseVtt } from '../vtt';
import { findCueIndexAtTime, pairCues } from './cues';
import { nativeTrackText, nativeVttTimestamp } from './picture/native_track';
import { subtitleLines } from './picture/subtitle_overlay';

/**
 * The text of each cue is its start, so an expected `zh` tells which cue was taken.
 */
const startingAt = (starts: number[]) => starts.map((start) => makeCue(start, start + 0.8, String(start)));

// One Chinese cue may serve two English ones. A distance of 3 s is accepted, 5.9 s is not, and at
// equal distance (5 between 4 and 6) the later cue wins.
test.for([
  { english: [1, 3, 5], chinese: [1.02, 3.5, 4.9], pairs: ['1.02', '3.5', '4.9'] },
  { english: [1, 3, 9], chinese: [3.1], pairs: ['3.1', '3.1', ''] },
  { english: [1, 5], chinese: [4, 6], pairs: ['4', '6'] },
])('English at $english takes the Chinese of $pairs', ({ english, chinese, pairs }) => {
  expect(pairCues(startingAt(english), startingAt(chinese)).map(({ zh }) => zh)).toEqual(pairs);
});

// The cue of 0.8 s now lasts 1.5 s, while `sourceEnd` keeps the true end.
test('Chinese alone makes the list, and a short cue is stretched', () => {
  expect(pairCues([], startingAt([10]))).toEqual([
    { start: 10, end: 11.5, sourceEnd: 10.8, sourceLanguage: 'zh', en: '', zh: '10', number: 1 },
  ]);
});

// At 12 both cues are running and the later start wins. At 12.7 only the first still runs. After
// both, the last one stays active.
test.for([
  [9, -1],
  [12, 1],
  [12.7, 0],
  [14, 1],
])('at %s s the active cue is %s', ([time, index]) => {
  expect(findCueIndexAtTime(time!, pairCues([makeCue(10, 13, 'a'), makeCue(11, 12.5, 'b')], []))).toBe(index);
});

// The sentence shows slightly before 10 and lingers after 13. A missing translation gives one
// empty line, not none.
test.for([
  { time: 9.91, mode: 'both', lines: [] },
  { time: 9.93, mode: 'both', lines: ['Hello'] },
  { time: 13.44, mode: 'zh', lines: [''] },
  { time: 13.46, mode: 'en', lines: [] },
  { time: 11, mode: 'off', lines: [] },
] as const)('the picture shows $lines at $time s in the mode $mode', ({ time, mode, lines }) => {
  const [cue] = pairCues([makeCue(10, 13, 'Hello')], []);
  expect(subtitleLines(cue, time, mode).map(({ text }) => text)).toEqual(lines);
});

test('a generated track keeps every sign of its text, and the numbers of its cues', () => {
  // The second start is 1 h 2 min 5.5 s. The first sentence has no Chinese, so that track begins
  // with number 2.
  const english = [makeCue(1, 3, 'If a < b --> R&D\nwins'), makeCue(3725.5, 3728, 'End')];
  const cues = pairCues(english, []).map((cue, index) => ({ ...cue, zh: index ? '完' : '' }));
  expect(parseVtt(nativeTrackText(cues, 'en'))[0]?.text).toBe('If a < b → R&D wins');
  expect(nativeTrackText(cues, 'zh')).toBe('WEBVTT\n\n2\n01:02:05.500 --> 01:02:08.000\n完\n');
  expect(nativeTrackText(cues, 'off')).toBe('');
  expect([-1, 360_000].map(nativeVttTimestamp)).toEqual(['00:00:00.000', '100:00:00.000']);
});
