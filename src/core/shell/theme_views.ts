// The controls that choose a theme, and the two skins that the legacy interface has in place of themes.

import { v3Enabled, v3Theme, v3Themes } from './appearance';
import { classes, html, type Markup } from '../markup';
import { isOneOf } from '../values/outside';
import { localAddress, queryParameter } from '../routing/page_address';
import { trySaveLocal } from '../storage/persistence';
import { preferenceChoices, type Preference } from '../storage/preferences';
import { render } from '../signals';
import { state } from '../state';

type Skin = Preference<'skin'>;

const designSkins = preferenceChoices.skin;
const DEFAULT_SKIN: Skin = 'prism';

const skinLabels: Record<Skin, { short: string; full: string }> = {
  prism: { short: '浅', full: '浅色' },
  studio: { short: '深', full: '深色' },
};

export const currentDesignSkin = (): Skin => {
  const wanted = queryParameter('skin') || state.skin;
  return !v3Enabled() && isOneOf(designSkins, wanted) ? wanted : DEFAULT_SKIN;
};

export const setDesignSkin = (skin: string): void => {
  if (!isOneOf(designSkins, skin)) return;
  state.skin = skin;
  trySaveLocal();
  // A skin in the address wins over the saved one, so the address has to change, too.
  const address = new URL(location.href);
  if (skin === DEFAULT_SKIN) address.searchParams.delete('skin');
  else address.searchParams.set('skin', skin);
  history.replaceState(history.state, '', localAddress(address));
  render();
};

const v3ThemeChoices = (): Markup[] =>
  v3Themes.map(
    ({ id, label }) => html`
      <button type="button" data-v3-theme-choice data-v3-theme="${id}" aria-pressed="${String(id === v3Theme())}">
        <span class="summit-theme-swatch summit-theme-${id}" aria-hidden="true"></span>${label}
        <span class="summit-theme-check" aria-hidden="true">✓</span>
      </button>`,
  );

export const v3ThemePicker = (): Markup => html`
  <details class="v3-theme-picker">
    <summary aria-label="切换外观主题">主题<span aria-hidden="true">⌄</span></summary>
    <div class="v3-theme-menu" role="group" aria-label="两套外观">${v3ThemeChoices()}</div>
  </details>`;

const skinButton = (skin: Skin, scope: string): Markup => html`
  <button type="button" class="${classes(skin === currentDesignSkin() && 'active')}" data-action="setSkin"
    data-skin="${skin}">${skinLabels[skin][scope === 'header' ? 'short' : 'full']}</button>`;

/** Themes or skins, whichever the interface has. The scope names the switch's place for the style sheet. */
export const renderThemeSwitch = (scope = 'nav'): Markup =>
  v3Enabled()
    ? html`<div class="v3-tabs v3-appearance-choices" role="group" aria-label="界面外观">${v3ThemeChoices()}</div>`
    : html`
      <div class="theme-switch theme-switch-${scope}" role="group" aria-label="界面主题">
        ${designSkins.map((skin) => skinButton(skin, scope))}
      </div>`;
