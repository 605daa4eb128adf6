// Clicks on the controls of the frame and the start-up screens: themes, skins and reconnecting.

import { setV3Theme } from '../core/shell/appearance';
import type { ClickRule, Commands } from '../core/clicks';
import { closestTo } from '../core/elements';
import { setDesignSkin } from '../core/shell/theme_views';

export const themeChoiceRule: ClickRule = {
  name: 'theme-choice',
  selector: 'button[data-v3-theme]',
  act: (control) => setV3Theme(control.dataset.v3Theme ?? ''),
};

/** A press anywhere else closes the menu, which would otherwise go on covering the page. */
export const closeThemePickerBeside = (event: Event): void => {
  if (!closestTo(event, '.v3-theme-picker')) document.querySelector('.v3-theme-picker[open]')?.removeAttribute('open');
};

export const shellCommands: Commands = {
  retryStartup: () => location.reload(),
  setSkin: (control) => setDesignSkin(control.dataset.skin || 'prism'),
};
