/*
 * Limits the dictionary look-ups that one card may cost: the mock passes calls on to the real
 * findLines until the number set by the test is used up, and then throws.
 */
import { expect, test, vi } from 'vitest';
import { cardOfSighting } from './new_cards';

/**
 * The mock's factory runs before the imports, so the counter has to be hoisted with it.
 */
const lookUps = vi.hoisted(() => ({ left: 0 }));

// One learner's word must not keep the server busy. Without the end at some hundred look-ups a failure would take years.
vi.mock(import('./sorted_file'), async (importOriginal) => {
  const { findLines } = await importOriginal();
  return {
    findLines: (...wanted) => {
      lookUps.left -= 1;
      if (lookUps.left < 0) throw new Error('The term costs too many look-ups.');
      return findLines(...wanted);
    },
  };
});

test.for(['s', 'ers', 'ing', '-', ' goes'])('a term of 80 letters that repeats "%s" costs few look-ups', (ending) => {
  lookUps.left = 400;
  // Cut to 80 letters, whatever the length of the ending.
  const term = `yes${ending.repeat(80)}`.slice(0, 80);
  expect(cardOfSighting({ term })).toMatchObject({ gradeStatus: 'reviewed' });
});

const letters = Array.from('bcdfghjklmnpqrstvwxz');
/**
 * 20 × 20 = 400 different words, so remembering earlier words saves nothing.
 */
const differentWords = letters.flatMap((first) => letters.map((last) => `${first}a${last}`)).join(' ');

test.for([
  ['repeats a word', 'goes '.repeat(400)],
  ['repeats none', differentWords],
] as const)('a long sentence that %s costs few look-ups', ([, sentence]) => {
  lookUps.left = 800;
  const sighting = { term: `${'go '.repeat(25)}home`, sentence };
  expect(cardOfSighting(sighting)).toMatchObject({ gradeStatus: 'reviewed' });
});
