// The end of the detailed page: the password and the closing of the account, or the way to the source that keeps them.

import { html, type Markup, type MarkupValue } from '../../core/markup';
import { CONTENT_SOURCES, sourceNames, type ContentSource } from '../../core/session/account_session';
import { settings } from '../../core/settings';
import { state } from '../../core/state';
import { formMessages, newPasswordField, smsCodeField } from '../form_drafts';
import { smsSendButton } from '../sign_in/sms_codes';

/** The content source that the account came from. */
export const linkedSource = (account = state.account): ContentSource | undefined =>
  CONTENT_SOURCES.find((source) => source === account?.authSource);

/**
 * An address that does not begin with https, an empty one included, gives false, and the account
 * tools then show only the button for a forgotten password.
 */
const sourceSiteLink = (address: string): MarkupValue =>
  address.startsWith('https://') &&
  html`<a class="v3-secondary" href="${address}" target="_blank" rel="noopener noreferrer">原网站账号管理 ↗</a>`;

const sourceAccountTools = (source: ContentSource) => html`
  <h2>账号安全</h2>
  <p>这个账号来自${sourceNames[source]}，登录密码由原网站管理。</p>
  <div class="profile-buttons">
    <button type="button" class="v3-secondary" data-route="forgot">找回密码</button>
    ${sourceSiteLink(settings.accountPageUrls[source])}
  </div>`;

/**
 * The field and its send button are made together: `id` names the input and `command` the action
 * that requests the code. The password form and the account closing pass different pairs, so their
 * codes are kept apart.
 */
const codeField = (id: string, command: string, placeholder: string): Markup =>
  smsCodeField({ id, label: '短信验证码', placeholder }, smsSendButton('profile', command));

/**
 * The error and the notice come from the state, so they appear with the next drawing of the open
 * form.
 */
const passwordForm = () => html`
  <div class="profile-password">
    ${formMessages(state.profilePasswordError, state.profileSmsNotice)}
    ${codeField('profilePasswordSmsCode', 'sendProfilePasswordSms', '请输入 6 位验证码')}
    ${newPasswordField('profileNewPassword')}
    <button type="button" class="v3-primary" data-action="saveProfilePassword">保存登录密码</button>
  </div>`;

/**
 * `call` labels the button only while the form is closed; an open form shows the word for folding
 * it instead.
 */
const passwordTexts = {
  set: { status: '已设置', line: '可继续使用密码登录，也可以通过短信验证修改密码。', call: '修改密码' },
  unset: { status: '尚未设置', line: '当前账号可使用短信验证码登录；设置密码后也能使用密码登录。', call: '设置密码' },
};

const passwordTools = (hasPassword: boolean): Markup => {
  const { status, line, call } = passwordTexts[hasPassword ? 'set' : 'unset'];
  const open = state.profilePasswordOpen;
  // `aria-expanded` needs the word "false" when closed, hence the conversion to a string; a bare
  // false would not state it. The form itself is left out of the markup until it is opened.
  return html`
    <small>账号安全</small>
    <h2>登录密码<span class="profile-state">${status}</span></h2>
    <p>${line}</p>
    <div class="profile-buttons">
      <button type="button" class="v3-secondary" data-action="toggleProfilePassword" aria-expanded="${String(open)}">
        ${open ? '收起' : call}
      </button>
      <button type="button" class="v3-secondary" data-route="manual">操作手册</button>
    </div>
    ${open && passwordForm()}`;
};

const currentPasswordField = () => html`
  <label class="v3-field">
    <span>当前密码</span>
    <input id="deletePassword" type="password" autocomplete="current-password" placeholder="输入当前密码确认">
  </label>`;

/**
 * Closing the account is confirmed with the current password, or with an SMS code where no
 * password exists to ask for. Only one of the two inputs is in the page, so code that reads them
 * has to expect the other to be absent.
 */
const dangerZone = (hasPassword: boolean) => html`
  <section class="profile-tools profile-danger">
    <h2>账号与数据</h2>
    <p>注销后将删除账号、学习进度、设备会话及播放记录，且无法恢复。</p>
    ${formMessages(state.deleteError)}
    ${hasPassword ? currentPasswordField() : codeField('deleteSmsCode', 'sendDeleteSmsCode', '输入短信验证码确认')}
    <button type="button" class="v3-danger" data-action="deleteAccount">注销账号</button>
  </section>`;

/**
 * A linked source changes both parts: the first section points to the site that keeps the
 * password, and the section for closing the account is left out.
 */
export const accountTools = (): Markup => {
  const source = linkedSource();
  // Only an explicit false counts as having no password. With no account, or with the field
  // undefined, the texts for a set password and the current-password field are shown.
  const hasPassword = state.account?.hasPassword !== false;
  return html`
    <section class="profile-tools" id="lm-review-account">
      ${source ? sourceAccountTools(source) : passwordTools(hasPassword)}
    </section>
    ${!source && dangerZone(hasPassword)}`;
};
