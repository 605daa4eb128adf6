// Steps that the journeys through the tab "我的" share.

import { visit, type Device } from './harness';
import { textOf } from './screen';

export const unfold = (device: Device, label: string): Promise<void> =>
  device.locator('summary', { hasText: label }).click();

/** Waits for the records that come after the first drawing, and with them for the redraw that they bring. */
export const openCentre = async (device: Device): Promise<void> => {
  await visit(device, 'profile');
  await textOf(device, '.v3-personal-stats').not.toContain('—');
  await textOf(device, '[data-cloud-status]').not.toContain('正在读取');
};
