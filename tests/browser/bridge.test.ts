import { expect } from 'vitest';
import { installAndroidHost } from './support/android_host';
import { test, type Device } from './support/harness';
import { openSkeleton, SKELETON } from './support/screen';

/**
 * Reads what the bridge could leave behind. The lookahead keeps names such as `BcnVoice` and drops
 * those that begin with `BcnBundled`, so the latter never fail a test. `marks` holds every data
 * attribute of the root element.
 */
const bridgeTraces = (device: Device) =>
  device.evaluate(() => ({
    tokenOnTag: document.querySelector('[data-token]') !== null,
    globals: Object.keys(window).filter((name) => /^(__qlwAndroid|Bcn(?!Bundled))/.test(name)),
    marks: Object.fromEntries(Object.entries(document.documentElement.dataset)),
  }));

/**
 * The callback runs inside the page and cannot see the variables of the test, so name and value
 * travel as its argument.
 */
const setAttribute = (device: Device, selector: string, name: string, value: string) =>
  device.$eval(selector, (element, attribute) => element.setAttribute(attribute.name, attribute.value), {
    name,
    value,
  });

test.for([
  { place: 'a plain browser', host: undefined },
  { place: 'a host that gave no token', host: { token: '' } },
])('leaves no trace in $place', async ({ host }, { openDevice }) => {
  const device = await openDevice();
  if (host) await installAndroidHost(device, host);
  await openSkeleton(device);
  // The comparison is exact: one extra mark on the root element or one matching global is enough
  // to fail.
  expect(await bridgeTraces(device)).toEqual({ tokenOnTag: false, globals: [], marks: {} });
});

test('does nothing inside a frame', async ({ openDevice }) => {
  const device = await openDevice();
  await installAndroidHost(device);
  await openSkeleton(device);
  // The opened page keeps its address when its content is replaced, which gives the frame
  // something to resolve its source against.
  await device.setContent(`<iframe src="${SKELETON}"></iframe>`);
  // Frame 0 is the page itself, so 1 is the iframe. Without a frame the result is undefined and
  // the comparison below fails.
  const inFrame = await device.frames()[1]?.evaluate(() => ({
    token: document.querySelector('script')?.dataset.token,
    installed: 'BcnVoice' in window,
  }));
  // The token is still on the tag, so the host did reach the frame, and the missing global is the
  // bridge's own decision.
  expect(inFrame).toEqual({ token: 'bridge-token', installed: false });
});

// The stored 'X' comes out as theme C, while a stored 'D' is kept. Only the tablet gets the
// `qlwIpad` mark.
test.for([
  { tablet: false, stored: 'X', marks: { qlwAndroid: 'true', v3Theme: 'C' } },
  { tablet: true, stored: 'D', marks: { qlwAndroid: 'true', qlwIpad: 'true', v3Theme: 'D' } },
])('marks the page and hides the token (tablet: $tablet)', async ({ tablet, stored, marks }, { openDevice }) => {
  const device = await openDevice({ storage: { quillonAppearanceV1: stored } });
  await installAndroidHost(device, { tablet });
  await openSkeleton(device);
  // Other globals may stand beside the named one, but the marks must match exactly, so a phone
  // that carried the tablet mark would fail.
  expect(await bridgeTraces(device)).toEqual({
    tokenOnTag: false,
    globals: expect.arrayContaining(['__qlwAndroidBridge']),
    marks,
  });
});

