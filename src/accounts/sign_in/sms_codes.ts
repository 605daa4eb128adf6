// SMS codes on the legacy sign-in pages and the profile page: asking for one, the wait before the next, and using it.

import { findAll } from '../../core/elements';
import { rememberOwner } from '../../core/late_answers';
import { createSlot, every } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import { asNumber } from '../../core/values/outside';
import { renderIfShown } from '../../core/shell/idle_redraw';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { apiJson, failureMessage, requireConfirmation } from '../../core/session/transport';

export const CODE_SENT = '验证码已发送，请查看手机短信。';
export const INVALID_MOBILE_NUMBER = '请输入有效的中国大陆手机号';
export const TERMS_REQUIRED = '请先阅读并同意用户协议和隐私政策';

const USUAL_COOLDOWN_SECONDS = 60;

/** Each form has three fields of its own in the state. The profile's password and deletion forms share theirs. */
type SmsForm = 'login' | 'forgot' | 'profile';

const tickers = { login: createSlot(), forgot: createSlot(), profile: createSlot() };

/** When the next code may be asked for, after the wait that the server has named. */
export const cooldownEnd = (seconds: number): number =>
  Date.now() + Math.max(1, seconds || USUAL_COOLDOWN_SECONDS) * 1000;

/** Whole seconds left. */
export const cooldownSeconds = (until: number): number => Math.max(0, Math.ceil((until - Date.now()) / 1000));

const smsButtonState = (form: SmsForm) => {
  if (state[`${form}SmsSending`]) return { disabled: true, label: '发送中...' };
  const seconds = cooldownSeconds(state[`${form}SmsCooldownUntil`]);
  return { disabled: seconds > 0, label: seconds > 0 ? `${seconds} 秒后重发` : '获取验证码' };
};

export const smsSendButton = (form: SmsForm, command: string): Markup => {
  const { disabled, label } = smsButtonState(form);
  return html`
    <button type="button" class="${form}-sms-code-btn" data-action="${command}" ${disabled && 'disabled'}>
      ${label}
    </button>`;
};

/** Counts down in place, because a redraw would take the field away from under the learner's fingers. */
const startCooldownTicker = (form: SmsForm): void => {
  const tick = () => {
    const { disabled, label } = smsButtonState(form);
    for (const button of findAll<HTMLButtonElement>(document, `.${form}-sms-code-btn`)) {
      button.disabled = disabled;
      button.textContent = label;
    }
    if (!disabled) tickers[form].clear();
  };
  tickers[form].hold(every(1000, tick));
};

interface SmsRequest {
  path: string;
  body: { phone: string; password?: string };
  notice?: string;
  /** The line of the state in which a failure is told. */
  errorLine: 'authError' | 'profilePasswordError' | 'deleteError';
}

export const requestSmsCode = async (form: SmsForm, { path, body, notice = CODE_SENT, errorLine }: SmsRequest) => {
  const sameOwner = rememberOwner();
  const { view } = state;
  state[errorLine] = '';
  state[`${form}SmsNotice`] = '';
  state[`${form}SmsSending`] = true;
  render();
  try {
    const reply = await apiJson(path, body).then(requireConfirmation);
    if (!sameOwner()) return;
    state[`${form}SmsCooldownUntil`] = cooldownEnd(asNumber(reply.cooldownSeconds));
    state[`${form}SmsNotice`] = notice;
  } catch (failure) {
    if (sameOwner()) state[errorLine] = failureMessage(failure, '验证码发送失败');
  } finally {
    state[`${form}SmsSending`] = false;
    renderIfShown(view);
    startCooldownTicker(form);
  }
};

/**
 * For work that must not run twice at once. The second request of a double tap would use the same code again, fail, and
 * hide the success of the first.
 */
export const whileBusy = async (work: () => Promise<void>, onFailure: (failure: unknown) => void): Promise<void> => {
  if (state.busy) return;
  state.busy = true;
  try {
    await work();
    state.busy = false;
  } catch (failure) {
    state.busy = false;
    onFailure(failure);
  }
};
