// The English voice of the page.

import { installEnglishSpeech } from '../../words/speech';
import type { Wiring } from './wiring';

export const wordsWiring: Wiring = {
  listen: installEnglishSpeech,
};
