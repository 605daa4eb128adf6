/*
 * Checks the phones that `guessPhones` gives for an invented name, a number, a place and a mark
 * without sound.
 */
import { expect, test } from 'vitest';
import { guessPhones } from './voice';

test.for([
  ['Zorblaxian', 'Z AO R B L EY K S IY AH N'],
  ['1984', 'N AY N T IY N EY T IY F AO R'],
  ['Dunkirk', 'D AH N K ER K'],
  ['…', ''],
] as const)('the voice says %s as "%s"', ([token, phones]) => {
  expect(guessPhones(token).join(' ')).toBe(phones);
});
