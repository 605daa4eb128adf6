/*
 * Drives the first-login tour as it lies over the running app: opened by topic from the profile
 * page, replayed by its link, or reached from the inbox. The tests go through steps with `goOn`,
 * check the current one with `expectStep`, and switch to a trial with 我来操作, during which the app
 * below can be used. What the tour points at is judged by geometry, from the element found under
 * the middle of the spotlight. Other tests turn or shrink the screen, go back through the history,
 * and watch what is spoken and what the server is asked.
 */
import { expect } from 'vitest';
import { postNotice } from '../../../server/onboarding/help_desk';
import { firstLoginTourReplayLink } from '../../../src/onboarding/tour/addresses';
import { press } from '../support/accounts';
import { browserNames, test, visit, type Device } from '../support/harness';
import { openAtRow } from '../support/player';
import { pageIsOnTop, viewOf } from '../support/screen';
import { expectStep, goOn, noteSpeech, registerOn } from '../support/tour';
import { workshop } from '../support/word_practice';

/**
 * Comes in through the profile page's help menu, so a caller that was elsewhere has left that page
 * by the time the directory is open.
 */
const openDirectory = async (device: Device) => {
  await visit(device, 'profile');
  await device.click('[data-guide-help-menu] summary');
  await press(device, '功能操作引导');
};

/** The text of the element that the light rests on, if it is one of these. */
const litText = (device: Device, selector: string) =>
  device.evaluate((selector) => {
    // Without a spotlight both this and the result are undefined, so a poll simply tries again.
    const light = document.querySelector('.has-spotlight .first-login-spotlight')?.getBoundingClientRect();
    // Takes the whole stack of elements at the middle of the light, since the tour's own layers
    // may lie on top of the lit one. A light at left 100 and 40 wide is probed at x = 120.
    const lit = light && document.elementsFromPoint(light.left + light.width / 2, light.top + light.height / 2);
    return lit?.find((element) => element.matches(selector))?.textContent;
  }, selector);

/**
 * Gives a function, so that `expect.poll` can measure afresh at each try.
 */
const litWord = (device: Device) => () => litText(device, '.is-here [data-source-word-token]');

test.for(browserNames)('in %s a topic is narrated, tried out and left', async (browser, { openDevice, server }) => {
  const phone = await openDevice({ browser, signedIn: true, initScript: noteSpeech });
  await openDirectory(phone);
  // Opening the directory alone must not load the tour's files; that may wait until a topic is
  // chosen.
  expect(server.switches.requests(/assets\/first-login-tour\/v/)).toEqual([]);
  await phone.click('[data-guide-topic=words]');
  // Playwright evaluates a string as an expression in the page, so `spoken` is a global there and
  // not a variable of this test.
  await expect.poll(() => phone.evaluate('spoken')).toEqual(['zh-CN 双击字幕里的英文词']);
  expect(await phone.innerText('[data-guide-count]')).toBe('查词、学发音与收藏 · 1/5');
  expect(await phone.getAttribute('#app', 'aria-hidden')).toBe('true');

  await phone.waitForSelector('.has-spotlight');
  await press(phone, '我来操作');
  await phone.locator('[data-source-transcript] [data-source-word-token]').first().dblclick();
  await phone.waitForSelector('[data-source-word-save]');
  // Closes what the double click has opened, so that the button that leads on can be clicked.
  await phone.keyboard.press('Escape');
  await phone.click('[data-guide-practice-next]');
  await expectStep(phone, 'word-sounds');
  await expect.poll(() => phone.evaluate('spoken.length')).toBe(2);

  await press(phone, '我来操作');
  // Escape has two meanings. During a trial it brings the spotlight back; on the step itself, as
  // below, it leaves the tour.
  await phone.keyboard.press('Escape');
  await phone.waitForSelector('.has-spotlight');
  await phone.keyboard.press('Tab');
  expect(await phone.innerText(':focus')).toBe('听讲解');
  await phone.keyboard.press('Escape');
  await expectStep(phone, null);
  // Still two: coming back from the trial did not read the step aloud again.
  expect(await phone.evaluate('spoken.length')).toBe(2);
  // The app was hidden from assistive technology during the tour, so leaving must take away both
  // attributes, or the page would stay out of reach.
  expect(await phone.locator('#app[aria-hidden], #app[inert]').count()).toBe(0);
  // Leaving a topic early reports nothing to the account.
  expect(server.switches.requests('POST /api/v3/account/first-login-tour')).toEqual([]);
});

test('the saved words are pointed at also when the word page was left on its tools', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'words');
  // Leaves the word page on its tools, from where the saved words are not the first thing shown.
  await workshop(phone, 'more');
  await openDirectory(phone);
  await phone.click('[data-guide-topic=words]');
  // The topic opens on its first step, so each round moves on before it checks; the last round
  // stands on the fourth of the five steps.
  for (const step of ['word-sounds', 'word-save', 'word-book']) {
    await goOn(phone);
    await expectStep(phone, step);
  }
  // Being in the document is enough here; visibility is not asked for.
  await phone.waitForSelector('[data-vw=word-list]', { state: 'attached' });
});

