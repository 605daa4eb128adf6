/*
 * Pins the exact fingerprints and keys under which work on cues is stored, so that a change in how
 * they are formed shows up here.
 */
import { expect, test } from 'vitest';
import { cueFingerprint, difficultCueKey } from './cue_keys';

const HI_THERE = 'cue:%5B1500%2C3000%2C%22Hi%20there.%22%5D';

test('the fingerprint is the one that stored work carries', () => {
  expect([cueFingerprint(), cueFingerprint([{ en: 'QA' }])]).toEqual(['w7k42t', '1jtovt3']);
  expect(cueFingerprint([{ text: 'Hi', zh: '你好' }])).not.toBe(cueFingerprint([{ text: 'Hi', zh: '您好' }]));
});

// Times given as text count like numbers, and markup and line breaks vanish from the English. The
// end 1.0004 rounds to 1000 ms, the same as the start, so that cue has no length and gets no key.
test.for([
  [{ start: 1.5, end: 3, en: 'Hi there.' }, HI_THERE],
  [{ start: '1.5', end: ' 3 ', text: '<i>Hi</i>\n there.' }, HI_THERE],
  [{ start: 1, end: 1.0004, en: 'Hi' }, ''],
  [{ start: ' ', end: 3, en: 'Hi' }, ''],
  [{ start: -1, end: 3, en: 'Hi' }, ''],
  [{ start: 1, end: 3, en: '<b></b>' }, ''],
] as const)('the key of %o is "%s"', ([cue, key]) => {
  expect(difficultCueKey(cue)).toBe(key);
});
