// What the main page needs for word practice.

import { signals } from '../../core/signals';
import { journalConflictRule } from '../../vocabulary/page/conflict_cards';
import { mountWordPage, vocabularyFeature, wordsView } from '../../vocabulary/word_page';
import type { Wiring } from './wiring';

/**
 * Draws the word page and refreshes it when the journal changes or word cards are read or saved.
 */
export const vocabularyWiring = {
  views: { words: wordsView },
  widgetsOnEveryView: [({ routeSurface }) => mountWordPage(routeSurface)],
  clickRules: [journalConflictRule],
  listen: () => {
    // All three signals lead to the same refresh, and the feature is looked up at each signal, not
    // once at the start.
    for (const signal of [signals.journalChanged, signals.wordCardsRead, signals.wordCardSaved]) {
      signal.listen(() => vocabularyFeature().refresh());
    }
  },
} satisfies Wiring;
