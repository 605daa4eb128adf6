// How a new, a weaker or a missing catalogue reaches the library.

import { expect } from 'vitest';
import type { RunningServer } from '../../server/start';
import type { CatalogPayload } from '../../src/catalogue/course';
import { press } from './support/accounts';
import { test, visit, type Device } from './support/harness';
import { cardIds, CATALOGUE, LIBRARY_SIZE, searchField } from './support/library';
import { goTo, playsOn, watch } from './support/player';
import { focusIsOn } from './support/screen';

/**
 * The title on the first card tells which catalogue is on the screen: this one before
 * `renameFirstCourse` has reached the page, `NEW_TITLE` after it.
 */
const FIRST_TITLE = '每层楼都有一片森林';
const NEW_TITLE = '刚刚改过的标题';

const firstTitle = (device: Device) => device.innerText('.v3-course h3');

/**
 * Gives back a polling assertion and not a text, so the matcher called on it has to be awaited.
 */
const statusLine = (device: Device) => expect.poll(() => device.innerText('.library112-catalog span'));

/** Returns when the page has taken the reply in, which it does in the task that reads the reply. */
const refresh = (device: Device) =>
  device.evaluate(
    (address) =>
      new Promise<void>((taken) => {
        // The browser's fetch must be called on the window, hence the bind. The wrapper lets other
        // addresses through and catches one catalogue reply. A request that is rejected never gets
        // as far as `taken`, so a failure has to arrive as a reply for the promise to settle.
        const realFetch = window.fetch.bind(window);
        window.fetch = async (...request) => {
          const reply = await realFetch(...request);
          if (!reply.url.includes(address)) return reply;
          // A body can be read only once. It is read here, and the page gets a `text` that returns
          // the copy, so its own reading no longer waits for the network.
          const body = await reply.text();
          window.fetch = realFetch;
          // A timer starts a new task, which runs after the promise steps in which the page reads
          // the copy.
          setTimeout(taken);
          return Object.assign(reply, { text: async () => body });
        };
        // Sent only after the wrapper is in place, or the request could slip past it.
        window.dispatchEvent(new Event('personal:catalog'));
      }),
    CATALOGUE,
  );

const renameFirstCourse = (server: RunningServer) =>
  server.switches.change<CatalogPayload>(CATALOGUE, (payload) => {
    payload.courses[0]!.titleZh = NEW_TITLE;
    return payload;
  });

type Step = (device: Device) => Promise<unknown>;

/**
 * Leaves the mouse button down on purpose; the matching end step lets it go.
 */
const pressOnHeading: Step = async (device) => {
  await device.hover('.library112-heading h2');
  await device.mouse.down();
};

const toggleThemes: Step = (device) => device.click('.v3-theme-picker > summary');

/**
 * The click closes the menu but can leave the focus on its summary, so the focus is taken away as
 * well.
 */
const leaveThemes: Step = async (device) => {
  await toggleThemes(device);
  await device.locator('.v3-theme-picker > summary').blur();
};

/**
 * Each entry holds a name for the test title, the step that makes the learner busy and the step
 * that ends it.
 */
const occupations: [string, Step, Step][] = [
  ['typing', (device) => searchField(device).pressSequentially('fo'), (device) => searchField(device).blur()],
  ['pressing', pressOnHeading, (device) => device.mouse.up()],
  ['choosing a theme', toggleThemes, leaveThemes],
];

test.for(occupations)('a change waits while the learner is %s', async ([, begin, end], { openDevice, server }) => {
  const desktop = await openDevice({ size: 'desktop', signedIn: true });
  await visit(desktop, 'library');
  await begin(desktop);
  renameFirstCourse(server);
  await refresh(desktop);
  // The old title means something only because `refresh` has waited until the page had the new
  // reply.
  expect(await firstTitle(desktop)).toBe(FIRST_TITLE);
  await end(desktop);
  // No second refresh is asked for, so the new title has to come from the change that was held
  // back.
  await expect.poll(() => firstTitle(desktop)).toBe(NEW_TITLE);
});

