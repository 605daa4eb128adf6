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
  // Under an address that changes with its content, the browser's own copy serves without a question to the server.
  const reply = await fetch(new URL(`${LATER_STYLE_FILE}?v=${LATER_STYLE_VERSION}`, document.baseURI).href);
  if (!reply.ok) throw new Error(`The style came with the status ${reply.status}.`);
  return reply.text();
};

/** Ends with the first try, so that the page opens even where the file is missing. Further ones follow until it comes. */
export const installLaterStyle = async (): Promise<void> => {
  try {
    addStyle('qlw-later-styles', await readLaterStyle());
  } catch {
    void wait(RETRY_AFTER).then(installLaterStyle);
  }
};
