// What the main page needs for word practice.

import { signals } from '../../core/signals';
import { mountWordPage, vocabularyFeature, wordsView } from '../../vocabulary/word_page';
import type { Wiring } from './wiring';

export const vocabularyWiring = {
  views: { words: wordsView },
  widgetsOnEveryView: [({ routeSurface }) => mountWordPage(routeSurface)],
  listen: () => {
    for (const signal of [signals.journalChanged, signals.wordCardsRead, signals.wordCardSaved]) {
      signal.listen(() => vocabularyFeature().refresh());
    }
  },
} satisfies Wiring;
