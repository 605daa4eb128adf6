// Lends the example of a starter word to a saved card without a sentence of its own. The example is not stored.

import { lazy } from '../../core/values/lazy';
import { exampleRows } from '../../words/content/example_rows';
import type { WordCard } from '../../words/word_card';

const examples = lazy(
  () =>
    new Map(
      exampleRows.split('\n').map((row) => {
        const [term = '', sentence, translation] = row.split('|');
        return [term, { sentence, translation }];
      }),
    ),
);

export const withTeachingExample = (card: WordCard): WordCard => {
  const example = !card.sentence && examples().get(card.term?.toLowerCase() ?? '');
  return example ? { ...card, ...example } : card;
};
