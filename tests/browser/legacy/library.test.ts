// The library of the legacy interface.

import { expect } from 'vitest';
import { press } from '../support/accounts';
import { test, type Device } from '../support/harness';
import { visitLegacy } from '../support/legacy_interface';

/**
 * Returns a function instead of the titles themselves, so that expect.poll can call it again until
 * the cards match. Called at once, as in titles(phone)(), it gives a single snapshot.
 */
const titles = (device: Device) => () => device.locator('.video-card h3').allInnerTexts();

test('a course is found by filters, opened for practice, and the library is met again as it was left', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visitLegacy(phone, 'library');
  await phone.locator('#searchInput').pressSequentially('whales');
  await expect.poll(titles(phone)).toEqual(['鲸为什么歌唱']);

  await phone.click('[data-topic="科学与自然"]');
  await phone.click('.zerin-library-filter > summary');
  await phone.selectOption('[data-library-filter=level]', 'beginner');
  // The chosen topic has nothing at this level, so the message for an empty list shows that both
  // filters work together. The next choice brings cards back.
  await expect.poll(() => phone.innerText('.v3-empty h3')).toBe('换个条件再找找');
  await phone.selectOption('[data-library-filter=level]', 'summit');
  await press(phone, '逐句精听');
  expect(await phone.getAttribute('[aria-label=单排显示课程]', 'aria-pressed')).toBe('true');
  await press(phone, '双排显示课程');
  expect(await phone.getAttribute('.library-course-list', 'data-layout')).toBe('grid');
  // Taken after the last filter and the change of layout, because the list met on the way back is
  // compared with exactly this one.
  const found = await titles(phone)();
  expect(found).toHaveLength(2);

  await phone.evaluate(() => scrollTo(0, 120));
  // The browser limits scrolling to the height of the page, so the place is read back instead of
  // being taken as 120. A place of 0 would make the comparison after going back meaningless.
  const place = await phone.evaluate(() => scrollY);
  expect(place).toBeGreaterThan(0);
  // A dispatched click does not scroll the link into view first, as an ordinary click would. That
  // would move the page away from the place just noted.
  await phone.locator('.v4-course-open', { hasText: '查看课程与练习' }).last().dispatchEvent('click');
  await phone.waitForSelector('[data-lesson-hide]');
  await phone.goBack();
  await expect.poll(titles(phone)).toEqual(found);
  await expect.poll(() => phone.evaluate(() => scrollY)).toBe(place);

  // A reload drops what the page held in memory, so the grid has to come from something that
  // outlasts it.
  await phone.reload();
  await expect.poll(() => phone.getAttribute('.library-course-list', 'data-layout')).toBe('grid');
});

test('a chosen programme is shown from its count on, clear of the header', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await phone.setViewportSize({ width: 390, height: 500 });
  await visitLegacy(phone, 'library');
  await phone.click('.v4-programmes > summary');
  await phone.click('[data-v4-program="新闻英语精听"]');
  const bar = (await phone.locator('.product-results').boundingBox())!;
  const header = (await phone.locator('.web-nav').boundingBox())!;
  // The gap runs from the lower edge of the header to the top of the results. With a header at 0
  // that is 60 high and results at 75, it is 15 and passes; a negative gap would mean that the
  // header covers them.
  expect(bar.y - header.y - header.height).toSatisfy((gap: number) => gap >= 0 && gap < 40);
  expect(await phone.locator('.v4-programmes[open]').count()).toBe(1);
});

test('a course list and a cover that failed can both be loaded again', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visitLegacy(phone, 'library');
  await phone.waitForSelector('.video-card');
  server.switches.fail('/api/courses');
  await phone.reload();
  await expect.poll(() => phone.innerText('.v4-library-head p')).toBe('课程加载失败，学习记录仍保留');

  // Set before the list is asked for again, so that the list arrives but its covers fail.
  await phone.route('**/media/covers/**', (route) => route.abort());
  await press(phone, '重新加载');
  const cover = phone.locator('.thumb').first();
  await phone.waitForSelector('.v4-course-transcript');
  // A redraw by a late answer loads the covers again, too.
  await phone.waitForLoadState('networkidle');
  await cover.getByText('重试封面').waitFor();
  // The routes have to go before the click, or the new try would be aborted as well.
  await phone.unrouteAll();
  await cover.getByText('重试封面').click();
  // An img element exists even when its picture failed. Its naturalWidth stays 0 until a picture
  // has really been loaded.
  await expect
    .poll(() => cover.locator('img').evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0);
  expect(await phone.getAttribute('body', 'data-view')).toBe('library');
});
