// The page's own address: reading its query, and changing it without adding a history entry.

export const queryParameter = (name: string): string =>
  typeof location === 'undefined' || !location.search ? '' : (new URLSearchParams(location.search).get(name) ?? '');

/** Path, query and fragment, without the origin. */
export const localAddress = (url: URL): string => url.pathname + url.search + url.hash;

/** Sends no hash change. The path is spelled out because a bare hash would resolve against the base element. */
export const replaceHash = (hash: string): void =>
  history.replaceState(history.state, '', `${location.pathname}${location.search}#${hash}`);

/** Loads the address in place of this page, also when only the hash differs and a browser would merely scroll. */
export const loadAfresh = (address: string): void => {
  const target = new URL(address, location.href);
  if (target.pathname === location.pathname && target.search === location.search) {
    history.replaceState(history.state, '', target.href);
    location.reload();
  } else {
    location.replace(target.href);
  }
};
