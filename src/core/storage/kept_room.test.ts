// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { startAppState, state } from '../state';
import { giveUpRoom, keepRoom, storageFullMessage } from './kept_room';

/** `free` characters are left for work and for the kept room together. */
const openDevice = (free: number) => {
  // `text` is the value of the one key. As `free` covers the kept room too, a new text has to fit
  // into `free` alone, and a refused one leaves the old text in place.
  const device = { free, text: '' };
  const storage = {
    getItem: () => device.text || null,
    setItem: (_key: string, text: string) => {
      if (text.length > device.free) throw new Error('full');
      device.text = text;
    },
  } as unknown as Storage;
  const start = () => {
    keepRoom(storage);
    return device.text.length;
  };
  return { device, start, giveUp: () => giveUpRoom(storage) };
};

// New room must fit at twice its length. With 30,000 free, 12,500 fits as 25,000, 15,625 fails as
// 31,250, and 14,062 fits as 28,124; later steps are under 1,500 and add nothing.
test.for([
  ['much', 5_000_000, 50_000],
  ['little', 30_000, 14_062],
  ['no', 10, 0],
] as const)('a device with %s room keeps no more of it than new work may use', ([, free, kept]) => {
  const { device, start, giveUp } = openDevice(free);
  expect([start(), start()]).toEqual([kept, kept]);
  giveUp();
  expect(device.text.length).toBeLessThan(10);
  expect(start()).toBe(kept);
});

test('a full device that has given its room up takes again what was not used, and more once there is more', () => {
  const { device, start, giveUp } = openDevice(5_000_000);
  start();
  device.free = 50_000;
  giveUp();
  // Other data has used 1,000 of the 50,000 characters given up. Room held before needn't fit
  // twice, so nearly 49,000 comes back.
  device.free = 49_000;
  for (const _failure of ['first', 'second', 'third']) {
    expect(start()).toBeGreaterThan(48_990);
    giveUp();
  }
  device.free = 1_000_000;
  expect(start()).toBe(50_000);
});

test.for([
  ['/', 'a', '请到「我的」同步'],
  ['/', '', '学习记录可能无法保存'],
  ['/?v3=0', 'a', '学习记录可能无法保存'],
] as const)('at "%s" the account "%s" is told: %s', ([address, userId, advice]) => {
  history.replaceState(null, '', address);
  startAppState();
  // Set after `startAppState`, which puts the account back to null.
  state.account = userId ? { userId, phone: '' } : null;
  expect(storageFullMessage()).toContain(advice);
});
