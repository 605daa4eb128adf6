// How late each answer of a test server comes, as on a mobile line.

import { digest } from './guard';

export interface AnswerDelay {
  least: number;
  most: number;
  seed: string;
}

/**
 * Takes 'METHOD /path'. The delay follows from the seed, the address, and how often that was asked for. So it comes again
 * with the seed, in whatever order other requests arrive.
 */
export const createAnswerDelays = ({ least, most, seed }: AnswerDelay) => {
  const counts = new Map<string, number>();
  return (address: string): number => {
    const count = (counts.get(address) ?? 0) + 1;
    counts.set(address, count);
    const share = parseInt(digest(`${seed} ${address} ${count}`).slice(0, 8), 16) / 0xffffffff;
    return least + share * (most - least);
  };
};
