// A look into a device's local storage, and into who is signed in there.

import type { Device } from './harness';

export const storedTexts = (device: Device): Promise<Record<string, string>> =>
  device.evaluate(() => Object.fromEntries(Object.entries<string>(localStorage)));

/** Null for a key that is not there. */
export const storedValue = async (device: Device, key: string): Promise<unknown> =>
  JSON.parse((await storedTexts(device))[key] ?? 'null');

export const storeValue = (device: Device, key: string, value: unknown): Promise<void> =>
  device.evaluate((entry) => localStorage.setItem(entry.key, entry.text), { key, text: JSON.stringify(value) });

export const accountIdOf = async (device: Device): Promise<string> =>
  ((await (await device.request.get('/api/auth/me')).json()) as { user: { userId: string } }).user.userId;

/** Fills the local storage to its last character. */
export const fillStorage = (device: Device): Promise<void> =>
  device.evaluate(() => {
    let ballast = localStorage.getItem('ballast') ?? '';
    for (let length = 2 ** 23; length >= 1; length /= 2) {
      try {
        const heavier = ballast + 'x'.repeat(length);
        localStorage.setItem('ballast', heavier);
        ballast = heavier;
      } catch {
        // Half as much may still fit.
      }
    }
  });
