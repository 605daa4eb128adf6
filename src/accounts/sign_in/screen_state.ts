// What one sign-in screen remembers, which request its form stands for, and what each reply changes.

import { sourceNames, type ContentSource } from '../../core/session/account_session';
import type { JsonRecord } from '../../core/values/outside';
import { isLoginIdentifier, isMobileNumber, isStrongPassword } from './password_rule';
import { CODE_SENT, cooldownEnd, INVALID_MOBILE_NUMBER, TERMS_REQUIRED } from './sms_codes';
import type { AccountAction, AccountDevice, AccountReply, RememberedCandidate } from './account_api';

export interface SignInPurpose {
  mode: 'login' | 'register' | 'forgot';
  /** "connect" keeps the signed-in account and proves one of the required source; "switch" leaves it for another. */
  accountIntent: 'signin' | 'connect' | 'switch';
  /** The content source that the texts name and that sends the codes. */
  source: ContentSource;
  /** The content source that has to be connected when the screen is done. */
  requiredSource?: ContentSource;
}

const emptyDraft = () => ({
  phone: '',
  password: '',
  smsCode: '',
  acceptedTerms: false,
  replaceDeviceId: '',
  confirmReplacement: false,
});

export interface SignInScreen extends SignInPurpose {
  draft: ReturnType<typeof emptyDraft>;
  /** The login form takes a code in place of the password. */
  smsMode: boolean;
  /** The device is new to the account, so the password needs a code beside it. */
  needsSms: boolean;
  cooldownUntil: number;
  /** What the screen is waiting for. After "load", the fresh load that ends a sign-in, nothing else can follow. */
  busy?: 'code' | 'entry' | 'load';
  error: string;
  notice: string;
  replacementDevices: AccountDevice[];
  /** The device's code, shown so that the visitor can pass it on to an administrator. */
  pendingDeviceId: string;
  checkingRemembered: boolean;
  remembered: RememberedCandidate[];
  /** The visitor has chosen the form over the remembered connections. */
  usePassword: boolean;
}

export const isConnecting = ({ accountIntent }: SignInPurpose): boolean => accountIntent === 'connect';

export const startScreen = ({ mode, accountIntent, source, requiredSource }: SignInPurpose): SignInScreen => ({
  mode,
  accountIntent: accountIntent === 'connect' && !requiredSource ? 'signin' : accountIntent,
  source: requiredSource ?? source,
  requiredSource,
  draft: emptyDraft(),
  smsMode: false,
  needsSms: false,
  cooldownUntil: 0,
  error: '',
  notice: '',
  replacementDevices: [],
  pendingDeviceId: '',
  checkingRemembered: false,
  remembered: [],
  usePassword: false,
});

export const isPasswordLogin = ({ mode, smsMode }: SignInScreen): boolean => mode === 'login' && !smsMode;

export const isConnectingLogin = (screen: SignInScreen): boolean => isConnecting(screen) && screen.mode === 'login';

export const submitAction = ({ mode, smsMode }: SignInScreen): AccountAction => {
  if (mode === 'login') return smsMode ? 'sms-login' : 'signin';
  return mode === 'register' ? 'register' : 'reset-password';
};

export const sendAction = (screen: SignInScreen): AccountAction => {
  if (screen.mode === 'forgot') return 'reset-sms-send';
  return isPasswordLogin(screen) ? 'device-sms-send' : 'sms-send';
};

export const sendsCode = (action: AccountAction): boolean => action.endsWith('sms-send');

/** Why the action is not worth sending, or the empty text. */
export const draftProblem = (action: AccountAction, { phone, password, acceptedTerms }: SignInScreen['draft']) => {
  if (action === 'signin' && !isLoginIdentifier(phone)) return '请输入有效的账号或手机号';
  if (action !== 'signin' && !isMobileNumber(phone)) return INVALID_MOBILE_NUMBER;
  if (!acceptedTerms) return TERMS_REQUIRED;
  const setsPassword = action === 'register' || action === 'reset-password';
  return setsPassword && !isStrongPassword(password) ? '密码至少8位，包含字母和数字' : '';
};

