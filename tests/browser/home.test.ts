/*
 * Opens the home page in the states a learner can meet: new, returning, signed out, cut off from
 * its data or busy with a press. The central question is which episode it offers and at which
 * second that one starts, so `playOn` measures the start from what the player has really played.
 * Progress is also written straight into the server, as another device would leave it, and the
 * page is made to fetch it with an `online` event. The tests with a held mouse button let answers
 * arrive between press and release, where a redraw could swallow the click.
 */
import { expect } from 'vitest';
import { screenSizes } from '../../tools/devices';
import { knownDevice, member, press, registerMember } from './support/accounts';
import { browserNames, signIn, test, visit, type Device } from './support/harness';
import { playLearnPage } from './support/learn';
import { visitLegacy } from './support/legacy_interface';
import { goTo, lighthouse, mediaTime, playsOn } from './support/player';
import { addProgress } from './support/records';
import { hashOf } from './support/screen';

/**
 * Gives back a function so that a poll can read the text again on each try.
 */
const textOf = (device: Device, selector: string) => () => device.innerText(selector);

/** Chromium 83 may play some milliseconds of the beginning before it goes to the place. Those are a stretch of their own. */
const playback = (device: Device) =>
  device.locator('[data-source-video]').evaluate(({ currentTime, played }: HTMLMediaElement) => {
    // The played ranges have no array methods and are read by index, so they are copied into a
    // plain list first.
    const stretches = Array.from({ length: played.length }, (_, index) => ({
      start: played.start(index),
      end: played.end(index),
    }));
    // Picks the stretch around the current time. With 0 to 0.04 and 14 to 16 played and the film
    // at 15, the start is 14. Between stretches, as during a jump, there is none and `startedAt`
    // is undefined.
    const shown = stretches.find(({ start, end }) => start <= currentTime && currentTime <= end);
    return { currentTime, startedAt: shown?.start };
  });

/** Starts the episode unless it has started by itself, and says at which second it did. */
const playOn = async (device: Device): Promise<number> => {
  const media = device.locator('[data-source-video]');
  // Above 1 the player has a picture for its current place. Before that, `paused` would not yet
  // tell whether the film starts by itself.
  await expect.poll(() => media.evaluate(({ readyState }: HTMLMediaElement) => readyState)).toBeGreaterThan(1);
  // The button toggles, so pressing it during playback would stop the film.
  if (await media.evaluate(({ paused }: HTMLMediaElement) => paused)) await device.click('[data-source-play]');
  const secondsPlayed = async () => {
    // Without a stretch the start falls back to the current time, which gives 0 seconds played and
    // lets the poll go on.
    const { currentTime, startedAt = currentTime } = await playback(device);
    return currentTime - startedAt;
  };
  await expect.poll(secondsPlayed).toBeGreaterThan(1);
  return (await playback(device)).startedAt!;
};

test.for(browserNames)('the course of the day goes on where it was left, in %s', async (browser, { openDevice }) => {
  const phone = await openDevice({ browser, signedIn: true });
  await visit(phone, 'home');
  // The saved place is read before anything plays, because playing may move it.
  const { progress } = await (await phone.request.get('/api/auth/me')).json();
  await expect.poll(textOf(phone, '.home112-course')).toMatch(/从上次位置继续\s+今天的最后一个面包/);
  await expect.poll(() => phone.locator('.home112-document').count()).toBe(2);

  await press(phone, '继续学习');
  // With 0 digits the two may differ by less than half a second.
  expect(await playOn(phone)).toBeCloseTo(progress['daily-at-the-bakery'].time, 0);
});

test('a new account starts from nothing, and finds its first episode again', async ({ openDevice, server }) => {
  await registerMember(server, ['Phone']);
  const phone = await openDevice({ storage: knownDevice });
  await signIn(phone, member);
  await visit(phone, 'home');
  await expect.poll(textOf(phone, '[data-editorial-greeting] > p')).toBe('连续学习 0 天 · 本周完成 0 课');
  // The test does not fix which episode a new account gets. It remembers the one offered and
  // expects the same one again.
  const title = await phone.innerText('.home112-course h3');

  await press(phone, '开始学习');
  expect(await playOn(phone)).toBeCloseTo(0, 0);
  // Pauses the film before leaving, so that it is the saved place that brings the episode back and
  // not one still playing.
  await phone.click('[data-source-play]');
  await phone.goBack();
  await expect.poll(textOf(phone, '.home112-course')).toMatch(new RegExp(`从上次位置继续\\s+${title}`));
  await expect.poll(textOf(phone, '[data-editorial-greeting] > p')).toContain('连续学习 1 天');
});

test('the course of the day is the episode that has just played, even while it floats on', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  await goTo(phone, `watch/${lighthouse.id}`);
  await playsOn(phone, 2);
  await goTo(phone, 'home');
  await expect.poll(textOf(phone, '.home112-course')).toMatch(/从上次位置继续[^]*灯塔/);
});

test.for([
  { view: 'home', next: '.home112-course' },
  { view: 'my-plan', next: '.v3-plan-next-episode' },
])('the next episode on $view follows what another device has played since', async (page, { openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, page.view);
  await expect.poll(textOf(phone, page.next)).toContain('今天的最后一个面包');
  const played = { time: 12, duration: 30, updatedAt: new Date().toISOString(), revision: 1 };
  // Goes straight into the server, so the open page knows nothing of it until it asks.
  addProgress(server, { [lighthouse.id]: played });
  await expect
    .poll(async () => {
      // Sent again on each try, because a single event could come while the page is not ready to
      // ask.
      await phone.evaluate(() => window.dispatchEvent(new Event('online')));
      return phone.innerText(page.next);
    })
    .toMatch(/从上次位置继续[^]*灯塔/);
});

