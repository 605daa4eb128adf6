/*
 * Checks the picture of the film and what lies over it: tools, subtitles, their settings, the
 * floating player and fullscreen. Two scripts replace the browser's fullscreen before the page
 * runs: one grants it, the other never answers, so the page has to fill the window by itself. Most
 * states are read from class names on the player, polled because they change a little after the
 * action. Where a certain sentence must stand still, the film is paused before the jump to it.
 */
import { expect } from 'vitest';
import { pointerOn, screenSizes } from '../../../tools/devices';
import { browserNames, test, visit, type Device } from '../support/harness';
import { jumpInMedia, openLearnPage, playLearnPage, pressTool } from '../support/learn';
import { comesToRest, lighthouse } from '../support/player';
import { pageIsOnTop, textOf, viewOf } from '../support/screen';

/**
 * Gives back a function, which can be handed to expect.poll or called at once for the present
 * state. The count is 1 with the mark and 0 without it.
 */
const playerHas = (device: Device, mark: string) => () => device.locator(`.study-video.${mark}`).count();

/**
 * The promise neither resolves nor rejects, so the page gets no error and no fullscreenchange
 * event to go by.
 */
const platformNeverAnswers = () => {
  Element.prototype.requestFullscreen = () => new Promise(() => {});
};

/** The headless browser has no screen to give. */
const platformGrants = `
  const show = async (element) => {
    document.querySelector('.study-video').style.cssText = element ? 'position: fixed; top: 0; left: 0' : '';
    Object.defineProperty(document, 'fullscreenElement', { value: element, configurable: true });
    document.dispatchEvent(new Event('fullscreenchange'));
  };
  Element.prototype.requestFullscreen = function () { return show(this); };
  document.exitFullscreen = () => show(null);`;

test.for(browserNames)(
  'the first tap on a playing film only shows the tools, in %s',
  async (browser, { openDevice }) => {
    const phone = await openDevice({ browser, signedIn: true, initScript: platformGrants });
    await openLearnPage(phone);
    // The guide is closed first, so that the taps below meet the film and not the guide.
    await phone.click('[data-action=dismissPlayerGuide]');
    await playLearnPage(phone);
    const finger = await pointerOn(phone, 'finger');
    for (const [action, mark] of [
      ['toggleSubtitleSettings', 'settings-open'],
      ['fullscreen', 'is-fullscreen'],
    ] as const) {
      // The place of the button is measured while it may be hidden, as the tap is aimed at where
      // the tool will appear.
      const place = (await phone.locator(`.player-tool-row [data-action=${action}]`).boundingBox())!;
      const middle = { x: place.x + place.width / 2, y: place.y + place.height / 2 };
      // The tools of the playing film must have gone, or the first tap would rightly work the
      // button.
      await expect.poll(playerHas(phone, 'chrome-visible')).toBe(0);
      // The list lives in the page and the handle reads it later. Listening on the window in the
      // capture phase notes the click before handlers further down can stop it.
      const clicks = await phone.evaluateHandle(() => {
        const clicks: Event[] = [];
        addEventListener('click', (event) => clicks.push(event), true);
        return clicks;
      });
      await finger.press(middle);
      await finger.release();
      // The click can come later than the lifted finger. Looking at the player before it had
      // arrived would prove nothing.
      await expect.poll(() => clicks.evaluate(({ length }) => length)).toBe(1);
      expect([await playerHas(phone, 'chrome-visible')(), await playerHas(phone, mark)()]).toEqual([1, 0]);
      // The same point again: with the tools shown, it now hits the button.
      await phone.mouse.click(middle.x, middle.y);
      await expect.poll(playerHas(phone, mark)).toBe(1);
      // The settings are closed so that the second round starts with a free picture. Fullscreen
      // comes last and needs no undoing.
      if (mark === 'settings-open') await pressTool(phone, action);
    }
  },
);

