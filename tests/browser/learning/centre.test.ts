// The ways into the learning centre and back to it, and the list of the learner's courses.

import { expect } from 'vitest';
import { press } from '../support/accounts';
import { test, visit, type Device } from '../support/harness';
import { visitLegacy } from '../support/legacy_interface';
import { addProgress, COURSE, minutesAgo } from '../support/records';
import { hashOf } from '../support/screen';

/**
 * The tests narrow the review to this course and expect its id in the hashes `#learn/…` and
 * `#review/…`.
 */
const SATURN = 'science-saturn-rings';

/**
 * Returns a reader, not a number, so `scrollOf(phone)()` measures at the moment of the call.
 * Rounding lets two readings be compared with `toBe` in spite of fractional scroll positions.
 */
const scrollOf = (device: Device) => () => device.evaluate(() => Math.round(window.scrollY));

/**
 * Waits for the text of the sync line first and for a quiet network second. A test that scrolls or
 * measures should start here and not from a bare `visit`.
 */
const openSettled = async (device: Device, route: string): Promise<void> => {
  await visit(device, route);
  await expect.poll(() => device.textContent('.lc-sync')).toContain('已刷新');
  // The last answers redraw the page once more, which undoes a scroll of the same frame.
  await device.waitForLoadState('networkidle');
};

test('a due sentence opens on the learn page, from which the way back and a grade lead to the very place', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await openSettled(phone, 'review');
  await phone.selectOption('[data-learning-review-scope]', SATURN);
  await expect.poll(() => phone.innerText('.lc-summary h2')).toMatch(/^本课 \d\s项待复习/);
  // The choice redraws the summary, and the select must still hold the focus afterwards, or a
  // keyboard user would lose their place.
  expect(await phone.locator('select:focus').count()).toBe(1);
  await press(phone, '开始本轮复习 →');
  await phone.click('.lc-word summary');
  // Centring the button scrolls the page and brings the button into view, so the later click has
  // no need to scroll and `top` stays the position to return to.
  await phone.locator('[data-journal-open]').evaluate((button) => button.scrollIntoView({ block: 'center' }));
  const top = await scrollOf(phone)();
  // At 0 the comparison after the way back would also pass for a page that forgot its position.
  expect(top).toBeGreaterThan(0);

  await phone.click('[data-journal-open]');
  await hashOf(phone).toBe(`#learn/${SATURN}`);
  // A dispatched click skips Playwright's own scrolling and visibility checks, so the test does
  // not move the page itself.
  await phone.locator('[data-learning-return]').first().dispatchEvent('click');
  await phone.waitForSelector('.is-practice .lc-word details[open]');
  await hashOf(phone).toBe(`#review/${SATURN}`);
  expect(await scrollOf(phone)()).toBe(top);

  await phone.click('[data-journal-open]');
  await phone.click('.lt-review summary');
  await phone.click('[data-journal-result=good]');
  // `[^]*` matches any text, line breaks included, so both numbers are checked in one reading: no
  // sentence left, one item done.
  await expect.poll(() => phone.textContent('.is-practice .lc-summary')).toMatch(/0 个难句[^]*本次已复习 1 项/);

  await phone.click('.v3-nav [data-route=learning]');
  await phone.waitForSelector('[data-learning-hub]');
  // Unlike the way back, the navigation bar starts the new page at its top.
  expect(await scrollOf(phone)()).toBe(0);
});

test('the shortcut of the home page begins the round at its sentences', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  await expect.poll(() => phone.textContent('[data-home-review=sentences]')).toContain('1');
  await phone.locator('[data-home-review=sentences]').dispatchEvent('click');
  await phone.waitForSelector('.is-practice');
  // Without a box for the button this yields undefined, which fails the comparison and makes the
  // poll try again. In a viewport 800 high, the sentence must begin above 700.
  const sentenceTop = async () => (await phone.locator('[data-journal-open]').boundingBox())?.y;
  await expect.poll(sentenceTop).toBeLessThan(phone.viewportSize()!.height - 100);
});

