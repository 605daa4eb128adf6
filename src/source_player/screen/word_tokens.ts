// An English sentence whose words can be looked up, for the caption, the transcript and the practice sentence. The
// words are no buttons, so that a screen reader reads a sentence and the Tab key stops only once.

import { closestTo, findAll, focusQuietly } from '../../core/elements';
import type { Lifetime } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import { withWordButtons } from '../../words/word_buttons';
import { WORD } from '../../words/word_pattern';

export const SENTENCE = '[data-source-sentence]';

/** `index` is the sentence's place among the rows. */
export const wordTokens = (text: string, index: number): Markup => {
  let position = 0;
  const token = (word: string) =>
    html`<span data-source-word-token="${word}" data-source-word-index="${index}"
      data-source-word-position="${position++}">${word}</span>`;
  return html`<span data-source-sentence tabindex="0">${withWordButtons(text, WORD, token)}</span>`;
};

/** The arrow keys lead from a sentence to its words and back. Enter opens a word. */
export const answerWordKeys = (root: HTMLElement, lifetime: Lifetime): void => {
  lifetime.listen(root, 'keydown', (event: KeyboardEvent) => {
    const sentence = closestTo(event, SENTENCE);
    const isEnter = event.key === 'Enter' || event.key === ' ';
    const step = isEnter ? 1 : { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (!sentence || !step || event.altKey || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    const stops = [sentence, ...findAll(sentence, '[data-source-word-token]')];
    const place = stops.indexOf(event.target as HTMLElement);
    if (isEnter && place > 0) return stops[place]!.click();
    const next = stops[place + step];
    if (next && next !== sentence) next.tabIndex = -1;
    focusQuietly(next);
  });
};
