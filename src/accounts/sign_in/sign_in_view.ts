// The markup of the sign-in screen: its form, and the offer of connections that this device remembers.
// Typed texts are no part of it. The screen puts them into the fields afterwards, so no password becomes markup.

import { CONTENT_SOURCES, sourceNames } from '../../core/session/account_session';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { twoDigits } from '../../core/values/labels';
import { loginIdentifierPattern, mobileNumberPattern, smsCodePattern } from './password_rule';
import { cooldownSeconds } from './sms_codes';
import type { AccountDevice, RememberedCandidate } from './account_api';
import { isConnecting, isConnectingLogin, isPasswordLogin, type SignInScreen } from './screen_state';

/**
 * Turns the state of the sign-in screen into markup. Nothing here changes that state or handles a
 * tap. signInView chooses between two layouts, and each passes the same screen object down to
 * small functions that return a piece of markup or a plain text. Many pieces are written as a
 * condition followed by && and depend on html printing nothing for false, undefined or an empty
 * text. The clock has a say as well: while a wait for the next code runs, the same state drawn a
 * second later gives another label.
 */
export interface SignInSetting {
  /** The edition "summit" has a name and a wording of its own. */
  summit: boolean;
  /**
   * Adds the button for entering without an account below the form. The layout for remembered
   * connections has no such button.
   */
  localPreview: boolean;
}

/**
 * The mode decides before the intent, so registering during a connection is still headed as
 * registering. The intent matters only for a login.
 */
const title = (screen: SignInScreen, { summit }: SignInSetting): MarkupValue => {
  if (screen.mode !== 'login') return screen.mode === 'register' ? '注册账号' : '找回密码';
  const welcome = html`欢迎来到<wbr>${summit ? '青梧学堂' : '柏川'}`;
  return { connect: html`恢复课程<wbr>访问`, switch: '切换账号', signin: welcome }[screen.accountIntent];
};

/**
 * Connecting is asked first, because the edition and the required source each have another text
 * for an ordinary sign-in. The name comes from screen.source, which a reply's authority can change
 * as long as no source is required.
 */
const contextNote = (screen: SignInScreen, { summit }: SignInSetting): string => {
  const source = sourceNames[screen.source];
  if (isConnecting(screen)) {
    return summit
      ? '当前账号与学习记录保持不变。验证原课程账号后，返回本期继续学习。'
      : `当前柏川账号保持登录。这部分${source}内容还需要原课程服务验证，完成后返回本期继续学习。昵称、测评和学习计划保持不变。`;
  }
  if (summit) return '使用已有账号继续学习，学习记录与课程权限保持不变。';
  return screen.requiredSource
    ? `登录柏川，继续本期学习。已有${source}账号可直接验证；相同密码的另一类课程将一并连接。`
    : '用已有账号登录柏川。相同密码的绘本与澄溪课程一次验证，已有连接自动保留。';
};

/**
 * The default source counts only for registering, where the sentence has to name one service even
 * if none is required.
 */
const footnote = ({ mode, smsMode, requiredSource = 'learn' }: SignInScreen): string => {
  if (mode === 'register') return `新账号由${sourceNames[requiredSource]}账号服务创建；不会重复注册两个账号。`;
  return smsMode
    ? '首次验证码登录是否创建账号，按原网站现行规则处理。'
    : '账号验证需要联网。学习记录暂存此手机，原网站记录不会被搬移或覆盖。';
};

/**
 * Being busy hides the other labels, whatever the work is. That includes 'load', the state kept
 * after a successful sign-in until the next page replaces this one.
 */
const submitLabel = ({ busy, mode, accountIntent }: SignInScreen): string => {
  if (busy) return '正在处理…';
  if (mode !== 'login') return mode === 'register' ? '注册并继续' : '确认重设密码';
  return { connect: '验证并继续', switch: '登录其他账号', signin: '登录' }[accountIntent];
};

