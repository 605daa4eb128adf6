// Installs a page's one style element.

import { hydrateCreamCSS } from './local_assets';
import { pageSheets, type PageStyle } from './style_list';

export const installPageStyle = (page: PageStyle): void => {
  for (const link of document.querySelectorAll('link[rel="stylesheet"]')) link.remove();
  for (const inline of document.querySelectorAll('style')) inline.textContent = hydrateCreamCSS(inline.textContent);

  const style = document.createElement('style');
  style.id = 'qlw-packaged-styles';
  style.textContent = hydrateCreamCSS(pageSheets[page].map((name) => BUILT_IN_SHEETS[name]).join(''));
  document.head.append(style);
};
