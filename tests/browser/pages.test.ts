/*
 * Loads pages from the test server and checks what the packaged script makes of them: one start
 * per page, pictures and icons that come from the page itself, and a manifest that fits the
 * script. The facts are read in the browser through pageFacts or taken from the server's list of
 * requests. Where a picture must not come from the host, its address is blocked first, so that a
 * success can't be owed to the network.
 */
import { createHash } from 'node:crypto';
import { describe, expect } from 'vitest';
import { builtInPictures } from '../../src/web/picture_list';
import { test, visit, type Device } from './support/harness';
import { openSkeleton } from './support/screen';

const script = '/__qlw_android__/frontend.js';

/**
 * A page without a base element gives undefined, not an empty string. The origin is cut off so
 * that the expected values hold for whatever port the server has.
 */
const pageFacts = (device: Device) =>
  device.evaluate(() => ({
    buildTag: window.__qlwPackagedFrontend,
    styles: document.querySelectorAll('#qlw-packaged-styles').length,
    base: document.querySelector('base')?.href.replace(location.origin, ''),
  }));

describe('page guards', () => {
  test.for([
    { path: '/', base: '/' },
    { path: '/__web101/', base: '/' },
    { path: '/index.html', base: '/' },
    { path: '/study/index.html', base: '/study/' },
    { path: '/study/assessment.html', base: undefined },
    { path: '/v3-cloud-workspace.html', base: undefined },
    { path: '/study/v3-account-deletion.html', base: undefined },
  ])('$path starts one program, also if the script comes twice', async ({ path, base }, { openDevice }) => {
    const device = await openDevice({ signedIn: true });
    await device.goto(path);
    // The page has already loaded the script by itself, so this tag runs it a second time. A start
    // that was repeated would show as a second style element.
    await device.addScriptTag({ url: script });
    expect(await pageFacts(device)).toEqual({ buildTag: 'product-local239', styles: 1, base });
  });

  test('an address that no guard knows keeps its static content', async ({ openDevice }) => {
    const device = await openDevice();
    await openSkeleton(device);
    expect(await pageFacts(device)).toEqual({ buildTag: undefined, styles: 0, base: undefined });
    expect(await device.innerText('#app')).toContain('正在打开学习空间');
  });
});

describe('built-in pictures', () => {
  test.for(['/', '/study/'])('%s asks the host for none but the opening logo', async (path, { openDevice, server }) => {
    const device = await openDevice({ signedIn: true });
    await device.goto(`${path}#home`);
    await device.locator('.home112-quick img[src^="data:"]').waitFor();
    // Pictures with a data: source cause no request and so don't appear here. One that the script
    // had missed would be listed beside the logo.
    const requested = server.switches.requests(/\/assets\/.*\.(png|svg|jpe?g|webp)$/).map((request) => request.path);
    expect(requested).toEqual([`${path}assets/v3/cream/logo.png`]);
    expect(await device.textContent('#qlw-packaged-styles')).not.toMatch(/url\(["']?[./]*assets/);
  });

  test('every one of them can be drawn', async ({ openDevice }) => {
    const device = await openDevice();
    await device.goto('/index.html');
    const drawn = await device.evaluate(() =>
      Promise.all(
        Object.entries(window.BcnBundledAvatars ?? {}).map(async ([name, src]) => {
          // decode() rejects for a picture that can't be drawn, which fails the whole evaluate
          // call and with it the test.
          await Object.assign(new Image(), { src }).decode();
          return name;
        }),
      ),
    );
    // The names in the browser lack the folder: assets/v3/today98/slow.webp is held as
    // today98/slow.webp. The browser may hold more names than the list, but not fewer.
    const listed = Object.keys(builtInPictures).map((path) => path.replace('assets/v3/', ''));
    expect(drawn).toEqual(expect.arrayContaining(listed));
  });

  test('a source that is set later is replaced only if it names one of them', async ({ openDevice }) => {
    const device = await openDevice();
    await device.route('**/*.webp*', (route) => route.abort());
    await device.goto('/index.html');
    // Three near misses that must stay as they are: an address that can't be parsed, a known path
    // on another origin, and an unknown name in the right folder.
    const foreign = ['http://[', 'http://127.0.0.1:9/assets/v3/today98/slow.webp', './assets/v3/unknown.webp'];

    await device.evaluate(
      (sources) => {
        // The last source does name a built-in picture once a/.. is resolved and ?v=2 is ignored,
        // so it alone has to become a data: address.
        for (const source of sources) document.body.appendChild(new Image()).src = source;
      },
      [...foreign, './a/../assets/v3/today98/slow.webp?v=2'],
    );

    // The attribute gives the text as it was set, whereas the src property would give a resolved
    // address.
    const sources = await device.$$eval('body > img', (images) => images.map((image) => image.getAttribute('src')));
    expect(sources).toEqual([...foreign, expect.stringMatching(/^data:image/)]);
  });
});

test("navigation icons are drawn from the page's own sprite", async ({ openDevice }) => {
  const device = await openDevice();
  // With the file blocked, a reference that still points to it draws nothing and its box has no
  // width. Of the two equal icons, only the one with the navigation class is redirected.
  await device.route('**/zerin-navigation-v4.svg', (route) => route.abort());
  await visit(device);
  const icon = '<use href="zerin-navigation-v4.svg#today"></use>';
  await device.$eval(
    '#app',
    (root, markup) => root.insertAdjacentHTML('beforeend', markup),
    `<p id="icons"><svg class="zerin-nav-icon">${icon}</svg><svg>${icon}</svg></p>`,
  );

  const icons = await device.$$eval('#icons use', (uses: SVGUseElement[]) =>
    uses.map((use) => ({ href: use.getAttribute('href'), drawn: use.getBBox().width > 0 })),
  );
  expect(icons).toEqual([
    { href: '#today', drawn: true },
    { href: 'zerin-navigation-v4.svg#today', drawn: false },
  ]);
});

test('the manifest describes the script that is served', async ({ server }) => {
  // Length and hash are taken from the raw bytes, since decoding to text could change both.
  const served = Buffer.from(await (await fetch(server.origin + script)).arrayBuffer());
  const manifest: unknown = await (await fetch(`${server.origin}/manifest.json`)).json();
  expect(manifest).toMatchObject({
    bytes: served.length,
    androidPackagedFrontendSHA256: createHash('sha256').update(served).digest('hex'),
  });
});
