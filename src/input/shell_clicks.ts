// Clicks on the controls of the frame and the start-up screens: themes, skins and reconnecting.

import { setV3Theme } from '../core/shell/appearance';
import type { ClickRule, Commands } from '../core/clicks';
import { closestTo, focusQuietly } from '../core/elements';
import { coverPage, uncoverPage } from '../core/routing/covers';
import { setDesignSkin } from '../core/shell/theme_views';

export const themeChoiceRule: ClickRule = {
  name: 'theme-choice',
  selector: 'button[data-v3-theme]',
  act: (control) => setV3Theme(control.dataset.v3Theme ?? ''),
};

/** An open menu covers part of the page, so a press anywhere else closes it. */
export const closeThemePickerBeside = (event: Event): void => {
  if (!closestTo(event, '.v3-theme-picker')) document.querySelector('.v3-theme-picker[open]')?.removeAttribute('open');
};

/** Most disclosures push the page down when they open. A menu is laid over it. */
const isMenu = ({ lastElementChild: content }: HTMLDetailsElement): boolean =>
  content !== null && ['absolute', 'fixed'].includes(getComputedStyle(content).position);

export const followMenu = ({ target }: Event): void => {
  if (!(target instanceof HTMLDetailsElement)) return;
  if (!target.open) return uncoverPage();
  const close = () => target.removeAttribute('open');
  if (isMenu(target)) coverPage(target, { isOpen: () => target.isConnected && target.open, close });
};

/** Leaves out the menus of widgets, which answer the key themselves. */
export const closeMenuByKey = (event: KeyboardEvent): void => {
  const menu = event.key === 'Escape' && closestTo<HTMLDetailsElement>(event, 'details[open]');
  if (!menu || !isMenu(menu)) return;
  menu.open = false;
  focusQuietly(menu.querySelector('summary'));
};

export const shellCommands: Commands = {
  retryStartup: () => location.reload(),
  setSkin: (control) => setDesignSkin(control.dataset.skin || 'prism'),
};
