// Caption and controls share the picture on every screen without lying on each other.

import { expect } from 'vitest';
import { browserNames, test, type Device } from '../support/harness';
import { goTo, lighthouse, noteTimesAt, pause, playsOn, restAtRow, watch } from '../support/player';

const screens = [
  [320, 568],
  [390, 844],
  [568, 320],
  [667, 375],
  [844, 390],
  [820, 1180],
  [900, 600],
  [1280, 800],
] as const;

const CAPTION = '[data-source-current-caption]';
/**
 * The two child steps pick the items inside the bars and not the bars themselves. A bar spans its
 * own buttons, so matching it would report each of them as a collision.
 */
const CONTROLS = '[data-media-controls] > * > *, .v3-fullscreen-topbar button, .v3-player-heading';

/** Names what lies on something else, or off the screen. */
const collisions = (device: Device) => () =>
  device.$$eval(`${CAPTION}, ${CONTROLS}`, (parts) => {
    // In fullscreen the page behind still has its elements, so only parts inside the fullscreen
    // element count. Without one, the whole body does.
    const filled = document.querySelector('.is-study-fullscreen') ?? document.body;
    // Computed visibility is inherited, so a part inside a hidden bar drops out too. One under
    // display: none has an empty box and falls to the width test below.
    const shown = parts
      .filter((part) => filled.contains(part) && getComputedStyle(part).visibility === 'visible')
      .map((part) => ({ name: part.getAttribute('aria-label') ?? part.textContent, box: part.getBoundingClientRect() }))
      .filter(({ box }) => box.width > 0);
    return shown.flatMap(({ name, box }, index) => {
      // Looking only at the parts after this one compares each pair once and no part with itself.
      const hit = shown.slice(index + 1).filter(({ box: other }) => {
        // The overlap is the nearer right edge less the farther left one, and it is negative when
        // the boxes stand apart. Boxes from 0 to 100 and from 99.5 to 150 share half a pixel,
        // which passes as touching; a hit needs more than one pixel both across and down.
        const across = Math.min(box.right, other.right) - Math.max(box.left, other.left);
        return across > 1 && Math.min(box.bottom, other.bottom) - Math.max(box.top, other.top) > 1;
      });
      const offScreen = box.top < 0 || box.right > innerWidth || box.bottom > innerHeight;
      return [...hit.map((other) => `${name} on ${other.name}`), ...(offScreen ? [`${name} off the screen`] : [])];
    });
  });

const choose = (device: Device, select: string, value: string): Promise<void> =>
  device.$eval(
    select,
    (select: HTMLSelectElement, value) => {
      select.value = value;
      // Setting a value from a script fires no event, so the page would not notice the choice. The
      // event bubbles to reach listeners placed higher up in the page too.
      select.dispatchEvent(new Event('change', { bubbles: true }));
    },
    value,
  );

// The platform's fullscreen cannot be turned by a test.
const withoutPlatformFullscreen = 'Element.prototype.requestFullscreen = undefined';

test.for(browserNames)('nothing on the picture collides in %s', async (browser, { openDevice }) => {
  const device = await openDevice({ browser, signedIn: true, initScript: withoutPlatformFullscreen });
  await watch(device);
  await pause(device);
  await restAtRow(device, 1);
  await choose(device, '[data-caption-style=size]', '24');

  for (const placement of ['overlay', 'below']) {
    await choose(device, '[data-source-caption-placement]', placement);
    for (const [width, height] of screens) {
      await device.setViewportSize({ width, height });
      for (const layout of ['page', 'fullscreen']) {
        const message = `${placement}, ${width} × ${height}, ${layout}`;
        // Polling gives the layout time to settle after a new size or a fullscreen switch. An
        // empty list is wanted, so a failure prints the names of the parts that collide.
        await expect.poll(collisions(device), { message }).toEqual([]);
        // A hidden caption collides with nothing, since collisions leaves out what is not visible.
        // This line keeps the check above from passing that way.
        await expect.poll(() => device.isVisible(CAPTION), { message }).toBe(true);
        // The button switches both ways. The first round clicks into fullscreen, the second out of
        // it, so the next size starts on the page again. An odd number of rounds would shift all
        // the sizes that follow.
        await device.click('[data-media-fullscreen]');
      }
    }
  }
});

