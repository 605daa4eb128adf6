// The frame of the legacy interface: top navigation for wide screens, bottom navigation for narrow ones.

import { brandBlock, legalFooter } from './brand';
import { renderV4Icon } from './icons';
import { classes, html, type Markup, type MarkupValue } from '../markup';
import { state } from '../state';
import { currentPageMark, owningTab, tabs, type TabMembers } from './tabs';
import { renderThemeSwitch } from './theme_views';

const tabMembers: TabMembers = {
  home: ['levels'],
  library: ['continuous', 'transcripts', 'transcript', 'learn'],
  learning: ['plan', 'my-plan', 'paths', 'path', 'review'],
  profile: ['ai', 'inbox', 'manual'],
};

export const renderMobileNavigation = (active = 'home'): Markup => {
  const owner = owningTab(active, tabMembers);
  const buttons = tabs.map(
    ({ route, label, drawing }) => html`
      <button type="button" data-route="${route}" ${currentPageMark(route === owner)}>
        <span class="zerin-nav-picture">${renderV4Icon(drawing)}</span><span class="zerin-nav-label">${label}</span>
      </button>`,
  );
  return html`<nav class="zerin-bottom-nav" aria-label="移动端主导航">${buttons}</nav>`;
};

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

export const topLinks = (active: string): Markup[] =>
  tabs.map(
    ({ route, label }) => html`
      <button type="button" class="${classes(route === active && 'active')}" data-route="${route}"
        ${currentPageMark(route === active)}>${label}</button>`,
  );

export const legacyShell = (content: MarkupValue, active: string): Markup => html`
  <main class="mobile-shell legacy-upgrade-shell">
    <nav class="web-nav" aria-label="主导航">
      ${brandBlock()}
      <div class="legacy-upgrade-nav-actions">
        <div class="legacy-upgrade-nav-links">${topLinks(active)}</div>
        ${renderNotificationShortcut()}${renderThemeSwitch('header')}
      </div>
    </nav>
    ${renderMobileNavigation(active)}
    <div class="legacy-upgrade-content">${content}</div>
    ${legalFooter()}
  </main>`;
