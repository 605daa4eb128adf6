// Where the cutter of films lies, and fetching it on first use.

import type * as CutterModule from './cutter';

export const CUTTER_FILE = 'assets/film-cutter-2.4.1.js';

let failedImports = 0;

export const loadCutter = async (): Promise<typeof CutterModule> => {
  // A browser remembers that a module has failed, and asks again only under another address.
  const address = new URL(failedImports ? `${CUTTER_FILE}?attempt=${failedImports}` : CUTTER_FILE, document.baseURI);
  try {
    return (await import(address.href)) as typeof CutterModule;
  } catch (failure) {
    failedImports += 1;
    throw failure;
  }
};
