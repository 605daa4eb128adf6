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

export const currentPageMark = (isCurrent: boolean): Markup | false => isCurrent && html`aria-current="page"`;
