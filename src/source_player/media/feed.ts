// Loads the film into the element: by its address or, in browsers that need it, in pieces.

import { browserProtectedVideo, createBrowserVideo, type BrowserVideo } from '../../player/fragments/browser_video';

interface FeedHooks {
  /** The file cannot be played in pieces. It has to be loaded again, and comes by its address from now on. */
  onUnsupported: () => void;
  onFailure: (failure: unknown) => void;
}

export const createFeed = (media: HTMLMediaElement, { onUnsupported, onFailure }: FeedHooks) => {
  let stream: BrowserVideo | undefined;
  let fallbackUsed = false;
  let unsupported = false;

  const comesInPieces = (address: string, fallback: boolean) =>
    media instanceof HTMLVideoElement && !unsupported && browserProtectedVideo(address, { fallback });

  const handleFailure = (failure: unknown, canUseOriginal: boolean) => {
    unsupported ||= canUseOriginal;
    if (canUseOriginal) onUnsupported();
    else onFailure(failure);
  };

  /** An empty address empties the element. */
  const load = (address: string) => {
    stream?.dispose();
    const inPieces = address && comesInPieces(address, fallbackUsed);
    stream = inPieces ? createBrowserVideo(media, address, { onFailure: handleFailure }) : undefined;
    if (address) media.src = stream?.objectUrl ?? address;
    else media.removeAttribute('src');
    media.load();
  };

  return {
    load,
    isStream: () => stream !== undefined,
    /** Whether the element can play no further, although it may report no error. */
    isSpent: () => stream?.active === false,

    /**
     * Call it when the film has failed to play by its address. Says whether it will come in pieces when it is loaded
     * again, which is tried once.
     */
    useBufferedPlaybackFallback: (address: string): boolean => {
      if (stream || fallbackUsed || !comesInPieces(address, true)) return false;
      fallbackUsed = true;
      return true;
    },
  };
};
