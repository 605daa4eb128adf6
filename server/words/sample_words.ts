// The words that the learners of the sample account have saved from their episodes.

import { courseId } from '../catalogue/courses';
import { playableEpisodes } from '../catalogue/episodes';
import type { Owner } from '../core/records';
import type { Services } from '../core/services';
import { cardOfSighting } from './new_cards';
import { addSampleAnswers, type SampleAnswer } from './sample_answers';
import { saveWordCard } from './word_cards';

export interface SampleWord {
  episodeId: string;
  /** Saved from the first sentence with this word. */
  term: string;
  /**
   * Counted back from now, as are the hours of the answers. An answer given after the saving
   * therefore needs a smaller number.
   */
  hoursAgo: number;
  answers?: SampleAnswer[];
}

const hour = 3_600_000;

export const addSampleWord = (services: Services, owner: Owner, word: SampleWord) => {
  const { store, now } = services;
  const { episodeId, term, hoursAgo, answers = [] } = word;
  const episode = playableEpisodes().find(({ id }) => id === episodeId);
  // An unknown episode ends at -1, like a term that no sentence has. The search heeds case and
  // also matches inside longer words: "art" is found in "start".
  const cueIndex = episode?.sentences.findIndex(({ en }) => en.includes(term)) ?? -1;
  if (!episode || cueIndex < 0) return;
  const { en: sentence, zh: translation, start, end } = episode.sentences[cueIndex]!;
  const course = { courseId: courseId(episode), courseTitle: episode.title, channel: episode.programme };
  const savedAt = now() - hoursAgo * hour;
  const met = cardOfSighting({ term, sentence, translation, cueIndex, start, end, ...course });
  // The clock is replaced for this call, so that the card is dated in the past. The answers below
  // get the real services, as they subtract their own hours.
  const { card } = saveWordCard({ store, now: () => savedAt }, owner, met);
  addSampleAnswers(services, owner, card, answers);
};
