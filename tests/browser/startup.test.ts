/*
 * Opens the app under many starting conditions and checks which view appears and what remains in
 * storage. The conditions are set before the page loads: the address, the session, prepared
 * storage, or a script that runs ahead of the app. Tests that compare the stored records first
 * move the device to a page without the app, so that nothing is written in between. The later
 * tests cover redraws, links that carry the learner, and the browser's history.
 */
import { expect } from 'vitest';
import { test, visit, type Device } from './support/harness';
import { viewOf } from './support/screen';

const SITE_STATE = 'quillonSiteState';

/**
 * Copies the entries into a plain object inside the page, because only plain data travels back to
 * the test. It reads the origin of the current page, so the device must be on an address of the
 * site.
 */
const storageOf = (device: Device) => device.evaluate(() => Object.fromEntries(Object.entries<string>(localStorage)));
const siteStateOf = async (device: Device) => JSON.parse((await storageOf(device))[SITE_STATE] ?? '{}');

// Signed out, some views are open and others lead to the login. The odd addresses hold a broken
// percent escape and markup: an unknown view falls back to home, while a known one opens even with
// a strange id.
test.for([
  { address: '/', signedIn: false, view: 'welcome' },
  { address: '/', signedIn: true, view: 'home' },
  { address: '/#welcome', signedIn: true, view: 'home' },
  { address: '/study/#library', signedIn: false, view: 'library' },
  { address: '/#profile', signedIn: false, view: 'login' },
  { address: '/#no-such-view/%E4%B8/<b>', signedIn: true, view: 'home' },
  { address: '/#content/"><img src=x onerror=alert(1)>', signedIn: true, view: 'content' },
  { address: '/?learner=小明#home', signedIn: true, view: 'home' },
  { address: '/?v3=0', signedIn: false, view: 'login' },
])('$address opens $view (signed in: $signedIn)', async ({ address, signedIn, view }, { openDevice }) => {
  const phone = await openDevice({ signedIn });
  await phone.goto(address);
  await viewOf(phone).toBe(view);
});

test('the four tabs lead to their views, and back retraces them', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone);
  // The visit starts at home, so home comes last and each tap really changes the view. Going back
  // then leads from home to the profile.
  const tabs = { 资源库: 'library', 学习: 'learning', 我的: 'profile', 今天: 'home' };
  for (const [name, view] of Object.entries(tabs)) {
    await phone.locator('.v3-nav').getByRole('button', { name }).click();
    await viewOf(phone).toBe(view);
    expect(await phone.innerText('.v3-nav [aria-current]')).toBe(name);
  }
  await phone.goBack();
  await viewOf(phone).toBe('profile');
});

test.for([
  ['a server error', { status: 503, body: '{}' }],
  ['a reply that is no JSON', { status: 200, body: '<html>Welcome to the hotel</html>' }],
] as const)('%s at the start keeps the session and every record', async ([, answer], { openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  // Away from the app, whose late answers would go on saving.
  await phone.goto('/manifest.json');
  const before = await siteStateOf(phone);
  // Two empty records would be equal too, so there must be some progress for the comparison below
  // to mean anything.
  expect(before.progress).not.toEqual({});

  // The answer is replaced only now, after the first visit has filled the storage under a normal
  // session.
  await phone.route('**/api/auth/me', (route) => route.fulfill(answer));
  await phone.goto('/#home');
  await phone.getByText('暂时无法连接账号').waitFor();
  expect(await siteStateOf(phone)).toEqual(before);

  // With the real answers back, the button alone must recover the session, without a reload.
  await phone.unrouteAll();
  await phone.getByRole('button', { name: '重新连接' }).click();
  await viewOf(phone).toBe('home');
});

test('an expired session signs the device out and keeps the records for the next sign-in', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'profile');
  // Read before the session ends, because the account is null afterwards and its id is needed to
  // find the snapshot.
  const { account, progress } = await siteStateOf(phone);
  // A page that still runs would notice by itself, and begin anew in the middle of the next start.
  await phone.goto('about:blank');
  // The session lives in a cookie, so clearing the cookies ends it while the local storage stays.
  await phone.context().clearCookies();
  await visit(phone, 'profile');
  await viewOf(phone).toBe('login');
  expect(await siteStateOf(phone)).toMatchObject({ authed: false, account: null });
  const snapshot = (await storageOf(phone))[`quillonAccountStateV1:${account.userId}`];
  expect(JSON.parse(snapshot ?? '{}').progress).toEqual(progress);
});

