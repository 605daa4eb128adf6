// The way into the legacy interface for a device that got its session from the harness.

import { visit, type Device } from './harness';

/** The legacy interface asks for the session only where the device remembers one, so the current one comes first. */
export const visitLegacy = async (device: Device, route: string): Promise<void> => {
  await visit(device, 'about');
  await device.goto(`/?v3=0#${route}`);
  await device.waitForSelector('body[data-view]');
};
