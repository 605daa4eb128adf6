// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import type { ClickRule } from '../core/clicks';
import { partOf } from '../core/elements';
import { elementFrom, html, type Markup } from '../core/markup';
import { buildClickChain, type ClickRuleName } from './click_order';
import { commandRule, handleAppClick } from './dispatcher';

/**
 * Shared by the rules of the one chain below, so each case has to empty it before it clicks.
 */
const acted: string[] = [];
const rule = (name: ClickRuleName, selector: string, more?: Partial<ClickRule>): ClickRule => ({
  name,
  selector,
  act: () => void acted.push(name),
  ...more,
});

// Handed in backwards, so that only the order can make the cases pass.
const chain = buildClickChain([
  rule('cue', '[data-cue]'),
  commandRule([{ logout: () => void acted.push('logout') }]),
  rule('route', '[data-route]', { guard: (control) => control.dataset.route !== 'barred' }),
  rule('journal-open', '[data-journal-open]', { passes: true }),
]);

// The chain tries journal-open, route, commands and cue in that order, wherever the controls lie.
// With "barred", the guard of the route returns false and the loop goes on to the command on the
// same element. "constructor" is a name that plain objects inherit. The commands are kept in a
// Map, which does not find it, so the click reaches the cue.
test.each<[string, Markup, string[]]>([
  ['the earlier rule wins over the nearer control', html`<p data-route="home"><b data-cue></b></p>`, ['route']],
  ['a passing rule lets the click go on', html`<p data-journal-open data-route><b></b></p>`, ['journal-open', 'route']],
  ['a failed guard lets the click go on', html`<p data-route="barred" data-action="logout"><b></b></p>`, ['logout']],
  ['an unknown command lets the click go on', html`<p data-cue><b data-action="constructor"></b></p>`, ['cue']],
  ['a click on nothing does nothing', html`<p><b></b></p>`, []],
])('%s', (_, markup, expected) => {
  acted.length = 0;
  const root = elementFrom(markup);
  root.addEventListener('click', (event) => void handleAppClick(chain, event));
  // The handler is async but awaits nothing, so the rules have acted by the time `click()`
  // returns, and the result can be compared at once.
  partOf(root, 'b').click();
  expect(acted).toEqual(expected);
});

test('an unknown or doubled name stops the start-up', () => {
  // The cast lets a misspelt name past the type check, to reach the check at run time.
  expect(() => buildClickChain([rule('rout' as ClickRuleName, 'a')])).toThrow('no place');
  expect(() => buildClickChain([rule('cue', 'a'), rule('cue', 'b')])).toThrow('twice');
  expect(() => commandRule([{ logout: () => {} }, { logout: () => {} }])).toThrow('twice');
});
