// The frame of the legacy interface: top navigation for wide screens, bottom navigation for narrow ones.

import { brandBlock, legalFooter } from './brand';
import { renderV4Icon } from './icons';
import { classes, html, type Markup, type MarkupValue } from '../markup';
import { state } from '../state';
import { tabOf } from '../routing/routes';
import { currentPageMark, tabs } from './tabs';
import { renderThemeSwitch } from './theme_views';

/** Only the levels stand under another tab than in the current interface. */
const currentPlace = () => (state.view === 'levels' ? 'home' : tabOf(state.view));

/**
 * The class name and the buttons' `data-route` are also selectors in `mobile_shell.ts`, which
 * moves this element out of the app into the body and forwards its clicks by route.
 */
export const renderMobileNavigation = (): Markup => {
  const place = currentPlace();
  // No tab has the route `opener`, so without this step no button would be marked as the current
  // page there.
  const owner = place === 'opener' ? 'profile' : place;
  const buttons = tabs.map(
    ({ route, label, drawing }) => html`
      <button type="button" data-route="${route}" ${currentPageMark(route === owner)}>
        <span class="zerin-nav-picture">${renderV4Icon(drawing)}</span><span class="zerin-nav-label">${label}</span>
      </button>`,
  );
  return html`<nav class="zerin-bottom-nav" aria-label="移动端主导航">${buttons}</nav>`;
};

/**
 * The default is read at each call, so a call without an argument uses the present count. 99 gives
 * '99' and 100 gives '99+', while the label still says 100. At 0 the count is '0' and `isShown` is
 * false.
 */
export const unreadBadge = (unread = state.notificationUnreadCount) => ({
  count: unread > 99 ? '99+' : String(unread),
  label: `站内消息，${unread > 0 ? `${unread} 条未读` : '无未读消息'}`,
  isShown: unread > 0,
});

export const renderNotificationShortcut = (): Markup => {
  const { count, label, isShown } = unreadBadge();
  return html`
    <button type="button" class="${classes('site-inbox-shortcut', isShown && 'has-unread')}" data-route="inbox"
      data-notification-shortcut aria-label="${label}">
      ${renderV4Icon('mail')}<span aria-hidden="true">消息</span>
      <span data-notification-count ${!isShown && 'hidden'}>${count}</span>
    </button>`;
};

/**
 * Unlike the bottom navigation, this compares with the place itself, so under `opener` no link is
 * marked.
 */
export const topLinks = (): Markup[] => {
  const place = currentPlace();
  return tabs.map(
    ({ route, label }) => html`
      <button type="button" class="${classes(route === place && 'active')}" data-route="${route}"
        ${currentPageMark(route === place)}>${label}</button>`,
  );
};

/**
 * While `mobile-shell` stands inside `#app`, `liftNavigation` keeps a navigation it has already
 * lifted, even if no new one is drawn.
 */
export const legacyShell = (content: MarkupValue): Markup => html`
  <main class="mobile-shell legacy-upgrade-shell">
    <nav class="web-nav" aria-label="主导航">
      ${brandBlock()}
      <div class="legacy-upgrade-nav-actions">
        <div class="legacy-upgrade-nav-links">${topLinks()}</div>
        ${renderNotificationShortcut()}${renderThemeSwitch('header')}
      </div>
    </nav>
    ${renderMobileNavigation()}
    <div class="legacy-upgrade-content">${content}</div>
    ${legalFooter()}
  </main>`;
