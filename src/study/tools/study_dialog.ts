// The place of one modal dialog of the study tools, which opening another one clears, and their close button.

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
    /** The result's lifetime ends when this dialog closes, and the opener has the focus again. */
    open: (markup: Markup, opener: HTMLElement) => {
      // Now, because a dialog that closes later would take the focus from the new one.
      shown.clear();
      const opened = openAppDialog(markup, { host, opener, staysInPlace: true });
      shown.hold(opened.lifetime.end);
      return opened;
    },
  };
};
