// What the centre's two sheets share: their head, the ways to close them, and where the focus goes.

import { closestTo, focusQuietly } from '../../core/elements';
import type { Lifetime } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import { trapModalFocus } from '../../core/shell/focus';
import { showAppDialog } from '../../core/shell/dialogs';

export const sheetHead = (titleId: string, title: string): Markup => html`
  <header>
    <h2 id="${titleId}">${title}</h2>
    <button type="button" class="v3-close" data-sheet-close aria-label="关闭${title}">×</button>
  </header>`;

interface SheetOptions {
  /** The control that gets the focus back. */
  opener: HTMLElement;
  /** While it says so, the learner cannot close the sheet. */
  isHeld?: () => boolean;
}

/** The listeners hang on the dialog itself, because a web view without modal dialogs moves it out of the page. */
export const bindSheet = (dialog: HTMLDialogElement, lifetime: Lifetime, { opener, isHeld }: SheetOptions) => {
  const open = () => {
    if (!dialog.open) showAppDialog(dialog);
  };
  const close = () => {
    dialog.close();
    focusQuietly(opener);
  };
  const dismiss = () => {
    if (!isHeld?.()) close();
  };

  // Dragging a text selection out of the sheet also ends in a click on the backdrop.
  let pressedInside = false;
  lifetime.listen(dialog, 'mousedown', ({ target }) => (pressedInside = target !== dialog));
  lifetime.listen(dialog, 'click', (event) => {
    if ((event.target === dialog && !pressedInside) || closestTo(event, '[data-sheet-close]')) dismiss();
  });
  lifetime.listen(dialog, 'cancel', (event) => {
    event.preventDefault();
    dismiss();
  });
  lifetime.listen(dialog, 'keydown', (event: KeyboardEvent) => {
    // From a text that only keeps the reader's place, the Tab key goes on to whatever follows it.
    if (!closestTo(event, '[tabindex="-1"]:focus')) trapModalFocus(event, '.v3-profile-sheet[open]');
  });
  lifetime.add(() => {
    if (dialog.open) dialog.close();
    dialog.remove();
  });
  return { open, close };
};
