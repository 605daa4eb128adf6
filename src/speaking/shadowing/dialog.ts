// The one modal dialog in which a question, the practice view or the report is shown.

import { closestTo, findAll, findByAttribute, focusIsLost, focusQuietly } from '../../core/elements';
import { createLifetime } from '../../core/lifetime';
import { classes, elementFrom, html, type Markup } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { hasKey } from '../../core/values/outside';
import { showAppDialog } from '../../core/shell/dialogs';
import { focusScreenTitle } from '../../core/shell/focus';
import type { ContinuousReadingStage } from './session';

/** By the value of `data-cr`. */
export type DialogActions = Record<string, (button: HTMLElement) => void>;

interface DialogOptions {
  actions: DialogActions;
  /** Called in place of closing the dialog, at the phone's "back" or the Escape key. */
  onBack: () => void;
  /** For the Escape key, if that leads less far. */
  onEscape?: () => void;
  inPlayer?: boolean;
}

export const openShadowingDialog = ({ actions, onBack, onEscape, inPlayer }: DialogOptions) => {
  const lifetime = createLifetime();
  const opener = document.activeElement;
  const dialog = elementFrom<HTMLDialogElement>(
    html`<dialog class="${classes('cr-dialog', inPlayer && 'v3-cr-dialog')}" aria-label="连续跟读"></dialog>`,
  );

  const focusedButton = () => findAll(dialog, '[data-cr]').find((button) => button === document.activeElement);
  const isUsable = (button: HTMLElement | undefined) => button?.matches(':not([disabled]):not([hidden])') === true;

  /** With a stage the dialog fills the screen. */
  const show = (markup: Markup, stage?: ContinuousReadingStage) => {
    const action = focusedButton()?.dataset.cr;
    const block = dialog.firstElementChild;
    dialog.classList.toggle('cr-full', stage !== undefined);
    if (stage) dialog.dataset.stage = stage;
    updateMarkup(dialog, markup);
    if (dialog.firstElementChild !== block) dialog.scrollTop = 0;
    // The orb is only disabled for a moment, and then gets the focus back.
    if (isUsable(focusedButton()) || dialog.querySelector('.cr-orb[disabled]')) return;
    const twin = action === undefined ? undefined : findByAttribute(dialog, 'data-cr', action);
    focusQuietly([twin, ...findAll(dialog, '[data-cr]:not([data-v3-cr-exit])')].find(isUsable));
  };

  lifetime.listen(dialog, 'click', (event) => {
    const button = closestTo(event, '[data-cr]:not([disabled])');
    const action = button?.dataset.cr ?? '';
    if (button && hasKey(actions, action)) actions[action]?.(button);
  });
  lifetime.listen(dialog, 'cancel', (event) => {
    event.preventDefault();
    onBack();
  });
  // Newer browsers close a dialog at a second "back" without a tap between, whatever the page has answered to the first.
  lifetime.listen(dialog, 'close', () => {
    dialog.showModal();
    onBack();
  });
  const takeEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !onEscape) return;
    event.preventDefault();
    event.stopPropagation();
    onEscape();
  };
  lifetime.listen(document, 'keydown', takeEscape, { capture: true });
  lifetime.add(() => {
    dialog.close();
    dialog.remove();
    if (opener instanceof HTMLElement && opener.isConnected) focusQuietly(opener);
    // The control that opened the dialog has gone with its screen.
    if (focusIsLost()) focusScreenTitle();
  });
  showAppDialog(document.body.appendChild(dialog));

  return {
    show,
    showLevel: (level: number) => dialog.style.setProperty('--cr-level', String(level)),
    dismiss: lifetime.end,
  };
};