/**
 * Any running work disables the button, but only sending a code changes its label to say so. With
 * 41.2 seconds left the button reads 42秒后重发, as cooldownSeconds rounds up, and it becomes usable
 * at 0.
 */
export const sendButtonState = ({ busy, cooldownUntil }: SignInScreen) => {
  const seconds = cooldownSeconds(cooldownUntil);
  const idleLabel = seconds > 0 ? `${seconds}秒后重发` : '获取验证码';
  return { disabled: busy !== undefined || seconds > 0, label: busy === 'code' ? '发送中…' : idleLabel };
};

/**
 * One line serves three messages: an error hides a notice, and a notice hides the hint that a code
 * is being sent. The paragraph is drawn even when there is nothing to say.
 */
const feedbackLine = ({ error, notice, busy }: SignInScreen) => {
  const text = error || notice || (busy === 'code' && '正在发送验证码，请稍候…');
  return html`<p class="auth-feedback" role="${error ? 'alert' : 'status'}" aria-live="polite">${text}</p>`;
};

/**
 * The attribute aria-pressed needs the words true and false, so the boolean becomes text here
 * instead of serving as a condition.
 */
const modeSwitch = ({ smsMode }: SignInScreen) => html`
  <div class="auth-modes" role="group" aria-label="登录方式">
    <button type="button" data-account-mode="password" aria-pressed="${String(!smsMode)}">密码登录</button>
    <button type="button" data-account-mode="sms" aria-pressed="${String(smsMode)}">验证码登录</button>
  </div>`;

/**
 * Shares the field name phone with mobileNumberField, although account names fit here too. The
 * form draws one of the two, so whoever reads it finds a single field of that name.
 */
const identifierField = () => html`
  <label class="v3-field">
    <span>账号或手机号</span>
    <input name="phone" type="text" autocomplete="username" autocapitalize="off" spellcheck="false" required
      maxlength="40" pattern="${loginIdentifierPattern}" placeholder="请输入账号或手机号">
  </label>`;

const mobileNumberField = () => html`
  <label class="v3-field">
    <span>手机号</span>
    <input name="phone" type="tel" autocomplete="username" required
      maxlength="20" pattern="${mobileNumberPattern}" placeholder="请输入手机号">
  </label>`;

const passwordField = ({ mode }: SignInScreen) => {
  // The minimum of eight characters applies only to a password being chosen. At login it would
  // lock out a learner whose existing password is shorter.
  const kind =
    mode === 'login'
      ? html`autocomplete="current-password" placeholder="请输入密码"`
      : html`autocomplete="new-password" minlength="8" placeholder="至少8位，包含字母和数字"`;
  return html`
    <label class="v3-field">
      <span>${mode === 'forgot' ? '新密码' : '密码'}</span>
      <input name="password" type="password" required maxlength="256" ${kind}>
    </label>`;
};

/**
 * The button stands beside the label, not in it, so its changing text does not become part of the
 * input's name for a screen reader. Its type keeps a tap from submitting the form.
 */
const codeField = (screen: SignInScreen) => {
  const { disabled, label } = sendButtonState(screen);
  return html`
    <div class="v3-field v3-field-code">
      <label>
        <span>${screen.needsSms ? '新设备验证' : '短信验证码'}</span>
        <input name="smsCode" type="text" inputmode="numeric" autocomplete="one-time-code" required
          maxlength="6" pattern="${smsCodePattern}" placeholder="六位验证码">
      </label>
      <button type="button" data-account-send ${disabled && 'disabled'}>${label}</button>
    </div>`;
};

