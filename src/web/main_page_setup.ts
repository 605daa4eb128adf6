// Prepares the main page's document for its program: base address, style, version and icon sprite.

import { addedElements } from '../core/elements';
import { installPageStyle } from './page_style';
import { uiVersion } from './version';

declare global {
  interface Window {
    /** Built-in recordings of the guided tour by step id. A step without one loads its recording from the host. */
    BcnFirstLoginTourVoice?: Readonly<Record<string, string>>;
  }
}

const insertBaseAddress = (): void => {
  const base = document.createElement('base');
  base.href = location.origin + (location.pathname.startsWith('/study/') ? '/study/' : '/');
  document.head.prepend(base);
};

const appendVersion = (): void => {
  document.head.append(Object.assign(document.createElement('meta'), { name: 'qlw-ui-version', content: uiVersion }));
};

const insertIconSprite = (): void => {
  const holder = document.createElement('div');
  holder.setAttribute('aria-hidden', 'true');
  holder.style.cssText = 'position:absolute;width:0;height:0;overflow:hidden;pointer-events:none';
  holder.append(new DOMParser().parseFromString(ICON_SPRITE, 'image/svg+xml').documentElement);
  document.body.prepend(holder);
};

/** The host does not have the navigation's sprite file, so its icons are taken from the symbols in the page. */
const redirectNavigationIcons = (added: Element): void => {
  for (const icon of added.querySelectorAll('.zerin-nav-icon use[href*="zerin-navigation-v4.svg#"]')) {
    icon.setAttribute('href', `#${icon.getAttribute('href')?.split('#')[1]}`);
  }
};

export const setUpMainPage = (root: HTMLElement): void => {
  window.BcnFirstLoginTourVoice = {};
  // With these marks the page would behave like the web site's client.
  document.documentElement.removeAttribute('data-client');
  document.documentElement.removeAttribute('data-web-layout');
  insertBaseAddress();
  document.title = '青梧学堂';
  installPageStyle('main');
  appendVersion();
  insertIconSprite();
  new MutationObserver((changes) => addedElements(changes).forEach(redirectNavigationIcons)).observe(root, {
    childList: true,
    subtree: true,
  });
};
