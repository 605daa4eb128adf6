// The due review: a round of words, what it says while records are missing, and two devices that disagree.

import { randomUUID } from 'node:crypto';
import { expect } from 'vitest';
import { courseId } from '../../../server/catalogue/courses';
import { playableEpisodes } from '../../../server/catalogue/episodes';
import { sampleClient } from '../../../server/test_client';
import { journalStatusTexts } from '../../../src/accounts/journal/journal_client';
import { wordReviewKey } from '../../../src/accounts/journal/journal_reviews';
import { answered, DAY } from '../../../src/vocabulary/test_words';
import { press } from '../support/accounts';
import { accountIdOf } from '../support/device_storage';
import { test, visit, type Device } from '../support/harness';
import { comesToRest, goTo, lighthouse, mediaTime, pause, playsOn, row, watch } from '../support/player';
import { textOf } from '../support/screen';

/**
 * Serves as the address whose answers are failed or held, and as the stem of `/add` and `/delete`.
 */
const CARDS = '/api/word-cards';
const JOURNAL = '/api/learning/journal';

/**
 * Returns a reader, so that `expect.poll` can ask again while the badge still changes. The text is
 * compared as it stands, because the badge can also show `…`.
 */
const badgeOf = (device: Device) => () => device.innerText('[data-learning-due]');

/** Two words and one sentence are due in the sample account. */
const openReview = async (device: Device, due = '3'): Promise<Device> => {
  // Waits for the badge as well as for the sync line, so a test starts from a known count. Every
  // call therefore also asserts `due`. The device is returned to allow `openReview(await
  // openDevice(…))`.
  await visit(device, 'review');
  await expect.poll(badgeOf(device)).toBe(due);
  await expect.poll(() => device.textContent('.lc-sync')).toContain('已刷新');
  return device;
};

/**
 * `click` takes the first match, so this grades whichever word is at the top now; after a grade
 * that is the next one. The word has to be opened first, since the result button is looked for
 * inside an open `details`.
 */
const gradeFirstWord = async (device: Device, result: 'again' | 'good'): Promise<void> => {
  await device.click('.lc-word summary');
  await device.click(`details[open] [data-review-result=${result}]`);
};

/** The learner turns to the window again, a minute later. */
const comeBack = (device: Device): Promise<void> =>
  device.evaluate(() => {
    // The time is read before `Date.now` is replaced; a replacement that called `Date.now` itself
    // would never end. From then on the page's clock stands still at that later minute.
    const now = Date.now();
    Date.now = () => now + 60_000;
    window.dispatchEvent(new Event('focus'));
  });

test('the next word stands where the graded one was, also when the exchange has ended', async ({
  openDevice,
  server,
}) => {
  const phone = await openReview(await openDevice({ signedIn: true }));
  await press(phone, '开始本轮复习 →');
  const cardTop = async () => (await phone.locator('.lc-word').first().boundingBox())!.y;
  const top = await cardTop();
  // One pixel of tolerance allows for fractional layout positions.
  const hasMoved = async () => Math.abs((await cardTop()) - top) > 1;
  // Held before the grade, so that the position can be measured in between: once while the
  // journal's answer is outstanding, and once after it has arrived and the status has changed.
  const exchange = server.switches.hold(JOURNAL);
  await gradeFirstWord(phone, 'good');
  expect(await hasMoved()).toBe(false);
  exchange.release();
  await expect.poll(() => phone.textContent('[data-journal-status]')).toBe(journalStatusTexts.synced);
  expect(await hasMoved()).toBe(false);
});

test('a graded word leaves the round here and on another device, and the next card stays open', async ({
  openDevice,
  server,
}) => {
  const phone = await openReview(await openDevice({ signedIn: true }));
  await press(phone, '开始本轮复习 →');
  // The order of the terms is kept, because the checks below depend on it: the graded word is
  // `terms[0]` and the one that takes its place is `terms[1]`.
  const terms = await phone.locator('.lc-word h3').allInnerTexts();
  expect(await phone.innerText(':focus h3')).toBe(terms[0]);

  const exchange = server.switches.hold(JOURNAL);
  await gradeFirstWord(phone, 'good');
  // The journal's answer is still held here, so the shorter round, the moved focus, the summary
  // and the badge all come from the device itself.
  expect(await phone.locator('.lc-word h3').allInnerTexts()).toEqual(terms.slice(1));
  expect(await phone.innerText(':focus h3')).toBe(terms[1]);
  expect(await phone.innerText('.lc-summary')).toContain('本次已复习 1 项');
  expect(await badgeOf(phone)()).toBe('2');

  await phone.click('.lc-word summary');
  // This handle stands for one particular element. If the redraw after the exchange replaced the
  // card, the old element would be detached and no longer visible, even if a new one looked the
  // same.
  const answer = await phone.waitForSelector('details[open] [data-review-result]');
  exchange.release();
  await expect.poll(() => phone.textContent('[data-journal-status]')).toBe(journalStatusTexts.synced);
  expect(await answer.isVisible()).toBe(true);
  // Grading goes through the journal and must not make the page read the word cards a second time.
  expect(server.switches.requests(CARDS)).toHaveLength(1);

  // A device opened afterwards knows of the grade only through the server: three were due, one is
  // done, two are left.
  const tablet = await openReview(await openDevice({ signedIn: true }), '2');
  expect(await tablet.innerText('.lc-word h3')).toBe(terms[1]);
});

