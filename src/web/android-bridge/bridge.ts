// The entry of the bridge script, the front end's only channel to the Android host. It runs in every page's head.

import { createFacades, type Channel } from './facades';
import { createPageWatch } from './page_watch';

/** The theme until the front-end script applies the saved one. */
const initialTheme = (): string => {
  try {
    return localStorage.getItem('quillonAppearanceV1') === 'D' ? 'D' : 'C';
  } catch {
    // Reading throws in a web view without storage. The host still has to be told "ready".
    return 'C';
  }
};

const installBridge = (tag: HTMLOrSVGScriptElement): void => {
  const { token, tablet } = tag.dataset;
  // Any script with the token could command the host, so it is removed from the page. Only this closure keeps it.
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
