/*
 * Checks that the second half of a double tap does not act on whatever the first half has put
 * under the finger. The first test sends that second tap alone, to controls of a freshly opened
 * screen and dialog. The other performs both taps at one place, where the small picture gives way
 * to the seek bar of the film.
 */
import { expect } from 'vitest';
import { pointerOn } from '../../tools/devices';
import { test, visit, type Device } from './support/harness';
import { noteTimesAt, playsOn, watch } from './support/player';
import { viewOf } from './support/screen';

/** The second tap of a double tap, on what the first one has brought there. */
const tapAgain = async (phone: Device, selector: string) => {
  // The pointer is moved first because pressing acts where it stands. A click count of 2 marks the
  // press as the second of a pair, with no first one sent here.
  await phone.hover(selector);
  await phone.mouse.down({ clickCount: 2 });
  await phone.mouse.up({ clickCount: 2 });
};

test('the second tap of a double tap answers nothing on a screen or dialog that the first has opened', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  await phone.click('.v3-nav [data-route=profile]');
  await viewOf(phone).toBe('profile');
  await tapAgain(phone, '.v3-nav [data-route=learning]');

  await phone.click('[data-personal-appearance]');
  await tapAgain(phone, '.v3-profile-sheet[open] [data-sheet-close]');
  // This click needs an open sheet, so it would time out if the tap before it had closed the
  // sheet.
  await phone.click('.v3-profile-sheet[open] [data-sheet-close]');

  await phone.click('.v3-nav [data-route=library]');
  await viewOf(phone).toBe('library');
  // Going back from the library must reach the profile. Had the ignored tap opened the learning
  // screen, that would come first.
  await phone.goBack();
  await viewOf(phone).toBe('profile');
});

test.for([
  ['beside the seek bar', '[data-source-mode=think]'],
  ['over another page', '.v3-player-home'],
])(
  'a double tap on the small picture %s leads back to the film and does not move it',
  async ([, away], { openDevice }) => {
    const phone = await openDevice({ signedIn: true });
    await watch(phone);
    const seekBar = (await phone.locator('[data-source-seek]').boundingBox())!;
    await phone.click(away!);
    const picture = (await phone.locator('[data-mini-restore]').boundingBox())!;
    // Inside the small picture across, and at the height of the seek bar, which is measured while
    // the film is still large. Once the film is back, the second tap falls at the height of the
    // bar.
    const place = { x: picture.x + picture.width / 2, y: seekBar.y + seekBar.height / 2 };
    const seeks = await noteTimesAt(phone, 'seeking');
    const { press, release } = await pointerOn(phone, 'finger');
    const tap = () => press(place).then(() => release());
    // However slow the machine is, the second tap comes in time.
    const setTimeout = await phone.evaluateHandle(() => window.setTimeout);
    // Timers set from here on take a hundred times as long, so a limit of 300 ms would become 30
    // seconds. The real function is kept in the handle and put back before the second tap.
    await phone.evaluate(() => {
      const start = window.setTimeout.bind(window);
      Object.assign(window, { setTimeout: (work: () => void, delay = 0) => start(work, delay * 100) });
    });
    await tap();
    await phone.waitForSelector('[data-study-mode=watch] .v3-player-dock');
    await setTimeout.evaluate((setTimeout) => void Object.assign(window, { setTimeout }));
    await tap();
    await playsOn(phone, 0.5);
    // No seek was noted, so the second tap did not move the film.
    expect(await seeks()).toEqual([]);
  },
);
