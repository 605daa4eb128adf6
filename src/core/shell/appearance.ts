// Which of the two interfaces is on, and the theme of the current one: stored, marked on the root, told to the hosts.

import { showAttribute } from '../controls';
import { findAll, focusQuietly } from '../elements';
import { listen } from '../lifetime';
import { hasKey } from '../values/outside';
import { queryParameter } from '../routing/page_address';
import { deviceStorage, tryStore } from '../storage/storage';
import { tellShell } from './webkit_shell';

const APPEARANCE_KEY = 'quillonAppearanceV1';

/** The first is the fallback. The colour is that of the browser's own bars. */
export const v3Themes = [
  { id: 'C', label: '青梧学堂', color: '#fffdf7' },
  { id: 'D', label: '幻彩梧堂', color: '#d71971' },
] as const;

type AppearanceTheme = (typeof v3Themes)[number];

/** While the transcript reader is open, the bars follow its palette instead of the theme. */
const readingColors = { light: '#f5f5f3', paper: '#f5efdf', dark: '#202124' };

const skinBars = { prism: { id: 'light', color: '#fffdf7' }, studio: { id: 'dark', color: '#20291f' } };

declare global {
  interface Window {
    BcnAppearance?: {
      themes: typeof v3Themes;
      enabled: typeof v3Enabled;
      current: typeof v3Theme;
      apply: typeof applyV3Theme;
      select: typeof setV3Theme;
    };
  }
}

let current: AppearanceTheme = v3Themes[0];

const themeById = (id?: string | null): AppearanceTheme | undefined => v3Themes.find((theme) => theme.id === id);

const storedTheme = (): AppearanceTheme => themeById(deviceStorage().getItem(APPEARANCE_KEY)) ?? v3Themes[0];

export const v3Enabled = (): boolean => queryParameter('v3') !== '0';

export const v3Theme = (): AppearanceTheme['id'] => current.id;

/** Every redraw comes here, and the browser repaints its bars even for the colour that they have. */
export const setBrowserBarColor = (color: string): void => {
  const meta = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]');
  if (meta && meta.content !== color) meta.content = color;
};

/** What the hosts paint their bars in: the reader's palette, else the theme, else the legacy skin. */
export const chromeTheme = (): { id: string; color: string } => {
  const { readingPalette = '', v3Theme: themeId } = document.documentElement.dataset;
  if (hasKey(readingColors, readingPalette)) {
    return { id: `reader-${readingPalette}`, color: readingColors[readingPalette] };
  }
  return themeById(themeId) ?? skinBars[document.body.dataset.skin === 'studio' ? 'studio' : 'prism'];
};

const paintSystemBars = (): void => {
  const { id, color } = chromeTheme();
  setBrowserBarColor(color);
  try {
    window.BcnThemeChrome?.setTheme(id);
  } catch {
    // Bars in the wrong colour are no reason to leave the page undrawn.
  }
  tellShell('quillonAppearance', id);
};

export const applyV3Theme = (id: string = current.id): void => {
  const root = document.documentElement;
  if (!v3Enabled()) {
    root.removeAttribute('data-v3-theme');
    return;
  }
  current = themeById(id) ?? v3Themes[0];
  showAttribute(root, 'data-v3-theme', current.id);
  root.dataset.product = 'summit';
  paintSystemBars();
  for (const choice of findAll(document, '[data-v3-theme-choice]')) {
    choice.setAttribute('aria-pressed', String(choice.dataset.v3Theme === current.id));
  }
};

/** The learner's own choice, which is kept for every page of this device. */
export const setV3Theme = (id: string): void => {
  if (!themeById(id)) return;
  tryStore(deviceStorage(), APPEARANCE_KEY, id);
  const openPickers = findAll(document, 'details.v3-theme-picker[open]');
  const focusedPicker = openPickers.find((picker) => picker.contains(document.activeElement));
  applyV3Theme(id);
  for (const picker of openPickers) picker.removeAttribute('open');
  focusQuietly(focusedPicker?.querySelector('summary'));
};

/** The first step of every page's program. */
export const installAppearance = (): void => {
  if (window.BcnAppearance) return;
  current = storedTheme();
  window.BcnAppearance = {
    themes: v3Themes,
    enabled: v3Enabled,
    current: v3Theme,
    apply: applyV3Theme,
    select: setV3Theme,
  };
  listen(window, 'storage', ({ key, newValue }: StorageEvent) => {
    if (key === APPEARANCE_KEY) applyV3Theme((themeById(newValue) ?? storedTheme()).id);
  });
  applyV3Theme();
};
