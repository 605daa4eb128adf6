// What the people of the sample account have practised aloud.

import { playableEpisodes } from '../catalogue/episodes';
import type { Owner } from '../core/records';
import type { Services } from '../core/services';
import { addAttempt } from './practice_records';
import { tokensOf } from './scorer';

export interface SamplePractice {
  episodeId: string;
  cueIndex: number;
  /** One for each attempt, the earliest first. */
  scores: number[];
  hoursAgo: number;
  /** Only the longest word of the sentence was practised. */
  word?: true;
}

export const addSamplePractice = ({ store, now }: Services, owner: Owner, practice: SamplePractice) => {
  const { episodeId, cueIndex, scores, hoursAgo, word } = practice;
  const episode = playableEpisodes().find(({ id }) => id === episodeId);
  const sentence = episode?.sentences[cueIndex];
  if (!episode || !sentence) return;
  const [longestWord = ''] = tokensOf(sentence.en).sort((one, other) => other.length - one.length);
  const practised = word
    ? { kind: 'word' as const, sentence: longestWord, translation: '' }
    : { kind: 'sentence' as const, sentence: sentence.en, translation: sentence.zh };
  const at = now() - hoursAgo * 3_600_000;
  for (const score of scores)
    addAttempt(store, owner, { episode, cueIndex, start: sentence.start, ...practised, score, at });
};
