// A saved card that has no sentence of its own is lent the example of a starter word. Nothing of it is stored.

import type { WordCard } from '../../words/word_card';
import { wordTables } from '../../words/word_tables';

export const withTeachingExample = (card: WordCard): WordCard => {
  const example = !card.sentence && wordTables().examples.find(({ term }) => term === card.term?.toLowerCase());
  return example ? { ...card, sentence: example.sentence, translation: example.translation } : card;
};
