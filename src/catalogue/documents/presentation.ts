// How the PDF reader presents itself: in a dialog, alone on the screen, or as the bare text of its page.

import { focusQuietly, partOf } from '../../core/elements';
import type { Lifetime } from '../../core/lifetime';
import { trapModalFocus } from '../../core/shell/focus';
import { coverPage, uncoverPage } from '../../core/routing/covers';
import { showAppDialog } from '../../core/shell/dialogs';

/** A class of the body while the reader covers the page. */
const COVERING = 'document-reader-expanded';

/**
 * Whether the reader is expanded is kept only as a class of the section. The class of the body
 * follows it, and is also set for the dialog of the simple reader.
 */
export const createPresentation = (section: HTMLElement, lifetime: Lifetime) => {
  const headButton = partOf(section, '.document-reader-head button');
  const isExpanded = () => section.classList.contains('is-expanded');

  const setExpanded = (expanded: boolean) => {
    section.classList.toggle('is-expanded', expanded);
    document.body.classList.toggle(COVERING, expanded);
    for (const [name, value] of Object.entries({ role: 'dialog', 'aria-modal': 'true' })) {
      if (expanded) section.setAttribute(name, value);
      else section.removeAttribute(name);
    }
    // The focus moves to the button that leaves the new state: the one in the head when expanded,
    // otherwise the one that expands.
    focusQuietly(expanded ? headButton : partOf(section, '.document-reader-zoom [data-pdf-action="expand"]'));
    // A redraw can take the section out of the page while it still has its class, so being open
    // also requires being connected.
    if (expanded)
      coverPage(section, { isOpen: () => section.isConnected && isExpanded(), close: () => setExpanded(false) });
    else uncoverPage();
  };

  // The body outlives the reader and would otherwise keep the class.
  lifetime.add(() => document.body.classList.remove(COVERING));
  lifetime.listen(document, 'keydown', (event: KeyboardEvent) => {
    if (!isExpanded() || trapModalFocus(event, '.document-reader') || event.key !== 'Escape') return;
    event.preventDefault();
    setExpanded(false);
  });

  return {
    isExpanded,
    setExpanded,

    /** Each redraw writes a new, closed dialog around the simple reader. */
    openDialog: (): void => {
      const dialog = section.closest('dialog');
      if (!dialog || dialog.open) return;
      // Escape in a dialog fires cancel. It is passed on as a click on the head button, so both
      // ways of closing run the same code.
      dialog.addEventListener('cancel', (event) => {
        event.preventDefault();
        headButton.click();
      });
      showAppDialog(dialog);
      document.body.classList.add(COVERING);
      focusQuietly(headButton);
    },

    toggleTextMode: (button: HTMLElement): void => {
      // The toggle returns the new state, from which the label, the pressed state and both regions
      // are set. The label names the view that the next press brings.
      const reading = section.classList.toggle('is-text-reading');
      const text = partOf(section, '.document-reader-text');
      button.setAttribute('aria-pressed', String(reading));
      button.textContent = reading ? '查看原图' : '文字阅读';
      partOf(section, '.document-reader-sheet').hidden = reading;
      text.hidden = !reading;
      // Only after the text is no longer hidden, since a hidden element can't take the focus.
      if (reading) focusQuietly(text);
    },
  };
};
