// The way to a sign-in leaves the history with it, so that "back" leads to the page from which the learner came.

import { asRecord, asTexts } from '../values/outside';
import { replacePages } from './covers';
import { isOnTheWayIn, readHash, type View } from './routes';
import { state } from '../state';

/** More than anybody opens on the way in. */
const LONGEST_TRAIL = 20;

/** The hashes of the pages behind the shown one. Each history entry carries its own, because a browser names none. */
let behind: string[] = [];

const unknown = { quillonBehind: [] as string[], quillonVisitor: false };

/** What the entry of the page that is being opened will carry. */
let next = unknown;

/**
 * Call it before the app opens another page. Behind a page that was opened in another way, nothing is known: too long a
 * trail would lead out of the app.
 */
export const extendTrail = (): void => {
  next = { quillonBehind: [...behind, location.hash].slice(-LONGEST_TRAIL), quillonVisitor: !state.authed };
};

/** Call it at the start and after each change of the address. Says whether the page was open before. */
export const followHistory = (): boolean => {
  const { quillonBehind: known } = asRecord(history.state);
  behind = known ? asTexts(known) : next.quillonBehind;
  if (!known) history.replaceState({ ...asRecord(history.state), ...next }, '');
  next = unknown;
  return known !== undefined;
};

/** A learner may open the sign-in form, too: for another account, or to connect a source of courses. */
export const wasOpenedByVisitor = (): boolean => asRecord(history.state).quillonVisitor === true;

const isSamePage = (one: string, other: string): boolean => {
  const [first, second] = [readHash(one), readHash(other)];
  return first.view === second.view && first.id === second.id;
};

interface Leaving {
  /** By default, that of the page before. */
  address?: string;
  /** A view that is left together with the way in. */
  along?: View;
  reloads?: boolean;
}

/** Puts another page in the place of the way in. */
export const leaveWayIn = ({ address, along, reloads }: Leaving = {}): void => {
  const pages = [...behind];
  const last = () => pages[pages.length - 1];
  const leadsIn = (view: string) => isOnTheWayIn(view) || view === along;
  while (pages.length > 0 && leadsIn(readHash(last()!).view)) pages.pop();
  const target = new URL(address ?? `${location.pathname}${location.search}${last() ?? '#home'}`, location.href);
  if (isSamePage(last() ?? '', target.hash)) pages.pop();
  const count = behind.length - pages.length;
  behind = pages;
  replacePages(count, target.href, { reloads });
};
