// The words that the people of the sample account have kept from their episodes.
import { wordReviewKey } from '../../src/accounts/journal/journal_reviews';
import { journalFields } from '../accounts/journal';
import { courseId } from '../catalogue/courses';
import { playableEpisodes } from '../catalogue/episodes';
import type { Owner } from '../core/records';
import type { Services } from '../core/services';
import { cardOfSighting } from './new_cards';
import { saveWordCard } from './word_cards';

export interface SampleWord {
  episodeId: string;
  /** Saved from the first sentence that holds it. */
  term: string;
  hoursAgo: number;
  /** The days from its saving to its next review. A word without them has not been practised. */
  interval?: number;
}

const hour = 3_600_000;

export const addSampleWord = ({ store, now }: Services, owner: Owner, word: SampleWord) => {
  const { episodeId, term, hoursAgo, interval } = word;
  const episode = playableEpisodes().find(({ id }) => id === episodeId);
  const cueIndex = episode?.sentences.findIndex(({ en }) => en.includes(term)) ?? -1;
  if (!episode || cueIndex < 0) return;
  const { en: sentence, zh: translation, start, end } = episode.sentences[cueIndex]!;
  const course = { courseId: courseId(episode), courseTitle: episode.title, channel: episode.programme };
  const savedAt = now() - hoursAgo * hour;
  const met = cardOfSighting({ term, sentence, translation, cueIndex, start, end, ...course });
  const { card } = saveWordCard({ store, now: () => savedAt }, owner, met);
  if (!interval) return;
  const schedule = { interval, dueAt: savedAt + interval * 24 * hour };
  journalFields(store, owner).put(wordReviewKey(card), { value: schedule, revision: 1 });
};
