import { expect, test } from 'vitest';
import { clickNamesWithoutRule, selectorsWithoutMarkup } from './unreached';

test('a click name counts as answered only by a rule of that name', () => {
  const order = "const clickOrder = [\n  'cue',\n  'cue-play',\n];";
  expect(clickNamesWithoutRule(order, "{ name: 'cue-play', selector: '[data-cue]' }")).toEqual(['cue']);
});

test('a selector is reached by markup, by a dataset, or by a name that ends in a value', () => {
  const sheet = '.card > .card-gone, #main, [data-cue-index], [data-lost], [hidden], .is-wrong { color: red }';
  const code = 'html`<p id="main" class="card is-${verdict}">`; row.dataset.cueIndex';
  expect(selectorsWithoutMarkup(sheet, code)).toEqual(['card-gone', 'data-lost']);
});
