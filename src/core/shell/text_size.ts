// How much larger the device shows text. An Android web view enlarges every letter, and no rule of a sheet can ask for it.

import { clamp } from '../values/numbers';

/** Sets what the sizes of titles go by: 0 at the usual size of text, and 1 at twice that size. */
export const noteTextSize = (): void => {
  const root = document.documentElement;
  const usual = parseFloat(getComputedStyle(root).getPropertyValue('--t-body'));
  const shown = parseFloat(getComputedStyle(document.body).fontSize);
  const growth = clamp(shown / usual - 1, 0, 1);
  if (growth > 0) root.style.setProperty('--large-text', growth.toFixed(2));
};
