// What the buttons of the legacy sign-in and password-reset pages do.

import type { Commands } from '../../core/clicks';
import { go } from '../../core/routing/router';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { apiJson, failureCode, failureMessage, requireConfirmation, requireJson } from '../../core/session/transport';
import { captureForgotDraft, captureLoginDraft } from '../form_drafts';
import { loadCatalog } from '../legacy_catalogue';
import { isMobileNumber, isStrongPassword, strongPasswordHint } from './password_rule';
import { setAuthenticated } from '../session_start';
import { INVALID_MOBILE_NUMBER, requestSmsCode, TERMS_REQUIRED, whileBusy } from './sms_codes';

const showError = (message: string): void => {
  state.authError = message;
  render();
};

/**
 * Consent is withdrawn together with the secrets, so each later sign-in by code needs a fresh
 * tick. The mode and the error line stay as they are, and callers set those themselves.
 */
const resetLoginForm = (phone = '', notice = ''): void => {
  state.loginDraft = { phone, password: '', smsCode: '', acceptedTerms: false };
  state.loginNeedsSms = false;
  state.loginSmsNotice = notice;
};

/**
 * A new device is a further step and not an error: the error line stays empty as signIn left it,
 * and loginNeedsSms makes the password page draw its code field for the next try.
 */
const showLoginFailure = (failure: unknown): void => {
  if (failureCode(failure) !== 'DEVICE_SMS_REQUIRED') return showError(failureMessage(failure, '登录失败'));
  state.loginNeedsSms = true;
  state.loginSmsNotice = '检测到新设备，请获取并填写短信验证码。';
  render();
};

/**
 * Takes the draft as an argument so that the test account can pass its own phone and code. Consent
 * is checked for codes only, because the password page has no consent box.
 */
const signIn = async ({ phone, password, smsCode, acceptedTerms }: typeof state.loginDraft): Promise<void> => {
  const bySms = state.loginMode === 'sms';
  if (bySms && !acceptedTerms) return showError(TERMS_REQUIRED);
  await whileBusy(async () => {
    showError('');
    const reply = bySms
      ? await apiJson('/api/auth/sms/login', { phone, smsCode, acceptedTerms }).then(requireJson)
      : await apiJson('/api/auth/login', { phone, password, smsCode }).then(requireJson);
    // The session comes before the catalogue, and the form is emptied only after both, so a
    // failure in either leaves the draft filled for another try.
    await setAuthenticated(reply);
    await loadCatalog();
    resetLoginForm();
    go('home');
  }, showLoginFailure);
};

const signInToTestAccount = async (): Promise<void> => {
  const testAccount = state.supportConfig?.developmentLogin;
  if (!testAccount?.enabled) return;
  state.loginMode = 'sms';
  state.loginNeedsSms = false;
  // The configured phone and code go into a copy of the draft. Consent still comes from the page's
  // checkbox, so without a tick signIn refuses here too.
  await signIn({ ...captureLoginDraft(), phone: testAccount.phone, smsCode: testAccount.code });
};

const sendLoginSmsCode = async (): Promise<void> => {
  const { phone, password, acceptedTerms } = captureLoginDraft();
  const bySms = state.loginMode === 'sms';
  state.loginSmsNotice = '';
  if (!isMobileNumber(phone.trim())) return showError(INVALID_MOBILE_NUMBER);
  if (bySms && !acceptedTerms) return showError(TERMS_REQUIRED);
  if (!bySms && !password.trim()) return showError('请先填写登录密码');
  // A new-device code goes with the password, which is why an empty password is refused above.
  const request = bySms
    ? { path: '/api/auth/sms/send', body: { phone } }
    : { path: '/api/auth/device/sms/send', body: { phone, password } };
  await requestSmsCode('login', { ...request, errorLine: 'authError' });
};

const sendForgotSmsCode = async (): Promise<void> => {
  const { phone } = captureForgotDraft();
  state.forgotSmsNotice = '';
  if (!isMobileNumber(phone.trim())) return showError(INVALID_MOBILE_NUMBER);
  await requestSmsCode('forgot', {
    path: '/api/auth/password/sms/send',
    body: { phone },
    notice: '如该手机号已注册，验证码将发送到手机。',
    errorLine: 'authError',
  });
};

const resetPassword = async (): Promise<void> => {
  const draft = captureForgotDraft();
  if (!isStrongPassword(draft.password)) return showError(strongPasswordHint);
  await whileBusy(
    async () => {
      showError('');
      await apiJson('/api/auth/password/reset', draft).then(requireConfirmation);
      // A new object replaces the draft instead of its fields being emptied, so draft.phone still
      // holds the number that the login form is given below.
      state.forgotDraft = { phone: '', smsCode: '', password: '' };
      state.forgotSmsNotice = '';
      state.loginMode = 'password';
      resetLoginForm(draft.phone, '密码已重置，请使用新密码登录。');
      go('login');
    },
    (failure) => showError(failureMessage(failure, '密码重置失败')),
  );
};

export const legacySignInCommands: Commands = {
  setLoginMode: (control) => {
    captureLoginDraft().smsCode = '';
    // A missing or unknown mode falls back to sign-in by code.
    state.loginMode = control.dataset.mode === 'password' ? 'password' : 'sms';
    state.loginNeedsSms = false;
    state.loginSmsNotice = '';
    // This also redraws the page, so it has to follow the changes above.
    showError('');
  },
  login: (_control, event) => {
    // The button is of type submit, and without this the browser would send the form itself and
    // reload the page.
    event.preventDefault();
    return signIn(captureLoginDraft());
  },
  resetPassword: (_control, event) => {
    event.preventDefault();
    return resetPassword();
  },
  developmentLogin: signInToTestAccount,
  sendLoginSmsCode,
  sendForgotSmsCode,
};