test('a newly saved word joins the round behind the due ones, uncounted, and once graded leaves it on all devices', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  // `request` shares the cookies of the signed-in device, so the word is saved to the same account
  // without going through a page.
  await phone.request.post(`${CARDS}/add`, { data: { term: 'harbour' } });
  // Opens the round from the start and returns its words in order. Through `openReview` it also
  // asserts that three items are due, on both devices that use it.
  const openRound = async (device: Device) => {
    await press(await openReview(device), '开始本轮复习 →');
    return device.locator('.lc-word h3').allInnerTexts();
  };
  // The first two are the due words, whose names don't matter here. The rest are words that are
  // not due, with the new one at their head.
  const [due, later, ...others] = await openRound(phone);
  expect(others).toEqual(['harbour', 'loaf', 'smooth']);

  // The new word is third in the round, so it is found by its text; `gradeFirstWord` would grade a
  // due one.
  const card = phone.locator('.lc-word', { hasText: 'harbour' });
  await card.locator('summary').click();
  await card.locator('[data-review-result=good]').click();
  await expect.poll(() => phone.textContent('[data-journal-status]')).toBe(journalStatusTexts.synced);
  // The new word was never part of the count, so grading it leaves the badge at 3.
  expect(await badgeOf(phone)()).toBe('3');
  expect(await openRound(await openDevice({ signedIn: true }))).toEqual([due, later, 'loaf', 'smooth']);
});

test('pages that stayed open count what was reviewed on another device', async ({ openDevice }) => {
  // Each view with the element in which it shows the number of due words.
  const pages = { home: '[data-home-review=words]', learning: '.lh-words' };
  const waiting = await Promise.all(
    Object.entries(pages).map(async ([view, words]) => {
      const device = await openDevice({ signedIn: true });
      await visit(device, view);
      // The two pages word the count differently, one with the number in front and one with it
      // behind, so the pattern accepts either form.
      await textOf(device, words).toMatch(/2 个词待复习|待复习\s+2/);
      return { device, words };
    }),
  );
  const phone = await openReview(await openDevice({ signedIn: true }));
  await press(phone, '开始本轮复习 →');
  await gradeFirstWord(phone, 'good');
  // The waiting pages must not look again before the grade has reached the server, or they would
  // read the old count of 2.
  await expect.poll(() => phone.textContent('[data-journal-status]')).toBe(journalStatusTexts.synced);

  for (const { device, words } of waiting) {
    await comeBack(device);
    await textOf(device, words).toMatch(/1 个词待复习|待复习\s+1/);
  }
});

test('the home page, left open, counts a word learned on another device, and keeps its pictures', async ({
  openDevice,
  server,
}) => {
  const laptop = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(laptop, 'home');
  await textOf(laptop, '[data-home-review=words]').toContain('2 个词待复习');
  // The first answers may still draw the page anew.
  await laptop.waitForLoadState('networkidle');
  // A handle on the element itself. Had the update rebuilt this part of the page, the old picture
  // would no longer be connected to the document at the end.
  const picture = await laptop.waitForSelector('.home112-quick img');

  // The second device is a plain client of the server, without a browser; the laptop can learn of
  // its word from the server alone.
  const phone = await sampleClient(server.origin);
  const { card } = (await phone.post('/api/word-cards/add', { term: 'harbour' })).body;
  // An answer given two days ago makes the new word due by now, which takes the count from 2 to 3.
  // A word that was merely saved would not be counted.
  const value = answered({ at: Date.now() - 2 * DAY });
  await phone.post(JOURNAL, { operations: [{ key: wordReviewKey(card), value, base: 0, id: randomUUID() }] });
  await comeBack(laptop);
  await textOf(laptop, '[data-home-review=words]').toContain('3 个词待复习');
  expect(await picture.evaluate(({ isConnected }) => isConnected)).toBe(true);
});

