// The entry of the bridge script, the front end's only channel to the Android host. It runs in every page's head.

import { createFacades, type Channel } from './facades';
import { createPageWatch } from './page_watch';

/** Stands only until the front-end script applies the saved theme. */
const initialTheme = (): string => {
  try {
    return localStorage.getItem('quillonAppearanceV1') === 'D' ? 'D' : 'C';
  } catch {
    // A web view with storage switched off throws here, and the host still has to hear "ready".
    return 'C';
  }
};

const installBridge = (tag: HTMLOrSVGScriptElement): void => {
  const { token, tablet } = tag.dataset;
  // Whoever holds the token commands the host, so from here on only this closure knows it.
  tag.removeAttribute('data-token');
  const host = window.QlwNativeHost;
  if (!token || !host) return;

  const channel: Channel = {
    send: (action, record = {}) => host.send(token, action, JSON.stringify(record)),
    mediaVolume: () => host.mediaVolume(token),
  };
  const watch = createPageWatch(channel);
  window.__qlwAndroidBridge = true;
  Object.assign(window, createFacades(channel, watch.syncChrome));

  const marks = document.documentElement.dataset;
  marks.qlwAndroid = 'true';
  if (tablet === 'true') marks.qlwIpad = 'true';
  marks.v3Theme = initialTheme();
  watch.start();
};

if (window === window.top && !window.__qlwAndroidBridge && document.currentScript) {
  installBridge(document.currentScript);
}
