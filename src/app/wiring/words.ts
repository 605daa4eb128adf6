// What the main page needs for looking up words and keeping them.

import { installEnglishSpeech } from '../../words/speech';
import type { Wiring } from './wiring';

export const wordsWiring = {
  listen: installEnglishSpeech,
} satisfies Wiring;
