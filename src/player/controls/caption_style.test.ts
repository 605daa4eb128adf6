// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { findAll, partOf } from '../../core/elements';
import { html, setMarkup } from '../../core/markup';
import { recordKey } from '../../core/storage/storage_keys';
import { captionAppearance, mountCaptionStyle } from './caption_style';

const root = document.body;
const KEY = recordKey('bcnV3CaptionStyle', 'mia', '');
/**
 * Both lists follow the order of the selects: font, size, colour, background.
 */
const usual = {
  form: ['system', '17', 'white', 'clear'],
  css: ['var(--v3-font-ui)', '17px', '#ffffff', 'transparent'],
};

/**
 * Storage is filled first because the stored style is read just once, during mounting. The markup
 * must also be there by then, since the caption and the selects are looked up at that moment.
 */
const mount = (stored: string) => {
  localStorage.setItem(KEY, stored);
  setMarkup(root, html`<p data-source-current-caption></p>${captionAppearance()}`);
  return mountCaptionStyle(root, KEY);
};

const shown = () => {
  const { style } = partOf(root, '[data-source-current-caption]');
  const selects = findAll<HTMLSelectElement>(root, 'select');
  return {
    form: selects.map(({ value }) => value),
    css: selects.map(({ dataset }) => style.getPropertyValue(`--caption-${dataset.captionStyle}`)),
  };
};

const choose = (field: string, value: string) => {
  const select = partOf<HTMLSelectElement>(root, `[data-caption-style="${field}"]`);
  select.value = value;
  select.dispatchEvent(new Event('change', { bubbles: true }));
};

beforeEach(() => localStorage.clear());

// Covers broken JSON, a record of the wrong shape, a number where text is expected, a size that
// isn't offered, and "constructor", a name that plain objects inherit and that must not pass as a
// choice.
test.for(['{"size":', '[]', '{"size":20}', '{"size":"18"}', '{"color":"red;position:fixed","font":"constructor"}'])(
  'the stored style %s shows the usual look and is left as it is',
  (stored) => {
    mount(stored);
    expect([shown(), localStorage.getItem(KEY)]).toEqual([usual, stored]);
  },
);

// The unknown font falls back to the usual one, the extra key is dropped and the valid dark
// background survives. Until the change, the stored text stays uncorrected.
test('a change is shown and stored with the whole corrected style; the reset forgets it', () => {
  mount('{"background":"dark","font":"comic","more":"x"}');
  choose('size', '24');
  expect(shown().css).toEqual(['var(--v3-font-ui)', '24px', '#ffffff', '#06132666']);
  expect(localStorage.getItem(KEY)).toBe('{"font":"system","size":"24","color":"white","background":"dark"}');

  partOf(root, '[data-caption-reset]').click();
  expect([shown(), localStorage.getItem(KEY)]).toEqual([usual, null]);
});

// Calling the returned function at once ends the listeners, so the later change event reaches no
// handler.
test('a disposed form stores nothing', () => {
  mount('{}')();
  choose('color', 'yellow');
  expect(localStorage.getItem(KEY)).toBe('{}');
});
