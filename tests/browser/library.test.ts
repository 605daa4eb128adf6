// Finding an episode in the library, opening its overview, and coming back.

import { expect } from 'vitest';
import type { CatalogPayload } from '../../src/catalogue/course';
import { press } from './support/accounts';
import { installAndroidHost } from './support/android_host';
import { browserNames, test, visit, type Device } from './support/harness';
import {
  cardIds,
  CATALOGUE,
  LIBRARY_SIZE,
  PODCASTS,
  RELEASE_DAYS,
  search,
  searchField,
  showAll,
} from './support/library';
import { countOf } from './support/screen';

/**
 * Returns the poll rather than the ids, so the matcher that follows is tried again until the
 * redrawn list agrees or the time is up.
 */
const cards = (device: Device) => expect.poll(() => cardIds(device));

/**
 * Follows the focus by the text of the element that has it. It polls because a redraw may set the
 * focus a little later than the click.
 */
const focusedText = (device: Device) => expect.poll(() => device.evaluate(() => document.activeElement?.textContent));

/**
 * The same click on the summary opens the filters and closes them, so callers have to know in
 * which state they are.
 */
const toggleFilters = (device: Device) => device.click('.v3-browse-filters > summary');

test('a tap beside a short name above the results still chooses it', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'library');
  // The position counts from the upper left corner of the button, so -8 lies eight pixels to the
  // left of its box. The area that takes the tap has to be wider than the visible name.
  await phone.click('[data-library-layout="list"]', { position: { x: -8, y: 20 } });
  await countOf(phone, '[data-library-layout="list"][aria-pressed="true"]').toBe(1);
});

test('the timeline pages by days, and a day opens with everything that it has counted', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'library');
  await countOf(phone, '.library112-day').toBe(6);
  await showAll(phone);
  // After all pages have been asked for, the number of days must equal the number of release days
  // in the catalogue.
  await countOf(phone, '.library112-day').toBe(RELEASE_DAYS);

  await search(phone, 'lighthouse');
  await cards(phone).toEqual(['story-last-keeper']);
  // The search leaves one card, yet the header still counts the two episodes of the day. Opening
  // the day therefore has to show both.
  expect(await phone.innerText('.library112-day > header span')).toBe('当日更新 2 期');
  await phone.click('[data-v3-day-open]');
  await cards(phone).toEqual(['bcn-magazine-issue-7', 'story-last-keeper']);
  // Opening the day gives the search up. Otherwise the field would claim a filter that the two
  // cards do not obey.
  expect(await searchField(phone).inputValue()).toBe('');
  await focusedText(phone).toBe('‹ 返回时间线');
  await press(phone, '‹ 返回时间线');
  await focusedText(phone).toBe('时间线');
  // The way back keeps the days that had been unfolded before, instead of starting again with the
  // first six.
  await countOf(phone, '.library112-day').toBe(RELEASE_DAYS);
});

test('list and grid page by cards, can be sorted, and the layout is remembered', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'library');
  await press(phone, '单排');
  await countOf(phone, '[data-layout="list"] .v3-course').toBe(12);
  await showAll(phone);
  await countOf(phone, '.v3-course').toBe(LIBRARY_SIZE);

  await toggleFilters(phone);
  await phone.getByLabel('内容排序').selectOption('title');
  // Takes the last id, which pop removes from a fresh array at each try. The whole library has
  // been unfolded before, so this is the end of the sorted list.
  await expect.poll(async () => (await cardIds(phone)).pop()).toBe('science-why-whales-sing');
  // Sorting leaves the filters open for further choices; a click elsewhere on the page closes
  // them.
  await countOf(phone, '.v3-browse-filters[open]').toBe(1);
  await phone.click('.v3-page-title');
  await countOf(phone, '.v3-browse-filters[open]').toBe(0);

  await press(phone, '双排');
  await phone.reload();
  // The layout outlasts the reload, but the unfolded pages do not: the list is back at its first
  // twelve cards.
  await countOf(phone, '[data-discovery-view] > [data-layout="grid"] .v3-course').toBe(12);
});

test('the keyboard goes on with the first card of those that it has asked for', async ({ openDevice }) => {
  const desktop = await openDevice({ size: 'desktop' });
  await visit(desktop, 'library');
  await press(desktop, '单排');
  await desktop.focus('[data-v3-more]');
  await desktop.keyboard.press('Enter');
  // Twelve cards were there before, and nth-child counts from 1, so the thirteenth is the first
  // new one. Without this, a keyboard user would have to pass the old cards again.
  await countOf(desktop, '.v3-course:nth-child(13) .v3-cover:focus').toBe(1);
});

