// Modal dialogs, also where the web view knows none.

import { focusQuietly } from '../elements';
import { createLifetime, createSlot } from '../lifetime';
import { elementFrom, type Markup } from '../markup';
import { coverPage, uncoverPage } from '../routing/covers';

/** Asks as browsers do at the Escape key, and newer ones at the phone's "back". The dialog may refuse. */
const cancelDialog = (dialog: HTMLDialogElement): void => {
  if (dialog.dispatchEvent(new Event('cancel', { cancelable: true }))) dialog.close();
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
      if (event.key === 'Escape') cancelDialog(dialog);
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
  dialog.addEventListener('close', uncoverPage);
  coverPage(dialog, { isOpen: () => dialog.isConnected && dialog.open, close: () => cancelDialog(dialog) });
};

interface OpenedDialogOptions {
  host?: HTMLElement;
  /** The element that gets the focus back. */
  opener?: Element | null;
  staysInPlace?: boolean;
}

/** For a dialog that no view draws. Escape and a route change end its lifetime, which is returned. */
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