test('the check-in invites nobody from under the tour', async ({ openDevice, server }) => {
  const phone = await openDevice();
  await registerOn(phone, server);
  await openDirectory(phone);
  await phone.click('[data-guide-topic=access]');
  await goOn(phone);
  await phone.waitForSelector('[data-qw="join-rules"]');
  // The check-in page is loaded beneath the tour by now, yet it may not open a dialog of its own
  // accord. Below, the same dialog does come once the learner asks for it during a trial.
  expect(await phone.locator('dialog[open]').count()).toBe(0);
  await press(phone, '我来操作');
  await press(phone, '查看规则并参加');
  expect(await phone.isVisible('.qw-enroll-dialog')).toBe(true);
});

test('a turned phone still shows the card, and support that is opened on trial lies over the tour', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await openDirectory(phone);
  await phone.click('[data-guide-topic=access]');
  await goOn(phone);
  await goOn(phone);
  await phone.waitForSelector('.has-spotlight');
  await phone.setViewportSize({ width: 844, height: 390 });
  // The room between the card's lower edge and the window's. On a window 390 px high, a card that
  // ends at 400 gives -10 and is cut off.
  const foot = () => phone.$eval('.first-login-card', (card) => innerHeight - card.getBoundingClientRect().bottom);
  await expect.poll(foot).toBeGreaterThanOrEqual(0);

  await press(phone, '我来操作');
  await phone.click('[data-guide-help-menu] [data-action=openSupport]');
  // Probes a point 5 px inside the corner of the button that resumes the tour. The uppermost
  // element there must belong to the support overlay.
  const isCovered = await phone.$eval('[data-guide-resume]', (button) => {
    const { left, top } = button.getBoundingClientRect();
    return document.elementFromPoint(left + 5, top + 5)?.closest('.support-overlay') !== null;
  });
  expect(isCovered).toBe(true);
  await phone.keyboard.press('Escape');
  // One Escape closes the support overlay and nothing more: the trial goes on, with its button for
  // resuming in sight again.
  expect([await phone.isVisible('.support-overlay'), await phone.isVisible('[data-guide-resume]')]).toEqual([
    false,
    true,
  ]);
});

test('on a phone held sideways the film can be seen, and all of the tallest card can be reached', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await phone.setViewportSize({ width: 640, height: 360 });
  await phone.goto(firstLoginTourReplayLink);
  const film = await phone.waitForSelector('.first-login-intro video');
  // More than 200 of the window's 360 px. Before the film has a box the height is undefined, which
  // fails the comparison and lets the poll go on.
  await expect.poll(async () => (await film.boundingBox())?.height).toBeGreaterThan(200);
  await press(phone, '跳过视频');
  const edges = () =>
    phone.$eval('.first-login-card', (card) => {
      // Both edges count, as a card that is centred and too tall would stick out at the top as
      // well.
      const { top, bottom } = card.getBoundingClientRect();
      return top >= 0 && bottom <= innerHeight;
    });
  await expect.poll(edges).toBe(true);
});

test('on a small phone the control that is to be tried lies free of the bar that leads back', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await phone.setViewportSize({ width: 360, height: 560 });
  await openDirectory(phone);
  await phone.click('[data-guide-topic=speaking]');
  await goOn(phone);
  await goOn(phone);
  await expectStep(phone, 'shadow-record');
  // The sentence moves the button down as it comes.
  await phone.waitForSelector('[data-source-panel="shadow"] [data-source-word-token]');
  // Waits for the light to rest on the button in its new place, so that the trial does not begin
  // while the layout still moves.
  await expect.poll(() => litText(phone, '[data-voice-record]')).toContain('开始录音');
  await press(phone, '我来操作');
  const isFree = await phone.$eval('[data-source-panel="shadow"] [data-voice-record]', (button) => {
    // The point lies 5 px above the button's lower edge, the part that a bar at the foot of the
    // screen would cover first. `contains` also accepts the button itself and whatever is inside
    // it.
    const { left, bottom } = button.getBoundingClientRect();
    return button.contains(document.elementFromPoint(left + 30, bottom - 5));
  });
  expect(isFree).toBe(true);
});

test.for(browserNames)(
  'in %s "back" leads from step to step, then out of the tour, and leaves one page behind it',
  async (browser, { openDevice }) => {
    const phone = await openDevice({ browser, signedIn: true });
    await visit(phone, 'about');
    await openDirectory(phone);
    await phone.click('[data-guide-topic=start]');
    // Step and hash together, because "back" has to restore both the tour's step and the page
    // beneath it.
    const place = async () => {
      await phone.waitForSelector('.has-spotlight');
      return `${await phone.getAttribute('.first-login-tour', 'data-step')} ${new URL(phone.url()).hash}`;
    };
    const places = [await place()];
    // Five moves after the first place make six places in the list.
    for (let step = 0; step < 5; step += 1) {
      await goOn(phone);
      places.push(await place());
    }
    // `reverse` puts the latest place first and `slice(1)` drops it, as the phone is standing
    // there. The five that remain are expected one by one, ending with the first.
    for (const earlier of places.reverse().slice(1)) {
      await phone.goBack();
      await expect.poll(place).toBe(earlier);
    }
    await phone.goBack();
    await expectStep(phone, 'install');
    // Now the history of the tour is used up, and going back closes it.
    await phone.goBack();
    await expectStep(phone, null);
    await pageIsOnTop(phone);
    // A single step back from the profile page reaches the page before it, so the tour has left no
    // extra entries in the history.
    await phone.goBack();
    await viewOf(phone).toBe('about');
  },
);

