// The English of the learn page's subtitle and sentence cards, in which every word can be looked up.

import { encodeAttr, html, type MarkupValue } from '../../core/markup';
import { withWordButtons } from '../word_buttons';
import { normalizeWord } from '../word_card';
import { WORD } from '../word_pattern';

export const renderClickableText = (text: string, cueIndex: number, source: 'sentence' | 'subtitle'): MarkupValue =>
  withWordButtons(text, WORD, (written) => {
    const word = normalizeWord(written.replace(/’/g, "'"));
    return word.length < 2
      ? written
      : html`<button type="button" class="inline-word" data-word-pick="${encodeAttr(word)}" data-word-cue="${cueIndex}"
          data-word-source="${source}">${written}</button>`;
  });
