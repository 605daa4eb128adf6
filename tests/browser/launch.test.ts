// The splash from the first paint to the first view: its stages, a slow start, and a failed one.

import type { Route } from 'playwright-core';
import { expect } from 'vitest';
import type { CatalogPayload } from '../../src/catalogue/course';
import { test, type Device } from './support/harness';
import { installIosShell } from './support/ios_shell';
import { CATALOGUE, holdAnswers } from './support/library';
import { storeQueue, stories } from './support/listening';
import { lighthouse } from './support/player';
import { textOf, viewOf, waitForText } from './support/screen';

const BAKERY = '今天的最后一个面包';

/** The page's own section lies on top for as long as it exists. */
const splashLine = (device: Device, line: 'message' | 'detail') =>
  device.locator(`[data-launch-${line}]`).first().innerText();

const retryButton = (device: Device) => device.getByRole('button', { name: '重新连接' });

test('the splash names each stage, and the shell hears when the page is ready', async ({ openDevice, server }) => {
  const session = server.switches.hold('/api/auth/me');
  const configuration = server.switches.hold('/api/support/config');
  const phone = await openDevice({ signedIn: true });
  const shell = await installIosShell(phone);
  await phone.goto('/#about');
  await expect.poll(() => splashLine(phone, 'message')).toBe('正在连接你的学习空间');

  session.release();
  await expect.poll(() => splashLine(phone, 'message')).toBe('正在整理节目与学习进度');

  configuration.release();
  await phone.getByRole('heading', { name: '关于青梧学堂' }).waitFor();
  const stages = (await shell.received('quillonStartup')).filter((stage) => stage !== 'waiting');
  expect(stages).toEqual(['account', 'courses', 'ready']);
  expect(await phone.locator('.v3-launch').count()).toBe(0);
});

test('a slow start says so before it offers anything', async ({ openDevice, server }) => {
  const session = server.switches.hold('/api/auth/me');
  const phone = await openDevice();
  await phone.clock.install({ time: 0 });
  await phone.clock.pauseAt(60_000);
  await phone.goto('/#about');
  await session.arrived;

  await phone.clock.runFor(8000);
  expect(await splashLine(phone, 'detail')).toBe('连接比平时慢一些，请稍候');
  expect(await retryButton(phone).count()).toBe(0);
});

test.for(['support/config', 'courses', 'v3/cloud/scopes', 'v3/catalog'])(
  'three seconds after the account is known the page opens without /api/%s',
  async (name, { openDevice, server }) => {
    const slow = holdAnswers(server, name);
    const phone = await openDevice({ signedIn: true });
    await phone.clock.install({ time: 0 });
    await phone.clock.pauseAt(60_000);
    await phone.goto('/#home');
    await slow.arrived;
    await expect.poll(() => server.switches.requests('/api/v3/learner-profile').length).toBe(1);
    await phone.clock.runFor(3000);
    await viewOf(phone).toBe('home');
    slow.release();
    await phone.clock.resume();
    await phone.getByRole('button', { name: '继续学习' }).waitFor();
  },
);

test.for([
  ['learn', 'courses'],
  ['watch', 'v3/catalog'],
] as const)(
  'an episode opened at #%s is not called gone while /api/%s is slow',
  async ([view, name], { openDevice, server }) => {
    const slow = holdAnswers(server, name);
    const phone = await openDevice({ signedIn: true });
    await phone.clock.install({ time: 0 });
    await phone.clock.pauseAt(60_000);
    await phone.goto(`/#${view}/${lighthouse.id}`);
    await slow.arrived;
    await expect.poll(() => server.switches.requests('/api/v3/learner-profile').length).toBe(1);
    await phone.clock.runFor(5000);
    slow.release();
    await phone.clock.resume();
    await phone.getByRole('heading', { name: '没有守塔人的灯塔' }).first().waitFor();
  },
);

test.for([
  ['home', BAKERY],
  ['my-playlist', '屋顶上的蜜蜂'],
  [`bedtime/${stories.boat}`, '开往柳梢村的慢船'],
  ['course-records', BAKERY],
  ['course-records/playback', BAKERY],
  ['profile', BAKERY],
  ['review', '土星环是什么做的'],
] as const)(
  '#%s waits for a slow catalogue, calls nothing gone, and then names "%s" by itself',
  async ([route, title], { openDevice, server }) => {
    const slow = holdAnswers(server, 'v3/catalog', 'courses');
    const phone = await openDevice({ signedIn: true });
    await storeQueue(phone, ['news-rooftop-bees']);
    await phone.clock.install();
    await phone.clock.pauseAt(Date.now() + 60_000);
    await phone.goto(`/#${route}`);
    await expect.poll(() => server.switches.requests('/api/v3/learner-profile').length).toBe(1);
    await phone.clock.runFor(3000);
    await phone.clock.resume();
    await textOf(phone, '.v3-main').toContain('正在载入节目…');
    expect(await phone.innerText('.v3-main')).not.toMatch(/暂不可|资源库选|浏览资源库|移出|×/);
    expect(await phone.locator('[data-bedtime-action=toggle]:enabled').count(), 'a start that has to fail').toBe(0);

    slow.release();
    await textOf(phone, '.v3-main').toContain(title);
    await textOf(phone, '.v3-main').not.toContain('正在载入节目…');
  },
);

