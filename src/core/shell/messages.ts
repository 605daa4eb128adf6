// The toast and the modal dialog, through which most news reaches the learner.

import { findAll, focusQuietly } from '../elements';
import { createLifetime, createSlot } from '../lifetime';
import { elementFrom, html, type Markup } from '../markup';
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

// Older iOS web views know no modal dialogs. The style sheet gives the marked element its place and backdrop.
const imitateModalDialog = (dialog: HTMLDialogElement): void => {
  dialog.classList.add('qlw-dialog-fallback');
  Object.defineProperty(dialog, 'open', { get: () => dialog.hasAttribute('open') });
  const shown = createSlot();
  dialog.showModal = () => {
    const lifetime = createLifetime();
    shown.hold(lifetime.end);
    dialog.setAttribute('open', '');
    lifetime.listen(document, 'keydown', (event: KeyboardEvent) => {
      if (event.key === 'Escape' && dialog.dispatchEvent(new Event('cancel', { cancelable: true }))) dialog.close();
    });
  };
  dialog.close = () => {
    if (!dialog.open) return;
    shown.clear();
    dialog.removeAttribute('open');
    dialog.dispatchEvent(new Event('close'));
  };
};

/** An imitated dialog moves to the app's root, unless it `staysInPlace` for listeners of the widget around it. */
export const showAppDialog = (dialog: HTMLDialogElement, { staysInPlace = false } = {}): void => {
  if (typeof dialog.showModal !== 'function') {
    if (!staysInPlace) (dialog.closest('#app') ?? document.body).appendChild(dialog);
    imitateModalDialog(dialog);
  }
  dialog.setAttribute('aria-modal', 'true');
  dialog.showModal();
};

interface OpenedDialogOptions {
  host?: HTMLElement;
  /** Gets the focus back. */
  opener?: Element | null;
  staysInPlace?: boolean;
}

/** For a dialog that no view draws. It goes with the lifetime that is returned, which Escape and a route change end. */
export const openAppDialog = (markup: Markup, options: OpenedDialogOptions = {}) => {
  const { host = document.body, opener = document.activeElement, staysInPlace } = options;
  const lifetime = createLifetime();
  const dialog = host.appendChild(elementFrom<HTMLDialogElement>(markup));
  lifetime.listen(dialog, 'cancel close', lifetime.end);
  lifetime.listen(window, 'hashchange pagehide', lifetime.end);
  lifetime.add(() => {
    if (dialog.open) dialog.close();
    dialog.remove();
    if (opener instanceof HTMLElement) focusQuietly(opener);
  });
  showAppDialog(dialog, { staysInPlace });
  return { dialog, lifetime };
};

/** The backdrop belongs to the dialog's element, and only lies outside its box. */
export const isOnBackdrop = (dialog: HTMLElement, { target, clientX: x, clientY: y }: MouseEvent): boolean => {
  const { left, right, top, bottom } = dialog.getBoundingClientRect();
  return target === dialog && (x < left || x > right || y < top || y > bottom);
};
