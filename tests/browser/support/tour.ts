// A server that shows the guided tour, a learner who has not seen it yet, and his ways through it.

import { expect } from 'vitest';
import type { RunningServer } from '../../../server/start';
import { basics } from '../../../server/test_client';
import { member } from './accounts';
import { test as base, type Device } from './harness';

export const test = base.extend({ showsTour: true });

/** Registers `member` on this device. A new learner may put off the form that asks for his facts. */
export const registerOn = async (device: Device, server: RunningServer, { givesFacts = true } = {}): Promise<void> => {
  const stored = (await device.context().storageState()).origins.flatMap(({ localStorage }) => localStorage);
  const headers = { 'X-Device-Id': stored.find(({ name }) => name === 'quillonDeviceId')!.value };
  const post = async (path: string, data: object) =>
    expect((await device.request.post(path, { headers, data })).status()).toBe(200);
  await post('/api/auth/sms/send', { phone: member.phone });
  await post('/api/auth/register', {
    ...member,
    smsCode: server.switches.lastSmsCode(member.phone),
    acceptedTerms: true,
  });
  if (givesFacts) await post('/api/v3/learner-profile', { ...basics, revision: 0 });
};

/** The id of the step or page that is shown; null while the tour is closed. */
const shownStep = (device: Device): Promise<string | null> =>
  device.evaluate(() => document.querySelector('.first-login-tour')?.getAttribute('data-step') ?? null);

export const expectStep = (device: Device, id: string | null): Promise<void> =>
  expect.poll(() => shownStep(device)).toBe(id);

/** By key, which need not wait for a second tap. */
export const goOn = (device: Device): Promise<void> => device.press('[data-guide-next]', 'Enter');

/** A voice that never comes to an end by itself. `spoken` lists what it began, `speaking` is what it still says. */
export const noteSpeech = () => {
  const page = Object.assign(window, { spoken: [] as string[], speaking: '' });
  speechSynthesis.speak = ({ lang, text }) => void page.spoken.push((page.speaking = `${lang} ${text.split('。')[0]}`));
  speechSynthesis.cancel = () => void (page.speaking = '');
};
