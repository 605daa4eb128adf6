// Marks on the root element that tell the style sheet how the learner works: by touch, by pointer or by keyboard.

import { listen } from '../lifetime';

/** A real touch forces the mark, because a laptop with a touch screen reports only its mouse. */
export const applyPlayerPointerMode = (forceTouch = false): void => {
  const isTouch = forceTouch || matchMedia('(hover: none), (pointer: coarse)').matches;
  document.documentElement.classList.toggle('touch-device', isTouch);
};

/** Focus rings are for the keyboard, and our oldest web view cannot tell that in a selector. */
export const installPointerFocusMark = (): void => {
  const root = document.documentElement;
  const noteKey = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
    const isShortcut = (ctrlKey || metaKey || altKey) && key !== 'Tab';
    if (!isShortcut) root.removeAttribute('data-pointer-focus');
  };
  // A field that takes the focus by itself on a phone must not show a ring before the first touch.
  if (matchMedia('(hover: none)').matches) root.setAttribute('data-pointer-focus', 'true');
  listen(document, 'pointerdown', () => root.setAttribute('data-pointer-focus', 'true'), { capture: true });
  listen(document, 'keydown', noteKey, { capture: true });
};
