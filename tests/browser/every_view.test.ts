// No dead button and no missing heading: every view of both interfaces, as a visitor and signed in, on the narrowest
// phone that we serve.

import { expect } from 'vitest';
import { wirings } from '../../src/app/wiring/all_folders';
import { test, type Device } from './support/harness';
import { lighthouse } from './support/player';

const views = wirings.flatMap(({ views = {} }) => Object.keys(views));
const commands = wirings.flatMap(({ commands = [] }) => commands.flatMap((table) => Object.keys(table)));
/** Some actions have a click rule of their own. */
const ruled = wirings
  .flatMap(({ clickRules = [] }) =>
    clickRules.flatMap(({ selector }) => (selector.includes('data-action') ? selector : [])),
  )
  .join();

/** The ids with which the views that need one are opened. Nothing is called "gone". */
const routeIds: Record<string, string[]> = {
  content: [lighthouse.id, 'gone'],
  watch: [
    'gone',
    ...['watch', 'understand', 'listen', 'read', 'write', 'think'].map((mode) => `${lighthouse.id}/${mode}`),
  ],
  learn: [lighthouse.id, 'gone'],
  transcript: [lighthouse.id, 'gone'],
  magazine: ['issue-4', 'issue-5', 'gone'],
  'level-route': ['starter', 'gone'],
  path: ['everyday-listening-foundation', 'gone'],
  learning: ['courses', 'review'],
  'course-records': ['', 'playback'],
};

const routes = views.flatMap((view) => routeIds[view]?.map((id) => `${view}/${id}`) ?? view);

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
  const asked = new Set<unknown>();
  phone.on('request', (request) => request.resourceType() !== 'media' && asked.add(request));
  phone.on('requestfinished', (request) => asked.delete(request));
  phone.on('requestfailed', (request) => asked.delete(request));
  phone.on('response', (reply) => reply.status() === 404 && faults.add(`no address ${reply.url()}`));
  await phone.goto(`${page}#about`);
  await phone.waitForSelector('body[data-view=about]');

  for (const route of routes) {
    await phone.evaluate(async (hash) => {
      location.hash = hash;
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    }, route);
    await expect.poll(() => asked.size, { message: route }).toBe(0);
    await expect.poll(() => headings(phone), { message: `headings of ${route}` }).toBe(true);
    for (const fault of await faultsOn(phone)) faults.add(`${route}: ${fault}`);
  }
  expect([...faults]).toEqual([]);
});
