// Speaking the word or a sentence of a card.

import { clipAddresses } from '../words/clips';
import { playEnglish, type SpeechOptions } from '../words/speech';
import type { SavedCard } from './rules/word_rows';

/** Where the device has no English voice, the word still has its own clip. Else what asks the ear had no answer. */
export const speakOfCard = (card: SavedCard, text: string, options: SpeechOptions): void => {
  const clips = text === card.term ? card.pronunciation?.map((variant) => clipAddresses(variant).word) : undefined;
  const assetUrl = clips?.find((address) => address);
  const playClip: SpeechOptions['onError'] = (failure) =>
    playEnglish(text, { ...options, assetUrl, onError: () => options.onError?.(failure) });
  playEnglish(text, { ...options, onError: assetUrl ? playClip : options.onError });
};
