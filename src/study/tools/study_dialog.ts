// Holds one modal dialog of the study tools at a time, and has their close button.

import { createSlot, type Lifetime } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import { renderV4Icon } from '../../core/shell/icons';
import { openAppDialog } from '../../core/shell/dialogs';

export const closeButton = (mark: string, label: string): Markup =>
  html`<button type="button" ${mark} aria-label="${label}">${renderV4Icon('close')}</button>`;

export const createDialogPlace = (host: HTMLElement, owner: Lifetime) => {
  const shown = createSlot();
  owner.add(shown.clear);
  return {
    close: shown.clear,
    /** When the dialog closes, the lifetime that is returned ends, and the opener gets the focus back. */
    open: (markup: Markup, opener: HTMLElement) => {
      // Closed first. Later it would take the focus from the new dialog.
      shown.clear();
      const opened = openAppDialog(markup, { host, opener, staysInPlace: true });
      shown.hold(opened.lifetime.end);
      return opened;
    },
  };
};
