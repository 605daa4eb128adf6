/*
 * Pins `stableHash` to fixed numbers; an empty text gives the starting value unchanged.
 */
import { expect, test } from 'vitest';
import { stableHash } from './ids';

test('the hash is FNV-1a, and takes one code unit of a long character', () => {
  expect([stableHash(''), stableHash('abc')]).toEqual([2166136261, 440920331]);
  expect(stableHash('😀')).toBe(stableHash('\ud83d'));
});
