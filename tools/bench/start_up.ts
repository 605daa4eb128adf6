// From navigation to the first drawn view, on a slowed processor. The yardstick is a bare page that loads as many
// bytes of script, makes the same requests all at once, and writes the same style and markup.

import { cpSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import { startServer } from '../../server/start';
import { createDevice } from '../devices';
import { slowProcessor, slowdown, type Measurement } from './measurement';
import { median } from './timing';

const rounds = 7;

interface FirstView {
  time: number;
  requests: string[];
  style: string;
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
    style: document.getElementById('qlw-packaged-styles')?.textContent ?? '',
    markup: document.getElementById('app')?.innerHTML ?? '',
  }));
};

const startOnce = async (browser: Browser, origin: string): Promise<FirstView> => {
  const device = await createDevice(browser, origin, { signedIn: true, initScript: watchForFirstView });
  await slowProcessor(device);
  await device.goto('/#home');
  const firstView = await device.evaluate(() => window.firstView);
  await device.context().close();
  return firstView;
};

const bareScript = ({ requests, style, markup }: FirstView, bytes: number): string => {
  const work = `
    document.head.appendChild(document.createElement('style')).textContent = ${JSON.stringify(style)};
    Promise.all(${JSON.stringify(requests)}.map((address) => fetch(address).then((reply) => reply.text()))).then(() => {
      document.getElementById('app').innerHTML = ${JSON.stringify(markup)};
    });
    //`;
  return work + '-'.repeat(Math.max(0, bytes - Buffer.byteLength(work)));
};

export const measureStartUp: Measurement = async ({ browser, origin, webFolder }) => {
  const bareFolder = join(webFolder, 'bare');
  for (const name of ['index.html', 'bridge.js', 'assets']) {
    cpSync(join(webFolder, name), join(bareFolder, name), { recursive: true });
  }
  const bytes = statSync(join(webFolder, 'frontend.js')).size;
  writeFileSync(join(bareFolder, 'frontend.js'), bareScript(await startOnce(browser, origin), bytes));

  const bareServer = await startServer({ webFolder: bareFolder });
  const ours: number[] = [];
  const bare: number[] = [];
  try {
    for (let round = 0; round < rounds; round += 1) {
      ours.push((await startOnce(browser, origin)).time);
      bare.push((await startOnce(browser, bareServer.origin)).time);
    }
  } finally {
    await bareServer.close();
  }
  return [
    {
      what: `start-up, processor ${slowdown} times slower`,
      unit: 'ms',
      ours: median(ours),
      against: { name: 'bare page', value: median(bare) },
      wantedRatio: 1.5,
    },
  ];
};
