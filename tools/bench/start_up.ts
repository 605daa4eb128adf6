// From navigation to the first drawn view, on a slow phone and on a slow line. The yardstick is a bare page that loads
// as many bytes of script, makes the same requests all at once, and writes the same style and markup.

import { cpSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import { startServer } from '../../server/start';
import { packScript } from '../build';
import { wait } from '../../src/core/lifetime';
import { createDevice, visit, type Device } from '../devices';
import { inAscii } from '../front_end_script';
import { hideCallersOfRequests, slowProcessor, type Measurement, type Row } from './measurement';
import { median } from './timing';

const rounds = 5;
/** Gives the browser time to store the compiled script. */
const SETTLING = 1000;

interface FirstView {
  time: number;
  requests: string[];
  markup: string;
}

declare global {
  interface Window {
    firstView: Promise<FirstView>;
  }
}

/** Runs in the page. A timer that is set in an animation frame fires when that frame has been drawn. */
const watchForFirstView = (): void => {
  window.firstView = new Promise<void>((resolve) => {
    new MutationObserver((_changes, observer) => {
      if (!document.querySelector('#app .v3-main')) return;
      observer.disconnect();
      requestAnimationFrame(() => setTimeout(resolve));
    }).observe(document, { childList: true, subtree: true });
  }).then(() => ({
    time: performance.now(),
    requests: (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ initiatorType }) => initiatorType === 'fetch')
      .map(({ name }) => name.replace(location.origin, '')),
    markup: document.getElementById('app')?.innerHTML ?? '',
  }));
};

interface Start {
  what: string;
  slowed?: boolean;
  /** Milliseconds that every answer takes longer. */
  latency?: number;
  /** How often the page was loaded before. The second load finds the script in the browser's cache. */
  earlierLoads?: number;
  wantedRatio: number;
}

const starts: Start[] = [
  { what: 'start-up', slowed: true, wantedRatio: 1.5 },
  // This load also stores the compiled script, which all later ones use. Of a bare page there is next to nothing to store.
  { what: 'reload', slowed: true, earlierLoads: 1, wantedRatio: 1.8 },
  { what: 'reload, from the third load on', slowed: true, earlierLoads: 2, wantedRatio: 1.5 },
  { what: 'start-up, 300 ms for each answer', latency: 300, wantedRatio: 1.25 },
];

// The browser's own emulation of a slow line never finishes a load in Chromium 83.
const delayAnswers = (device: Device, latency: number) =>
  device.route('**', (route) => setTimeout(() => void route.continue().catch(() => {}), latency));

const startOnce = async (
  browser: Browser,
  origin: string,
  { slowed, latency, earlierLoads = 0 }: Partial<Start> = {},
) => {
  const device = await createDevice(browser, origin, { signedIn: true, initScript: watchForFirstView });
  await device.addInitScript(hideCallersOfRequests);
  const firstView = () => device.evaluate(() => window.firstView);
  const load = () => (device.url() === 'about:blank' ? device.goto('/#home') : device.reload());
  for (let count = 0; count < earlierLoads; count += 1) {
    await load();
    await firstView();
    await wait(SETTLING);
  }
  if (slowed) await slowProcessor(device);
  if (latency) await delayAnswers(device, latency);
  await load();
  return firstView().finally(() => device.context().close());
};

/** That of all views, although our first one is drawn before the larger part is added. */
const readStyle = async (browser: Browser, origin: string): Promise<string> => {
  const device = await createDevice(browser, origin, { signedIn: true });
  await visit(device, 'library');
  const texts = await device.locator('#qlw-packaged-styles, #qlw-later-styles').allTextContents();
  await device.context().close();
  return texts.join('');
};

/** Our script fills it up as a comment, so that it is as long and packs as well. */
const bareScript = ({ requests, markup }: FirstView, style: string, script: string): string => {
  const work = inAscii(`
    document.head.appendChild(document.createElement('style')).textContent = ${JSON.stringify(style)};
    Promise.all(${JSON.stringify(requests)}.map((address) => fetch(address).then((reply) => reply.text()))).then(() => {
      document.getElementById('app').innerHTML = ${JSON.stringify(markup)};
    });
    //`);
  return work + script.slice(work.length).replace(/[\n\r\u2028\u2029]/g, ' ');
};

export const measureStartUp: Measurement = async ({ browser, origin, webFolder }) => {
  const bareFolder = join(webFolder, 'bare');
  for (const name of ['index.html', 'bridge.js', 'manifest.json', 'assets']) {
    cpSync(join(webFolder, name), join(bareFolder, name), { recursive: true });
  }
  const script = bareScript(
    await startOnce(browser, origin),
    await readStyle(browser, origin),
    readFileSync(join(webFolder, 'frontend.js'), 'utf8'),
  );
  writeFileSync(join(bareFolder, 'frontend.js'), script);
  packScript(bareFolder);

  const bareServer = await startServer({ webFolder: bareFolder });
  const rows: Row[] = [];
  try {
    for (const start of starts) {
      const [ours, bare]: [number[], number[]] = [[], []];
      for (let round = 0; round < rounds; round += 1) {
        ours.push((await startOnce(browser, origin, start)).time);
        bare.push((await startOnce(browser, bareServer.origin, start)).time);
      }
      // The session has to be known before the account's records can be asked for. A third round would be one too many.
      const name = start.latency ? 'bare page and one more round of requests' : 'bare page';
      const against = { name, value: median(bare) + (start.latency ?? 0) };
      rows.push({ ...start, unit: 'ms', ours: median(ours), against });
    }
  } finally {
    await bareServer.close();
  }
  return rows;
};
