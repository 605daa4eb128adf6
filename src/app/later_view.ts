// What stands in for a view whose folder is still to come: its frame, one line, and the ways out of it.

import { html, type Markup } from '../core/markup';
import { needsSignIn, type View } from '../core/routing/routes';
import { v3Enabled } from '../core/shell/appearance';
import { v3Frame } from '../core/shell/frame';
import { legacyShell } from '../core/shell/legacy_frame';
import type { Tab } from '../core/shell/tabs';
import { state } from '../core/state';

export interface LaterView {
  name: string;
  /** The tab that it lies under, if any. */
  tab?: Tab;
}

const wayBackLabels = {
  home: '返回今天',
  library: '返回资源库',
  profile: '返回个人中心',
  login: '返回登录',
} satisfies Partial<Record<View, string>>;

type WayBack = keyof typeof wayBackLabels;

/** The tabs worth leading back to, the most useful first. */
const drawnTabs: WayBack[] = ['home', 'library', 'profile'];

const wayBack = (tab: Tab | undefined): WayBack => {
  const visitor = { v3Enabled: v3Enabled(), authed: state.authed };
  const open = drawnTabs.filter((view) => !needsSignIn(view, visitor));
  return open.find((view) => view === tab) ?? open[0] ?? 'login';
};

export const laterView = ({ name, tab }: LaterView): Markup => {
  const backRoute = wayBack(tab);
  const notice = html`
    <section class="later-view">
      <p>“${name}”还在准备中，你的学习记录不受影响。</p>
      <button type="button" class="pill-btn" data-route="${backRoute}">${wayBackLabels[backRoute]}</button>
    </section>`;
  return v3Enabled() ? v3Frame(name, notice, tab ?? '', { backRoute }) : legacyShell(notice, tab ?? '');
};
