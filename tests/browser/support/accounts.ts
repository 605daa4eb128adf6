// Steps that the journeys into an account share.

import type { RunningServer } from '../../../server/start';
import type { Device } from './harness';

/** Has no account until a test gives it one. Unlike the sample account it is asked for a code on a new device. */
export const member = { phone: '13900000001', password: 'first-password-1' };

/** The storage of the first device that `registerMember` names: one on which `member` needs no code to sign in. */
export const knownDevice = { quillonDeviceId: 'device-0' };

/** Registers `member` on the first of the named devices, and signs in on each of the others. */
export const registerMember = async (server: RunningServer, deviceNames: string[]): Promise<void> => {
  for (const [index, name] of deviceNames.entries()) {
    const post = async (path: string, body: object) => {
      const headers = { 'Content-Type': 'application/json', 'X-Device-Id': `device-${index}`, 'X-Device-Name': name };
      const reply = await fetch(server.origin + path, { method: 'POST', headers, body: JSON.stringify(body) });
      if (!reply.ok) throw new Error(`${path} failed: ${await reply.text()}`);
    };
    await post('/api/auth/sms/send', { phone: member.phone });
    const smsCode = server.switches.lastSmsCode(member.phone);
    await post(index === 0 ? '/api/auth/register' : '/api/auth/sms/login', { ...member, smsCode, acceptedTerms: true });
  }
};

export const press = (device: Device, name: string): Promise<void> =>
  device.getByRole('button', { name, exact: true }).click();

export const fillSignIn = async (device: Device, { phone, password }: typeof member): Promise<void> => {
  await device.fill('[name=phone]', phone);
  await device.fill('[name=password]', password);
  await device.check('[name=acceptedTerms]');
};

/** Whom the server takes the device for. */
export const signedInPhone = async (device: Device): Promise<string | undefined> => {
  const { user } = (await (await device.request.get('/api/auth/me')).json()) as { user?: { phone: string } };
  return user?.phone;
};
