// What lower code announces to the folders above it. `app/signal_listeners.ts` and the wirings say who listens.

import type { Dispose } from './lifetime';
import type { RouteEntry } from './routing/router';

interface Signal<Details extends unknown[]> {
  listen: (listener: (...details: Details) => void) => Dispose;
  announce: (...details: Details) => void;
}

export const createSignal = <Details extends unknown[] = []>(): Signal<Details> => {
  const listeners = new Set<(...details: Details) => void>();
  return {
    listen: (listener) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    announce: (...details) => listeners.forEach((listener) => listener(...details)),
  };
};

export const signals = {
  /** The state has changed in a way that the screen should show. */
  redrawWanted: createSignal(),
  /** `go` is about to leave the current view, whose markup is still there, for the given view and id. */
  leavingView: createSignal<[view: string, id: string]>(),
  /** The address has been read. The state holds the new id, and still the previous view. */
  routeRead: createSignal<[RouteEntry]>(),
  /** `go` was given the route that the address already holds, so no hash change will come. */
  routeRepeated: createSignal(),
  /** The owner's records are being fetched. */
  accountSyncsStarted: createSignal(),
  /** The state holds a play queue that another device has changed. */
  playlistReplaced: createSignal(),
  /** The current owner's records are about to leave the state. */
  accountClearing: createSignal(),
  /** The account's identities at the content sources are known, and with them the keys of saved positions. */
  sourceAccountsRead: createSignal(),
  /** The page is about to be replaced by the cloud-workspace or the account-deletion page. */
  leavingPage: createSignal<[to: 'cloud' | 'deletion']>(),
  /**
   * The server has refused a request for want of a sign-in, to the account or only to a content source, or because
   * another account is signed in.
   */
  signInRefused: createSignal(),
  /** The site state and the owner's snapshot have been written. */
  savedOnDevice: createSignal(),
  /** A change of owner could not be stored whole. What was stored before is still there. */
  storageFull: createSignal(),
  /** A stored text could not be read and was copied to a recovery key. */
  recordsSetAside: createSignal(),
  /** The server was asked for its progress. Only the status of the synchronisation has changed. */
  progressAsked: createSignal(),
  /** The server's progress was merged into the state and is about to be saved. */
  progressRead: createSignal(),
  /** The progress, or the status of its synchronisation, may have changed. */
  progressSyncChanged: createSignal(),
  /** The journal's fields or its status have changed. */
  journalChanged: createSignal(),
  /** The server was asked for the saved word cards, and has sent them or failed to. */
  wordCardsRead: createSignal(),
  /** A player has saved a word, and the state holds the new list of cards. */
  wordCardSaved: createSignal(),
  /** The server was asked for the list of transcripts, and has sent it or failed to. */
  transcriptIndexRead: createSignal(),
  /** The server was asked for the address of the open course's film. The course has it now, unless that failed. */
  courseMediaAsked: createSignal(),
  /** The server has no file of the open course yet, so a play queue may move on. */
  localMediaMissing: createSignal<[message: string]>(),
};

/** Redraws the main page from the state. */
export const render = (): void => signals.redrawWanted.announce();
