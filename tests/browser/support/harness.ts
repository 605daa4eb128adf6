// The `test` of the browser tests. Each test has a fresh server with the sample account, and opens devices on it:
//
//   import { expect } from 'vitest';
//   import { browserNames, test, visit } from './support/harness';
//
//   test('a failed catalogue can be loaded again', async ({ openDevice, server }) => {
//     server.switches.fail('/api/v3/catalog');
//     const phone = await openDevice({ signedIn: true, theme: 'D' }); // A Playwright page, in Chromium 83.
//     await visit(phone, 'library');
//     await phone.getByRole('button', { name: '重试' }).click();
//     await expect.poll(() => phone.innerText('h1')).toBe('发现');
//   });
//
//   test.for(browserNames)('a main journey in %s', async (browser, { openDevice }) => {
//     const phone = await openDevice({ browser });
//   });
//
// An uncaught error, an unhandled rejection or a console error on any page fails the test.
// `pageErrors.splice(0)` takes out those that a test provokes. For the Android shell see android_host.ts.

import type { Browser, BrowserContext, ConsoleMessage } from 'playwright-core';
import { test as base, expect, inject } from 'vitest';
import { startServer, type RunningServer } from '../../../server/start';
import { launchBrowser, type BrowserName } from '../../../tools/browsers';
import { createDevice, type Device, type DeviceOptions } from '../../../tools/devices';

export { browserNames } from '../../../tools/browsers';
export { signIn, visit, type Device } from '../../../tools/devices';

interface Fixtures {
  /** A WAV that the microphone plays, in place of its beeps. */
  microphoneFile: string | undefined;
  browserNamed: (name: BrowserName) => Promise<Browser>;
  /** Off but for the tour's own tests. */
  showsTour: boolean;
  server: RunningServer;
  pageErrors: string[];
  openDevice: (options?: DeviceOptions & { browser?: BrowserName }) => Promise<Device>;
}

/** The browser's own note on a refusal of the API or on a lost connection. A missing file does count as an error. */
const isNetworkNote = (message: ConsoleMessage): boolean =>
  message.text().startsWith('Failed to load resource') &&
  (message.location().url.includes('/api/') || message.text().includes('net::'));

const collectErrors = (context: BrowserContext, errors: string[]): void => {
  context.on('weberror', (failure) => errors.push(failure.error().stack || failure.error().message));
  context.on('console', (message) => {
    if (message.type() !== 'error' || isNetworkNote(message)) return;
    errors.push(`${message.text()} (${message.location().url})`);
  });
};

// Vitest reads a fixture's needs from its first parameter, so that has to be a pattern even when it is empty.
/* oxlint-disable no-empty-pattern */
export const test = base.extend<Fixtures>({
  microphoneFile: [undefined, { scope: 'file' }],

  browserNamed: [
    async ({ microphoneFile }, use) => {
      const launched: Partial<Record<BrowserName, Promise<Browser>>> = {};
      await use((name) => (launched[name] ??= launchBrowser(name, microphoneFile)));
      for (const browser of Object.values(launched)) await (await browser).close();
    },
    { scope: 'file' },
  ],

  showsTour: false,

  server: async ({ showsTour, task }, use) => {
    const server = await startServer({ webFolder: inject('webFolder'), testing: true, development: true, showsTour });
    const delay = inject('answerDelay');
    // With the test's name, so that a run tries out more than one order of the requests at the start.
    if (delay) server.switches.delayAll({ ...delay, seed: `${delay.seed} ${task.name}` });
    await use(server);
    await server.close();
  },

  pageErrors: async ({}, use) => {
    const errors: string[] = [];
    await use(errors);
    expect.soft(errors, 'errors of the pages').toEqual([]);
  },

  openDevice: async ({ browserNamed, server, pageErrors }, use) => {
    const contexts: BrowserContext[] = [];
    await use(async ({ browser = 'Chromium 83', ...options } = {}) => {
      const device = await createDevice(await browserNamed(browser), server.origin, options);
      contexts.push(device.context());
      collectErrors(device.context(), pageErrors);
      return device;
    });
    await Promise.all(contexts.map((context) => context.close()));
  },
});
