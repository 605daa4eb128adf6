// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { findAll } from './elements';
import { elementFrom, html, setMarkup, type Markup } from './markup';
import { updateMarkup } from './markup_update';
import { keepFocusedControl } from './shell/focus';

const holding = (markup: Markup) => elementFrom(html`<div>${markup}</div>`);

/**
 * The space after each paragraph becomes a text node of its own, so texts have to be matched
 * between the elements too.
 */
const list = (ids: string) => html`${ids.split('').map((id) => html`<p data-id="${id}">${id}</p> `)}`;

test.for([
  ['attributes', html`<p hidden title="a">a</p>`, html`<p title="b" lang="en">a</p>`],
  ['texts and elements', html`a<b>b</b>c`, html`<i>a</i>b<b><u>c</u></b>`],
  ['the order', list('abcd'), list('dxba')],
  ['everything', list('ab'), html``],
] as const)('a change of %s ends as a fresh drawing would', ([, before, after]) => {
  const shown = holding(before);
  updateMarkup(shown, after);
  expect(shown.outerHTML).toBe(holding(after).outerHTML);
});

// From "abc" to "xbyc", x finds no twin and is inserted before a. Then b is found further on,
// which removes a, and y goes in before c. Hence the old indexes -1, 1, -1, 2.
test('an element stays while others come and go around it, and never becomes another control', () => {
  const shown = holding(list('abc'));
  const before = findAll(shown, 'p');
  updateMarkup(shown, list('xbyc'));
  expect(findAll(shown, 'p').map((element) => before.indexOf(element))).toEqual([-1, 1, -1, 2]);
});

// Typing and ticking change properties, not attributes, so `isEqualNode` still calls the two forms
// equal. Only the `holdsField` check keeps `updateElement` from returning early.
test('a field that was typed into or ticked follows the markup, even when that is unchanged', () => {
  const form = html`<form><input value=""><input type="checkbox"></form>`;
  const shown = holding(form);
  const [field, box] = findAll<HTMLInputElement>(shown, 'input');
  Object.assign(field!, { value: 'typed' });
  Object.assign(box!, { checked: true });
  updateMarkup(shown, form);
  expect([field!.value, box!.checked]).toEqual(['', false]);
});

test('a heading that the script gave the focus to keeps it', () => {
  const shown = holding(html`<h2>a</h2>`);
  document.body.append(shown);
  const heading = shown.querySelector('h2')!;
  // Without a tabindex a heading cannot take the focus. The new markup has none, so the attribute
  // survives only while the heading is the active element.
  heading.tabIndex = -1;
  heading.focus();
  updateMarkup(shown, html`<h2>b</h2>`);
  expect(heading.outerHTML).toBe('<h2 tabindex="-1">b</h2>');
});

test('a control that waits disabled gets the focus back, also when its page is drawn anew meanwhile', () => {
  const page = holding(html``);
  document.body.append(page);
  // While `isBusy` is false the inserted value leaves nothing. The data attribute gives the second
  // button an identity that differs from the first one's.
  const draw = (isBusy: boolean) => html`<button>a</button><button data-save ${isBusy && 'disabled'}>b</button>`;
  updateMarkup(page, draw(false));
  page.querySelector<HTMLElement>('[data-save]')!.focus();
  updateMarkup(page, draw(true));
  // The test's document leaves the focus on a disabled control.
  (document.activeElement as HTMLElement).blur();
  // Nothing in the page has the focus by now, so the button must be remembered from the earlier
  // updates. As `setMarkup` replaces both buttons, the focus has to land on a new element.
  const restoreFocus = keepFocusedControl(page);
  setMarkup(page, draw(false));
  restoreFocus();
  expect(document.activeElement?.textContent).toBe('b');
});

test('the focus of a field that is gone goes to no other kind of control', () => {
  const page = holding(html`<button>a</button><input>`);
  document.body.append(page);
  page.querySelector('input')!.focus();
  // The input finds no twin among the buttons, so it is removed and its focus falls to the body.
  updateMarkup(page, html`<button>a</button><button>b</button>`);
  expect(document.activeElement).toBe(document.body);
});