test('after a sign-in the page opens with the catalogue that the server has, while a newer one is slow', async ({
  openDevice,
  server,
}) => {
  const visitors = server.switches.hold('/api/v3/catalog');
  const phone = await openDevice({ signedIn: true });
  await phone.route(/catalog.*refresh=1/, () => {});
  // The opening screen's patience never ends.
  await phone.clock.install({ time: 0 });
  await phone.clock.pauseAt(60_000);
  await phone.goto('/#home');
  await textOf(phone, '.home112-course').toContain(BAKERY);
  visitors.release();
});

test('what there is to review is on its way before the first view, which would else count too little', async ({
  openDevice,
  server,
}) => {
  const profile = server.switches.hold('/api/v3/learner-profile');
  const phone = await openDevice({ signedIn: true });
  await phone.goto('/#words');
  await profile.arrived;
  await expect.poll(() => server.switches.requests(/journal/).length).toBeGreaterThan(0);
  profile.release();
});

test('the address of an episode that only the newest catalogue has leads to it, however late that comes', async ({
  openDevice,
  server,
}) => {
  const withoutLighthouse = (payload: CatalogPayload) => ({
    ...payload,
    courses: payload.courses.filter(({ id }) => id !== lighthouse.id),
  });
  server.switches.change(CATALOGUE, withoutLighthouse, 2);
  const phone = await openDevice({ signedIn: true });
  const newest = new Promise<Route>((arrive) => void phone.route(/catalog.*refresh=1/, arrive));
  await phone.clock.install();
  await phone.goto(`/#watch/${lighthouse.id}`);
  const late = await newest;
  await phone.clock.fastForward(3000);
  await waitForText(phone, '内容暂不可用');
  await late.continue();
  await phone.getByRole('heading', { name: '没有守塔人的灯塔' }).first().waitFor();
});

test.for([
  [`watch/${lighthouse.id}`, '内容暂不可用'],
  ['my-playlist', '暂不可播放'],
  ['course-records/playback', '课程暂不可用'],
] as const)('#%s no longer says "%s" once a catalogue has come', async ([route, untrue], { openDevice, server }) => {
  server.switches.fail('/api/v3/catalog', { times: Infinity });
  const phone = await openDevice({ signedIn: true });
  await phone.goto(`/#${route}`);
  await waitForText(phone, untrue);
  server.switches.reset();
  await phone.evaluate(() => window.dispatchEvent(new Event('online')));
  await expect.poll(() => phone.getByText(untrue).count()).toBe(0);
});

test.for([
  ['/', 'home'],
  ['/#about', 'about'],
] as const)(
  'a failed start at %s stays on the splash, and reconnecting opens the page',
  async ([address, view], { openDevice, server }) => {
    server.switches.fail('/api/auth/me');
    const phone = await openDevice({ signedIn: true });
    const shell = await installIosShell(phone);
    await phone.goto(address);
    await expect.poll(() => splashLine(phone, 'message')).toBe('学习空间暂未打开');
    expect(await splashLine(phone, 'detail')).toContain('本机记录会保留');
    expect((await shell.received('quillonStartup')).pop()).toBe('error');

    await retryButton(phone).click();
    await viewOf(phone).toBe(view);
  },
);

test.for([
  ['does not come', { status: 503, body: '' }],
  ['this browser is too old to read', { body: 'class { #new = 1 }' }],
] as const)('a program that %s leaves a way to try again', async ([, answer], { openDevice, pageErrors }) => {
  const phone = await openDevice();
  await phone.route('**/frontend.js*', (route) => route.fulfill(answer));
  await phone.goto('/#about');
  expect(await splashLine(phone, 'message')).toBe('学习页面暂未打开');
  pageErrors.splice(0);

  await phone.unrouteAll();
  await retryButton(phone).click();
  await phone.getByRole('heading', { name: '关于青梧学堂' }).waitFor();
});

/** To run before the page's scripts: a tap on the library's tab as soon as it is there, before anything is painted. */
const tapAtFirstSight = (): void => {
  new MutationObserver((_, observer) => {
    const tab = document.querySelector<HTMLElement>('.v3-nav [data-route="library"]');
    if (!tab) return;
    observer.disconnect();
    window.addEventListener('hashchange', () =>
      requestAnimationFrame(() => {
        document.body.dataset.styledAtFirstFrame = String(document.querySelector('#qlw-later-styles') !== null);
      }),
    );
    tab.click();
  }).observe(document, { childList: true, subtree: true });
};

