// The account forms that are drawn from the state: their fields, and the drafts that carry them over a redraw.

import type { Commands } from '../core/clicks';
import { closestTo } from '../core/elements';
import { html, type Markup } from '../core/markup';
import { hasKey } from '../core/values/outside';
import { state } from '../core/state';
import { strongPasswordHint } from './sign_in/password_rule';

const fieldWithId = (id: string) => document.getElementById(id) as HTMLInputElement | null;

/** The field's value or, while it is not on the page, the kept one. */
export const fieldValue = (id: string, kept = ''): string => fieldWithId(id)?.value ?? kept;

export const captureLoginDraft = (): typeof state.loginDraft => {
  const { phone, password, smsCode, acceptedTerms } = state.loginDraft;
  state.loginDraft = {
    phone: fieldValue('loginPhone', phone),
    password: fieldValue('loginPassword', password),
    smsCode: fieldValue('loginSmsCode', smsCode),
    acceptedTerms: fieldWithId('loginTerms')?.checked ?? acceptedTerms,
  };
  return state.loginDraft;
};

export const captureForgotDraft = (): typeof state.forgotDraft => {
  const { phone, smsCode, password } = state.forgotDraft;
  state.forgotDraft = {
    phone: fieldValue('forgotPhone', phone),
    smsCode: fieldValue('forgotSmsCode', smsCode),
    password: fieldValue('forgotPassword', password),
  };
  return state.forgotDraft;
};

/**
 * Keeps the drafts of the profile page's password and deletion forms, but never the password that confirms a deletion.
 */
export const captureProfileDrafts = (): void => {
  const { smsCode, password } = state.profilePasswordDraft;
  state.profilePasswordDraft = {
    smsCode: fieldValue('profilePasswordSmsCode', smsCode),
    password: fieldValue('profileNewPassword', password),
  };
  state.deleteSmsCode = fieldValue('deleteSmsCode', state.deleteSmsCode);
};

/** Keeps the drafts of whichever form is on the page. */
export const captureAccountDrafts = (): void => {
  captureLoginDraft();
  captureForgotDraft();
  captureProfileDrafts();
};

/** By the id of their field. */
const draftTexts = (): Record<string, string> => ({
  loginPhone: state.loginDraft.phone,
  loginPassword: state.loginDraft.password,
  loginSmsCode: state.loginDraft.smsCode,
  forgotPhone: state.forgotDraft.phone,
  forgotSmsCode: state.forgotDraft.smsCode,
  forgotPassword: state.forgotDraft.password,
  profilePasswordSmsCode: state.profilePasswordDraft.smsCode,
  profileNewPassword: state.profilePasswordDraft.password,
  deleteSmsCode: state.deleteSmsCode,
});

/** Keeps every keystroke in these forms, so that a redraw loses none. */
export const captureAuthInput = (event: Event): void => {
  const id = closestTo(event, 'input')?.id ?? '';
  if (id === 'loginTerms' || hasKey(draftTexts(), id)) captureAccountDrafts();
};

/**
 * Call it after a redraw. The drafts become the fields' values and no part of the markup, since they hold passwords.
 */
export const fillAccountDrafts = (): undefined => {
  for (const [id, text] of Object.entries(draftTexts())) {
    const field = fieldWithId(id);
    if (field) field.value = text;
  }
};

interface Field {
  id: string;
  label: string;
  placeholder?: string;
  hint?: string;
}

const fieldWithButton = ({ id, label, placeholder, hint }: Field, kind: Markup, button: Markup) => html`
  <div class="v3-field v3-field-code">
    <label><span>${label}</span><input id="${id}" ${kind} placeholder="${placeholder}"></label>
    ${button}
  </div>
  ${hint && html`<p class="auth-hint">${hint}</p>`}`;

export const smsCodeField = (field: Field, sendButton: Markup): Markup =>
  fieldWithButton(
    { placeholder: '请输入 6 位验证码', ...field },
    html`inputmode="numeric" autocomplete="one-time-code" maxlength="6"`,
    sendButton,
  );

export const passwordField = (field: Field, autocomplete = 'current-password'): Markup =>
  fieldWithButton(
    field,
    html`type="password" autocomplete="${autocomplete}"`,
    html`
      <button type="button" data-action="togglePassword" data-password-target="${field.id}"
        aria-pressed="false" aria-label="显示密码">显</button>`,
  );

export const newPasswordField = (id: string): Markup =>
  passwordField(
    { id, label: '新密码', placeholder: '8 位以上，含字母和数字', hint: strongPasswordHint },
    'new-password',
  );

export const formMessages = (error: string, notice = ''): Markup => html`
  ${error && html`<p class="auth-feedback" role="alert">${error}</p>`}
  ${notice && html`<p class="auth-feedback" role="status">${notice}</p>`}`;

export const fieldCommands: Commands = {
  togglePassword: (control) => {
    const field = fieldWithId(control.dataset.passwordTarget || 'loginPassword');
    if (!field) return;
    const visible = field.type === 'password';
    field.type = visible ? 'text' : 'password';
    control.textContent = visible ? '隐藏' : '显示';
    control.setAttribute('aria-label', `${control.textContent}密码`);
    control.setAttribute('aria-pressed', String(visible));
  },
};