test('turns each call of a facade into one action', async ({ openDevice }) => {
  const device = await openDevice();
  const host = await installAndroidHost(device, { volume: 3 });
  await openSkeleton(device);
  const download = {
    id: 'dl1',
    url: '/a.pdf',
    fileName: '甲.pdf',
    kind: 'document',
    expiresAt: 9,
    headers: {},
  } as const;

  const volume = await device.evaluate((request) => {
    window.BcnDownloads?.save(request);
    window.BcnDownloads?.cancel({ id: request.id });
    window.BcnPlayerChrome?.setFullscreen(true);
    // Only the boolean counts: the string 'true' is reported as `active: false`.
    window.BcnPlayerChrome?.setFullscreen('true');
    window.BcnVoice?.speak('bcn1', 'whale');
    window.BcnVoice?.stop('bcn1');
    // The four numbers are told apart by position alone: 1 is the position, 2 the duration, 3 the
    // sleep and 4 the revision.
    window.BcnListening?.setState('listen-1', 'Bees', 1, 2, 3, 4);
    window.BcnListening?.setAudioState('listen-1', 'Bees', 1, 2, 3, 4);
    window.BcnListening?.stop('listen-1');
    return window.BcnVoice?.mediaVolume();
  }, download);

  const listening = { token: 'listen-1', title: 'Bees', position: 1, duration: 2, sleep: 3, revision: 4 };
  expect(volume).toBe(3);
  // The page reports its theme unasked, so those calls are left out. The rest must come in the
  // order of the calls above, and asking for the volume adds no action.
  expect((await host.calls()).filter(({ action }) => action !== 'theme')).toEqual([
    { action: 'download-save', data: download },
    { action: 'download-cancel', data: { id: 'dl1' } },
    { action: 'fullscreen', data: { active: true } },
    { action: 'fullscreen', data: { active: false } },
    { action: 'speak', data: { id: 'bcn1', text: 'whale' } },
    { action: 'voice-stop', data: { id: 'bcn1' } },
    { action: 'listen', data: listening },
    { action: 'listen-audio', data: listening },
    { action: 'listen-stop', data: { token: 'listen-1' } },
  ]);
});

test('reports the colours of the system bars once for each change', async ({ openDevice }) => {
  const device = await openDevice();
  const host = await installAndroidHost(device);
  await openSkeleton(device);

  // Under theme C the library gives the same report as before, so nothing is sent. The switch to D
  // then sends `lightLibrary: true`, which the timeline shares, and naming D again changes
  // nothing.
  await setAttribute(device, 'body', 'data-view', 'library');
  await setAttribute(device, 'html', 'data-v3-theme', 'D');
  await setAttribute(device, 'body', 'data-view', 'timeline');
  await device.evaluate(() => window.BcnThemeChrome?.setTheme('D'));
  await setAttribute(device, 'html', 'data-reading-palette', 'paper');
  await setAttribute(device, 'body', 'data-view', 'home');
  // An unknown palette counts as none, so the report falls back to theme D, now with
  // `lightLibrary: false` because the view is home.
  await setAttribute(device, 'html', 'data-reading-palette', 'unknown');

  expect(await host.received('theme')).toEqual([
    { theme: 'C', lightLibrary: false },
    { theme: 'D', lightLibrary: true },
    { theme: 'reader-paper', lightLibrary: false },
    { theme: 'D', lightLibrary: false },
  ]);
});

test('says "ready" once, when there is more than the opening screen', async ({ openDevice }) => {
  const device = await openDevice();
  const host = await installAndroidHost(device);
  const addContent = () => device.$eval('#app', (root) => root.append(document.createElement('div')));
  await openSkeleton(device);
  await host.dispatch('qlw:android-document-finished');
  expect(await host.received('ready')).toEqual([]);

  // Two additions and a second event give several occasions to report, yet the list must hold a
  // single entry.
  await addContent();
  await addContent();
  await host.dispatch('qlw:android-document-finished');
  expect(await host.received('ready')).toEqual([{}]);
});

test.for(['/', '/assessment.html', '/v3-cloud-workspace.html', '/v3-account-deletion.html'])(
  'the host hears "ready" from %s',
  async (path, { openDevice }) => {
    const device = await openDevice({ signedIn: true });
    const host = await installAndroidHost(device);
    await device.goto(path);
    // The page sends this while it starts, at a moment the test cannot know, hence the poll.
    await expect.poll(() => host.received('ready')).toEqual([{}]);
  },
);
