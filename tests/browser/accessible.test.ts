// What a screen reader is told of every view, and whether its text can be read, as axe judges it.

import axe from 'axe-core';
import { expect } from 'vitest';
import { test, type Device } from './support/harness';
import { beginWalk, everyRoute } from './support/views';

const faultsOn = async (device: Device): Promise<string[]> => {
  const { violations } = await device.evaluate(async () => {
    const { axe } = window as unknown as { axe: typeof import('axe-core') };
    return axe.run({ resultTypes: ['violations'], rules: { 'label-content-name-mismatch': { enabled: true } } });
  });
  return violations
    .filter(({ impact }) => impact !== 'minor')
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 200)}`));
};

test.for([true, false])(
  'every view can be listened to (signed in: %s)',
  { timeout: 400_000 },
  async (signedIn, { openDevice }) => {
    const phone = await openDevice({ signedIn, browser: "today's Chromium", initScript: axe.source });
    await phone.emulateMedia({ reducedMotion: 'reduce' });
    const show = await beginWalk(phone, '/');
    for (const route of everyRoute) {
      await show(route);
      // A part that still moves into its place may lie on another one for a moment.
      await expect.poll(() => faultsOn(phone), { message: route }).toEqual([]);
    }
  },
);
