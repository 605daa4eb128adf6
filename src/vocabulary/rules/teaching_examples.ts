// Lends the example of a starter word to a saved card without a sentence of its own. The example is not stored.

import { remembered } from '../../core/values/lazy';
import type { WordCard } from '../../words/word_card';
import { wordTables, type WordTables } from '../../words/word_tables';

const examplesByTerm = remembered(
  (examples: WordTables['examples']) => new Map(examples.map((example) => [example.term, example])),
);

export const withTeachingExample = (card: WordCard): WordCard => {
  const example = !card.sentence && examplesByTerm(wordTables().examples).get(card.term?.toLowerCase() ?? '');
  return example ? { ...card, sentence: example.sentence, translation: example.translation } : card;
};
