// Puts the data addresses of built-in pictures in place of their asset paths, in images and in style text.

import { addedElements } from '../core/elements';
import { parseAddress } from '../core/values/outside';
import { dataAddressOf } from './picture_list';

declare global {
  interface Window {
    /** The built-in pictures by their path below "assets/v3/". */
    BcnBundledAvatars?: Readonly<Record<string, string>>;
  }
}

const localAssetURLs = new Map(
  Object.entries(BUILT_IN_PICTURES).map(([path, drawing]) => [path, dataAddressOf(drawing)]),
);

const builtInAddress = (source: string): string | undefined => {
  const url = parseAddress(source, location.href);
  // The pages are also served under /study/, where the same relative address names the same picture.
  return url?.origin === location.origin ? localAssetURLs.get(url.pathname.replace(/^\/(study\/)?/, '')) : undefined;
};

const hydrateLocalImages = (root: Element): void => {
  for (const image of root instanceof HTMLImageElement ? [root] : root.querySelectorAll('img')) {
    const source = image.getAttribute('src') ?? '';
    // Parsing a data address would read the whole picture, although it has no origin.
    const address = source.startsWith('data:') ? undefined : builtInAddress(source);
    if (address) image.src = address;
  }
};

const assetReference = /url\(["']?(?:\.?\/)?(assets\/(?:v3|brand)\/[^"')]+)["']?\)/g;

export const hydrateCreamCSS = (source: string): string =>
  source.replace(assetReference, (reference, path: string) => {
    const address = localAssetURLs.get(path);
    return address ? `url("${address}")` : reference;
  });

const showPicture = (selector: string, path: string): void => {
  const address = localAssetURLs.get(path);
  if (address) document.querySelector(selector)?.setAttribute('src', address);
};

/**
 * If a picture is removed before its delayed loading has begun, Chromium 83 keeps it in memory for ever, with the whole
 * screen around it.
 */
const dropWaitingPictures = (removed: Node): void => {
  if (removed.isConnected || !(removed instanceof Element)) return;
  for (const image of removed.querySelectorAll<HTMLImageElement>('img[loading]')) {
    if (!image.complete) image.removeAttribute('src');
  }
};

const hydrateChanges = (changes: readonly MutationRecord[]): void => {
  for (const { type, target, removedNodes } of changes) {
    if (type === 'attributes') hydrateLocalImages(target as Element);
    removedNodes.forEach(dropWaitingPictures);
  }
  addedElements(changes).forEach(hydrateLocalImages);
};

/** Called on every page before its program. Watches the page's images from then on. */
export const installBuiltInAssets = (): void => {
  showPicture('#v3-initial-launch .v3-launch-classic', 'assets/v3/cream/logo.png');
  showPicture('#app > header > img', 'assets/brand/zerin-english-academy-logo.png');
  window.BcnBundledAvatars = Object.fromEntries(
    [...localAssetURLs].map(([path, address]) => [path.replace('assets/v3/', ''), address]),
  );
  const root = document.documentElement;
  hydrateLocalImages(root);
  new MutationObserver(hydrateChanges).observe(root, { childList: true, subtree: true, attributeFilter: ['src'] });
};
