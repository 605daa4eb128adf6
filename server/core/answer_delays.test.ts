/*
 * Asks for the same addresses in two orders and expects each request to keep its delay.
 */
import { expect, test } from 'vitest';
import { createAnswerDelays } from './answer_delays';

const delaysOf = (seed: string, addresses: string[]) => {
  const delayOf = createAnswerDelays({ least: 60, most: 400, seed });
  return addresses.map(delayOf);
};

test('each answer has a delay of its own, which comes again with its seed in any order of the addresses', () => {
  const delays = delaysOf('7', ['GET /a', 'GET /a', 'POST /a', 'GET /b']);
  const [b, first, post, second] = delaysOf('7', ['GET /b', 'GET /a', 'POST /a', 'GET /a']);
  expect([first, second, post, b]).toEqual(delays);
  // Four delays of seed 7 and one of seed 8 must all differ, so the seed, the address and the
  // count each matter.
  expect(new Set([...delays, ...delaysOf('8', ['GET /a'])]).size).toBe(5);
  expect(delays.every((delay) => delay >= 60 && delay <= 400)).toBe(true);
});