/** Requests have all fields, but a password or a code is only filled in for an action that needs it. */
const carriedFields: Record<AccountAction, (keyof SignInScreen['draft'])[]> = {
  signin: ['password', 'smsCode', 'replaceDeviceId', 'confirmReplacement'],
  'sms-login': ['smsCode', 'replaceDeviceId', 'confirmReplacement'],
  register: ['password', 'smsCode', 'replaceDeviceId', 'confirmReplacement'],
  'reset-password': ['password', 'smsCode'],
  'sms-send': [],
  'device-sms-send': ['password'],
  'reset-sms-send': [],
};

export const accountRequest = (action: AccountAction, screen: SignInScreen): JsonRecord => ({
  ...emptyDraft(),
  ...Object.fromEntries(carriedFields[action].map((field) => [field, screen.draft[field]])),
  // A code that was typed in the other tab of the form would be taken for a wrong new-device code.
  ...(action === 'signin' && !screen.needsSms && { smsCode: '' }),
  phone: screen.draft.phone,
  acceptedTerms: screen.draft.acceptedTerms,
  accountIntent: screen.accountIntent,
  recoverySource: screen.source,
  requiredSource: screen.requiredSource,
  purpose: screen.mode === 'register' ? 'register' : 'login',
});

export const clearFeedback = (screen: SignInScreen): void => {
  screen.error = '';
  screen.notice = '';
  screen.pendingDeviceId = '';
};

export const clearSecrets = ({ draft }: SignInScreen): void => {
  draft.password = '';
  draft.smsCode = '';
};

export const offerDevices = (screen: SignInScreen, devices: AccountDevice[]): void => {
  screen.replacementDevices = devices;
  screen.draft.replaceDeviceId = '';
  screen.draft.confirmReplacement = false;
};

export const applyCodeSent = (screen: SignInScreen, { knownDevice, cooldownSeconds }: AccountReply): void => {
  if (knownDevice) screen.needsSms = false;
  else screen.cooldownUntil = cooldownEnd(cooldownSeconds);
  screen.notice = knownDevice ? '原网站已确认此设备，可直接用密码登录。' : CODE_SENT;
};

export const applyPasswordReset = (screen: SignInScreen): void => {
  screen.mode = 'login';
  screen.smsMode = false;
  screen.needsSms = false;
  screen.notice = '密码已重设，请使用新密码登录。';
  clearSecrets(screen);
};

export const applyRefusal = (screen: SignInScreen, action: AccountAction, reply: AccountReply, deviceId: string) => {
  screen.error = reply.error || '暂时无法完成，请重试';
  if (action === 'signin' && reply.code === 'DEVICE_SMS_REQUIRED' && !isMobileNumber(screen.draft.phone)) {
    // An account name cannot receive a code, so an administrator has to admit the device.
    screen.needsSms = false;
    screen.error = '账号密码已通过校验，这台设备尚未授权。请联系管理员授权后重新登录。';
    screen.pendingDeviceId = /^[\w.:-]{8,160}$/.test(deviceId) ? deviceId : '';
  } else if (/DEVICE_SMS|INVALID_SMS|DEVICE_VERIFICATION/.test(reply.code)) {
    screen.needsSms = true;
  } else if (reply.code === 'DEVICE_LIMIT_REACHED') {
    offerDevices(screen, reply.devices);
  }
};

/** Why an accepted sign-in still does not let the learner go on, or the empty text. */
export const entryProblem = ({ requiredSource }: SignInScreen, reply: AccountReply): string => {
  if (!reply.appSignedIn) return '原站已响应，但未能建立登录状态，请重试。';
  return requiredSource && !reply.connectedSources.includes(requiredSource)
    ? `尚未确认${sourceNames[requiredSource]}账号，请完成对应账号登录后再播放。`
    : '';
};

/** Like `entryProblem`, for a remembered connection. That must also have kept the signed-in account. */
export const reconnectionProblem = (screen: SignInScreen, reply: AccountReply): string => {
  if (!reply.ok) return reply.error || '暂时无法恢复课程连接';
  return entryProblem(screen, reply) || !reply.accountPreserved ? '未能恢复此课程账号，请重试' : '';
};
