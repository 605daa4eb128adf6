// Whoever works by keyboard or listens to the screen is led on at each step, and never dropped at the top of the page.

import { expect } from 'vitest';
import { test, visit } from './support/harness';
import { openLearnPage } from './support/learn';
import { lighthouse, playsOn } from './support/player';
import { focusIsOn, viewOf, waitForText } from './support/screen';

test('a new screen begins at its heading, also after a late redraw, and leaves a used control alone', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  expect(await phone.evaluate(() => document.activeElement?.tagName)).toBe('BODY');

  await phone.press('.v3-nav [data-route=learning]', 'Enter');
  await focusIsOn(phone, 'h1');
  await phone.press('[data-route=assessment-entry]', 'Enter');
  await waitForText(phone, '题库已准备好');
  await focusIsOn(phone, 'h1');
  // The word page has its title in the header only.
  await phone.evaluate(() => void (location.hash = 'words'));
  await focusIsOn(phone, '.v3-page-title');
});

test('back in the library the keyboard goes on at the episode that was opened', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'library');
  const opened = await phone.locator('.v3-course .v3-cover').last().getAttribute('data-course');
  const cover = `.v3-course .v3-cover[data-course="${opened}"]`;
  await phone.press(cover, 'Enter');
  await viewOf(phone).toBe('content');
  await focusIsOn(phone, 'h1');
  await phone.goBack();
  await focusIsOn(phone, cover);
  expect(await phone.evaluate(() => scrollY)).toBeGreaterThan(0);
});

test('when the first hints of the learn page are closed, the keyboard goes on at its play button', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone);
  await phone.press('[data-action=dismissPlayerGuide]', 'Enter');
  await focusIsOn(phone, '.play-main');
});

test('the controls of a page come out from behind the small player', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, `watch/${lighthouse.id}`);
  await playsOn(phone);
  await phone.evaluate(() => void (location.hash = 'library'));
  await phone.waitForSelector('.is-floating video');
  await phone.focus('.v3-course .v3-cover');
  for (let step = 0; step < 8; step++) {
    await phone.keyboard.press('Tab');
    const [control, player] = await phone.evaluate(() =>
      [document.activeElement!, document.querySelector('.v3-player-stage')!].map((one) => one.getBoundingClientRect()),
    );
    expect(control!.bottom).toBeLessThanOrEqual(player!.top);
  }
});
