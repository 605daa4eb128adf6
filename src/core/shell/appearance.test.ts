// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { applyV3Theme, installAppearance, setV3Theme, v3Theme } from './appearance';
import { startAppState, state } from '../state';
import { currentDesignSkin } from './theme_views';

/**
 * Spelled out again because the module does not export its own key. Renaming the key there makes
 * these tests fail, just as it would lose the choices already stored.
 */
const KEY = 'quillonAppearanceV1';
const root = document.documentElement;
const setTheme = vi.fn<(theme: string) => void>();

// Without the delete, `installAppearance` would return at once from the second call on. The
// module's own `current` theme is not reset and passes from one test to the next, so a test that
// depends on it has to set it first.
beforeEach(() => {
  for (const name of root.getAttributeNames()) root.removeAttribute(name);
  history.replaceState(null, '', '/');
  localStorage.clear();
  setTheme.mockReset();
  window.BcnThemeChrome = { setTheme };
  delete window.BcnAppearance;
  startAppState();
});

test('an unknown stored theme counts as the light one and is left as it is', () => {
  localStorage.setItem(KEY, 'E');
  installAppearance();
  expect([root.dataset.v3Theme, localStorage.getItem(KEY)]).toEqual(['C', 'E']);
});

// D is chosen first because C is also the fallback: a wrong fall back to it would then show.
test('an unknown choice changes nothing', () => {
  setV3Theme('D');
  setV3Theme('E');
  expect([v3Theme(), localStorage.getItem(KEY)]).toEqual(['D', 'D']);
});

test("the bars follow the reader's palette, the page its theme", () => {
  root.dataset.readingPalette = 'paper';
  applyV3Theme('D');
  expect(root.dataset.v3Theme).toBe('D');
  expect(setTheme).toHaveBeenLastCalledWith('reader-paper');
});

test('a host that throws does not stop the change', () => {
  setTheme.mockImplementation(() => {
    throw new Error('The host is gone');
  });
  expect(() => setV3Theme('D')).not.toThrow();
  expect(root.dataset.v3Theme).toBe('D');
});

// With v3=0 `applyV3Theme` takes the theme off and returns before it sets `data-product` or paints
// the bars, hence the empty list of attributes.
test('the legacy interface carries no theme and tells the host none', () => {
  history.replaceState(null, '', '/?v3=0');
  root.dataset.v3Theme = 'D';
  installAppearance();
  expect(root.getAttributeNames()).toEqual([]);
  expect(setTheme).not.toHaveBeenCalled();
});

// A skin in the address wins over the saved one in the legacy interface, and a name that is no
// skin gives prism instead of the saved studio. The new interface stays with prism even when
// studio is asked for.
test.each([
  ['?skin=studio', 'prism'],
  ['?v3=0', 'studio'],
  ['?v3=0&skin=prism', 'prism'],
  ['?v3=0&skin=dark', 'prism'],
])('with the dark skin saved, %s shows %s', (query, skin) => {
  history.replaceState(null, '', `/${query}`);
  state.skin = 'studio';
  expect(currentDesignSkin()).toBe(skin);
});
