// No dead button and no missing heading: every view of both interfaces, as a visitor and signed in, on the narrowest
// phone that we serve.

import { expect } from 'vitest';
import { wirings } from '../../src/app/wiring/all_folders';
import { test, type Device } from './support/harness';
import { beginWalk, everyRoute, views } from './support/views';

const commands = wirings.flatMap(({ commands = [] }) => commands.flatMap((table) => Object.keys(table)));
/** Some actions have a click rule of their own. */
const ruled = wirings
  .flatMap(({ clickRules = [] }) =>
    clickRules.flatMap(({ selector }) => (selector.includes('data-action') ? selector : [])),
  )
  .join();

const faultsOn = (device: Device): Promise<string[]> =>
  device.evaluate(
    (known) => {
      const valuesOf = (name: string) =>
        Array.from(document.querySelectorAll(`[${name}]`))
          .filter((control) => !control.matches(known.ruled))
          .map((control) => control.getAttribute(name)!.split('/')[0]!);
      const { scrollWidth, clientWidth } = document.documentElement;
      const broken = Array.from(document.images).filter((image) => image.src && image.complete && !image.naturalWidth);
      return [
        ...valuesOf('data-action').flatMap((name) => (known.commands.includes(name) ? [] : `no command ${name}`)),
        ...valuesOf('data-route').flatMap((name) => (known.views.includes(name) ? [] : `no view ${name}`)),
        ...broken.map(({ src }) => `no picture ${src}`),
        ...(scrollWidth > clientWidth ? [`${scrollWidth} px wide`] : []),
      ];
    },
    { views, commands, ruled },
  );

/** Says yes to one `h1` and to levels that are never left out on the way down, and shows any others. */
const headings = async (device: Device): Promise<true | number[]> => {
  const levels = await device.evaluate(() =>
    Array.from(document.querySelectorAll('h1, h2, h3, h4, [role="heading"]'))
      .filter((heading) => heading.getClientRects().length > 0)
      .map((heading) => Number(heading.getAttribute('aria-level') ?? heading.tagName[1])),
  );
  const isWhole = levels.every((level, place) => level <= (levels[place - 1] ?? level) + 1);
  return (isWhole && levels.filter((level) => level === 1).length === 1) || levels;
};

test.for([
  ['/', true],
  ['/', false],
  ['/?v3=0', true],
  ['/?v3=0', false],
] as const)('every view of %s is whole (signed in: %s)', async ([page, signedIn], { openDevice }) => {
  const phone = await openDevice({ signedIn });
  await phone.setViewportSize({ width: 360, height: 740 });
  const faults = new Set<string>();
  phone.on('response', (reply) => reply.status() === 404 && faults.add(`no address ${reply.url()}`));
  const show = await beginWalk(phone, page);

  for (const route of everyRoute) {
    await show(route);
    await expect.poll(() => headings(phone), { message: `headings of ${route}` }).toBe(true);
    for (const fault of await faultsOn(phone)) faults.add(`${route}: ${fault}`);
  }
  expect([...faults]).toEqual([]);
});
