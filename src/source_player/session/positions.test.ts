/*
 * Checks, for a film of 60 seconds, which moves away from the recorded place are saved and which
 * are dropped.
 */
import { expect, test } from 'vitest';
import { positionToSave } from './positions';

const at = (time: number, ended = false) => ({ time, ended });

// In the last row 0.2 s is less than the smallest move, yet the place is saved, because `ended`
// has changed.
test.for([
  ['nothing before the film has played', 20, undefined, false, undefined],
  ['nothing for a glance at the opening', 0.8, at(0), false, undefined],
  ['the first whole second', 1.2, at(0), false, at(1.2)],
  ['the opening when the learner went back to it', 0.2, at(30), false, at(0.2)],
  ['nothing for a small move', 20.3, at(20), false, undefined],
  ['a small move that the learner made', 20.3, at(20), true, at(20.3)],
  ['the end as the whole duration', 59.9, at(59.7), false, at(60, true)],
] as const)('saves %s', ([, currentTime, recorded, forced, expected]) => {
  expect(positionToSave({ currentTime, duration: 60 }, recorded, forced)).toEqual(expected);
});
