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

const ISSUE = 'bcn-magazine-issue-7';
const LINE = '[data-source-shadow-line]';

test.for([
  ['a search', 'library', '[data-v3-search-form] [type="submit"]', '资源库', '.v3-course .v3-cover'],
  ['a sound check', 'assessment-entry', '[data-assessment-sound]', '试听已结束', '[data-assessment-sound]'],
  [
    'another step',
    `watch/${ISSUE}/think`,
    '.v3-link[data-source-mode]',
    '本期主旨',
    '[data-source-panel="understand"]',
  ],
  [
    'a word card',
    `watch/${ISSUE}/read`,
    `${LINE} [data-source-word-token]`,
    '听单词发音',
    '[data-source-word]',
    `${LINE} [data-source-sentence]`,
  ],
  ['a question on the next page', 'continuous', '[data-cr-prepare-course]', '确认开始跟读', '[data-cr="begin"]', 'h1'],
] as const)('%s that the keyboard asks for leads it on, and Escape back', async (row, { openDevice }) => {
  const [, route, control, text, next, back] = row;
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(desktop, route);
  // In one step, as the Enter key does it: a late answer may draw the control anew.
  await desktop.waitForSelector(control);
  await desktop.evaluate((selector) => {
    const found = document.querySelector<HTMLElement>(selector)!;
    found.focus();
    found.click();
  }, control);
  await waitForText(desktop, text);
  await focusIsOn(desktop, next);
  if (!back) return;
  await desktop.keyboard.press('Escape');
  await focusIsOn(desktop, back);
});

test('on a phone a question that asks for writing is left in sight, one Tab key before its field', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'words');
  await phone.getByRole('button', { name: '开始复习' }).press('Enter');
  await focusIsOn(phone, '.ws-question');
  await phone.keyboard.press('Tab');
  await focusIsOn(phone, '#ws-answer');
});
