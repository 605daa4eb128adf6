// A host may pack no more than the pages and the script. Every screen has to look there as it does anywhere else.

import { expect } from 'vitest';
import type { BrowserName } from '../../tools/browsers';
import { press } from './support/accounts';
import { browserNames, test as base, type Device, visit } from './support/harness';
import { beginWalk, everyRoute } from './support/views';
import { workshop } from './support/word_practice';

/** So that both devices show the same question, and the same moment of a film. */
const standStill = (): void => {
  Math.random = () => 0.5;
  HTMLMediaElement.prototype.play = () => Promise.reject(new DOMException('', 'NotAllowedError'));
};

interface Hosts {
  /** Two devices of one learner. The second one's host answers 404 for all files under assets/. */
  openBoth: (browser: BrowserName) => Promise<[complete: Device, packed: Device]>;
}

const test = base.extend<Hosts>({
  openBoth: async ({ openDevice, pageErrors }, use) => {
    await use(async (browser) => {
      const open = () => openDevice({ browser, signedIn: true, initScript: standStill });
      const [complete, packed] = [await open(), await open()];
      await packed.route(/^http:\/\/[^/]+\/assets\//, (route) => route.fulfill({ status: 404 }));
      return [complete, packed];
    });
    const others = pageErrors.splice(0).filter((error) => !/status of 404 .*\/assets\//.test(error));
    pageErrors.push(...others);
  },
});

/** Every element that takes up room, with its place. */
const layoutOf = (device: Device): Promise<string[]> =>
  device.evaluate(() =>
    Array.from(document.querySelectorAll('body *')).flatMap((element) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      const box = [x, y, width, height].map(Math.round).join(' ');
      return width * height > 0 ? `${element.tagName} ${element.getAttribute('class') ?? ''}: ${box}` : [];
    }),
  );

const looksAlike = ([complete, packed]: [Device, Device], screen: string) =>
  expect
    .poll(
      async () => {
        const [wanted, found] = await Promise.all([complete, packed].map(layoutOf));
        return found!.filter((line, place) => line !== wanted![place]).slice(0, 5);
      },
      { message: screen },
    )
    .toEqual([]);

/** It consists of a document, and the renderer of documents is one of the files that the host lacks. */
const routes = everyRoute.filter((route) => route !== 'manual');

test.for([
  { browser: 'Chromium 83', page: '/' },
  { browser: "today's Chromium", page: '/' },
  { browser: 'Chromium 83', page: '/?v3=0' },
] as const)('every view of $page in $browser', async ({ browser, page }, { openBoth }) => {
  const devices = await openBoth(browser);
  const shows = await Promise.all(devices.map((device) => beginWalk(device, page)));
  for (const route of routes) {
    await Promise.all(shows.map((show) => show(route)));
    await looksAlike(devices, route);
  }
});

test.for(browserNames)('the tour and a set of words in %s', async (browser, { openBoth }) => {
  const devices = await openBoth(browser);
  for (const device of devices) {
    await visit(device, 'words');
    await workshop(device, 'more', 'skills');
    await device.click('[data-mode="meaning"]');
    await device.waitForSelector('.ws-options');
  }
  await looksAlike(devices, 'question');

  for (const device of devices) {
    await visit(device, 'profile');
    await device.click('[data-guide-help-menu] summary');
    await press(device, '功能操作引导');
  }
  await looksAlike(devices, 'directory');
  for (const device of devices) {
    await device.click('[data-guide-topic=start]');
    await device.waitForSelector('.has-spotlight');
  }
  await looksAlike(devices, 'step');
  const [captionOfInstallGuide] = await devices[1].locator('.android-guide-images').allTextContents();
  expect(captionOfInstallGuide).toContain('图片暂时无法显示');
});