test('a playing film floats over a long text, and goes back to its place', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone);
  await phone.click('[data-panel=transcript]');
  await playLearnPage(phone);
  const floatAway = async () => {
    await phone.evaluate(() => scrollTo(0, 700));
    await expect.poll(playerHas(phone, 'is-mini-player')).toBe(1);
  };
  await floatAway();
  // Taking the player out of its place must not shorten the page and so move the text under the
  // reader.
  expect(await phone.evaluate(() => scrollY)).toBe(700);
  await phone.click('[data-action=restoreMiniPlayer]');
  await expect
    .poll(() => phone.$eval('.study-video', (player) => Math.round(player.getBoundingClientRect().top)))
    .toBeGreaterThan(50);

  // Restoring brought the player back to its place, so it has to float once more before it can be
  // closed. Closing also has to stop the film.
  await floatAway();
  await phone.click('[data-action=closeMiniPlayer]');
  await comesToRest(phone);
  expect(await playerHas(phone, 'is-mini-player')()).toBe(0);
});

test('a fullscreen that fills the page is left by "back" or its button, and costs no step of the history', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true, initScript: platformNeverAnswers });
  // This gives the history a known page before the learn page, which the last step back has to
  // reach.
  await visit(phone, 'about');
  await openLearnPage(phone);
  const enter = async () => {
    await pressTool(phone, 'fullscreen');
    await phone.waitForSelector('.is-mobile-fullscreen .fullscreen-cue-card b');
  };
  await enter();
  // The sentences stand below the picture, which has the whole width.
  const [film, list] = [
    await phone.locator('video').boundingBox(),
    await phone.locator('.fullscreen-cue-rail').boundingBox(),
  ];
  expect(film!.width).toBe(screenSizes.phone.width);
  expect(list!.y).toBeGreaterThan(film!.y + film!.height);
  // The first step back only leaves the fullscreen; the learn page stays, as the second entry
  // needs it.
  await phone.evaluate(() => history.back());
  await expect.poll(playerHas(phone, 'is-fullscreen')).toBe(0);

  await enter();
  await phone.click('[data-action=exitFullscreen]');
  await pageIsOnTop(phone);
  expect(await phone.locator('.mobile-player-fullscreen').count()).toBe(0);
  // After leaving by the button, a single step back must lead to the about page. A step left over
  // from the fullscreen would use it up, and the learn page would still be there.
  await phone.evaluate(() => history.back());
  await viewOf(phone).toBe('about');
});

test("the platform's fullscreen shows the spoken sentence beside the picture", async ({ openDevice }) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop', initScript: platformGrants });
  await openLearnPage(desktop);
  await playLearnPage(desktop);
  await desktop.click('.play-main');
  await jumpInMedia(desktop, lighthouse.third.start + 0.5);
  await pressTool(desktop, 'fullscreen');
  await expect.poll(() => desktop.innerText('.fullscreen-cue-card.active')).toContain(lighthouse.third.en);
  // The platform has granted its fullscreen, so the page must not lay its own substitute over it.
  expect(await playerHas(desktop, 'is-mobile-fullscreen')()).toBe(0);
  await pressTool(desktop, 'toggleFullscreenCueRail');
  expect(await desktop.isVisible('.fullscreen-cue-rail')).toBe(false);
  await pressTool(desktop, 'exitFullscreen');
  await expect.poll(playerHas(desktop, 'is-fullscreen')).toBe(0);
});

test('a film that is refused says so in a fullscreen and above a list that has been scrolled, too', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone);
  const refusedWith = async (error: string) => {
    server.switches.fail('/api/playback/start', { status: 409, error });
    // The button is clicked from within the page because the click of Playwright would first
    // scroll it into view, and the list would no longer be scrolled.
    await phone.$eval('.play-main', (button: HTMLElement) => button.click());
    await textOf(phone, '.toast').toBe(error);
  };
  await phone.click('[data-panel=transcript]');
  await phone.evaluate(() => window.scrollTo(0, document.body.scrollHeight));
  await refusedWith('已有 2 台设备正在播放');
  await pressTool(phone, 'fullscreen');
  // Another number of devices in the message makes sure that the toast of the first refusal cannot
  // pass for the second.
  await refusedWith('已有 3 台设备正在播放');
});

