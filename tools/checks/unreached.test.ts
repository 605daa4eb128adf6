/*
 * Tries `selectorsWithoutMarkup` on one sheet and one piece of code.
 */
import { expect, test } from 'vitest';
import { selectorsWithoutMarkup } from './unreached';

test('a selector is reached by markup, by a dataset, or by a name that ends in a value', () => {
  const sheet = '.card > .card-gone, #main, [data-cue-index], [data-lost], [hidden], .is-wrong { color: red }';
  const code = 'html`<p id="main" class="card is-${verdict}">`; row.dataset.cueIndex';
  // `[hidden]` isn't collected, lacking `data-`; `is-wrong` matches the beginning `is-`, and
  // `data-cue-index` matches `cueIndex`.
  expect(selectorsWithoutMarkup(code)(sheet)).toEqual(['card-gone', 'data-lost']);
});