test('in an episode that was begun the tour shows a word of the sentence where it was left', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // The next test, which begins the episode nowhere in particular, finds the light on "What". Here
  // another word shows that the place reached was kept.
  await openAtRow(phone, 6);
  await openDirectory(phone);
  await phone.click('[data-guide-topic=words]');
  await expect.poll(litWord(phone)).toBe('Thomas');
});

test('the player moves its sentence once the phone was turned, and the light of the tour goes with it', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await openDirectory(phone);
  await phone.click('[data-guide-topic=words]');
  await expect.poll(litWord(phone)).toBe('What');
  // Sideways, then a smaller upright screen, then a larger one, all in one run, so that each
  // layout starts from the one before.
  for (const [width, height] of [
    [844, 390],
    [320, 568],
    [390, 844],
  ] as const) {
    await phone.setViewportSize({ width, height });
    // The player settles some frames later.
    await phone.waitForTimeout(300);
    // The expected word is the same before and after the turn, so without the pause a poll could
    // pass at once on the old layout.
    await expect.poll(litWord(phone)).toBe('What');
  }
});

test('a device that reads no Chinese offers no reading aloud', async ({ openDevice }) => {
  // Unlike the first test, this one opens the device without `noteSpeech`.
  const phone = await openDevice({ signedIn: true });
  await openDirectory(phone);
  await phone.click('[data-guide-topic=start]');
  // In Playwright "hidden" is also met by an element that is absent. The check after `goOn` makes
  // sure that the next step does not bring the button back.
  await phone.waitForSelector('[data-guide-audio]', { state: 'hidden' });
  await goOn(phone);
  expect(await phone.isVisible('[data-guide-audio]')).toBe(false);
});

test('a link replays it once; a film that fails leads on, two quick taps go one step on, and the card has a way out', async ({
  openDevice,
}) => {
  // An init script runs before the page's own scripts. With this value the film fails, and the
  // installation step must come without anyone skipping the video.
  const phone = await openDevice({ signedIn: true, initScript: 'window.BcnFirstLoginTourIntro = { video: "AAAA" }' });
  await phone.goto(firstLoginTourReplayLink);
  await press(phone, '查看下载与安装说明');
  expect(phone.url()).toMatch(/\/study\/#/);
  for (const link of await phone.locator('.first-login-install a').all()) {
    // The request goes through the device's own context, and so carries its cookies.
    expect((await phone.request.get((await link.getAttribute('href'))!)).status()).toBe(200);
  }
  await press(phone, '安卓安装图文与风险提示');
  const widths = () =>
    phone.$$eval('.first-login-android img', (all: HTMLImageElement[]) => all.map((one) => one.naturalWidth));
  // An image that has not loaded has a natural width of 0, so seven times 360 also proves that the
  // pictures have arrived.
  await expect.poll(widths).toEqual(Array(7).fill(360));
  await press(phone, '‹ 返回安装入口');
  await phone.$eval('[data-guide-next]', (next) => {
    // Both clicks are sent in one go, numbered 1 and 2 in `detail` as a browser numbers a double
    // click. Only one may count: the tour must stand on 'assessment', the step right after the
    // installation.
    for (const detail of [1, 2]) next.dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  });
  await expectStep(phone, 'assessment');
  await press(phone, '退出引导');
  await expectStep(phone, null);
});

test("the tour's notice takes the built-in card's place, and is read by replaying", async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'inbox');
  await press(phone, '重看操作引导 →');
  await expectStep(phone, 'intro');

  // The notices go straight into the server's store, so the open page learns of them only by the
  // reload.
  postNotice(server.store, { title: '引导更新了', linkUrl: firstLoginTourReplayLink });
  postNotice(server.store, { title: '新一集' });
  await phone.reload();
  // `toEqual` admits no further heading and fixes the order too.
  await expect
    .poll(() => phone.locator('.inbox-message h2').allInnerTexts())
    .toEqual(['引导更新了', '新一集', '欢迎来到青梧学堂']);
  await phone.click('a[data-first-login-guide]');
  await expectStep(phone, 'intro');
  // Following the link has marked the tour's notice as read, and left the other new one alone.
  await expect.poll(() => phone.locator('.inbox-message.is-unread h2').allInnerTexts()).toEqual(['新一集']);
});

test('the manual has as many pages as its view says', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await phone.goto('/study/#manual');
  // The total is compared as text, and polled because the address alone does not show that the
  // view has been filled.
  await expect.poll(() => phone.innerText('[data-pdf-total]')).toBe('5');
});
