// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { legalFooter } from './brand';
import { appShell, v3Frame, type FrameOptions } from './frame';
import { renderMobileNavigation, renderNotificationShortcut } from './legacy_frame';
import { elementFrom, type Markup } from '../markup';
import type { View } from '../routing/routes';
import { startAppState, state } from '../state';

/**
 * The search starts below the root element of the markup, so the root itself is not found. What is
 * missing gives null.
 */
const find = (markup: Markup, selector: string) => elementFrom(markup).querySelector<HTMLElement>(selector);
/**
 * Undefined when no tab is marked, as for `inbox` in the new interface.
 */
const currentTab = (markup: Markup) => find(markup, '[aria-current="page"]')?.dataset.route;

beforeEach(() => startAppState());

// `v3Frame` gets no options here, so it takes its tab from `currentTab()`, which depends on
// `state.view`.
test.each<[View, string | undefined, string]>([
  ['transcript', 'library', 'library'],
  ['paths', 'learning', 'learning'],
  ['levels', 'learning', 'home'],
  ['inbox', undefined, 'profile'],
])('%s stands under the tab %s, and under %s in the legacy interface', (view, tab, legacyTab) => {
  state.view = view;
  expect(currentTab(v3Frame('', ''))).toBe(tab);
  expect(currentTab(renderMobileNavigation())).toBe(legacyTab);
});

// In the first row neither a tab nor `backRoute` is given, so the button falls back to `home` and
// is labelled 返回今天. `timeline` has no title of its own: the route stays `timeline`, but the label
// borrows 资源库 from the tab `library`. The last two rows get a plain heading without a button,
// hence two undefined values.
test.each<[string, View, FrameOptions, string | undefined, string | undefined]>([
  ['消息', 'inbox', {}, 'home', '返回今天'],
  ['路径', 'paths', { backRoute: 'paths' }, 'paths', '返回学习路径'],
  ['起步', 'level-route', { backRoute: 'levels' }, 'levels', '返回等级进阶'],
  ['本期', 'library', { backRoute: 'timeline' }, 'timeline', '返回资源库'],
  ['学习', 'learning', { vocabulary: true }, 'learning', '返回学习'],
  ['学习', 'learning', {}, undefined, undefined],
  ['发现', 'library', { discovery: true }, undefined, undefined],
])('the way back from %s in %s with %o', (title, view, options, route, label) => {
  state.view = view;
  const back = find(v3Frame(title, '', options), '.v3-header-back');
  expect([back?.dataset.route, back?.getAttribute('aria-label')]).toEqual([route, label]);
});

test('a shared view is titled after the view', () => {
  state.view = 'review';
  expect(find(appShell(''), '.v3-page-title')?.textContent).toBe('词句复习');
});

// With 120 unread the badge is cut to 99+, while the label still tells the exact number. With none
// the badge stays in the markup, only hidden.
test.each([
  [0, '站内消息，无未读消息', '0', true],
  [120, '站内消息，120 条未读', '99+', false],
])('the inbox shortcut with %i unread', (unread, label, badgeText, badgeHidden) => {
  state.notificationUnreadCount = unread;
  const shortcut = elementFrom(renderNotificationShortcut());
  const badge = shortcut.querySelector<HTMLElement>('[data-notification-count]');
  expect([shortcut.getAttribute('aria-label'), badge?.textContent, badge?.hidden]).toEqual([
    label,
    badgeText,
    badgeHidden,
  ]);
});

test.each([
  ['/', false, true],
  ['/?v3=0', false, false],
  ['/?v3=0', true, true],
])('the footer of %s (signed in: %s) offers the levels: %s', (address, authed, offered) => {
  history.replaceState(null, '', address);
  state.authed = authed;
  const levels = find(legalFooter(), '[data-route=levels]');
  // Put back before the assertion, so that a failing row can't leave `?v3=0` in the address for
  // the next one.
  history.replaceState(null, '', '/');
  expect(levels !== null).toBe(offered);
});
