// The toast, a short message that goes by itself.

import { findAll } from '../elements';
import { createLifetime, createSlot } from '../lifetime';
import { elementFrom, html } from '../markup';
import { tabStorage, tryStore } from '../storage/storage';

const TOAST_SHOWN = 1600;
const TOAST_FADING = 300;

const shownToast = createSlot();

export const showToast = (message: string): void => {
  const lifetime = createLifetime();
  shownToast.hold(lifetime.end);
  // Nothing outside a modal dialog or a fullscreen can be drawn above it.
  const dialog = findAll(document, 'dialog[open]').pop();
  const host = dialog ?? document.fullscreenElement ?? document.body;
  const toast = host.appendChild(elementFrom(html`<div class="toast" role="status">${message}</div>`));
  if (dialog) lifetime.listen(dialog, 'close', () => document.body.append(toast));
  lifetime.add(() => toast.remove());
  lifetime.nextFrame(() => toast.classList.add('show'));
  lifetime.after(TOAST_SHOWN, () => toast.classList.remove('show'));
  lifetime.after(TOAST_SHOWN + TOAST_FADING, lifetime.end);
};

const KEPT_TOAST_KEY = 'bcnKeptToast';

/** For news that the fresh load of this tab would wipe away. */
export const keepToast = (message: string): void => void tryStore(tabStorage(), KEPT_TOAST_KEY, message);

/** Shows what was kept as soon as somebody looks at the tab. */
export const showKeptToast = (): void => {
  const message = tabStorage().getItem(KEPT_TOAST_KEY);
  if (!message) return;
  const lifetime = createLifetime();
  const tell = () => {
    if (document.hidden) return;
    lifetime.end();
    tryStore(tabStorage(), KEPT_TOAST_KEY, null);
    showToast(message);
  };
  lifetime.listen(document, 'visibilitychange', tell);
  tell();
};