/** Tells apart two devices of the same kind. */
const lastSignIn = (time: number): string => {
  // Takes milliseconds and shows them in the phone's own time zone, without the year. Months count
  // from 0 in a Date, hence the added 1: 5 March, 09:07 gives 3月5日 09:07.
  const date = new Date(time);
  const clock = `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
  return `上次登录 ${date.getMonth() + 1}月${date.getDate()}日 ${clock}`;
};

/**
 * A time of 0 is left out, as it would otherwise appear as a date in 1970. The radio buttons share
 * one name, so a single choice satisfies required for the whole group.
 */
const deviceOption = ({ id, name, signedInAt }: AccountDevice, chosen: string) => html`
  <label>
    <input type="radio" name="replaceDeviceId" value="${id}" required ${id === chosen && 'checked'}>
    <span>${name}${signedInAt > 0 && html`<small>${lastSignIn(signedInAt)}</small>`}</span>
  </label>`;

/**
 * Choosing a device and confirming it are two separate required fields. Both marks come from the
 * draft, so a redraw keeps them.
 */
const deviceChoice = ({ replacementDevices, draft }: SignInScreen) => html`
  <fieldset class="auth-devices">
    <legend>选择要退出的旧设备</legend>
    <p>原账号的设备名额已满。选择一台旧设备退出后，才能在这部手机登录。</p>
    ${replacementDevices.map((device) => deviceOption(device, draft.replaceDeviceId))}
    <label>
      <input type="checkbox" name="confirmReplacement" required ${draft.confirmReplacement && 'checked'}>
      <span>确认让选中的旧设备退出此账号</span>
    </label>
  </fieldset>`;

/**
 * Offered only while no source is required, since a required one already settles which service is
 * meant.
 */
const recoverySourceField = ({ source }: SignInScreen) => html`
  <label class="v3-field">
    <span>原注册来源</span>
    <select name="recoverySource">
      ${CONTENT_SOURCES.map((id) => html`<option value="${id}" ${id === source && 'selected'}>${sourceNames[id]}</option>`)}
    </select>
  </label>`;

const codeHelp = (screen: SignInScreen) => {
  const sender = screen.requiredSource ? sourceNames[screen.requiredSource] : '原账号服务';
  return html`
    <details class="v3-fold-line" data-account-help>
      <summary>旧账号验证码帮助</summary>
      <p>短信由${sender}发送；请核对原注册手机号。不会同时发送两条短信。</p>
      ${!screen.requiredSource && recoverySourceField(screen)}
    </details>`;
};

const legalLink = (view: string, label: string) => html`<a href="#${view}" data-route="${view}">${label}</a>`;

/**
 * The links lie inside the label, yet a tap on one follows the link without ticking the box,
 * because a label leaves interactive content alone.
 */
const termsField = ({ draft }: SignInScreen) => {
  const terms = legalLink('terms', '用户协议');
  const privacy = legalLink('privacy', '隐私政策（含本机录音及未成年人说明）');
  return html`
    <label class="auth-terms">
      <input type="checkbox" name="acceptedTerms" required ${draft.acceptedTerms && 'checked'}>
      <span>我已阅读并同意${terms}与${privacy}</span>
    </label>`;
};

/**
 * The input has no name, so the code is not among the form's data although it stands inside the
 * form. Being readonly, it can still be selected and copied.
 */
const deviceCode = (code: string) => html`
  <details class="v3-fold-line" data-account-device open>
    <summary>设备授权信息</summary>
    <p>请将以下识别码提供给管理员，完成这台设备的授权后重新登录。</p>
    <label class="v3-field">
      <span>设备识别码</span>
      <input type="text" readonly autocomplete="off" spellcheck="false" data-account-device-code value="${code}">
    </label>
  </details>`;

const accountForm = (screen: SignInScreen) => {
  // With needsSms set, a password login shows password and code together. The feedback then stands
  // right below the code field, otherwise just above the submit button, and is drawn exactly once
  // either way.
  const asksCode = !isPasswordLogin(screen) || screen.needsSms;
  return html`
    <form data-account-form>
      ${isPasswordLogin(screen) ? identifierField() : mobileNumberField()}
      ${!screen.smsMode && passwordField(screen)}
      ${asksCode && [codeField(screen), feedbackLine(screen)]}
      ${screen.replacementDevices.length > 0 && deviceChoice(screen)}
      ${(screen.mode === 'forgot' || screen.smsMode) && codeHelp(screen)}
      ${termsField(screen)}
      ${!asksCode && feedbackLine(screen)}
      ${screen.pendingDeviceId && deviceCode(screen.pendingDeviceId)}
      <button type="submit" class="v3-primary" ${screen.busy && 'disabled'}>${submitLabel(screen)}</button>
    </form>`;
};

const otherWays = ({ mode }: SignInScreen) =>
  mode === 'login'
    ? html`
        <button type="button" data-route="register">新用户注册</button>
        <button type="button" data-route="forgot">忘记密码？</button>`
    : html`<button type="button" data-route="login">返回登录</button>`;

const previewButton = ({ busy }: SignInScreen) =>
  html`<button type="button" class="v3-link" data-account-local ${busy && 'disabled'}>本机体验（无需账号）</button>`;

const formLayout = (screen: SignInScreen, setting: SignInSetting) => html`
  <header class="auth-heading">
    <p>用英语，打开更大的世界</p>
    <h1>${title(screen, setting)}</h1>
    <p>与世界相遇，用英语发光。</p>
  </header>
  <p data-account-context>${contextNote(screen, setting)}</p>
  ${screen.mode === 'login' && modeSwitch(screen)}
  ${accountForm(screen)}
  <nav class="auth-links" aria-label="其他方式">${otherWays(screen)}</nav>
  <p class="auth-footnote">${footnote(screen)}</p>
  <footer>
    <button type="button" class="v3-secondary" data-route="home">先逛逛</button>
    ${setting.localPreview && previewButton(screen)}
  </footer>`;

/**
 * The state does not say which candidate is being connected, so all cards are disabled and change
 * their label together.
 */
const candidateCard = ({ id, phoneHint }: RememberedCandidate, { source, busy }: SignInScreen) => html`
  <article>
    <strong>${sourceNames[source]}</strong>
    <span>${phoneHint}</span>
    <button type="button" class="v3-primary" data-account-remembered="${id}" ${busy && 'disabled'}>
      ${busy ? '正在连接…' : '继续学习'}
    </button>
  </article>`;

const candidateList = (screen: SignInScreen) =>
  screen.checkingRemembered
    ? html`
        <p>正在恢复这部手机保存的课程连接…</p>
        <div class="v3-skeleton" aria-hidden="true"><i></i><b></b><b></b></div>`
    : html`
        <p>这部手机已保存有效的${sourceNames[screen.source]}登录。确认后即可继续，当前昵称、测评和学习计划保持不变。</p>
        ${screen.remembered.map((candidate) => candidateCard(candidate, screen))}`;

const rememberedLayout = (screen: SignInScreen) => html`
  <header class="auth-heading is-long">
    <p>柏川 · 一个学习空间</p>
    <h1>继续使用<wbr>已登录的课程</h1>
  </header>
  <section class="auth-known">
    ${candidateList(screen)}
    ${feedbackLine(screen)}
    ${screen.error && html`<button type="button" class="v3-link" data-account-recheck>重新检查已保存连接</button>`}
    <footer>
      <button type="button" class="v3-secondary" data-account-other ${screen.busy && 'disabled'}>使用其他账号</button>
      <button type="button" class="v3-secondary" data-route="home">返回首页</button>
    </footer>
  </section>
  <p class="auth-footnote">恢复访问后继续使用当前账号。历史学习记录可在个人中心统一查看，原课程权限保持不变。</p>`;

/**
 * While the check runs the list is still empty, and the placeholder shows. Once it ends, two
 * candidates give two cards, whereas none, or a failed check, leads to the form. Setting
 * usePassword leads there at once.
 */
const offersRemembered = (screen: SignInScreen): boolean =>
  isConnectingLogin(screen) && !screen.usePassword && (screen.checkingRemembered || screen.remembered.length > 0);

export const signInView = (screen: SignInScreen, setting: SignInSetting): Markup =>
  offersRemembered(screen) ? rememberedLayout(screen) : formLayout(screen, setting);
