// The requests of the sign-in screen. The session is a cookie that the server sets; no reply holds a token.

import { CONTENT_SOURCES, type ContentSource } from '../../core/session/account_session';
import { sourceHeaders } from '../../core/session/device';
import { asList, asNumber, asRecord, asText, isRecord, type JsonRecord } from '../../core/values/outside';
import { settings } from '../../core/settings';
import { failureCode, fetchWithin, uncachedRequest } from '../../core/session/transport';

const ACCOUNT_TIMEOUT = 25_000;

export type AccountAction =
  | 'signin'
  | 'sms-login'
  | 'register'
  | 'reset-password'
  | 'sms-send'
  | 'device-sms-send'
  | 'reset-sms-send';

export type AccountRequestType = AccountAction | 'remembered/check' | 'remembered/connect';

export interface AccountDevice {
  id: string;
  name: string;
  /** When it last signed in; 0 when the server does not say. */
  signedInAt: number;
}

/** A connection to a content source that the server has saved for this device. */
export interface RememberedCandidate {
  id: string;
  phoneHint: string;
}

export interface AccountReply {
  ok: boolean;
  error: string;
  code: string;
  appSignedIn: boolean;
  connectedSources: unknown[];
  /** The content source that answered for the account. */
  authority?: ContentSource;
  /** Whether the account that was signed in before still is. */
  accountPreserved: boolean;
  /** No code was sent: on this device the password is enough. */
  knownDevice: boolean;
  cooldownSeconds: number;
  /** The devices that take up the account's places, when none is free. */
  devices: AccountDevice[];
  candidates: RememberedCandidate[];
}

interface Exchange {
  response: Response;
  data: JsonRecord;
}

const records = (list: unknown) => asList(list).filter(isRecord);

const readAccountReply = ({ response, data }: Exchange): AccountReply => ({
  ok: response.ok,
  error: asText(data.error),
  code: asText(data.code),
  appSignedIn: data.appSignedIn === true,
  connectedSources: asList(data.connectedSources),
  authority: CONTENT_SOURCES.find((source) => source === data.authority),
  accountPreserved: data.accountPreserved === true,
  knownDevice: data.knownDevice === true,
  cooldownSeconds: asNumber(data.cooldownSeconds),
  devices: records(data.devices).map(({ id, name, signedInAt }) => ({
    id: asText(id),
    name: asText(name),
    signedInAt: asNumber(signedInAt),
  })),
  candidates: records(data.candidates).map(({ id, phoneHint }) => ({ id: asText(id), phoneHint: asText(phoneHint) })),
});

const exchange = (address: string, signal: AbortSignal, body?: object): Promise<Exchange> =>
  fetchWithin(address, { ...uncachedRequest(sourceHeaders(), body), signal }, ACCOUNT_TIMEOUT, async (response) => ({
    response,
    data: asRecord(await response.json()),
  }));

const isFromStaging = ({ response }: Exchange): boolean =>
  settings.stagingMarker !== '' && response.headers.get('X-BCN-Environment') === settings.stagingMarker;

const isStagingRefusal = (refusal: Exchange): boolean =>
  isFromStaging(refusal) && refusal.response.status === 401 && refusal.data.code === 'SOURCE_AUTH_REQUIRED';

/** While the cookie of a dead session is there, a staging server refuses even the right password. */
const dropDeadStagingSession = async (signal: AbortSignal): Promise<boolean> => {
  const session = await exchange('/api/auth/me', signal);
  if (session.response.status !== 401 || session.data.user || !isFromStaging(session)) return false;
  const logout = await exchange('/api/auth/logout', signal, {});
  return logout.response.ok && isFromStaging(logout);
};

/** Fails only without a reply, or with one that is no JSON. A refusal comes back like any other reply. */
export const accountTransport = async (
  type: AccountRequestType,
  body: JsonRecord,
  signal: AbortSignal,
): Promise<AccountReply> => {
  const send = () => exchange(`/api/v3/account/${type}`, signal, body);
  const first = await send();
  const isPlainSignIn = type === 'signin' && body.accountIntent === 'signin';
  const tryAgain = isPlainSignIn && isStagingRefusal(first) && (await dropDeadStagingSession(signal));
  return readAccountReply(tryAgain ? await send() : first);
};

/** What to tell the learner when `accountTransport` has failed. */
export const transportFailureText = (failure: unknown): string => {
  if (failureCode(failure) === 'REQUEST_TIMEOUT') return '连接超时，请检查网络后重试。';
  return asRecord(failure).name === 'SyntaxError'
    ? '登录服务暂时没有正常响应，请稍后重试。'
    : '暂时无法连接登录服务，请检查手机网络后重试。';
};
