// The learning hub, the routes behind it, and a route's list in the player.

import { expect } from 'vitest';
import type { CatalogPayload } from '../../../src/catalogue/course';
import { press } from '../support/accounts';
import { test, visit, type Device } from '../support/harness';
import { CATALOGUE, holdAnswers } from '../support/library';
import { textOf, viewOf } from '../support/screen';

/**
 * Keeps the order of the page, so comparing two results checks the sequence as well as the
 * membership.
 */
const listedIds = (device: Device) =>
  device.$$eval('[data-route-course]', (buttons) => buttons.map((button) => button.dataset.routeCourse));

/** Gives the first level more courses than one list holds. */
const enlargeCatalogue = (device: Device) =>
  device.route(`**${CATALOGUE}*`, async (route) => {
    // The real answer is fetched and extended, so the rest of the catalogue stays as the server
    // gives it. The 25 copies share everything with the model but id and poster. The handler must
    // be in place before the page is visited.
    const json = (await (await route.fetch()).json()) as CatalogPayload;
    const model = json.courses.find(({ id }) => id === 'daily-at-the-bakery')!;
    for (let copy = 0; copy < 25; copy += 1) json.courses.push({ ...model, id: `copy-${copy}`, poster: '' });
    await route.fulfill({ json });
  });

test('a visitor finds courses on every route, and is asked to sign in for one', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'learning');
  expect(await phone.innerText('[data-playback-resume]')).toContain('登录后查看');
  // Without an account the numbers are unknown, hence dashes and not zeros.
  expect(await phone.locator('.lh-sheet dd').allInnerTexts()).toEqual(['—', '—']);

  const counts: string[] = [];
  for (const overview of ['levels', 'paths']) {
    await phone.click('.v3-nav [data-route=learning]');
    await phone.click(`.lr-entry[data-route=${overview}]`);
    await viewOf(phone).toBe(overview);
    counts.push(...(await phone.locator('.lr-card footer span').allInnerTexts()));
  }
  // Counts the cards of both overviews whose text begins with a digit from 1 to 9; a route with 0
  // courses would drop out and leave fewer than nine.
  expect(counts.filter((count) => /^[1-9]/.test(count))).toHaveLength(9);

  await phone.click('.lr-card [data-course=global-news-ielts-bridge]');
  await phone.click('[data-route-course=news-rooftop-bees]');
  await viewOf(phone).toBe('login');
});

test('a course played from a route has the route above its player, and leads back to it', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'path/news-confidence');
  const listed = await listedIds(phone);
  await phone.click('[data-route-course=news-rooftop-bees]');
  await phone.click('.lr-queue summary');
  expect(await listedIds(phone)).toEqual(listed);
  expect(await phone.innerText('.lr-queue .is-current button')).toContain('当前');

  await phone.click('.lr-queue [data-route-course=news-harbour-lights]');
  // The course id in the selector tells the new player from the previous one, which has a list of
  // the same kind above it.
  await phone.waitForSelector('[data-source-player][data-course-id=news-harbour-lights]');
  await phone.click('.lr-queue summary');
  await press(phone, '返回路线 / 换一组');
  await expect.poll(() => phone.innerText('.lr-intro h1')).toBe('世界新闻与雅思听力桥接');
});

test('an exchanged list outlasts a reload, and with a full storage the visit', async ({ openDevice }) => {
  const phone = await openDevice();
  await enlargeCatalogue(phone);
  await visit(phone, 'level-route/starter');
  const first = await listedIds(phone);
  await phone.click('[data-route-replace]');
  expect(await phone.innerText('.lr-notice')).toContain('已更换未学课程');
  const second = await listedIds(phone);
  // Ten courses again, and not one of them from the first list. This needs the enlarged catalogue.
  expect([second.length, second.filter((id) => first.includes(id))]).toEqual([10, []]);
  await phone.reload();
  await expect.poll(() => listedIds(phone)).toEqual(second);

  // Replaced after the reload, since loading the page again would bring back the real `setItem`.
  await phone.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  await phone.click('[data-route-replace]');
  expect(await phone.innerText('.lr-notice')).toContain('本机暂时无法保存');
  // The second exchange comes round to the first ten. The list has changed on the page although it
  // could not be stored.
  expect(await listedIds(phone)).toEqual(first);
});

test('an unknown route says so and leads to the hub', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // `news-confidence` is the name of a path, so it is unknown as a level.
  await visit(phone, 'level-route/news-confidence');
  await press(phone, '返回学习空间');
  await expect.poll(() => phone.locator('.lh-sheet dd').allInnerTexts()).toEqual(['2', '6']);
});

test.for(['levels', 'level-route/starter', 'paths', 'path/news-confidence'])(
  'a slow catalogue is said to be on its way, and then shown, on %s',
  async (route, { openDevice, server }) => {
    const phone = await openDevice({ signedIn: true });
    // Held before the visit, otherwise the answer could arrive before the loading text is looked
    // for.
    const catalogue = holdAnswers(server, 'v3/catalog');
    await visit(phone, route);
    await textOf(phone, '.v3-main').toContain('正在载入节目');
    catalogue.release();
    // Asks for at least one episode; `0 期` on its own would not match.
    await textOf(phone, '.v3-main').toMatch(/[1-9]\d* 期/);
  },
);
