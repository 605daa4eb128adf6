// The four tabs of both interfaces.

import { html, type Markup } from '../markup';

/** `icon` is the tab's name for `icon2`, `drawing` the same picture's name for `renderV4Icon`. */
export const tabs = [
  { route: 'home', label: '今天', icon: 'home', drawing: 'today' },
  { route: 'library', label: '资源库', icon: 'compass', drawing: 'library' },
  { route: 'learning', label: '学习', icon: 'book', drawing: 'review' },
  { route: 'profile', label: '我的', icon: 'user', drawing: 'mine' },
] as const;

export type Tab = (typeof tabs)[number]['route'];

/** The views that stand under each tab, besides the one of its own name. */
export type TabMembers = Partial<Record<Tab, readonly string[]>>;

export const owningTab = (view: string, members: TabMembers = {}): Tab | undefined =>
  tabs.find(({ route }) => route === view || members[route]?.includes(view))?.route;

export const currentPageMark = (isCurrent: boolean): Markup | false => isCurrent && html`aria-current="page"`;
