// What the server says about this deployment: how to reach support, where records are kept, the preview sign-in, and
// whether it has weather.

import { accountHeaders } from '../core/session/device';
import { asRecord, asText, type JsonRecord } from '../core/values/outside';
import { state } from '../core/state';
import { fetchJsonPayload } from '../core/session/transport';

export interface SupportConfig {
  /** Empty when there is no such account. */
  wechatId: string;
  /** The address of the account's QR code. */
  wechatQr: string;
  supportContact: string;
  /** "device" when learning records are kept on this device only. */
  storageMode: string;
  /** False when the server has no weather for any city. */
  weather: boolean;
  /** A test account that a development server offers to everybody. It stays in memory. */
  developmentLogin: { enabled: boolean; phone: string; code: string };
}

const readSupportConfig = (reply: JsonRecord): SupportConfig => {
  const { enabled, phone, code } = asRecord(reply.developmentLogin);
  return {
    wechatId: asText(reply.wechatId).trim(),
    wechatQr: asText(reply.wechatQr).trim() || '/assets/support/wechat-qr.png',
    supportContact: asText(reply.supportContact),
    storageMode: asText(reply.storageMode),
    weather: reply.weather !== false,
    developmentLogin: { enabled: enabled === true, phone: asText(phone), code: asText(code) },
  };
};

/** Empty values until the configuration has arrived. */
export const supportConfig = (): SupportConfig => state.supportConfig ?? readSupportConfig({});

/** Never fails: the app starts without the configuration too. */
export const loadSupportConfig = async (): Promise<void> => {
  const reply = await fetchJsonPayload('/api/support/config', { headers: accountHeaders() }).catch(() => ({
    supportContact: '请联系客服',
  }));
  state.supportConfig = readSupportConfig(reply);
};
