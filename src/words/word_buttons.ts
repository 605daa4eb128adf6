// A sentence whose words are buttons.

import { html, type MarkupValue } from '../core/markup';

/** The only group of `word` has to capture the whole word. */
export const withWordButtons = (text: string, word: RegExp, button: (word: string) => MarkupValue): MarkupValue => {
  // One element around a button and its punctuation keeps them on one line.
  const run = (signs: string) => {
    const pieces = signs.split(word);
    const tokens = pieces.map((piece, place) => (place % 2 === 1 ? button(piece) : piece));
    return pieces.length > 1 && pieces[1] !== signs ? html`<span class="v3-word-run">${tokens}</span>` : tokens;
  };
  return text.split(/(\s+)/).map(run);
};
