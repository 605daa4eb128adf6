// The dialog of the caption and playback settings: it can be pushed aside, and closes by itself when left alone.

import { focusQuietly, partOf } from '../../core/elements';
import { createSlot, type Lifetime } from '../../core/lifetime';
import { letPushAside } from './pushing_aside';

/**
 * Milliseconds.
 */
const IDLE_TIME = 12_000;
const SCREEN_MARGIN = 8;

interface SettingsDialogOptions {
  lifetime: Lifetime;
  usesKeyboard: () => boolean;
  onToggle: () => void;
}

export const mountSettingsDialog = (root: HTMLElement, { lifetime, usesKeyboard, onToggle }: SettingsDialogOptions) => {
  const disclosure = partOf<HTMLDetailsElement>(root, '.v3-player-settings');
  const dialog = partOf(disclosure, '[data-caption-dialog]');
  const isDragged = letPushAside(dialog, partOf(dialog, '[data-caption-drag]'), lifetime, { margin: SCREEN_MARGIN });
  const idleTimer = createSlot();

  // When the time runs out during a drag, or while a keyboard user's focus is inside, the dialog
  // gets another full 12 seconds instead of closing.
  const closeUnlessInUse = () => {
    if (isDragged() || (usesKeyboard() && dialog.contains(document.activeElement))) restartIdleTimer();
    else disclosure.open = false;
  };
  const restartIdleTimer = () => {
    if (disclosure.open) idleTimer.hold(lifetime.after(IDLE_TIME, closeUnlessInUse));
    else idleTimer.clear();
  };
  // Puts the focus back on the settings button, as it would otherwise stay in a dialog that is no
  // longer shown. Closing by timer or through `close` doesn't move the focus.
  const dismiss = () => {
    disclosure.open = false;
    focusQuietly(root.querySelector<HTMLElement>('[data-media-caption-settings]'));
  };

  // The browser fires `toggle` for each way of opening or closing, including a changed `open`
  // property. So the timer is cleared and the controls are told here, even for callers that only
  // set `open`.
  lifetime.listen(disclosure, 'toggle', () => {
    restartIdleTimer();
    onToggle();
  });
  lifetime.listen(dialog, 'input change click pointerup', restartIdleTimer);
  lifetime.listen(partOf(dialog, '[data-caption-close]'), 'click', dismiss);
  lifetime.listen(root, 'keydown', (event: KeyboardEvent) => {
    // While the dialog is closed, Escape passes through to the other listeners.
    if (event.key !== 'Escape' || !disclosure.open) return;
    // The same key must not also leave fullscreen.
    event.stopImmediatePropagation();
    dismiss();
  });

  return {
    isOpen: () => disclosure.open,
    open: () => {
      disclosure.open = true;
      // Only keyboard users have the focus moved into the dialog.
      if (usesKeyboard()) focusQuietly(partOf(dialog, 'select'));
      restartIdleTimer();
    },
    close: () => {
      disclosure.open = false;
    },
  };
};
