// Speaking a single word.

import { clipAddresses } from './clips';
import { playEnglish, type SpeechOptions } from './speech';
import type { WordCard } from './word_card';

/**
 * On a device without an English voice the word's own clip is played. Otherwise no listening question could be answered
 * there.
 */
export const speakWord = (word: string, { pronunciation = [] }: WordCard, options: SpeechOptions): void => {
  const assetUrl = pronunciation.map((variant) => clipAddresses(variant).word).find((address) => address);
  const playClip = () => playEnglish(word, { ...options, assetUrl });
  playEnglish(word, { ...options, onError: assetUrl ? playClip : options.onError });
};
