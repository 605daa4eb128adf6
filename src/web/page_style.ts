// Installs a page's style element, and the main page's second one, whose text comes in a file of its own.

import { wait } from '../core/lifetime';
import { fetchWithin } from '../core/session/transport';
import { hydrateCreamCSS } from './local_assets';
import { LATER_STYLE_FILE, pageSheets, type PageStyle } from './style_list';

const RETRY_AFTER = 2000;
/** Enough for the slowest line. One that went dead would otherwise hold the request for many minutes. */
const LONGEST_TRY = 40_000;

// Kept outside all functions. Inside one, the browser would read the long texts at load, and again for each function
// around them.
const sheets = BUILT_IN_SHEETS;

const addStyle = (id: string, text: string): void => {
  document.head.append(Object.assign(document.createElement('style'), { id, textContent: hydrateCreamCSS(text) }));
};

export const installPageStyle = (page: PageStyle): void => {
  for (const link of document.querySelectorAll('link[rel="stylesheet"]')) link.remove();
  for (const inline of document.querySelectorAll('style')) inline.textContent = hydrateCreamCSS(inline.textContent);

  addStyle('qlw-packaged-styles', pageSheets[page].map((name) => sheets[name]).join(''));
};

const readLaterStyle = (): Promise<string> => {
  // The address changes with the content, so the browser can use its own copy without asking the server.
  const { href } = new URL(`${LATER_STYLE_FILE}?v=${LATER_STYLE_VERSION}`, document.baseURI);
  return fetchWithin(href, {}, LONGEST_TRY, (reply) => {
    if (!reply.ok) throw new Error(`The style came with the status ${reply.status}.`);
    return reply.text();
  });
};

/** Fetches it at once, and tries until it comes. The result adds it to the page as soon as it is there. */
export const fetchLaterStyle = (): (() => Promise<void>) => {
  const readAgain = (): Promise<string> => wait(RETRY_AFTER).then(readLaterStyle).catch(readAgain);
  const fetched = readLaterStyle().catch(readAgain);
  return () => fetched.then((text) => addStyle('qlw-later-styles', text));
};