test('the keyboard goes on with the chosen group when a filter has gone with its button', async ({ openDevice }) => {
  const desktop = await openDevice({ size: 'desktop' });
  await visit(desktop, 'library');
  await search(desktop, 'lighthouse');
  // This button disappears together with the filter that it removes. The focus would be lost with
  // it if the page did not move it to the chosen group.
  await desktop.press('[aria-label="移除筛选：lighthouse"]', 'Enter');
  await focusedText(desktop).toContain('全部');
  await desktop.press(`[aria-label="播客听力，${PODCASTS} 期"]`, 'Enter');
  await desktop.press('[data-v3-clear-filters]', 'Enter');
  await focusedText(desktop).toContain('全部');
});

test.for(browserNames)('searching in Chinese and in mistyped English, in %s', async (browser, { openDevice }) => {
  const phone = await openDevice({ browser });
  await visit(phone, 'library');
  await search(phone, '蜜蜂');
  await cards(phone).toEqual(['news-rooftop-bees']);
  await search(phone, 'Lighthuse keeper');
  await cards(phone).toEqual(['story-last-keeper']);
  // The button carries the words as they were typed, with the mistake, and not the spelling that
  // was found.
  await press(phone, '移除筛选：Lighthuse keeper');
  await countOf(phone, '.library112-day').toBe(6);
  expect(await searchField(phone).inputValue()).toBe('');

  // The query contains markup that would break out of an attribute if it were inserted as it is.
  // The message for no result and a working reset show that the page has stayed whole.
  await search(phone, '"><img src=x> 没有这个');
  await phone.getByText('没有找到匹配内容').waitFor();
  await press(phone, '清除筛选');
  await countOf(phone, '.library112-day').toBe(6);
});

/** Only today's Chromium can be made to act as an input method. */
const beginComposition = async (device: Device, text: string) => {
  // A session of the DevTools protocol can set text that is still being composed. The selection is
  // set to the end of the text, where the cursor of an input method would stand.
  const session = await device.context().newCDPSession(device);
  await session.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
};

test.for(browserNames)('typing outlasts a redraw and a trip elsewhere, in %s', async (browser, { openDevice }) => {
  const phone = await openDevice({ browser });
  await visit(phone, 'library');
  await searchField(phone).pressSequentially('whales ');
  // Chromium 83 goes without the composition, but the rest of the test runs in it just the same.
  if (browser !== 'Chromium 83') await beginComposition(phone, 'jing');
  await countOf(phone, '.library112-day').toBe(6);

  // Browsers send pageshow with persisted set when they bring a page back from their cache. Sent
  // by hand, it makes the library refresh in the middle of the typing.
  await phone.evaluate(() => window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })));
  await countOf(phone, '.library112-active').toBe(1);
  // The inserted text replaces what was being composed. The field must hold "whales 鲸" with no
  // rest of "jing", which it would not if the redraw had ended the composition early.
  await phone.keyboard.insertText('鲸');
  await expect.poll(() => searchField(phone).inputValue()).toBe('whales 鲸');

  await press(phone, '今天');
  await countOf(phone, '.v3-discovery-panel').toBe(0);
  await phone.click('.v3-nav [data-route="library"]');
  // The way back shows the one card that fits, without any new typing, so the query has outlasted
  // the trip.
  await cards(phone).toEqual(['science-why-whales-sing']);
});

test('groups, programmes and levels narrow the list, and "重置" widens it again', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'library');
  await press(phone, '单排');
  await press(phone, `播客听力，${PODCASTS} 期`);
  await countOf(phone, '.v3-course').toBe(PODCASTS);
  await focusedText(phone).toContain('播客听力');
  // The row of groups is wider than the phone. A scroll position above 0 shows that it has moved
  // towards the chosen group and was not put back to its start by the redraw.
  expect(await phone.$eval('.library112-groups', (row) => row.scrollLeft)).toBeGreaterThan(0);
  // The number in the name is the count of episodes, and the one card below agrees with it.
  await press(phone, '六分钟话题英语 1');
  await cards(phone).toEqual(['topic-short-nap']);
  // The backslash is doubled because the pattern is built from a string, which the constant in it
  // requires.
  expect(await phone.textContent('.library112-count')).toMatch(new RegExp(`1 期\\s+· 全库 ${LIBRARY_SIZE} 期`));

  await toggleFilters(phone);
  await phone.click('.library112-choice > summary');
  await press(phone, '基础进阶');
  // The programme had left topic-short-nap alone, which is not among these two. The level thus
  // takes the place of the programme instead of narrowing it further.
  await cards(phone).toEqual(['daily-share-an-umbrella', 'daily-at-the-bakery']);
  // Choosing a level closes the filters, so the results are free to see.
  await countOf(phone, '.v3-browse-filters[open]').toBe(0);

  await press(phone, '重置全部筛选');
  // Twelve cards, not days, show that the reset clears the filters but keeps the single-column
  // layout.
  await countOf(phone, '.v3-course').toBe(12);
  await phone.click('[data-v3-programs-more]');
  await countOf(phone, '[aria-label="栏目选择"][data-expanded="true"]').toBe(1);
});

