// Installs a page's style element, and the main page's second one, whose text comes in a file of its own.

import { wait } from '../core/lifetime';
import { hydrateCreamCSS } from './local_assets';
import { LATER_STYLE_FILE, pageSheets, type PageStyle } from './style_list';

const RETRY_AFTER = 3000;

// Inside a function, the browser would read the sheets' long texts once at load and again at each level of functions.
const sheets = BUILT_IN_SHEETS;

const addStyle = (id: string, text: string): void => {
  document.head.append(Object.assign(document.createElement('style'), { id, textContent: hydrateCreamCSS(text) }));
};

export const installPageStyle = (page: PageStyle): void => {
  for (const link of document.querySelectorAll('link[rel="stylesheet"]')) link.remove();
  for (const inline of document.querySelectorAll('style')) inline.textContent = hydrateCreamCSS(inline.textContent);

  addStyle('qlw-packaged-styles', pageSheets[page].map((name) => sheets[name]).join(''));
};

const readLaterStyle = async (): Promise<string> => {
  const reply = await fetch(new URL(LATER_STYLE_FILE, document.baseURI).href);
  if (!reply.ok) throw new Error(`The style came with the status ${reply.status}.`);
  return reply.text();
};

export const installLaterStyle = (): Promise<void> =>
  readLaterStyle().then(
    (text) => addStyle('qlw-later-styles', text),
    () => wait(RETRY_AFTER).then(installLaterStyle),
  );