test('the courses page shows what another device has played', async ({ openDevice, server }) => {
  addProgress(server, { [COURSE]: { time: 12, duration: 30, updatedAt: minutesAgo(1) } });
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'course-records');
  // `attached` is enough here: the record has to be in the document, but it may sit in a closed
  // disclosure.
  await phone.locator(`[data-learning-record="${COURSE}"]`).getByText('上次播放至 0:12').waitFor({ state: 'attached' });
});

test('an episode that was played to its end leads to the page where it is completed', async ({
  openDevice,
  server,
}) => {
  // Time equals duration, so the episode is played out, yet it is still looked for among the
  // ongoing courses: playing to the end does not complete it.
  addProgress(server, { [COURSE]: { time: 30, duration: 30, updatedAt: minutesAgo(1) } });
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'course-records');
  await phone.click('[data-learning-disclosure=ongoing] summary');
  const record = phone.locator(`[data-learning-disclosure=ongoing] [data-learning-record="${COURSE}"]`);
  await record.getByText('已播完').waitFor();
  await record.getByText('去完成本课').click();
  await phone.locator('.lm-mastery').getByText('100%').waitFor();
});

test('a link to the archive opens it, also after a visit that left it closed', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openSettled(phone, 'review');
  await phone.evaluate(() => (location.hash = 'profile-archive'));
  await phone.locator('[data-product-section=lm-review-pronunciation]').first().dispatchEvent('click');
  // The selector asks for both at once: the section is open and has the focus.
  await phone.waitForSelector('#lm-review-pronunciation[open]:focus .v3-pronunciation-archive');
  expect(await scrollOf(phone)()).toBeGreaterThan(0);
});

test('the course list shows eight more on request, and keeps a course that has left the catalogue', async ({
  openDevice,
  server,
}) => {
  // Seven ids, `a` to `g`, each at 61 seconds, which the list shows as 1:01.
  const gone = Object.fromEntries(Array.from('abcdefg', (id) => [id, { time: 61, updatedAt: '2020-01-01T00:00:00Z' }]));
  server.switches.change<{ progress: object }>('/api/auth/me', (reply) => ({
    ...reply,
    progress: { ...reply.progress, ...gone },
  }));
  const phone = await openDevice({ signedIn: true });
  await openSettled(phone, 'review');
  await phone.click('#lc-tab-courses');
  expect(await phone.innerText('.lc-now')).toMatch(/继续上次的课程[^]*播放至 0:13/);
  await phone.click('[data-learning-disclosure=ongoing] summary');
  const rows = phone.locator('[data-learning-disclosure=ongoing] .lc-row');
  // Twelve courses are ongoing, the seven added ones among them. Eight show at first, and one
  // request brings the remaining four.
  expect(await rows.count()).toBe(8);
  await press(phone, '查看更多课程');
  expect(await rows.count()).toBe(12);
  expect(await phone.innerText('[data-learning-record=g]')).toMatch(/学习记录仍保留[^]*1:01[^]*暂时不能播放/);

  await phone.click(`[data-learning-course-review=${SATURN}]`);
  await hashOf(phone).toBe(`#review/${SATURN}`);
});

test('the legacy interface has both tabs in the frame, by keyboard too, and remembers the last', async ({
  openDevice,
}) => {
  const desk = await openDevice({ signedIn: true, size: 'desktop' });
  await visitLegacy(desk, 'learning');
  await desk.waitForSelector('.lc-now');
  await desk.press('#lc-tab-courses', 'ArrowRight');
  await desk.waitForSelector('#lc-tab-review[aria-selected=true]:focus');
  // The second visit names no tab, so the review can show up here only because the last choice was
  // kept.
  await visitLegacy(desk, 'learning');
  await desk.waitForSelector('[data-journal-review]');
  await desk.press('#lc-tab-review', 'Home');
  await hashOf(desk).toBe('#learning/courses');
});
