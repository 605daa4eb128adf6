// What the tests of the lease and of the player's faults ask of server and page.

import { leaseLog } from '../../../server/source_player/leases';
import type { RunningServer } from '../../../server/start';
import type { Device } from './harness';
import { playsOn, source } from './player';

export const HEARTBEAT_DUE = 10_000;

export const bodies = (server: RunningServer, action: string) =>
  server.switches.requests(source(action)).map(({ body }) => body as Record<string, unknown>);

export const openLeases = (server: RunningServer) => () => leaseLog(server.store).filter(({ stops }) => stops !== 1);

export const errorLine = (device: Device) => () => device.textContent('[data-source-error]');

export const play = async (device: Device, seconds?: number): Promise<void> => {
  await device.click('[data-source-play]');
  await playsOn(device, seconds);
};
