// SMS codes: one at a time for a number and purpose, short-lived, and void after a few wrong tries. They live in
// memory only, so the store never holds one.
import { randomInt } from 'node:crypto';
import type { ContentSource } from '../../../src/core/session/account_session';
import { Refusal } from '../../core/failures';

/** "entry" signs in or registers, "device" admits a new device, "security" changes the password. */
export type SmsPurpose = 'entry' | 'device' | 'security' | `deletion-${ContentSource}`;

export interface SmsCodes {
  send(phone: string, purpose: SmsPurpose): { cooldownSeconds: number };
  /** Whether the code is right. A wrong one uses up a try; a right one stays valid until it is spent. */
  matches(phone: string, purpose: SmsPurpose, code: string): boolean;
  spend(phone: string, purpose: SmsPurpose): void;
}

const cooldownSeconds = 60;
const lifetime = 5 * 60_000;
const tries = 5;

export const randomSmsCode = () => String(randomInt(1_000_000)).padStart(6, '0');

export const createSmsCodes = (now: () => number, deliver: (phone: string, code: string) => void): SmsCodes => {
  const sent = new Map<string, { code: string; sentAt: number; triesLeft: number }>();
  const keyOf = (phone: string, purpose: SmsPurpose) => `${purpose}:${phone}`;
  const current = (phone: string, purpose: SmsPurpose) => {
    for (const [key, { sentAt }] of sent) if (now() - sentAt >= lifetime) sent.delete(key);
    return sent.get(keyOf(phone, purpose));
  };

  return {
    send: (phone, purpose) => {
      const last = current(phone, purpose);
      const retryAfter = last ? Math.ceil(cooldownSeconds - (now() - last.sentAt) / 1000) : 0;
      if (retryAfter > 0) {
        throw new Refusal(429, 'SMS_COOLDOWN', `验证码已发送，请 ${retryAfter} 秒后再试。`, { retryAfter });
      }
      const code = randomSmsCode();
      sent.set(keyOf(phone, purpose), { code, sentAt: now(), triesLeft: tries });
      deliver(phone, code);
      return { cooldownSeconds };
    },
    matches: (phone, purpose, code) => {
      const last = current(phone, purpose);
      if (!last || last.triesLeft === 0) return false;
      if (last.code !== code) last.triesLeft -= 1;
      return last.code === code;
    },
    spend: (phone, purpose) => {
      sent.delete(keyOf(phone, purpose));
    },
  };
};
