// The two screens that greet a first visitor, and the frame around the sign-in screen.

import { html, type Markup } from '../../core/markup';
import { v3ThemePicker } from '../../core/shell/theme_views';

/**
 * Keeps the wording of the two welcome steps as data and fills one template with it, so both share
 * their layout and the two lower buttons. The main button differs: step 0 leads to introduction,
 * step 1 to register. The frame for the account pages is markup of its own with the same tools in
 * its header. Buttons only carry a route or an action and handle no click here.
 */
const welcomeSteps = [
  {
    heading: ['与世界相遇', '用英语发光'],
    line: 'A Brighter You · A Bigger World',
    lineLanguage: 'en',
    footerLine: '每天听懂一点真实世界',
    next: { label: '开始探索 →', route: 'introduction' },
  },
  {
    heading: ['在真实的世界里', '学会真正的英语'],
    line: '看世界 · 听原声 · 记单词',
    lineLanguage: 'zh-CN',
    footerLine: '从你的起点出发，每天进步一点',
    next: { label: '创建账号，开始学习', route: 'register' },
  },
] as const;

const visitorTools = () => html`
  ${v3ThemePicker()}
  <button type="button" class="v3-header-support" data-action="openSupport" data-support-origin="header">客服</button>`;

/**
 * The type admits just 0 and 1, the two indexes of welcomeSteps, so the lookup cannot come back
 * empty.
 */
export const welcomeView = (step: 0 | 1): Markup => {
  const { heading, line, lineLanguage, footerLine, next } = welcomeSteps[step];
  return html`
    <main class="v3-welcome-shell" data-step="${step}">
      <header class="v3-welcome-header">${visitorTools()}</header>
      <div class="v3-welcome-brand">
        <span class="bcn-brand-mark" aria-hidden="true"></span>
        <h1>青梧学堂</h1>
        <p>与世界相遇，用英语发光</p>
      </div>
      <div class="v3-welcome-copy">
        <h2>${heading[0]}<br>${heading[1]}</h2>
        <p lang="${lineLanguage}">${line}</p>
      </div>
      <div class="v3-welcome-art" aria-hidden="true"></div>
      <footer class="v3-welcome-footer">
        <p>${footerLine}</p>
        <button type="button" class="v3-primary" data-route="${next.route}">${next.label}</button>
        <button type="button" class="v3-secondary" data-route="login">已有账号，登录继续</button>
        <button type="button" class="v3-link" data-route="home">先浏览内容</button>
      </footer>
    </main>`;
};

/**
 * The data-v3-flow element is left empty as the place for the screen that this frame surrounds.
 */
export const accountFrame = (): Markup => html`
  <main class="v3-account-shell auth-shell">
    <header class="auth-header">
      <button type="button" data-route="welcome">‹ 欢迎页</button>
      ${visitorTools()}
    </header>
    <div class="auth-brand"><b>青梧学堂</b><p>与世界相遇，用英语发光</p></div>
    <div data-v3-flow></div>
  </main>`;
