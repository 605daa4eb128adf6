// How the film gets into the element: by its address or, in the browsers that need it, in pieces.

import { browserProtectedVideo, createBrowserVideo, type BrowserVideo } from '../../player/fragments/browser_video';

interface FeedHooks {
  /** The pieces don't suit this file, which is to be loaded again; from now on by its address. */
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

  /** The empty address empties the element. */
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
    /** What is loaded can play no further, although the element may report no error. */
    isSpent: () => stream?.active === false,

    /** For a film that has failed by its address, once. Says whether the next load will bring it in pieces. */
    useBufferedPlaybackFallback: (address: string): boolean => {
      if (stream || fallbackUsed || !comesInPieces(address, true)) return false;
      fallbackUsed = true;
      return true;
    },
  };
};