test('a caption too long for the room between the controls waits until they have gone', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // One cue of 360 characters covers the first 39 seconds, so the caption holds the same long text
  // wherever in that stretch the pause falls.
  const body = `WEBVTT\n\n00:00:00.000 --> 00:00:39.000\n${'The keeper climbed the steps again. '.repeat(10)}\n`;
  // The route has to stand before the film is opened, or the real subtitles would already have
  // been fetched.
  await phone.route('**/*--en', (route) => route.fulfill({ body }));
  await watch(phone);
  await pause(phone);
  await expect.poll(() => phone.textContent(CAPTION)).toContain('The keeper climbed');
  // The text is known to be in the element by now, because textContent also reads what is hidden.
  // Without the wait above, a caption that is still empty would pass here as well.
  expect(await phone.isVisible(CAPTION)).toBe(false);

  await phone.tap('.v3-source-media', { position: { x: 30, y: 75 } });
  await expect.poll(() => phone.isVisible(CAPTION)).toBe(true);
  const picture = (await phone.locator('.v3-source-media').boundingBox())!;
  expect((await phone.locator(CAPTION).boundingBox())!.height).toBeLessThanOrEqual(picture.height);
});

test('dark letters stand on a light veil, and light ones on a dark one', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await choose(phone, '[data-source-caption-placement]', 'overlay');
  // The veil comes once the controls have gone.
  const veil = () => phone.$eval(CAPTION, (caption) => getComputedStyle(caption).backgroundImage);
  // The colour is cut off before its alpha value, so the veil may become denser or thinner without
  // breaking the test.
  await expect.poll(veil).toContain('rgba(6, 19, 38');
  await choose(phone, '[data-caption-style=color]', 'dark');
  await expect.poll(veil).toContain('rgba(255, 255, 255');
});

test('on a phone a study task has one bar below it, and none while the keyboard is open', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true, size: 'small' });
  await watch(phone);
  await goTo(phone, `watch/${lighthouse.id}/understand`);
  await playsOn(phone);
  // A second bar would bring a second visible pause button, so a count of one stands for one bar.
  expect(await phone.locator('[aria-label="暂停"]:visible').count()).toBe(1);

  await goTo(phone, `watch/${lighthouse.id}/write`);
  await phone.focus('[data-study-keyword]');
  await phone.setViewportSize({ width: 360, height: 360 });
  // No real keyboard opens here. The low viewport takes its room away, and the attribute tells the
  // page that it is open.
  await phone.evaluate(() => document.documentElement.setAttribute('data-qlw-keyboard', ''));
  const heightOfTask = () => phone.$eval('.v3-player-study-pane', ({ clientHeight }) => clientHeight);
  // Of the 360 pixels left, the task must keep more than 250, which leaves under 110 for all the
  // bars together.
  await expect.poll(heightOfTask).toBeGreaterThan(250);
});

test.for(browserNames)('on a phone in %s a playing film goes along into the dock', async (browser, { openDevice }) => {
  const phone = await openDevice({ browser, signedIn: true, size: 'small' });
  await watch(phone);
  // Listening starts before the first change of mode, so even a short pause on the way into the
  // dock is caught by the last line of the test.
  const pauses = await noteTimesAt(phone, 'pause');
  for (const mode of ['understand', 'think']) {
    await phone.click(`[data-source-mode=${mode}]`);
    // The parts come back in document order, whatever the order in the selector, and the names on
    // the left rely on that. toJSON turns each box into a plain object that survives the way out
    // of the browser.
    const [picture, dock, seekBar] = await phone.$$eval('video, .v3-player-dock, [data-source-seek]', (parts) =>
      parts.map((part) => part.getBoundingClientRect().toJSON() as DOMRect),
    );
    expect(picture!.width).toBeGreaterThan(60);
    expect(picture!.right).toBeLessThanOrEqual(seekBar!.left);
    expect([picture!.top >= dock!.top, picture!.bottom <= seekBar!.bottom]).toEqual([true, true]);
  }
  await phone.getByRole('button', { name: '返回播放' }).tap();
  await phone.waitForSelector('[data-study-mode=watch]');
  await playsOn(phone);
  expect(await pauses()).toEqual([]);
});

// The third number is the least width of the picture. At 844 pixels a picture of 524 leaves the
// task at most 320 beside it.
test.for([
  [844, 390, 524],
  [1280, 800, 860],
] as const)(
  'at %i × %i a film that plays on leaves a study task its place',
  async ([width, height, least], { openDevice }) => {
    const device = await openDevice({ signedIn: true });
    await device.setViewportSize({ width, height });
    await watch(device);
    await goTo(device, `watch/${lighthouse.id}/understand`);
    // The dock is second here although the selector names it last, because the results follow the
    // document. Moving the dock behind the study pane in the markup would swap the two boxes.
    const [picture, dock, task] = await device.$$eval(
      '.v3-source-media, .v3-player-study-pane, .v3-player-dock',
      (parts) => parts.map((part) => part.getBoundingClientRect().toJSON() as DOMRect),
    );
    expect(picture!.width).toBeGreaterThanOrEqual(least);
    // The task may end above the picture or begin to the right of it; either keeps them apart.
    expect(task!.bottom <= picture!.top || picture!.right <= task!.left).toBe(true);
    expect(picture!.bottom).toBeLessThanOrEqual(dock!.top);
  },
);