test('the calendar chooses a day, and another month gives the choice up', async ({ openDevice }) => {
  const desktop = await openDevice({ size: 'desktop' });
  await visit(desktop, 'library');
  await toggleFilters(desktop);
  await desktop.getByText('更新日历').click();
  await countOf(desktop, '[aria-label="本周日期"] button').toBe(7);
  await desktop.click('[aria-current="date"]');
  // The button marked as the current date stands for today, and today's release in the catalogue
  // has these two episodes.
  await cards(desktop).toEqual(['bcn-magazine-issue-7', 'story-last-keeper']);

  await press(desktop, '展开月历');
  await desktop.getByLabel('查看月份').fill('2024-02');
  // The chosen day is not in the new month, so the choice is dropped and the timeline shows its
  // first six days again.
  await countOf(desktop, '.library112-day').toBe(6);
  // The redraw must leave the focus in the field for the month, so that the keyboard can go on
  // from there.
  await countOf(desktop, '[data-v3-month]:focus').toBe(1);
  // 2024 is a leap year, so the calendar has to offer the 29th. Nothing was released on it, and
  // the empty list shows that the day really is applied.
  await desktop.click('[data-v3-date="2024-02-29"]');
  await cards(desktop).toEqual([]);
  await press(desktop, '全部日期');
  await countOf(desktop, '.library112-day').toBe(6);
});

test('"未学习" hides what the account has begun', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'library');
  await press(phone, '单排');
  await showAll(phone);
  await countOf(phone, '.v3-course').toBe(LIBRARY_SIZE);
  // Keeps the order as well as the ids, because the list must be the same again once the filter is
  // taken off.
  const all = await cardIds(phone);
  const { progress } = (await (await phone.request.get('/api/auth/me')).json()) as { progress: object };
  const begun = Object.keys(progress);
  // If the account had begun nothing, the filter would have nothing to hide and the comparison
  // below would pass without testing it.
  expect(begun).not.toEqual([]);

  await press(phone, '未学习');
  // The expected list is worked out from the server's own progress, whose keys are course ids. The
  // fallback to an empty string covers a card without an id.
  await cards(phone).toEqual(all.filter((id) => !begun.includes(id ?? '')));
  // The name of the button gains a tick while the filter is on, so this press finds the active one
  // and switches it off.
  await press(phone, '✓ 未学习');
  await cards(phone).toEqual(all);
});

test.for(browserNames)('an overview, and back to the same place, in %s', async (browser, { openDevice }) => {
  const phone = await openDevice({ browser, signedIn: true });
  const scrolled = () => phone.evaluate(() => window.scrollY);
  await visit(phone, 'library');
  const cover = phone.getByRole('button', { name: '进入本期学习：土星环是什么做的' });

  // Runs the same trip twice, once with the page's own button and once with the browser's way
  // back. Both have to restore the place.
  for (const goBack of [() => press(phone, '返回资源库'), () => phone.goBack()]) {
    await cover.evaluate((element) => element.scrollIntoView({ block: 'center' }));
    const place = await scrolled();
    // The place must be far down the page, so that a return to the top could not be mistaken for
    // the right one.
    expect(place).toBeGreaterThan(1000);
    await cover.click();
    await expect.poll(() => phone.innerText('h1')).toBe('土星环是什么做的');
    await countOf(phone, '[data-study-overview] .v3-cover.is-loaded').toBe(1);
    // The overview starts at its top and does not take over the place from the library.
    expect(await scrolled()).toBe(0);
    await goBack();
    // Polls, because the list has to be drawn again before the page is high enough to scroll
    // there.
    await expect.poll(scrolled).toBe(place);
  }

  await cover.click();
  await phone.click('[data-study-entry="watch"]');
  await expect.poll(() => phone.url()).toContain('#watch/science-saturn-rings');
});

