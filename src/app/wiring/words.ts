// What the main page needs for looking up words and keeping them.

import type { Command } from '../../core/clicks';
import { speakWordCardSentence, speakWordCardTerm } from '../../player/learn/speech_reader';
import { deleteWordCard } from '../../words/saved_cards';
import { installEnglishSpeech } from '../../words/speech';
import type { Wiring } from './wiring';

const onCard =
  (act: (cardId: string) => unknown): Command =>
  (control) =>
    act(control.closest<HTMLElement>('[data-word-card-id]')?.dataset.wordCardId ?? '');

export const wordsWiring = {
  commands: [
    {
      speakWordCardTerm: onCard(speakWordCardTerm),
      speakWordCardSentence: onCard(speakWordCardSentence),
      deleteWordCard: onCard(deleteWordCard),
    },
  ],
  listen: installEnglishSpeech,
} satisfies Wiring;