test("a learner that the account lacks leads to the account's own page and keys", async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await phone.goto('/?learner=gone#home');
  await phone.waitForSelector('body[data-view="learner-info"]');
  expect(new URL(phone.url()).search).toBe('');
  // No storage key may have been made for the unknown learner, not even for a moment that leaves a
  // trace.
  expect(Object.keys(await storageOf(phone)).filter((key) => key.includes('gone'))).toEqual([]);
});

test('a damaged site state is set aside, and the page starts and says so', async ({ openDevice }) => {
  const damaged = '{"authed":true,"progress":{"cou';
  const phone = await openDevice({ signedIn: true, storage: { [SITE_STATE]: damaged } });
  // Returns as soon as the navigation is committed, so the wait for the message starts before the
  // page has finished loading. It is enough that the message is attached, visible or not.
  await phone.goto('/', { waitUntil: 'commit' });
  await phone.getByText('原始内容已另行保留').waitFor({ state: 'attached' });
  await viewOf(phone).toBe('home');
  const setAside = Object.entries(await storageOf(phone)).filter(([key]) => key.includes(':recovery:'));
  // The damaged text must be kept exactly once and to the letter, since it cannot be parsed and
  // rewritten.
  expect(setAside.map(([, text]) => text)).toEqual([damaged]);
});

// The scripts run before those of the page. A full storage can still be read but refuses each
// write, while a forbidden one throws as soon as the property is touched, before any method is
// called.
test.for([
  ['full', `Storage.prototype.setItem = () => { throw new DOMException('full', 'QuotaExceededError'); };`],
  [
    'forbidden',
    `for (const name of ['localStorage', 'sessionStorage']) {
      Object.defineProperty(window, name, { get() { throw new DOMException('denied', 'SecurityError'); } });
    }`,
  ],
])('with a %s storage the page starts and says that it cannot save', async ([, initScript], { openDevice }) => {
  const phone = await openDevice({ signedIn: true, initScript });
  await phone.goto('/', { waitUntil: 'commit' });
  await phone.getByText('本机存储空间不足').waitFor({ state: 'attached' });
  await viewOf(phone).toBe('home');
  await phone.locator('.v3-nav').getByRole('button', { name: '我的' }).click();
  await viewOf(phone).toBe('profile');
});

test('a redraw leaves an open theme picker open, with its focus', async ({ openDevice }) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(desktop, 'library');
  await desktop.getByLabel('切换外观主题').click();
  await desktop.focus('button[data-v3-theme="D"]');
  const drawn = await desktop.waitForSelector('.v3-main');
  await desktop.locator('.v3-nav [data-route="library"]').dispatchEvent('click');
  // The old main element must have left the document. Otherwise nothing was redrawn and the open
  // picker would prove nothing.
  expect(await drawn.evaluate((main) => main.isConnected)).toBe(false);
  // The key goes to whatever has the focus, so theme D is chosen only if the focus is still on its
  // button.
  await desktop.keyboard.press('Enter');
  expect(await desktop.getAttribute('html', 'data-v3-theme')).toBe('D');
});

// The learner of the page decides, not that of the link: K is added to a link without a learner,
// and taken from a link when the page has none.
test.for([
  ['/?learner=K', '/assessment.html', '?learner=K'],
  ['/', '/assessment.html?learner=K', ''],
] as const)('on %s a link to %s carries the learner of the page', async ([page, link, query], { openDevice }) => {
  const phone = await openDevice();
  await phone.goto(page);
  await phone.evaluate(
    (href) => document.body.appendChild(Object.assign(document.createElement('a'), { href })).click(),
    link,
  );
  await phone.waitForURL(/assessment/);
  expect(new URL(phone.url()).search).toBe(query);
});

test('a tap on the tab that the bare address has opened adds nothing to the history', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone);
  const entries = () => phone.evaluate(() => history.length);
  const before = await entries();
  await phone.click('.v3-nav [data-route=home]');
  // The bare address already shows home, so another entry would make the first step back seem to
  // do nothing.
  expect(await entries()).toBe(before);
});
