// The support dialog: what it offers, and where the focus is before, during and after it.

import { expect } from 'vitest';
import type { RunningServer } from '../../server/start';
import { test, visit, type Device } from './support/harness';
import { visitLegacy } from './support/legacy_interface';
import { viewOf } from './support/screen';

/**
 * An inline data address, so the code to scan needs no request of its own.
 */
const PICTURE = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>';

/**
 * Changes the server's answer to the dialog's config request: the given id and the picture go over
 * the answer's other fields, which the spread keeps. The tests that use it call it before they
 * open a page.
 */
const configureSupport = (server: RunningServer, wechatId: string) =>
  server.switches.change(
    '/api/support/config',
    (config: object) => ({ ...config, wechatId, wechatQr: PICTURE }),
    Infinity,
  );

/**
 * The label wins over the text. Because `??` passes on only null and undefined, an element with an
 * empty label would give '' and not its text.
 */
const focusedName = (device: Device) =>
  device.evaluate(() => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent);

/**
 * Without `exact`, Playwright would also accept a button whose name merely contains this text.
 */
const button = (device: Device, name: string) => device.getByRole('button', { name, exact: true });

const interfaces = [
  ['the current interface', visit, 'inbox'],
  ['the legacy interface', visitLegacy, 'inbox'],
] as const;

// The first two steps show that the focus is kept in a ring: Shift+Tab on the first control, 关闭,
// comes out at the last, 我知道了, and Tab later leads round the other way.
test.for(interfaces)(
  'the focus stays inside through a redraw, then returns: %s',
  async ([, open, route], { openDevice, server }) => {
    configureSupport(server, 'qingwu-help');
    const desktop = await openDevice({ size: 'desktop', signedIn: true });
    await open(desktop, route);
    await button(desktop, '联系客服').click();
    expect(await focusedName(desktop)).toBe('关闭');
    await desktop.keyboard.press('Shift+Tab');
    expect(await focusedName(desktop)).toBe('我知道了');

    // A handle stays with this one node, whereas a locator would look the button up again. Once
    // the node is disconnected, the page behind the dialog has truly been redrawn, and the focus
    // checks that follow mean something.
    const opener = await button(desktop, '联系客服').elementHandle();
    // Browsers send a persisted `pageshow` when a page returns from the back/forward cache.
    await desktop.evaluate(() => window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })));
    await expect.poll(() => opener?.evaluate((element) => element.isConnected)).toBe(false);
    expect(await focusedName(desktop)).toBe('我知道了');
    await desktop.keyboard.press('Tab');
    expect(await focusedName(desktop)).toBe('关闭');

    await desktop.keyboard.press('Escape');
    // The button that opened the dialog is gone since the redraw, so the focus has to land on its
    // successor of the same name.
    await expect.poll(() => focusedName(desktop)).toBe('联系客服');
    expect(await desktop.getByRole('dialog').count()).toBe(0);
  },
);

test('copying the WeChat id is confirmed for a moment on the focused button', async ({ openDevice, server }) => {
  // The spaces around the id are deliberate: what is copied must come without them.
  configureSupport(server, ' qingwu-help ');
  const phone = await openDevice({ signedIn: true });
  // The clock has to be installed before the page loads, so that the page's timers run on it.
  await phone.clock.install({ time: 0 });
  await visit(phone, 'inbox');
  await phone.evaluate(() => {
    // The copied text goes to the session storage, where the test can read it without any
    // permission for the clipboard.
    navigator.clipboard.writeText = async (text) => sessionStorage.setItem('clipboard', text);
  });
  await button(phone, '联系客服').click();
  // Until here the clock ran on by itself. From now on time stands still, so the confirmation
  // cannot vanish before the poll has seen it; 1600 ms further on it must be over.
  await phone.clock.pauseAt(3_600_000);

  await button(phone, '复制微信号').click();
  await expect.poll(() => focusedName(phone)).toBe('已复制');
  expect(await phone.evaluate(() => sessionStorage.getItem('clipboard'))).toBe('qingwu-help');
  await phone.clock.runFor(1600);
  expect(await focusedName(phone)).toBe('复制微信号');
});

// The config is left as the server gives it here, with no call of `configureSupport`.
test('without an id or a code to scan, the dialog leads to the inbox', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'manual');
  await button(phone, '联系客服').click();
  await expect.poll(() => phone.getByRole('dialog').innerText()).not.toMatch(/扫码|二维码/);

  await button(phone, '前往消息反馈').click();
  await viewOf(phone).toBe('inbox');
  expect(await phone.getByRole('dialog').count()).toBe(0);
});

test('the dialog goes with its page', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'inbox');
  await button(phone, '联系客服').click();
  // The route changes while the dialog is still open; nothing has closed it first.
  await phone.evaluate(() => (location.hash = 'library'));
  await viewOf(phone).toBe('library');
  await expect.poll(() => phone.getByRole('dialog').count()).toBe(0);
});
