// Installs a page's one style element.

import { hydrateCreamCSS } from './local_assets';
import { pageSheets, type PageStyle } from './style_list';

// Inside a function, the browser would read the sheets' long texts once at load and again at each level of functions.
const sheets = BUILT_IN_SHEETS;

export const installPageStyle = (page: PageStyle): void => {
  for (const link of document.querySelectorAll('link[rel="stylesheet"]')) link.remove();
  for (const inline of document.querySelectorAll('style')) inline.textContent = hydrateCreamCSS(inline.textContent);

  const style = document.createElement('style');
  style.id = 'qlw-packaged-styles';
  style.textContent = hydrateCreamCSS(pageSheets[page].map((name) => sheets[name]).join(''));
  document.head.append(style);
};
