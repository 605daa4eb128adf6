// SMS codes. There is one at a time for a number and purpose. It is short-lived, and void after a few wrong tries. The
// codes are only in memory, never in the store.

import { randomInt } from 'node:crypto';
import type { ContentSource } from '../../../src/core/session/account_session';
import { Refusal } from '../../core/failures';

/** "entry" signs in or registers, "device" admits a new device, "security" changes the password. */
export type SmsPurpose = 'entry' | 'device' | 'security' | `deletion-${ContentSource}`;

export interface SmsCodes {
  send(phone: string, purpose: SmsPurpose): { cooldownSeconds: number };
  /** Whether the code is right. A wrong one uses up a try. A right one stays valid until it is spent. */
  matches(phone: string, purpose: SmsPurpose, code: string): boolean;
  /** Whether this is the code that was spent last, while it would still be valid. */
  matchesSpent(phone: string, purpose: SmsPurpose, code: string): boolean;
  spend(phone: string, purpose: SmsPurpose): void;
}

const cooldownSeconds = 60;
const lifetime = 5 * 60_000;
const tries = 5;

export const randomSmsCode = () => String(randomInt(1_000_000)).padStart(6, '0');

interface SentCode {
  code: string;
  sentAt: number;
  triesLeft: number;
  spent: boolean;
}

const isRight = (sent: SentCode | undefined, code: string): boolean => {
  if (!sent || sent.triesLeft === 0) return false;
  if (sent.code !== code) sent.triesLeft -= 1;
  return sent.code === code;
};

export const createSmsCodes = (now: () => number, deliver: (phone: string, code: string) => void): SmsCodes => {
  const sent = new Map<string, SentCode>();
  const keyOf = (phone: string, purpose: SmsPurpose) => `${purpose}:${phone}`;
  const current = (phone: string, purpose: SmsPurpose, spent = false) => {
    for (const [key, { sentAt }] of sent) if (now() - sentAt >= lifetime) sent.delete(key);
    const last = sent.get(keyOf(phone, purpose));
    return last?.spent === spent ? last : undefined;
  };

  return {
    send: (phone, purpose) => {
      const last = current(phone, purpose);
      const retryAfter = last ? Math.ceil(cooldownSeconds - (now() - last.sentAt) / 1000) : 0;
      if (retryAfter > 0) {
        throw new Refusal(429, 'SMS_COOLDOWN', `验证码已发送，请 ${retryAfter} 秒后再试。`, { retryAfter });
      }
      const code = randomSmsCode();
      sent.set(keyOf(phone, purpose), { code, sentAt: now(), triesLeft: tries, spent: false });
      deliver(phone, code);
      return { cooldownSeconds };
    },
    matches: (phone, purpose, code) => isRight(current(phone, purpose), code),
    matchesSpent: (phone, purpose, code) => isRight(current(phone, purpose, true), code),
    spend: (phone, purpose) => {
      const last = current(phone, purpose);
      if (last) last.spent = true;
    },
  };
};
