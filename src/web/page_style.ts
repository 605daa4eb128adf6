// Installs a page's style element, and the main page's second one.

import { hydrateCreamCSS } from './local_assets';
import { laterSheets, pageSheets, type PageStyle } from './style_list';

// Kept outside all functions. Inside one, the browser would read the long texts at load, and again for each function
// around them.
const sheets = BUILT_IN_SHEETS;

const addStyle = (id: string, names: readonly string[]): void => {
  const textContent = hydrateCreamCSS(names.map((name) => sheets[name]).join(''));
  document.head.append(Object.assign(document.createElement('style'), { id, textContent }));
};

export const installPageStyle = (page: PageStyle): void => {
  for (const link of document.querySelectorAll('link[rel="stylesheet"]')) link.remove();
  for (const inline of document.querySelectorAll('style')) inline.textContent = hydrateCreamCSS(inline.textContent);

  addStyle('qlw-packaged-styles', pageSheets[page]);
};

/** To be called once, before a screen is drawn that needs it. */
export const installLaterStyle = (): void => addStyle('qlw-later-styles', laterSheets);
