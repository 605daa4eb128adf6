// Themes of the current interface, and the skins and the bottom navigation of the legacy one.

import { expect } from 'vitest';
import { installAndroidHost } from './support/android_host';
import { test, visit, type Device } from './support/harness';
import { installIosShell } from './support/ios_shell';
import { visitLegacy } from './support/legacy_interface';
import { countOf, focusIsOn } from './support/screen';

/**
 * Gives null where the attribute is absent, which the legacy interface is expected to show.
 */
const themeOf = (device: Device) => device.getAttribute('html', 'data-v3-theme');

const barColorOf = (device: Device) => device.getAttribute('meta[name="theme-color"]', 'content');

const chooseDarkTheme = async (device: Device) => {
  await device.getByLabel('切换外观主题').click();
  await device.getByRole('button', { name: '幻彩梧堂' }).click();
};

test('a chosen theme closes its picker, reaches another tab, and is there after a reload', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // A page of the same context shares localStorage with the phone, and the browser reports a
  // change of it to the other tabs, not to the one that made it.
  const otherTab = await phone.context().newPage();
  await visit(otherTab, 'about');
  await visit(phone, 'inbox');

  await chooseDarkTheme(phone);
  expect(await themeOf(phone)).toBe('D');
  expect(await barColorOf(phone)).toBe('#d71971');
  // One selector checks two things: the picker is closed, and the focus is back on the summary
  // that opened it.
  expect(await phone.locator('.v3-theme-picker:not([open]) > summary:focus').count()).toBe(1);
  await expect.poll(() => themeOf(otherTab)).toBe('D');

  await phone.reload();
  expect(await phone.getAttribute('[data-v3-theme-choice][aria-pressed="true"]', 'data-v3-theme')).toBe('D');

  // With the stored choice gone, the other tab has to fall back from D to C without a reload.
  await phone.evaluate(() => localStorage.removeItem('quillonAppearanceV1'));
  await expect.poll(() => themeOf(otherTab)).toBe('C');
});

test('a tap beside the theme picker closes it', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'welcome');
  await phone.getByLabel('切换外观主题').tap();
  await phone.waitForSelector('.v3-theme-picker[open]');
  await phone.tap('.v3-welcome-art');
  await expect.poll(() => phone.locator('.v3-theme-picker[open]').count()).toBe(0);
});

test('both hosts paint their bars in the chosen theme', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // Both hosts are installed before the visit, so that the theme sent while the page starts is
  // recorded, too.
  const android = await installAndroidHost(phone);
  const ios = await installIosShell(phone);
  await visit(phone, 'inbox');
  expect((await android.received('theme')).pop()).toMatchObject({ theme: 'C' });

  await chooseDarkTheme(phone);
  // pop takes the latest message; earlier ones may still name the theme before.
  expect((await android.received('theme')).pop()).toMatchObject({ theme: 'D' });
  expect((await ios.received('quillonAppearance')).pop()).toBe('D');
});

test('a legacy skin goes into the address and is remembered without it', async ({ openDevice }) => {
  const desktop = await openDevice({ size: 'desktop', signedIn: true, theme: 'D' });
  await visitLegacy(desktop, 'inbox');
  await desktop.getByRole('button', { name: '深', exact: true }).click();
  // The device was opened with theme D, yet the legacy page must not carry that attribute.
  expect(await themeOf(desktop)).toBeNull();
  expect(desktop.url()).toContain('/?v3=0&skin=studio#inbox');
  await expect.poll(() => barColorOf(desktop)).toBe('#20291f');

  // The address differs in its query, not just in its hash, so the page is loaded anew and the
  // skin can only come from what was remembered.
  await desktop.goto('/?v3=0#inbox');
  expect(await desktop.innerText('.theme-switch .active')).toBe('深');
  await desktop.getByRole('button', { name: '浅', exact: true }).click();
  expect(await desktop.getAttribute('body', 'data-skin')).toBe('prism');
  // Choosing 浅 has to take the parameter out of the address again instead of writing its own skin
  // there.
  expect(desktop.url()).not.toContain('skin');
});

test('the legacy bottom navigation stands once in the body, navigates, and leaves with the frame', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visitLegacy(phone, 'inbox');
  // The child selector matches only a navigation that hangs directly in the body, outside the
  // frame of the page.
  const lifted = phone.locator('body > .zerin-bottom-nav');
  const currentTab = () => lifted.locator('[aria-current="page"]').innerText();
  expect(await currentTab()).toBe('我的');

  await lifted.getByRole('button', { name: '资源库' }).click();
  await expect.poll(currentTab).toBe('资源库');
  // Searched without the body, so a second copy left inside the frame would raise the count to 2.
  expect(await phone.locator('.zerin-bottom-nav').count()).toBe(1);

  await phone.getByRole('button', { name: '隐私政策' }).click();
  // The three selectors are counted together, so 0 means that the lifted navigation has gone along
  // with the rest of the frame.
  await expect.poll(() => phone.locator('.zerin-bottom-nav, .web-nav, .support-header-button').count()).toBe(0);
});

test('the Escape key closes the menu of themes', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'library');
  await phone.click('.v3-theme-picker summary');
  await countOf(phone, '.v3-theme-picker[open]').toBe(1);
  await phone.keyboard.press('Escape');
  await countOf(phone, '.v3-theme-picker[open]').toBe(0);
  await focusIsOn(phone, '.v3-theme-picker summary');
});
