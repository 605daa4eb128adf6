// Speaking the word or a sentence of a card.

import { clipAddresses } from '../words/clips';
import { playEnglish, type SpeechOptions } from '../words/speech';
import type { SavedCard } from './rules/word_rows';

/** A device without an English voice plays the word's own clip, or no listening question could be answered there. */
export const speakOfCard = (card: SavedCard, text: string, options: SpeechOptions): void => {
  const clips = text === card.term ? card.pronunciation?.map((variant) => clipAddresses(variant).word) : undefined;
  const assetUrl = clips?.find((address) => address);
  const playClip: SpeechOptions['onError'] = (failure) =>
    playEnglish(text, { ...options, assetUrl, onError: () => options.onError?.(failure) });
  playEnglish(text, { ...options, onError: assetUrl ? playClip : options.onError });
};