test('a sentence marked in the player waits in the review, until it is understood there', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // Needed twice, because the test leaves the player for the review in between. Sentences are
  // counted from 0, so `1` is the second.
  const selectSecond = async () => {
    await watch(phone);
    await pause(phone);
    await phone.click('[data-v3-practice-select="1"]');
  };
  await selectSecond();
  await phone.click('[data-v3-practice-hard="1"]');
  // The three items of the sample account and the sentence just marked.
  await openReview(phone, '4');
  await press(phone, '开始本轮复习 →');
  // Course and start time together pick out the marked sentence, since the sample account has a
  // due sentence of its own.
  await phone.click(`[data-journal-open][data-course="${lighthouse.id}"][data-start-at="${lighthouse.second.start}"]`);
  await phone.click('.lt-review summary');
  await phone.locator('[data-journal-result="good"]:enabled').waitFor();

  await selectSecond();
  await row(phone, 1).locator('summary').click();
  await phone.click('[data-v3-practice-understood="1"]');
  // The default of three due items is the check here: the understood sentence has left the review
  // again.
  await openReview(phone);
});

test('a sentence of a slow lesson comes up for review, is heard in the player, and graded where it was asked', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone, 'kids-slow-a2-kite');
  await pause(phone);
  await phone.click('[data-v3-practice-select="1"]');
  await phone.click('[data-v3-practice-hard="1"]');
  // The wording is read in the player before leaving it, to be compared later with what the review
  // reveals.
  const sentence = await row(phone, 1).locator('[lang=en]').first().innerText();
  await openReview(phone, '4');
  // Narrows the round to this lesson. Its one sentence is then the whole round, which is why no
  // sentence is left after a single grade.
  await phone.selectOption('[data-learning-review-scope]', 'kids-slow-a2-kite');
  await press(phone, '开始本轮复习 →');
  await press(phone, '回听原句');
  await playsOn(phone);
  await comesToRest(phone);
  await phone.getByRole('button', { name: '返回难句复习' }).first().click();

  await phone.waitForSelector('.is-practice');
  await phone.getByText('揭晓原文').click();
  expect(await phone.innerText('details[open] [lang=en]')).toBe(sentence);
  await phone.click('[data-review-result=good]');
  await textOf(phone, '.lc-summary').toMatch(/0 个难句[^]*本次已复习 1 项/);
});

test('records that could not be loaded never pass for "nothing is due"', async ({ openDevice, server }) => {
  // The two failures differ on purpose: the cards can be read at the second attempt, while the
  // journal fails however often it is asked. The sync below thus ends with half of the records.
  server.switches.fail(CARDS);
  server.switches.fail(JOURNAL, { times: Infinity });
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'review');
  await phone.click('.lc-sync summary');
  await expect.poll(() => phone.innerText('.lc-sync')).toContain('部分内容暂未刷新');
  expect(await phone.innerText('.lc-summary')).toMatch(/复习状态待确认[^]*部分复习内容尚未同步/);
  // An unknown count is shown as `…`; a 0 would claim that nothing is due.
  expect(await badgeOf(phone)()).toBe('…');

  // Holding the answer keeps the sync under way long enough to see its button disabled.
  const cards = server.switches.hold(CARDS);
  await press(phone, '同步学习记录');
  expect(await phone.getByRole('button', { name: '正在同步…' }).isDisabled()).toBe(true);
  cards.release();
  await phone.getByRole('button', { name: '同步学习记录' }).waitFor();
  // The cards have arrived by now, but without the journal the count is still unknown.
  expect(await badgeOf(phone)()).toBe('…');
});

test('of two grades of one word the later stands, and nobody is asked', async ({ openDevice }) => {
  const phone = await openReview(await openDevice({ signedIn: true }));
  // Both devices load the review before either grades, so the phone does not know of the tablet's
  // grade when it gives its own.
  const tablet = await openReview(await openDevice({ signedIn: true }));
  await press(tablet, '练习词卡');
  await gradeFirstWord(tablet, 'good');
  await expect.poll(badgeOf(tablet)).toBe('2');
  await press(phone, '练习词卡');
  // Read before the grade, while the card to be graded is still the first one with a key.
  const key = await phone.getAttribute('[data-review-key]', 'data-review-key');
  await gradeFirstWord(phone, 'again');

  await expect.poll(() => phone.textContent('[data-journal-status]')).toBe(journalStatusTexts.synced);
  expect(await phone.locator('.v3-journal-conflict').count()).toBe(0);
  const reply = await phone.request.get(`${JOURNAL}?account=${await accountIdOf(phone)}`);
  // An interval of 0 belongs to the phone's `again`, the later grade. The value is read from the
  // server, so it shows which grade was kept and not just what the phone displays.
  expect(await reply.json()).toMatchObject({ fields: { [key!]: { value: { interval: 0 } } } });
});

