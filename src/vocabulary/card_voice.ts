// Speaking the word or a sentence of a card.

import { playEnglish, type SpeechOptions } from '../words/speech';
import { speakWord } from '../words/word_voice';
import type { SavedCard } from './rules/word_rows';

export const speakOfCard = (card: SavedCard, text: string, options: SpeechOptions): void =>
  text === card.term ? speakWord(text, card, options) : playEnglish(text, options);
