// Tells the Android host which colours its system bars need, and when the page first shows content.

import type { Channel } from './facades';

/**
 * Page mutations and a window event lead to one report function, which reads the theme from the
 * root element's data attributes and looks for content. The front end can also pass a theme
 * straight to syncChrome. Both routes share the last sent value, so an unchanged theme is not sent
 * twice. The ready message goes out once, however often the report runs.
 */
const readingPalettes = ['light', 'paper', 'dark'];
const themes = ['C', 'D'];
const libraryViews = ['library', 'timeline'];
const content = '#app > :not(#v3-initial-launch), #listening-placement-app > *, #cloud-workspace > *';

const shownTheme = (): string | undefined => {
  const { readingPalette = '', v3Theme = '' } = document.documentElement.dataset;
  // A reading palette outranks the theme, so paper over theme D gives reader-paper.
  if (readingPalettes.includes(readingPalette)) return `reader-${readingPalette}`;
  return themes.includes(v3Theme) ? v3Theme : undefined;
};

export const createPageWatch = ({ send }: Channel) => {
  let sent: { theme: string; lightLibrary: boolean } | undefined;
  let ready = false;

  const syncChrome = (theme: string): void => {
    // While the head is being parsed, there is no body yet.
    const lightLibrary = theme === 'D' && libraryViews.includes(document.body?.dataset.view ?? '');
    if (sent?.theme === theme && sent.lightLibrary === lightLibrary) return;
    sent = { theme, lightLibrary };
    send('theme', sent);
  };

  const report = (): void => {
    const theme = shownTheme();
    if (theme) syncChrome(theme);
    if (ready || !document.querySelector(content)) return;
    ready = true;
    send('ready');
  };

  const observe = (): void => {
    new MutationObserver(report).observe(document.documentElement, {
      childList: true,
      subtree: true,
      attributeFilter: ['data-v3-theme', 'data-view', 'data-reading-palette'],
    });
    // The observer tells only of later changes, so what the page already shows needs this direct
    // call.
    report();
  };

  const start = (): void => {
    window.addEventListener('qlw:android-document-finished', report);
    if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', observe, { once: true });
    else observe();
  };

  return { syncChrome, start };
};
