// The frame around most views: header with title, way back and tools, then the body, then the four tabs.
// No view draws the support widget; a redraw adds it afterwards.

import { v3Enabled } from './appearance';
import { APP_NAME, legalFooter } from './brand';
import { catControlIcon, catControlsEnabled } from './control_icons';
import { icon2 } from './icons';
import { legacyShell } from './legacy_frame';
import { classes, html, type Markup, type MarkupValue } from '../markup';
import { currentTab, transcriptBackRoute } from '../routing/return_routes';
import type { View } from '../routing/routes';
import { state } from '../state';
import { currentPageMark, tabs, type Tab } from './tabs';
import { v3ThemePicker } from './theme_views';

export interface FrameOptions {
  /** For a page that stands under another tab than its view. */
  tab?: Tab;
  /** The brand stands in place of the title. */
  compactHome?: boolean;
  discovery?: boolean;
  vocabulary?: boolean;
  /** For the personal centre: what its header shows in place of the title. */
  personalIdentity?: Markup;
  /** The title becomes the `h1` of a page that has no other. */
  titleIsHeading?: boolean;
  /** Where the back button leads instead of to the view's tab. */
  backRoute?: string;
  showPageHeader?: boolean;
}

/** What a back button calls its destination. */
const returnTitles: Partial<Record<string, string>> = {
  home: '今天',
  library: '资源库',
  learning: '学习',
  profile: '个人中心',
  levels: '等级进阶',
  paths: '学习路径',
  transcripts: '文稿列表',
  magazines: '今日外刊',
};

/** The titles of the views that both interfaces share. */
const viewTitles: Partial<Record<View, string>> = {
  review: '词句复习',
  'profile-archive': '账号与学习记录',
  inbox: '消息',
  manual: '使用帮助',
  continuous: '连续跟读',
  transcripts: '文稿库',
  transcript: '文稿精读',
  learn: '本期学习',
  ai: '学习助手',
};

const navigation = (current: Tab | undefined): Markup => {
  const buttons = tabs.map(
    ({ route, label, icon }) => html`
      <button type="button" data-route="${route}" ${currentPageMark(route === current)}>
        ${icon2(icon)}<span>${label}</span>
      </button>`,
  );
  return html`<nav class="v3-nav" aria-label="主导航">${buttons}</nav>`;
};

export const messagesLabel = (unread = state.notificationUnreadCount): string =>
  unread > 0 ? `消息，${unread} 条未读` : '消息';

const messagesButton = (): Markup => html`
  <button type="button" class="${classes('v3-header-messages', state.notificationUnreadCount > 0 && 'has-unread')}"
    data-route="inbox" aria-label="${messagesLabel()}">${icon2('bell')}</button>`;

const headerTools = (): Markup => html`
  ${v3ThemePicker()}${messagesButton()}
  <button type="button" class="v3-header-support" data-action="openSupport" data-support-origin="header"
    aria-label="联系客服">客服</button>`;

const wordLookupButton = (): Markup => html`
  <button type="button" class="v3-word-lookup" data-v3-word-lookup data-vw="lookup" aria-label="查词">查词</button>`;

const homeBrand = (): Markup => html`
  <button type="button" class="qwxt-home-brand" data-route="home" aria-label="${APP_NAME}首页">
    <img src="assets/brand/zerin-english-academy-logo.png" alt="${APP_NAME}" width="96" height="64">
  </button>`;

const backButton = (section: Tab = 'home', destination: string = section): Markup => html`
  <button type="button" class="v3-header-back v3-cat-control" data-route="${destination}"
    aria-label="返回${returnTitles[destination] ?? returnTitles[section]}">
    ${catControlsEnabled() ? catControlIcon('back') : '‹'}
  </button>`;

const pageHeading = (title: string, { tab, backRoute, ...options }: FrameOptions): Markup => {
  const { discovery, vocabulary, titleIsHeading = vocabulary } = options;
  if (discovery) return html`<h1 class="v3-page-title">资源库</h1>`;
  if (!vocabulary && state.view === 'learning') return html`<h1 class="v3-page-title">${title}</h1>`;
  return html`
    <div class="v3-page-heading">
      ${backButton(tab, backRoute)}
      <span class="v3-page-title" ${titleIsHeading && html`role="heading" aria-level="1"`}>${vocabulary ? '单词学习' : title}</span>
    </div>`;
};

const pageHeader = (title: string, options: FrameOptions): Markup => html`
  <header class="${classes('v3-header v3-page-header', options.compactHome && 'v3-search-header')}">
    ${options.compactHome ? homeBrand() : pageHeading(title, options)}
    <div class="v3-header-tools">${options.vocabulary && wordLookupButton()}${headerTools()}</div>
  </header>`;

const personalHeader = (identity: Markup): Markup => html`
  <header class="v3-header v3-personal-header" aria-label="个人中心">
    <h1>个人中心</h1>
    ${identity}
    <div class="v3-personal-header-tools">${headerTools()}</div>
  </header>`;

export const v3Frame = (title: string, body: MarkupValue, options: FrameOptions = {}): Markup => {
  const { tab = currentTab(), compactHome, discovery, vocabulary, personalIdentity, showPageHeader = true } = options;
  const page = html`<main class="v3-main">${body}</main>${navigation(tab)}`;
  if (personalIdentity) {
    return html`<div class="v3-shell v3-personal-shell" data-personal>${personalHeader(personalIdentity)}${page}</div>`;
  }
  const className = classes(
    'v3-shell',
    compactHome && 'v3-home-shell',
    vocabulary && 'v3-vocabulary-shell',
    discovery && 'v3-discovery-shell v3-discover-refresh',
  );
  return html`<div class="${className}">${showPageHeader && pageHeader(title, { ...options, tab })}${page}</div>`;
};

/** The frame of a view that both interfaces share. */
export const appShell = (content: MarkupValue): Markup => {
  if (!v3Enabled()) return legacyShell(content);
  const isReading = catControlsEnabled() && (state.view === 'transcripts' || state.view === 'transcript');
  const body = html`<div class="legacy-upgrade-content">${content}</div>`;
  return html`
    <div class="mobile-shell legacy-upgrade-shell v3-integrated">
      ${v3Frame(viewTitles[state.view] ?? '学习空间', body, isReading ? { backRoute: transcriptBackRoute() } : {})}${legalFooter()}
    </div>`;
};
