// The dialog of the caption and playback settings: it can be pushed aside, and closes by itself when left alone.

import { closestTo, focusQuietly, partOf } from '../../core/elements';
import { createSlot, type Lifetime } from '../../core/lifetime';
import { clamp } from '../../core/numbers';

const IDLE_TIME = 12_000;
const SCREEN_MARGIN = 8;

interface SettingsDialogOptions {
  lifetime: Lifetime;
  usesKeyboard: () => boolean;
  onToggle: () => void;
}

/** Where the screen is too small for both margins, the near one wins. */
const keepOnScreen = (offset: number, size: number, screenSize: number): number =>
  clamp(offset, SCREEN_MARGIN, screenSize - size - SCREEN_MARGIN);

/** Returns the question whether a drag is under way. */
const makeDraggable = (dialog: HTMLElement, lifetime: Lifetime): (() => boolean) => {
  const handle = partOf(dialog, '[data-caption-drag]');
  let grip: { x: number; y: number } | undefined;

  lifetime.listen(handle, 'pointerdown', (event: PointerEvent) => {
    if (event.button !== 0 || closestTo(event, 'button')) return;
    const { left, top } = dialog.getBoundingClientRect();
    grip = { x: event.clientX - left, y: event.clientY - top };
    handle.setPointerCapture(event.pointerId);
    event.preventDefault();
  });
  lifetime.listen(handle, 'pointermove', ({ clientX, clientY }: PointerEvent) => {
    if (!grip) return;
    Object.assign(dialog.style, {
      position: 'fixed',
      left: `${keepOnScreen(clientX - grip.x, dialog.offsetWidth, innerWidth)}px`,
      top: `${keepOnScreen(clientY - grip.y, dialog.offsetHeight, innerHeight)}px`,
      right: 'auto',
      bottom: 'auto',
      margin: '0',
    });
  });
  lifetime.listen(handle, 'pointerup pointercancel', () => (grip = undefined));
  // After a turn of the device the old place may lie off the screen.
  lifetime.listen(window, 'resize', () => dialog.removeAttribute('style'));
  return () => grip !== undefined;
};

export const mountSettingsDialog = (root: HTMLElement, { lifetime, usesKeyboard, onToggle }: SettingsDialogOptions) => {
  const disclosure = partOf<HTMLDetailsElement>(root, '.v3-player-settings');
  const dialog = partOf(disclosure, '[data-caption-dialog]');
  const isDragged = makeDraggable(dialog, lifetime);
  const idleTimer = createSlot();

  const closeUnlessInUse = () => {
    if (isDragged() || (usesKeyboard() && dialog.contains(document.activeElement))) restartIdleTimer();
    else disclosure.open = false;
  };
  const restartIdleTimer = () => {
    if (disclosure.open) idleTimer.hold(lifetime.after(IDLE_TIME, closeUnlessInUse));
    else idleTimer.clear();
  };
  const dismiss = () => {
    disclosure.open = false;
    focusQuietly(root.querySelector<HTMLElement>('[data-media-caption-settings]'));
  };

  lifetime.listen(disclosure, 'toggle', () => {
    restartIdleTimer();
    onToggle();
  });
  lifetime.listen(dialog, 'input change click pointerup', restartIdleTimer);
  lifetime.listen(partOf(dialog, '[data-caption-close]'), 'click', dismiss);
  lifetime.listen(root, 'keydown', (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !disclosure.open) return;
    // The same key must not also leave fullscreen.
    event.stopImmediatePropagation();
    dismiss();
  });

  return {
    isOpen: () => disclosure.open,
    open: () => {
      disclosure.open = true;
      if (usesKeyboard()) focusQuietly(partOf(dialog, 'select'));
      restartIdleTimer();
    },
    close: () => {
      disclosure.open = false;
    },
  };
};