test('the look of the subtitles is chosen in a sheet that can be pushed aside, and is remembered', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone);
  await pressTool(phone, 'toggleSubtitleSettings');
  await phone.click('[data-subtitle-color=yellow]');
  await phone.click('[data-subtitle-mode=zh]');

  const handle = (await phone.locator('.drag-handle strong').boundingBox())!;
  const mouse = await pointerOn(phone, 'mouse');
  // The handle is taken 5 pixels inside its corner. Following the pointer to x = 0 would put the
  // sheet's left edge at -5 or further out, but it has to stop at 0.
  await mouse.press({ x: handle.x + 5, y: handle.y + 5 });
  await mouse.move({ x: 0, y: 840 });
  await mouse.release();
  const sheet = phone.locator('.subtitle-settings');
  expect(await sheet.boundingBox()).toMatchObject({ x: 0, y: 744 });

  // A phone that is turned has the whole sheet back on its screen.
  await phone.setViewportSize({ width: 740, height: 360 });
  // The top at 744 would lie below a window only 360 high, so the sheet has to move up by itself.
  await expect.poll(() => sheet.evaluate((box) => box.getBoundingClientRect().bottom)).toBeLessThan(360);
  expect((await sheet.boundingBox())!.y).toBeGreaterThanOrEqual(0);
  await phone.setViewportSize(screenSizes.phone);

  // Loading the page again leaves only what was stored, so the look cannot come from the memory of
  // the old page.
  await phone.reload();
  await phone.waitForSelector('#learningVideo[src] track', { state: 'attached' });
  await playLearnPage(phone);
  const lines = () =>
    phone.$$eval('.subtitle-line', (all) => all.map((line) => [line.className, getComputedStyle(line).color]));
  // One line in all means that the English is gone, and the computed colour shows that yellow
  // reached the text.
  await expect.poll(lines).toEqual([['subtitle-line zh', 'rgb(255, 230, 109)']]);
});

test('the largest subtitles have room on the picture, with the controls and without', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone);
  await pressTool(phone, 'toggleSubtitleSettings');
  await phone.click('[data-subtitle-size=huge]');
  await pressTool(phone, 'toggleSubtitleSettings');
  // The side is passed in as an argument because the function runs in the page and cannot see the
  // variables of the test.
  const edge = (selector: string, side: 'top' | 'bottom') =>
    phone.$eval(selector, (box, side) => box.getBoundingClientRect()[side], side);
  const captionTop = () => edge('.video-subtitle:not(.off)', 'top');

  await playLearnPage(phone);
  await expect.poll(playerHas(phone, 'chrome-visible')).toBe(0);
  // Without the controls the caption may reach up to the top of the picture; paused, with the
  // controls shown, it must stay below the row of tools.
  await expect.poll(captionTop).toBeGreaterThanOrEqual(await edge('video', 'top'));
  await phone.click('.play-main');
  await comesToRest(phone);
  await jumpInMedia(phone, lighthouse.third.start + 0.5);
  await expect.poll(captionTop).toBeGreaterThanOrEqual(await edge('.player-tool-row', 'bottom'));
});

test("an audio course opens its programme's document, and has no fullscreen", async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone, { id: 'topic-short-nap' });
  // Neither the button nor the list of sentences may exist at all, hidden ones included.
  expect(await phone.locator('[data-action=fullscreen], .fullscreen-cue-rail').count()).toBe(0);
  await phone.click('[data-panel=documents]');
  await phone.waitForSelector('.document-reader[data-ready=true]');
  await phone.click('[data-panel=exercises]');
  expect(await phone.innerText('.sentence-area')).toContain('学习目标');
});

test('a fullscreen on its side covers the page, and shows the card of a word above the film', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true, initScript: platformNeverAnswers });
  // The window is on its side before the page opens, so the fullscreen has to fill 740 by 360.
  await phone.setViewportSize({ width: 740, height: 360 });
  await openLearnPage(phone);
  await playLearnPage(phone);
  await phone.click('.play-main');
  await jumpInMedia(phone, lighthouse.third.start + 0.5);
  await pressTool(phone, 'fullscreen');
  expect(await phone.locator('.is-mobile-fullscreen').boundingBox()).toMatchObject({ width: 740, height: 360 });

  // The film is paused, so the words of the third sentence stay in place for the double click. The
  // text read afterwards must be rendered, not merely present in the page.
  await phone.locator('.video-subtitle [data-word-pick]').first().dblclick();
  await phone.click('[data-action=addWordCard]');
  await expect.poll(() => phone.innerText('[data-word-popover]')).toContain('已加入我的词卡');
});
