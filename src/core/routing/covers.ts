// What lies over the page, such as a dialog or a menu: the phone's "back" closes it, and only then leaves the page. No late
// answer is drawn under it.
//
// Each of them has a history entry of its own, which carries the page's address and the number of covers. It is taken
// back when the cover closes in another way, so the history never holds more than the learner has opened.

import { after, gather, listen, type Dispose } from '../lifetime';
import { asNumber, asRecord } from '../values/outside';
import { loadAfresh } from './page_address';

interface Cover {
  isOpen: () => boolean;
  /** A dialog that is saving may stay open. */
  close: () => void;
  /** For the tour, which leads from page to page and lies over all that it opens there. */
  outlastsPage?: true;
}

/** A browser may drop a step back, and the next page must not wait for it. */
const LONGEST_RETURN = 1000;

/** From the lowest to the topmost. */
const covers = new Map<unknown, Cover>();

/** The address under the covers. */
let coveredAddress = '';

/** While the page takes entries back: the timer that gives up, the address to keep, and where to go from there. */
let returning: { stop: Dispose; address: string; next?: () => void } | undefined;

/** While the page is being loaded afresh, a step in the history would make the browser give that up. */
let reloading = false;

const entriesAbovePage = (): number => asNumber(asRecord(history.state).quillonCovers);

const endReturn = (): void => {
  if (!returning) return;
  const { stop, address, next } = returning;
  returning = undefined;
  stop();
  // Code that changed the address while a cover was open meant the address of the page.
  if (location.href !== address) history.replaceState(history.state, '', address);
  next?.();
};

const addEntries = (): void => {
  if (returning || reloading) return;
  for (const [name, { isOpen }] of covers) if (!isOpen()) covers.delete(name);
  const entries = entriesAbovePage();
  if (entries === 0) coveredAddress = location.href;
  for (let count = entries + 1; count <= covers.size; count += 1) {
    history.pushState({ ...asRecord(history.state), quillonCovers: count }, '');
  }
};

const takeBack = (entries: number, next?: () => void): void => {
  returning = { stop: after(LONGEST_RETURN, endReturn), address: location.href, next };
  history.go(-entries);
};

const matchHistory = (): void => {
  if (returning || reloading) return;
  addEntries();
  const surplus = entriesAbovePage() - covers.size;
  if (surplus > 0) takeBack(surplus);
};

/** Call it when a cover has closed. Another that opens at once takes over its entry. */
export const uncoverPage = gather((work) => after(0, work), matchHistory);

/** The names of what lies over the page now. The tour is left out, since its pages go on beneath it. */
export const openCovers = (): unknown[] =>
  [...covers].filter(([, { isOpen, outlastsPage }]) => isOpen() && !outlastsPage).map(([name]) => name);

/** The tour lies over the page. What it opens there is not the learner's doing, and no study. */
export const isOnTour = (): boolean =>
  [...covers.values()].some(({ isOpen, outlastsPage = false }) => outlastsPage && isOpen());

const putOnTop = (name: unknown, cover: Cover): void => {
  covers.delete(name);
  covers.set(name, cover);
};

/** The name tells a cover that is opened anew from another one on top of it. */
export const coverPage = (name: unknown, cover: Cover): void => {
  putOnTop(name, cover);
  for (const [other, its] of [...covers]) if (its.outlastsPage) putOnTop(other, its);
  addEntries();
};

/**
 * Goes to another page of the app, which may take the place of the shown one. A cover that was open leaves no entry
 * behind, but one that stays keeps its own.
 */
export const openHash = (hash: string, { inPlace = false } = {}): void => {
  const address = location.pathname + location.search + hash;
  if (returning) {
    returning.next = () => openHash(hash, { inPlace });
  } else if (inPlace || isOnTour()) {
    addEntries();
    const oldURL = location.href;
    history.replaceState(history.state, '', address);
    window.dispatchEvent(new HashChangeEvent('hashchange', { oldURL, newURL: location.href }));
  } else if (entriesAbovePage() > 0) {
    location.replace(address);
  } else {
    location.hash = hash;
  }
};

/** Puts the address in the place of this page and of as many before it. */
export const replacePages = (before: number, address: string, { reloads = false } = {}): void => {
  if (returning) {
    returning.next = () => replacePages(before, address, { reloads });
    return;
  }
  const load = () => {
    reloading = true;
    loadAfresh(address);
  };
  if (!reloads) history.replaceState(history.state, '', address);
  const next = reloads ? load : undefined;
  const entries = entriesAbovePage() + before;
  if (entries > 0) takeBack(entries, next);
  else next?.();
};

const followBack = (event: PopStateEvent): void => {
  if (returning) {
    // A link to the page's own address carries no state. The step back is still to come, and a second would go too far.
    if (event.state === null && history.state !== null) return;
    endReturn();
  } else {
    // A cover of the page before closes by itself, and the hash change that follows does the rest.
    const isSamePage = location.href === coveredAddress;
    for (const { isOpen, close, outlastsPage } of [...covers.values()].slice(entriesAbovePage()).reverse()) {
      if ((isSamePage || outlastsPage) && isOpen()) close();
    }
    if (!isSamePage) return;
  }
  uncoverPage();
};

/** Its listeners come before all others, so that these hear only of changes that still hold. */
export const installCovers = (): void => {
  listen(window, 'popstate', followBack);
  listen(window, 'hashchange', (event: HashChangeEvent) => {
    // The address has changed again, and another event will say so; or it was put back, and nothing has changed.
    const isOutdated = event.newURL && new URL(event.newURL).hash !== location.hash;
    if (isOutdated || reloading) event.stopImmediatePropagation();
    coveredAddress = location.href;
    uncoverPage();
  });
  // After a reload the entries are still there, but the covers are not.
  listen(window, 'pageshow', uncoverPage);
};
