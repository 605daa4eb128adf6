import { expect, test } from 'vitest';
import { movesPlace, watchesOn } from './watching';

const whole = { practised: false, ended: false };
const passage = (start: number) => ({ start, kind: 'passage' }) as const;
const sentence = (start: number) => ({ start, kind: 'sentence' }) as const;

test.for([
  ['the film', whole, true],
  ['a sentence played alone, also the last one', { practised: true, ended: true }, false],
  ['a passage from the start', { ...whole, asked: passage(0.5) }, true],
  ['a passage from the middle', { ...whole, asked: passage(30) }, false],
  ['a passage from the middle to the end', { ...whole, asked: passage(30), ended: true }, true],
  ['a visit for the first sentence', { ...whole, asked: sentence(0.5) }, false],
  ['a visit for the last sentence', { ...whole, asked: sentence(30), ended: true }, false],
  [
    'the film, watched to its end after a visit for the first sentence',
    { ...whole, asked: sentence(0.5), ended: true },
    true,
  ],
] as const)('%s', ([, playing, moves]) => {
  expect(movesPlace(playing)).toBe(moves);
});

test.for([
  ['a sentence, and pauses late', false, { start: 9.95 }, 15.9],
  ['a sentence, and all of the one after it', true, { start: 9.95 }, 16.6],
  ['the last sentence', false, { start: 20 }, 30],
  ['a passage', false, { start: 1, end: 14 }, 14.4],
  ['more than a passage', true, { start: 1, end: 14 }, 14.6],
] as const)('whoever hears %s watches on: %s', ([, expected, part, time]) => {
  const sentences = [
    { start: 1, end: 3 },
    { start: 10, end: 14 },
    { start: 14, end: 16 },
    { start: 20, end: 22 },
  ];
  expect(watchesOn(time, part, sentences)).toBe(expected);
});
