// What the journeys through the library share.

import { playableEpisodes } from '../../../server/catalogue/episodes';
import type { RunningServer } from '../../../server/start';
import type { Device } from './harness';

export const CATALOGUE = '/api/v3/catalog';

/** Two of each, since a device that doesn't know its session yet first asks for the catalogue as a visitor. */
export const holdAnswers = (server: RunningServer, ...names: string[]) => {
  const held = [...names, ...names].map((name) => server.switches.hold(`/api/${name}`));
  return { arrived: held[0]!.arrived, release: () => held.forEach(({ release }) => release()) };
};

/** How many episodes of the sample this edition shows. */
export const LIBRARY_SIZE = playableEpisodes().length;

export const RELEASE_DAYS = new Set(playableEpisodes().map(({ daysAgo }) => daysAgo)).size;

export const PODCASTS = playableEpisodes('learn').filter(({ media }) => media === 'audio').length;

/** Asks for more until the library has no more to give. */
export const showAll = async (device: Device): Promise<void> => {
  do await device.click('[data-v3-more]');
  while (await device.isVisible('[data-v3-more]'));
};

export const searchField = (device: Device) => device.getByRole('searchbox');

export const cardIds = (device: Device): Promise<(string | undefined)[]> =>
  device.$$eval('[data-content-id]', (cards) => cards.map((card) => card.dataset.contentId));

export const search = async (device: Device, query: string): Promise<void> => {
  await searchField(device).fill(query);
  await searchField(device).press('Enter');
};