test('the large button never leads to the last seconds of a film, even when all were left there', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  const { courses } = await (await phone.request.get('/api/v3/catalog')).json();
  // 31 of 35 seconds leaves the last four. Every course gets the same record, so there is no other
  // episode to turn to and the button has to start one over.
  const played = { time: 31, duration: 35, updatedAt: new Date().toISOString(), revision: 1 };
  addProgress(server, Object.fromEntries(courses.map(({ id }: { id: string }) => [id, played])));
  await visit(phone, 'home');
  await expect.poll(textOf(phone, '.home112-course')).toContain('再练一练这一期');
  await press(phone, '继续练习');
  expect(await playOn(phone)).toBeCloseTo(0, 0);

  const olderHost = await openDevice({ signedIn: true });
  await visitLegacy(olderHost, 'home');
  await press(olderHost, '继续练习');
  await playLearnPage(olderHost);
  // The older interface is held to less: it may start anywhere before second 31.
  expect(await mediaTime(olderHost)).toBeLessThan(played.time);
});

test('a visitor is led from the home page to slow English, and to the sign-in screen', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'home');
  await expect.poll(textOf(phone, '[data-editorial-greeting] > p')).toBe('登录后查看学习进度');
  await phone.click('[data-summit-slow]');
  // Ids that begin with `kids-` show that the list is already narrowed to slow English.
  await expect.poll(() => phone.locator('[data-content-id]').first().getAttribute('data-content-id')).toMatch(/^kids-/);

  await press(phone, '今天');
  await press(phone, '开始测评 ›');
  await press(phone, '登录并建立学习档案');
  await hashOf(phone).toBe('#login');
});

test('when its requests fail the page says so, and the magazine can be asked again', async ({ openDevice, server }) => {
  // The expression covers the sources of the page in one go, and the failure lasts until the
  // reset.
  server.switches.fail(/catalog|magazine|transcripts|learning-paths|word-cards/, { times: Infinity });
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  // The `s` flag lets the dots run across line breaks, so the messages must appear in this order
  // from top to bottom.
  await expect.poll(textOf(phone, '.home112')).toMatch(/外刊内容暂未接通.*节目暂时未能加载.*浏览资源库.*文稿暂未加载/s);

  // Any redraw asks again by itself, but none comes during a press.
  await phone.getByRole('button', { name: '刷新外刊' }).hover();
  await phone.mouse.down();
  server.switches.reset();
  await phone.mouse.up();
  await expect.poll(textOf(phone, '[data-magazine-home]')).toContain('第 007 期');
});

test('a wider window puts the day beside the greeting, and its controls go on working', async ({
  openDevice,
  server,
}) => {
  server.switches.change('/api/support/config', (config: object) => ({ ...config, weather: true }), Infinity);
  const device = await openDevice({ signedIn: true });
  await visit(device, 'home');
  // The left edge tells the layout: below 40 px the day stands under the greeting, beyond half the
  // window beside it.
  const leftEdge = () => device.evaluate(() => document.querySelector('.home112-daily')!.getBoundingClientRect().left);
  await device.click('[data-weather] summary');
  await expect.poll(leftEdge).toBeLessThan(40);

  await device.setViewportSize(screenSizes.desktop);
  await expect.poll(leftEdge).toBeGreaterThan(screenSizes.desktop.width / 2);
  // The weather was opened in the narrow layout and must still be open after the move.
  await expect.poll(() => device.isVisible('[data-weather-city]')).toBe(true);
  await device.click('[data-home-review="words"]');
  await hashOf(device).toBe('#review');
});

test('an answer between press and release costs no click', async ({ openDevice, server }) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  // Held before the visit, so the page is first drawn without the word cards and has a reason to
  // redraw when they come.
  const cards = server.switches.hold('/api/word-cards');
  await visit(desktop, 'home');
  await desktop.hover('.home112-primary');
  await desktop.mouse.down();
  // Waiting starts before the release; otherwise the answer could pass unnoticed.
  const answered = desktop.waitForResponse('/api/word-cards*');
  cards.release();
  await (await answered).finished();
  // Gives the page a frame in which to redraw while the button is still down.
  await desktop.evaluate(() => new Promise((resolve) => requestAnimationFrame(resolve)));
  // The browser sends a click to a button only if press and release both fall on it, so one
  // replaced in between would get none.
  await desktop.mouse.up();
  await hashOf(desktop).toMatch(/^#watch\//);
});

test.for([
  { view: 'home', button: '[data-learning-upgrade-course-id=daily-at-the-bakery]' },
  { view: 'learning', button: '.lh-resume [data-learning-course=daily-at-the-bakery]' },
])(
  'a press on $view opens what was shown, though progress comes before the release',
  async (shown, { openDevice, server }) => {
    const desktop = await openDevice({ signedIn: true, size: 'desktop' });
    await visit(desktop, shown.view);
    await desktop.hover(shown.button);
    await desktop.mouse.down();
    // The lighthouse now has the latest progress and would be the next episode to offer, while the
    // finger is still on the bakery.
    addProgress(server, {
      [lighthouse.id]: { time: 12, duration: 30, updatedAt: new Date().toISOString(), revision: 1 },
    });
    const answered = desktop.waitForResponse('/api/learning/progress*');
    await desktop.evaluate(() => void window.dispatchEvent(new Event('online')));
    await (await answered).finished();
    await desktop.evaluate(() => new Promise((resolve) => requestAnimationFrame(resolve)));
    await desktop.mouse.up();
    // The episode under the pointer at the press wins over the newer one.
    await hashOf(desktop).toBe('#watch/daily-at-the-bakery');
  },
);
