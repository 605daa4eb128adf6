// The ways to prove that an account is one's own, for the current and the legacy sign-in addresses. Each gets a
// function for the proved account, and uses up the SMS code only if that function succeeds.

import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import { isMobileNumber, isStrongPassword, strongPasswordHint } from '../../../src/accounts/sign_in/password_rule';
import type { ContentSource } from '../../../src/core/session/account_session';
import { Refusal } from '../../core/failures';
import { text } from '../../core/input';
import type { Services } from '../../core/services';
import { changePassword, createAccount, findAccount, type Account } from '../accounts';
import { knowsDevice, requestingDevice } from './devices';
import { passwordMatches } from './passwords';
import type { SmsPurpose } from './sms_codes';

export const credentialsSchema = v.object({
  phone: v.optional(text(40), ''),
  password: v.optional(text(256), ''),
  smsCode: v.optional(text(16), ''),
  acceptedTerms: v.optional(v.boolean(), false),
});

export type Credentials = v.InferOutput<typeof credentialsSchema>;
type Entry<Result> = (account: Account) => Result;

export const requireTerms = ({ acceptedTerms }: Credentials) => {
  if (!acceptedTerms) throw new Refusal(400, 'TERMS_REQUIRED', '请先阅读并同意用户协议和隐私政策');
};

export const requireStrongPassword = (password: string) => {
  if (!isStrongPassword(password)) throw new Refusal(400, 'WEAK_PASSWORD', strongPasswordHint);
};

/** Gives the same answer for known and unknown numbers, so that nobody learns who has an account. */
export const sendCode = ({ smsCodes }: Services, phone: string, purpose: SmsPurpose) => {
  if (!isMobileNumber(phone)) throw new Refusal(400, 'INVALID_PHONE', '请输入有效的中国大陆手机号');
  return smsCodes.send(phone, purpose);
};

export const withSmsCode = <Result>(
  { smsCodes, store }: Services,
  { phone, smsCode }: Pick<Credentials, 'phone' | 'smsCode'>,
  purpose: SmsPurpose,
  work: () => Result,
): Result => {
  if (!smsCodes.matches(phone, purpose, smsCode)) {
    // The app takes any code that contains INVALID_SMS for a new-device check, and changes the label of its field.
    const code = purpose === 'device' ? 'INVALID_SMS_CODE' : 'SMS_CODE_WRONG';
    throw new Refusal(400, code, '验证码不正确或已失效，请检查或重新获取。');
  }
  const result = store.transaction(work);
  smsCodes.spend(phone, purpose);
  return result;
};

const accountWithPassword = ({ store }: Services, { phone, password }: Credentials): Account => {
  const account = findAccount(store, phone);
  if (!passwordMatches(password, account?.passwordHash) || !account) {
    throw new Refusal(401, 'SOURCE_AUTH_REQUIRED', '账号或密码不正确，请检查后重试。');
  }
  return account;
};

export const sendDeviceCode = (services: Services, request: FastifyRequest, credentials: Credentials) => {
  const account = accountWithPassword(services, credentials);
  if (knowsDevice(services.store, account, requestingDevice(request))) return { knownDevice: true };
  return sendCode(services, account.login, 'device');
};

/** For a device that the account does not know, the password only counts together with an SMS code. */
export const enterByPassword = <Result>(
  services: Services,
  request: FastifyRequest,
  credentials: Credentials,
  enter: Entry<Result>,
): Result => {
  const account = accountWithPassword(services, credentials);
  if (knowsDevice(services.store, account, requestingDevice(request))) {
    return services.store.transaction(() => enter(account));
  }
  if (!credentials.smsCode || !isMobileNumber(account.login)) {
    throw new Refusal(403, 'DEVICE_SMS_REQUIRED', '检测到新设备，请获取并填写短信验证码。');
  }
  return withSmsCode(services, credentials, 'device', () => enter(account));
};

/**
 * The first sign-in of a number by code creates its account, without a password. A device that has just signed in may
 * send the used code again, because the answer may have been lost.
 */
export const enterBySms = <Result>(
  services: Services,
  request: FastifyRequest,
  credentials: Credentials,
  source: ContentSource,
  enter: Entry<Result>,
): Result => {
  const { store, smsCodes, developmentLogin } = services;
  const { phone: login, smsCode } = credentials;
  const known = findAccount(store, login);
  const work = () => enter(known ?? createAccount(store, { login, password: null, source }));
  const isPreview = developmentLogin?.phone === login && developmentLogin.code === smsCode;
  const hasEntered =
    known && knowsDevice(store, known, requestingDevice(request)) && smsCodes.matchesSpent(login, 'entry', smsCode);
  return isPreview || hasEntered ? store.transaction(work) : withSmsCode(services, credentials, 'entry', work);
};

/**
 * The account to which this device has just signed in with the same data. If the answer was lost, the request comes
 * again with a code that is used up.
 */
const alreadyGranted = (
  { store }: Services,
  request: FastifyRequest,
  { phone, password }: Credentials,
): Account | undefined => {
  const account = findAccount(store, phone);
  const isOwner = passwordMatches(password, account?.passwordHash);
  return account && isOwner && knowsDevice(store, account, requestingDevice(request)) ? account : undefined;
};

export const enterAsNew = <Result>(
  services: Services,
  request: FastifyRequest,
  credentials: Credentials,
  source: ContentSource,
  enter: Entry<Result>,
): Result => {
  const { phone: login, password } = credentials;
  requireStrongPassword(password);
  const own = alreadyGranted(services, request, credentials);
  if (own) return services.store.transaction(() => enter(own));
  return withSmsCode(services, credentials, 'entry', () => {
    if (findAccount(services.store, login))
      throw new Refusal(409, 'ACCOUNT_EXISTS', '这个手机号已经注册，请直接登录。');
    return enter(createAccount(services.store, { login, password, source }));
  });
};

export const resetPassword = (services: Services, request: FastifyRequest, credentials: Credentials) => {
  requireStrongPassword(credentials.password);
  if (alreadyGranted(services, request, credentials)) return {};
  return withSmsCode(services, credentials, 'security', () => {
    const account = findAccount(services.store, credentials.phone);
    if (!account) throw new Refusal(404, 'ACCOUNT_NOT_FOUND', '这个手机号还没有注册，请先注册。');
    changePassword(services.store, account.id, credentials.password);
    return {};
  });
};