test('a change leaves the scroll position and the loaded covers alone', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'library');
  const cover = await phone.waitForSelector('.v3-cover.is-loaded img');
  await phone.evaluate(() => window.scrollTo(0, 900));
  renameFirstCourse(server);
  await refresh(phone);
  await expect.poll(() => firstTitle(phone)).toBe(NEW_TITLE);
  expect(await phone.evaluate(() => window.scrollY)).toBe(900);
  // The handle still points at the image from before the change. Had the redraw replaced it, the
  // old node would be outside `#app` and match nothing.
  expect(await cover.evaluate((image) => image.matches('#app .is-loaded img'))).toBe(true);
});

test('neither a weaker reply nor a failure takes a verified catalogue away', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'library');
  const shown = await cardIds(phone);
  expect(shown).toHaveLength(12);

  server.switches.fail(CATALOGUE);
  await refresh(phone);
  await statusLine(phone).toContain('更新连接暂不可用');
  expect(await cardIds(phone)).toEqual(shown);

  // An empty list that is marked as a snapshot must not replace the cards already shown.
  server.switches.change(CATALOGUE, () => ({ courses: [], events: [], sync: { status: 'snapshot' } }));
  await press(phone, '刷新节目');
  await statusLine(phone).toContain('显示上次确认的目录');
  await focusIsOn(phone, '[data-v3-catalog-refresh]');
  expect(await cardIds(phone)).toEqual(shown);

  // With the reply held back, the disabled button can be observed for as long as the check needs.
  const answer = server.switches.hold(CATALOGUE);
  await press(phone, '刷新节目');
  await expect.poll(() => phone.getByRole('button', { name: '正在更新…' }).isDisabled()).toBe(true);
  await answer.arrived;
  answer.release();
  // A full reply removes the status line together with the button that had the focus, so the focus
  // moves to the heading.
  await expect.poll(() => phone.locator('.library112-catalog').count()).toBe(0);
  await focusIsOn(phone, 'h1');
});

test('a list that the learner asks for is drawn at once, though a film plays on over it', async ({
  openDevice,
  server,
}) => {
  // `Infinity` keeps the weaker status on every reply until the reset below, however often the
  // page asks.
  server.switches.change<object>(CATALOGUE, (reply) => ({ ...reply, sync: { status: 'snapshot' } }), Infinity);
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await goTo(phone, 'library');
  await statusLine(phone).toContain('等待联网核对');
  server.switches.reset();
  renameFirstCourse(server);
  await press(phone, '刷新节目');
  await expect.poll(() => firstTitle(phone)).toBe(NEW_TITLE);
  expect(await phone.locator('.library112-catalog').count()).toBe(0);
  await playsOn(phone);
});

test.for(['重新加载', '刷新节目'])('without a catalogue "%s" gets one', async (way, { openDevice, server }) => {
  server.switches.fail(CATALOGUE, { times: Infinity });
  const phone = await openDevice();
  await visit(phone, 'library');
  await expect.poll(() => phone.innerText('.v3-empty[role="alert"] h2')).toBe('内容暂时无法加载');
  // The server recovers before the press, so the button has a catalogue to fetch.
  server.switches.reset();
  await press(phone, way);
  await expect.poll(() => firstTitle(phone)).toBe(FIRST_TITLE);
});

test('a visitor is told that the list may be short, and offered the way to all of it', async ({
  openDevice,
  server,
}) => {
  // Only the status is changed and the courses stay, which is why the line can name the full
  // `LIBRARY_SIZE`.
  server.switches.change<object>(CATALOGUE, (reply) => ({ ...reply, sync: { status: 'sign-in' } }), Infinity);
  const phone = await openDevice();
  await visit(phone, 'library');
  await statusLine(phone).toBe(`目录暂未完整同步 · 当前显示 ${LIBRARY_SIZE} 期`);
  expect(server.switches.requests(CATALOGUE)[0]?.query).toEqual({ product: 'summit' });
  await press(phone, '恢复课程访问');
  await expect.poll(() => phone.url()).toContain('#login');
});
