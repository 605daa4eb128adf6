// An English sentence whose words are buttons, as the caption, the transcript and the practice sentence show it.

import { html, type MarkupValue } from '../../core/markup';
import { withWordButtons } from '../../words/word_buttons';
import { WORD } from '../../words/word_pattern';

/** `index` is the sentence's place among the rows. */
export const wordTokens = (text: string, index: number): MarkupValue => {
  let position = 0;
  const token = (word: string) =>
    html`<button type="button" data-source-word-token="${word}" data-source-word-index="${index}"
      data-source-word-position="${position++}">${word}</button>`;
  return withWordButtons(text, WORD, token);
};
