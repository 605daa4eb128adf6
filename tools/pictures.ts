// Takes pictures of screens in Chromium 83, in four sizes and both themes.
// A screen is a hash route of the main page, such as "library", or an address, such as "/assessment.html".
// Its other states come by taps on what has a text, and by requests that fail: `my-playlist --tap 多选`,
// `words --fail '**/api/word-cards'`.

import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { createDevice, screenSizes, visit, type Device } from './devices';
import { withPreview } from './preview';
import { runAsCommand } from './project';

const usage =
  'Usage: npm run pictures -- <screen>... [--signed-in] [--full-page] [--tap <text>]... [--fail <address>]... --out <folder>';

const sizes = Object.keys(screenSizes) as (keyof typeof screenSizes)[];
const themes = ['C', 'D'] as const;

const show = async (device: Device, screen: string): Promise<void> => {
  if (screen.startsWith('/')) await device.goto(screen);
  else await visit(device, screen.replace(/^#/, ''));
  // A screen that plays media never lets the network rest; it is taken as it stands by then.
  await device.waitForLoadState('networkidle', { timeout: 4000 }).catch(() => {});
};

/** Chromium 83 paints only what lies in the window, so the window has to grow. */
const growToPage = async (device: Device, width: number): Promise<void> =>
  device.setViewportSize({ width, height: await device.evaluate(() => document.documentElement.scrollHeight) });

const fileNameOf = (screen: string): string => screen.match(/\w+/g)?.join('-') ?? 'start';

await runAsCommand(import.meta.url, async () => {
  const { values, positionals: screens } = parseArgs({
    allowPositionals: true,
    options: {
      out: { type: 'string' },
      'signed-in': { type: 'boolean' },
      'full-page': { type: 'boolean' },
      tap: { type: 'string', multiple: true, default: [] },
      fail: { type: 'string', multiple: true, default: [] },
    },
  });
  const { out, 'signed-in': signedIn, 'full-page': fullPage, tap, fail } = values;
  if (!out || screens.length === 0) throw new Error(usage);

  await withPreview(async ({ browser, origin }) => {
    for (const screen of screens) {
      const shots = sizes.flatMap((size) =>
        themes.map(async (theme) => {
          const device = await createDevice(browser, origin, { size, theme, signedIn });
          device.on('pageerror', (error) => console.error(`${screen}: ${error.stack}`));
          for (const address of fail) await device.route(address, (route) => route.fulfill({ status: 503 }));
          await show(device, screen);
          for (const text of tap) await device.click(`text="${text}"`);
          if (fullPage) await growToPage(device, screenSizes[size].width);
          const path = join(out, `${fileNameOf(screen)}-${size}-${theme}.png`);
          await device.screenshot({ path });
          await device.context().close();
          console.log(path);
        }),
      );
      await Promise.all(shots);
    }
  });
});