test('who leaves home before it has been painted sees the next page with its style', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true, initScript: tapAtFirstSight });
  await phone.goto('/#home');
  await viewOf(phone).toBe('library');
  await expect.poll(() => phone.getAttribute('body', 'data-styled-at-first-frame')).toBe('true');
});

/** To run before the page's scripts. */
const openInBackground = (): void => {
  Object.defineProperty(document, 'hidden', { value: true });
  window.requestAnimationFrame = () => 0;
};

test('a page that opens in the background has all its style before it is looked at', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true, initScript: openInBackground });
  await phone.goto('/#home');
  await phone.locator('#qlw-later-styles').waitFor({ state: 'attached' });
  await viewOf(phone).toBe('home');
});

/** To be evaluated in the page: what is drawn and has another look without the style that comes later. */
const restyledLater = (): string[] => {
  document.head.append(
    Object.assign(document.createElement('style'), { textContent: '* { transition: none !important }' }),
  );
  const later = document.querySelector<HTMLStyleElement>('#qlw-later-styles')!.sheet!;
  const drawn = Array.from(document.querySelectorAll('body *')).filter((part) => part.getClientRects().length > 0);
  const looks = drawn.flatMap((element) => [null, '::before', '::after'].map((part) => [element, part] as const));
  const readLooks = () => looks.map(([element, part]) => getComputedStyle(element, part).cssText);
  const complete = readLooks();
  later.disabled = true;
  const first = readLooks();
  later.disabled = false;
  return looks
    .filter((_, place) => first[place] !== complete[place])
    .map(([element]) => element.outerHTML.slice(0, 100));
};

test.for([
  { view: 'home', signedIn: true },
  { view: 'home', signedIn: false },
  ...['welcome', 'introduction', 'login', 'register', 'forgot'].map((view) => ({ view, signedIn: false })),
])(
  '#$view (signed in: $signedIn) needs none of the style that comes later',
  async ({ view, signedIn }, { openDevice }) => {
    const phone = await openDevice({ signedIn });
    await phone.goto(`/#${view}`);
    await phone.locator('#qlw-later-styles').waitFor({ state: 'attached' });
    await phone.waitForLoadState('networkidle');
    for (const [width, height] of [
      [390, 844],
      [844, 390],
      [1280, 900],
    ] as const) {
      await phone.setViewportSize({ width, height });
      expect(await phone.evaluate(restyledLater)).toEqual([]);
    }
  },
);

test.for(['assessment', 'v3-cloud-workspace', 'v3-account-deletion'])(
  'the page %s says so when its program does not come, and no longer once it has',
  async (page, { openDevice, pageErrors }) => {
    const phone = await openDevice({ signedIn: true });
    await phone.route('**/frontend.js*', (route) => route.fulfill({ status: 503, body: '' }));
    await phone.goto(`/${page}.html`);
    expect(await splashLine(phone, 'message')).toBe('学习页面暂未打开');
    pageErrors.splice(0);

    await phone.unrouteAll();
    await retryButton(phone).click();
    await phone.waitForFunction(() => window.__qlwPackagedFrontend);
    await phone.waitForLoadState();
    expect(await phone.locator('[data-launch-message]').count()).toBe(0);
  },
);

test('the placement page is not blank while its program is on the way', async ({ openDevice }) => {
  const phone = await openDevice();
  await phone.route('**/frontend.js*', () => {});
  await phone.goto('/assessment.html', { waitUntil: 'commit' });
  await phone.getByText('正在打开学习空间').waitFor();
});

test('the opening screen has the saved theme before its program comes', async ({ openDevice }) => {
  const phone = await openDevice({ theme: 'D' });
  await phone.route('**/frontend.js*', () => {});
  await phone.goto('/', { waitUntil: 'commit' });
  await phone.getByText('正在打开学习空间').waitFor();
  expect(await phone.$eval('.v3-launch', (screen) => getComputedStyle(screen).backgroundColor)).toBe('rgb(24, 10, 28)');
});

test('a program that is long in coming can be asked for again, also on a phone held sideways', async ({
  openDevice,
}) => {
  const phone = await openDevice();
  await phone.setViewportSize({ width: 640, height: 360 });
  await phone.clock.install({ time: 0 });
  await phone.route('**/frontend.js*', () => {});
  await phone.goto('/#about', { waitUntil: 'commit' });
  await phone.locator('[data-launch-retry]').waitFor({ state: 'attached' });
  expect(await retryButton(phone).count()).toBe(0);
  await phone.clock.runFor(16_000);
  expect(await splashLine(phone, 'detail')).toBe('仍在连接，可检查网络后重试');
  const { y, height } = (await retryButton(phone).boundingBox())!;
  expect(y + height).toBeLessThan(360);

  await phone.unrouteAll();
  await retryButton(phone).click();
  await phone.getByRole('heading', { name: '关于青梧学堂' }).waitFor();
});
