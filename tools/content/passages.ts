// The sentences that a table of word packs or clips names by their numbers.

import type { Episode, Sentence } from '../../server/catalogue/episode';

/** `numbers` are those of episodes.txt: one, or the first and the last with a hyphen between them. */
export const passageOf = ({ id: episodeId, sentences }: Episode, numbers: string): Sentence[] => {
  const [first = -1, last = first] = numbers
    .split('-')
    .map((number) => sentences.findIndex(({ id }) => id === `${episodeId}.${number}`));
  if (first < 0 || last < first) throw new Error(`${episodeId} has no sentences ${numbers}.`);
  return sentences.slice(first, last + 1);
};
