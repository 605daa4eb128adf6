// The place of one modal dialog of the study tools: how it opens, the ways it closes, and where the focus goes then.

import { focusQuietly } from '../../core/elements';
import { createLifetime, createSlot, type Lifetime } from '../../core/lifetime';
import { elementFrom, html, type Markup } from '../../core/markup';
import { renderV4Icon } from '../../core/shell/icons';
import { showAppDialog } from '../../core/shell/messages';

export const closeButton = (mark: string, label: string): Markup =>
  html`<button type="button" ${mark} aria-label="${label}">${renderV4Icon('close')}</button>`;

export const createDialogPlace = (host: HTMLElement, owner: Lifetime) => {
  const shown = createSlot();
  let opener: HTMLElement | undefined;

  const close = ({ focus = true } = {}) => {
    if (!shown.filled) return;
    shown.clear();
    if (focus) focusQuietly(opener);
  };

  /** The result's lifetime ends when this dialog closes. */
  const open = (markup: Markup, trigger: HTMLElement) => {
    const lifetime = createLifetime();
    const dialog = elementFrom<HTMLDialogElement>(markup);
    shown.hold(lifetime.end);
    opener = trigger;
    lifetime.listen(dialog, 'cancel close', (event) => {
      event.preventDefault();
      close();
    });
    lifetime.add(() => {
      if (dialog.open) dialog.close();
      dialog.remove();
    });
    showAppDialog(host.appendChild(dialog), { staysInPlace: true });
    return { dialog, lifetime };
  };

  // The player may float on over the next page, which a modal dialog would lock.
  owner.listen(window, 'hashchange', shown.clear);
  owner.add(shown.clear);
  return { open, close };
};
