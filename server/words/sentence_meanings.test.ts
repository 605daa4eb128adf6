/*
 * Checks `meaningInSentence` in two ways. A table pairs tapped words with the phrase and meaning
 * that each should yield, where an empty string stands for no phrase. Then a sweep over the held
 * episodes expects a written meaning for each key word in its own example sentence.
 */
import { expect, test } from 'vitest';
import { courseId } from '../catalogue/courses';
import { heldEpisodes } from '../catalogue/episodes';
import { meaningInSentence } from './sentence_meanings';

test.for([
  ['woke', 'She woke up.', 'wake up 醒来'],
  ['up', 'She insisted on making up for the trouble.', 'make up for 弥补'],
  ['out', 'The stars went out one by one.', 'go out 出去；熄灭'],
  ['lay', 'A thin mist lay over the water.', ''],
  ['down', 'Keep your head down.', ''],
  ['walking', 'He was walking up and down.', ''],
] as const)('%s in "%s" belongs to the phrase "%s"', ([term, sentence, phrase]) => {
  // Without a phrase both defaults leave a lone space, which `trim` turns into the empty string of
  // the table.
  const { term: found = '', basicMeaning = '' } = meaningInSentence({ term, sentence }).phrase ?? {};
  expect(`${found} ${basicMeaning}`.trim()).toBe(phrase);
});

test('what was written for a sentence counts in every episode, also in those outside the catalogue', () => {
  const lost = heldEpisodes().flatMap((episode) =>
    episode.words
      .filter(({ term, exampleEn: sentence }) => {
        const sighting = { term, sentence, courseId: courseId(episode) };
        return !meaningInSentence(sighting).contextMeaning;
      })
      .map(({ term }) => `${episode.id} ${term}`),
  );
  expect(lost).toEqual([]);
});
