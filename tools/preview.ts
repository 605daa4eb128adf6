// The app as it is in the working tree, built and served for as long as a tool needs it.

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import { startServer } from '../server/start';
import { installBrowsers, launchBrowser } from './browsers';
import { build } from './build';

export interface Preview {
  /** Chromium 83. */
  readonly browser: Browser;
  readonly origin: string;
  /**
   * The temporary folder that `build` fills and the server is given; it is deleted when
   * `withPreview` ends.
   */
  readonly webFolder: string;
}

/**
 * The preview is only lent: browser, server and folder are gone once the promise of `use` settles,
 * so `use` must await all its work.
 */
export const withPreview = async (use: (preview: Preview) => Promise<void>): Promise<void> => {
  installBrowsers();
  const webFolder = mkdtempSync(join(tmpdir(), 'front-end-'));
  // Each later resource puts its ending in front once it exists. If the browser fails to launch,
  // the server is closed and then the folder removed.
  const endings: (() => unknown)[] = [() => rmSync(webFolder, { recursive: true, force: true })];
  try {
    await build(webFolder);
    const server = await startServer({ webFolder, development: true });
    endings.unshift(() => server.close());
    const browser = await launchBrowser('Chromium 83');
    endings.unshift(() => browser.close());
    await use({ browser, origin: server.origin, webFolder });
  } finally {
    // Awaiting each ending in turn keeps the order: browser, server, folder.
    for (const end of endings) await end();
  }
};
