// The devices of an account: which ones it knows, and how a new one gets one of the few places.

import type { FastifyRequest } from 'fastify';
import { Refusal } from '../../core/failures';
import { digest } from '../../core/guard';
import { headerText } from '../../core/input';
import type { Store } from '../../core/store';
import type { Account } from '../accounts';

export const deviceLimit = 3;

export interface Device {
  id: string;
  name: string;
}

const decodedName = (request: FastifyRequest) => {
  try {
    return decodeURIComponent(headerText(request, 'x-device-name-encoded'));
  } catch {
    return '';
  }
};

/**
 * With a known device's code, a sign-in needs no SMS. So only a digest of the code is stored and shown to other
 * devices.
 */
export const deviceWithCode = (code: string, name = ''): Device => {
  if (!/^[\w.:-]{1,160}$/.test(code)) throw new Refusal(400, 'DEVICE_ID_REQUIRED', '无法识别这台设备，请刷新后重试。');
  return { id: digest(code), name: name.slice(0, 80) || '未命名设备' };
};

export const requestingDevice = (request: FastifyRequest) =>
  deviceWithCode(headerText(request, 'x-device-id'), decodedName(request) || headerText(request, 'x-device-name'));

/** The device that signed in longest ago comes first. */
const devicesOf = (store: Store, account: Account) =>
  store.all<Device & { signedInAt: number }>(
    'SELECT id, name, signedInAt FROM devices WHERE accountId = ? ORDER BY signedInAt, rowid',
    account.id,
  );

export const knowsDevice = (store: Store, account: Account, device: Device) =>
  account.admitsEveryDevice === 1 || devicesOf(store, account).some(({ id }) => id === device.id);

/** Names the device to replace when all places are taken. Undefined lets the learner choose. */
export type Replacement = (devices: Device[]) => string | undefined;

/** For sign-ins that cannot offer a choice. */
export const replaceOldest: Replacement = (devices) => devices[0]?.id;

/** The sessions and connections of the replaced device are deleted with its row. */
const makeRoom = (store: Store, account: Account, replacement: Replacement) => {
  const devices = devicesOf(store, account);
  if (devices.length < deviceLimit) return;
  if (!store.run('DELETE FROM devices WHERE accountId = ? AND id = ?', account.id, replacement(devices) ?? '')) {
    throw new Refusal(409, 'DEVICE_LIMIT_REACHED', '账号的设备名额已满，请选择一台旧设备退出。', { devices });
  }
};

/** For a device that has passed the check. */
export const admitDevice = (store: Store, account: Account, device: Device, replacement: Replacement) =>
  store.transaction(() => {
    if (!knowsDevice(store, account, device)) makeRoom(store, account, replacement);
    store.run(
      `INSERT INTO devices VALUES (?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET name = excluded.name, signedInAt = excluded.signedInAt`,
      account.id,
      device.id,
      device.name,
      Date.now(),
    );
  });
