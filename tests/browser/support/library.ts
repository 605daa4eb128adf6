// What the journeys through the library share.

import type { Device } from './harness';

export const CATALOGUE = '/api/v3/catalog';

export const searchField = (device: Device) => device.getByRole('searchbox');

export const cardIds = (device: Device): Promise<(string | undefined)[]> =>
  device.$$eval('[data-content-id]', (cards) => cards.map((card) => card.dataset.contentId));

export const search = async (device: Device, query: string): Promise<void> => {
  await searchField(device).fill(query);
  await searchField(device).press('Enter');
};