test('word cards that could not be read are asked for again from their archive', async ({ openDevice, server }) => {
  server.switches.fail(CARDS);
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'review');
  await phone.click('#lm-review-word-cards summary');
  await press(phone, '重试同步');
  await expect.poll(() => phone.locator('.vw-card:visible').count()).toBe(6);
});

test('what could not be read without a network is read as soon as there is one', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  server.switches.fail(CARDS, { times: Infinity });
  await visit(phone, 'profile');
  const saved = () => phone.innerText('.v3-personal-stats');
  await expect.poll(saved).toMatch(/—\s+收藏单词/);
  // Makes sure that a request was really made and refused; the dash alone would also show before
  // the page had asked.
  await expect.poll(() => server.switches.requests(CARDS).length).toBeGreaterThan(0);
  server.switches.reset();
  // The last refusal may still be on its way.
  const savedOnline = () => phone.evaluate(() => dispatchEvent(new Event('online'))).then(saved);
  await expect.poll(savedOnline).toMatch(/6\s+收藏单词/);

  // Words that are known are counted also when they cannot be read again.
  server.switches.reset();
  server.switches.fail(CARDS, { times: Infinity });
  await goTo(phone, 'words');
  // The sync is asked for while the cards fail again. The six known words must then stay counted
  // and not fall back to the dash.
  await phone.dispatchEvent('[data-vw=sync]', 'click');
  await expect.poll(() => server.switches.requests(CARDS).length).toBeGreaterThan(0);
  await goTo(phone, 'profile');
  expect(await saved()).toMatch(/6\s+收藏单词/);
});

test('a card whose removal fails stays in the archive', async ({ openDevice, server }) => {
  const phone = await openReview(await openDevice({ signedIn: true }));
  await phone.click('#lm-review-word-cards summary');
  server.switches.fail(`${CARDS}/delete`);
  await phone.click('[data-action=deleteWordCard]');
  // The toast marks the end of the failed removal. Counting earlier could find six cards simply
  // because the answer was not there yet.
  await phone.waitForSelector('.toast');
  expect(await phone.locator('.vw-card').count()).toBe(6);

  await phone.click('[data-action=deleteWordCard]');
  // The failure was used up by the first attempt, so the same button now removes the card.
  await expect.poll(() => phone.locator('.vw-card:visible').count()).toBe(5);
});

test('a card of a slow lesson plays its sentence in the player, which leads back to the open archive', async ({
  openDevice,
}) => {
  // The episode's own id lacks the prefix of `kids-slow-a2-kite`, the id used in the player;
  // `courseId(episode)` supplies the course id for the card.
  const episode = playableEpisodes().find(({ id }) => id === 'slow-a2-kite')!;
  // Index 2 is the third sentence. Text, times and `cueIndex` below have to describe the same
  // sentence.
  const { en: sentence, start, end } = episode.sentences[2]!;
  const phone = await openDevice({ signedIn: true });
  await phone.request.post(`${CARDS}/add`, {
    data: { term: 'kite', sentence, cueIndex: 2, start, end, courseId: courseId(episode) },
  });
  await openReview(phone);
  await phone.click('#lm-review-word-cards summary');
  const card = phone.locator('.vw-card', { hasText: sentence });
  await card.getByRole('button', { name: '播放原句' }).click();
  await playsOn(phone);
  // The position must have reached the sentence, which shows that the player did not begin at the
  // start of the lesson.
  expect(await mediaTime(phone)).toBeGreaterThanOrEqual(start);

  await phone.getByRole('button', { name: '返回单词练习' }).first().click();
  // `waitFor` waits until the card is visible, so a closed archive would fail here.
  await card.waitFor();
});

test('a due sentence that was put aside stays so when the page is drawn again', async ({ openDevice }) => {
  const phone = await openReview(await openDevice({ signedIn: true }));
  await phone.click('[data-journal-open]');
  await phone.click('[data-lesson-close]');
  await phone.evaluate(() => {
    // A `pageshow` with `persisted` set is what a browser sends when it restores a page from its
    // back/forward cache.
    window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }));
    // Lets the page handle the event and finish work already queued before the dialogs are
    // counted; the count is read once, without a poll.
    return new Promise((resolve) => setTimeout(resolve));
  });
  expect(await phone.locator('.lt-dialog').count()).toBe(0);
});