test('in the Android app a title opens a preview, which gives the focus back or leads on', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // The host is installed before the visit, so that the page finds it from its start on.
  await installAndroidHost(phone);
  await visit(phone, 'library');
  await press(phone, '屋顶上的蜜蜂');
  await expect.poll(() => phone.getByRole('dialog').innerText()).toContain('新闻英语精听 · 约 1 分钟');
  await press(phone, '关闭节目介绍');
  await countOf(phone, '.v3-course-preview-dialog').toBe(0);
  // Closing the preview hands the focus back to the title that opened it, so the keyboard does not
  // lose its place in the list.
  await focusedText(phone).toBe('屋顶上的蜜蜂');

  await press(phone, '屋顶上的蜜蜂');
  await press(phone, '进入本期学习 →');
  await expect.poll(() => phone.innerText('h1')).toBe('屋顶上的蜜蜂');
  // Going on must remove the preview as well, or it would lie over the overview that it leads to.
  await countOf(phone, '.v3-course-preview-dialog').toBe(0);
});

test('a long introduction leaves the way on in reach, also on a phone held sideways', async ({
  openDevice,
  server,
}) => {
  server.switches.change<CatalogPayload>(
    CATALOGUE,
    (payload) => {
      // The phrase has 6 characters, so each description grows to 600, far more than a screen 360
      // pixels high can show beside the rest.
      for (const course of payload.courses) course.description = '很长的介绍。'.repeat(100);
      return payload;
    },
    Infinity,
  );
  const phone = await openDevice();
  await phone.setViewportSize({ width: 740, height: 360 });
  await installAndroidHost(phone);
  await visit(phone, 'library');
  await press(phone, '屋顶上的蜜蜂');
  const end = (selector: string) => phone.$eval(selector, (element) => element.getBoundingClientRect().bottom);
  // Both values are lower edges measured from the top of the window. The button has to end above
  // the end of the dialog, which it would not if the long text pushed it down.
  expect(await end('.v3-course-preview-continue')).toBeLessThan(await end('.v3-course-preview-dialog'));
});

test('a failed cover leaves a card that works, and a redraw tries it again', async ({ openDevice, server }) => {
  // The failure has no limit of times, so the covers of the overview and of the redrawn list fail
  // too, until the switches are reset.
  server.switches.fail('/api/v3/cover', { times: Infinity });
  const phone = await openDevice({ signedIn: true });
  // A locator is resolved anew at each use. It can be made before the visit and still finds the
  // first cover after a redraw.
  const cover = phone.locator('.v3-cover').first();
  await visit(phone, 'library');
  await expect.poll(() => cover.innerText()).toBe('封面暂缺');
  await cover.click();
  await expect.poll(() => phone.innerText('[data-study-overview] .v3-cover')).toBe('封面暂缺');
  await phone.goBack();
  // The way back draws the cards again while the failure still lasts, so the replacement text must
  // appear once more.
  await expect.poll(() => phone.locator('.v3-course .v3-cover').first().innerText()).toBe('封面暂缺');

  server.switches.reset();
  await press(phone, '时间线');
  // Compares the whole class, so the cover must be loaded and no mark of the earlier failure may
  // be left on it.
  await expect.poll(() => cover.getAttribute('class')).toBe('v3-cover is-loaded');
});

test("old links lead into the library: the magazines' to their group, another edition's to the start", async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'content/kids-song-rain-drum');
  // A link to content of another edition has no overview to open here, so it ends at the plain
  // timeline with its first six days.
  await countOf(phone, '.library112-day').toBe(6);
  await visit(phone, 'magazines');
  await cards(phone).toEqual(['bcn-magazine-issue-7', 'bcn-magazine-issue-6']);

  await press(phone, '美剧学英语，1 期');
  await cards(phone).toEqual(['drama-locked-out']);
  await phone.click('.v3-course .v3-cover');
  await countOf(phone, '[data-study-overview]').toBe(1);
  await phone.goBack();
  // The step back returns to the chosen group, not to the whole library.
  await cards(phone).toEqual(['drama-locked-out']);
});

test('a chosen group is brought into view, and the open filters cover no result', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'library');
  // A dispatched click does not make Playwright scroll the button into view. Whatever brings the
  // last group onto the screen is therefore the page itself.
  await phone.locator('[data-v3-group]').last().dispatchEvent('click');
  const chosen = (await phone.locator('[data-v3-group][aria-pressed=true]').boundingBox())!;
  // The right edge must lie within the window: a button at 290 that is 80 wide ends at 370 and
  // fits a width of 390, but at 330 it would end at 410 and be cut off.
  expect(chosen.x + chosen.width).toBeLessThanOrEqual(phone.viewportSize()!.width);

  await phone.click('.v3-browse-filters > summary');
  const panel = (await phone.locator('.library112-tools').boundingBox())!;
  // The open panel has to end where the row of groups begins, or above it. As the results come
  // after that row, they stay uncovered too.
  expect(panel.y + panel.height).toBeLessThanOrEqual((await phone.locator('.library112-groups').boundingBox())!.y);
});
