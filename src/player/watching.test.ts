import { expect, test } from 'vitest';
import { movesPlace } from './watching';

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
