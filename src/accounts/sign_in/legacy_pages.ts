// The legacy interface's pages for signing in and for resetting a password. It has none for registering:
// a number gets its account at its first sign-in by code.

import { brandBlock, legalFooter } from '../../core/shell/brand';
import { classes, html, type Markup } from '../../core/markup';
import { state } from '../../core/state';
import { renderThemeSwitch } from '../../core/shell/theme_views';
import { formMessages, newPasswordField, passwordField, smsCodeField } from '../form_drafts';
import { smsSendButton } from './sms_codes';

const authPage = (body: Markup) => html`
  <div class="auth-page">
    <header class="auth-brand">${brandBlock()}${renderThemeSwitch('auth')}</header>
    ${body}
    ${legalFooter()}
  </div>`;

/**
 * The field is drawn without a value, so a number kept in the draft, such as the one that a
 * password reset leaves for the login page, does not come from this markup.
 */
const phoneField = (id: string) => html`
  <label class="v3-field">
    <span>手机号</span>
    <input id="${id}" type="tel" autocomplete="username" placeholder="请输入手机号">
  </label>`;

/** A submit button, so that the enter key presses it. */
const mainButton = (command: string, label: string) =>
  html`<button type="submit" class="v3-primary" data-action="${command}">${state.busy ? '处理中...' : label}</button>`;

/**
 * Type button matters, because these stand inside the login form, where a button without a type
 * would submit it.
 */
const termsButton = html`<button type="button" data-route="terms">用户协议</button>`;
const privacyButton = html`<button type="button" data-route="privacy">隐私政策</button>`;

/**
 * The tick is drawn from the draft, so it outlasts a redraw. The fixed id is no conflict: the code
 * login and the preview both use it, but renderLogin draws only one of them.
 */
const consentField = (sentence: Markup) => html`
  <label class="v3-check">
    <input type="checkbox" id="loginTerms" aria-label="同意用户协议与隐私政策"
      ${state.loginDraft.acceptedTerms && 'checked'}>
    <span>${sentence}</span>
  </label>`;

/**
 * aria-selected needs the word "false" spelled out, whereas a bare false in these templates stands
 * for nothing. The setLoginMode command reads data-mode.
 */
const loginTab = (mode: typeof state.loginMode, label: string) => html`
  <button type="button" role="tab" class="${classes(mode === state.loginMode && 'active')}"
    aria-selected="${String(mode === state.loginMode)}" data-action="setLoginMode" data-mode="${mode}">${label}</button>`;

/**
 * Both login modes share this field's id and its send command. The command itself looks at the
 * mode to decide whether it asks for a sign-in code or a new-device code.
 */
const loginCodeField = (label: string) =>
  smsCodeField(
    { id: 'loginSmsCode', label, hint: '验证码 5 分钟内有效；验证成功后会记住本设备。' },
    smsSendButton('login', 'sendLoginSmsCode'),
  );

const smsLogin = () => html`
  <p>手机号验证后即可登录；未注册的手机号会自动创建账号。</p>
  ${formMessages(state.authError, state.loginSmsNotice)}
  ${phoneField('loginPhone')}
  ${loginCodeField('短信验证码')}
  ${consentField(
    html`我已阅读并同意用户协议与隐私政策 ${termsButton} · ${privacyButton}；未注册手机号验证后将自动创建账号。`,
  )}
  ${mainButton('login', '登录')}`;

/**
 * The first try has no code field. When the server answers DEVICE_SMS_REQUIRED, loginNeedsSms adds
 * the field, and the same login button then sends the password and the code together.
 */
const passwordLogin = () => html`
  <p>${state.loginNeedsSms ? '这是新设备，请再完成一次短信验证。' : '使用已设置的手机号和密码登录。'}</p>
  ${formMessages(state.authError, state.loginSmsNotice)}
  ${phoneField('loginPhone')}
  ${passwordField({ id: 'loginPassword', label: '密码', placeholder: '请输入密码' })}
  ${state.loginNeedsSms && loginCodeField('新设备验证码')}
  ${mainButton('login', '登录')}
  <button type="button" class="v3-link" data-route="forgot">忘记密码？</button>`;

const ordinaryLogin = () => html`
  <main class="auth-grid">
    <section class="auth-welcome">
      <h1>欢迎回来</h1>
      <p>用真实视频和播客精听英语：边听边跟读，逐句练习，再用配套文稿巩固。</p>
      <dl>
        <dt>精听学习库</dt>
        <dd>真实英语视频，实时字幕，重点句拆解与词卡。</dd>
        <dt>学习更有节奏</dt>
        <dd>从 A2-B1 到 C1-C2，备考、工作或长期听力训练。</dd>
      </dl>
    </section>
    <form class="auth-card" data-login-mode="${state.loginMode}">
      <h2>用户登录</h2>
      <div class="login-tabs" role="tablist" aria-label="登录方式">
        ${loginTab('sms', '验证码登录')}${loginTab('password', '密码登录')}
      </div>
      ${state.loginMode === 'password' ? passwordLogin() : smsLogin()}
    </form>
  </main>`;

/**
 * There is no form and no phone field here: the command takes the number and the code from
 * supportConfig. The consent box stays, because signIn refuses a login by code without it.
 */
const previewLogin = () => html`
  <main class="auth-card" data-development-login>
    <h2>本地开发预览</h2>
    <p>使用独立测试账号体验青梧学堂。无需填写手机号、密码或验证码。</p>
    ${formMessages(state.authError)}
    ${consentField(html`我已阅读并同意 ${termsButton} 与 ${privacyButton}。`)}
    <button type="button" class="v3-primary" data-action="developmentLogin" ${state.busy && 'disabled'}>
      ${state.busy ? '正在进入…' : '进入本地预览'}
    </button>
    <p>这里的账号和学习记录与正式网站独立，不会发送短信。</p>
  </main>`;

/**
 * While there is no supportConfig the ordinary login is drawn.
 */
export const renderLogin = (): Markup =>
  authPage(state.supportConfig?.developmentLogin.enabled ? previewLogin() : ordinaryLogin());

/**
 * Only failures and the notice about a sent code show up on this page. A successful reset moves to
 * the login page, which shows its message through loginSmsNotice.
 */
export const renderForgot = (): Markup =>
  authPage(html`
    <main class="auth-grid">
      <section class="auth-welcome">
        <h1>找回密码</h1>
        <p>使用注册手机号接收短信验证码，验证通过后设置新的登录密码。重置成功后，旧设备会话将全部退出。</p>
      </section>
      <form class="auth-card">
        <h2>重置密码</h2>
        ${formMessages(state.authError, state.forgotSmsNotice)}
        ${phoneField('forgotPhone')}
        ${smsCodeField({ id: 'forgotSmsCode', label: '验证码' }, smsSendButton('forgot', 'sendForgotSmsCode'))}
        ${newPasswordField('forgotPassword')}
        ${mainButton('resetPassword', '确认修改')}
        <button type="button" class="v3-link" data-route="login">返回登录</button>
      </form>
    </main>`);
