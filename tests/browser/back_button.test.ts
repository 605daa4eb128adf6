// The phone's "back": it closes what lies over the page, then leaves the page, and finds the page before as it was.

import { expect } from 'vitest';
import { sampleAccount } from '../../server/accounts/sample_account';
import { fillSignIn } from './support/accounts';
import { addLearner, visitAs } from './support/assessment';
import { installAndroidHost } from './support/android_host';
import { browserNames, test, visit, type Device } from './support/harness';
import { openLearnPage } from './support/learn';
import { goTo, pause, watch } from './support/player';
import { countOf, hashOf, pageIsOnTop, viewOf } from './support/screen';
import { pressDuring, reach } from './shadowing/reader';

/**
 * Takes the first button of exactly this name, since a name may occur more than once on a page.
 */
const press = (phone: Device, name: string) => phone.getByRole('button', { name, exact: true }).first().click();

/**
 * history.length also counts the entries that lie ahead of the current one.
 */
const entries = (phone: Device) => phone.evaluate(() => history.length);

test.for(browserNames)(
  'a form is closed before its page, and typed text stays, in %s',
  async (browser, { openDevice }) => {
    const phone = await openDevice({ browser, signedIn: true });
    const name = phone.locator('dialog[open] input').first();
    await visit(phone, 'home');
    await press(phone, '我的');
    await phone.click('[data-personal-appearance]');
    // The name is typed but not submitted, so the later check shows that closing by back does not
    // discard it.
    await name.fill('小舟');
    await phone.goBack();
    await countOf(phone, 'dialog[open]').toBe(0);
    await hashOf(phone).toBe('#profile');
    await phone.click('[data-personal-appearance]');
    expect(await name.inputValue()).toBe('小舟');
    await phone.goBack();
    await countOf(phone, 'dialog[open]').toBe(0);

    // Closed by its own button it costs no step of the history, neither back nor forward.
    const before = await entries(phone);
    // The count before already includes the form's entry, which the last step back left ahead of
    // the page. Opening the form writes over that entry and closing steps back from it, so the
    // length stays equal; two rounds would reveal an entry that piles up.
    for (let round = 0; round < 2; round += 1) {
      await phone.click('[data-personal-appearance]');
      await press(phone, '关闭个人资料');
      await pageIsOnTop(phone);
    }
    expect(await entries(phone)).toBe(before);
    // This step lands on the entry the closed form has left ahead. The form must not reappear
    // there, and the next step back has to reach home rather than stop on the profile again.
    await phone.goForward();
    await pageIsOnTop(phone);
    await hashOf(phone).toBe('#profile');
    await phone.goBack();
    await viewOf(phone).toBe('home');
    await phone.goForward();
    await viewOf(phone).toBe('profile');
  },
);

test.for(browserNames)(
  'a page opened once more by its address, right after a form was closed, stays open in %s',
  async (browser, { openDevice }) => {
    const phone = await openDevice({ browser, signedIn: true });
    await visit(phone, 'home');
    await press(phone, '我的');
    await phone.click('[data-personal-appearance]');
    // A slow phone takes its time for a step in the history.
    const step = await phone.evaluateHandle(() => {
      // This object lives in the page and is reached through the handle, so the test can ask later
      // whether the delayed step has happened.
      const step = { taken: false };
      const take = (delta?: number) => {
        // The listener has to be in place before the step, and once keeps it from reacting to
        // later ones.
        addEventListener('popstate', () => (step.taken = true), { once: true });
        history.go(delta);
      };
      // An own property covers the browser's go for a single call. It is deleted first, so that
      // take reaches the real method 300 ms later. In between, the page is opened again by its own
      // address; as that address has a hash, this does not reload the page, and the timer
      // survives.
      history.go = (delta) => {
        Reflect.deleteProperty(history, 'go');
        location.replace(location.href);
        setTimeout(take, 300, delta);
      };
      return step;
    });
    await press(phone, '关闭个人资料');
    // Without this wait the checks below could pass before the delayed step has done anything.
    await expect.poll(() => step.evaluate(({ taken }) => taken)).toBe(true);
    await pageIsOnTop(phone);
    await hashOf(phone).toBe('#profile');
    await phone.goBack();
    await hashOf(phone).toBe('#home');
  },
);

/**
 * Paused, so that the player stands still while things are opened over it and closed again.
 */
const watchPaused = async (phone: Device) => {
  await watch(phone);
  await pause(phone);
};

const openSentence = async (phone: Device) => {
  await openLearnPage(phone);
  await phone.click('.practice-cue-select');
};

/** Pages, and what is opened there on top of each other: the control, and what then shows. */
const covered: [name: string, open: (phone: Device) => Promise<void>, covers: [control: string, cover: string][]][] = [
  ['the theme menu', (phone) => visit(phone, 'inbox'), [['[aria-label="切换外观主题"]', '.v3-theme-menu']]],
  ['the support dialog', (phone) => visit(phone, 'manual'), [['[aria-label="联系客服"]', '.support-dialog']]],
  ['the panel of a sentence', openSentence, [['[data-cue-shadow="0"]', '.pronunciation-panel']]],
  [
    "the player's fullscreen and menu",
    watchPaused,
    [
      ['[data-source-fullscreen]', '.is-study-fullscreen'],
      ['.v3-dock-more > summary', '.v3-dock-more .v3-dock-menu'],
    ],
  ],
  ['a row of the transcript', watchPaused, [['[data-v3-practice-read="1"]', '.v3-cue-dialog']]],
];

test.for(covered)('each step back closes one thing: %s', async ([, open, covers], { openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await installAndroidHost(phone);
  await visit(phone, 'about');
  await open(phone);
  const address = phone.url();
  for (const [control, cover] of covers) {
    // The event goes straight to the control, without the checks of a real click, because a
    // control may be hidden or lie under what was opened before it.
    await phone.locator(control).first().dispatchEvent('click');
    await phone.waitForSelector(cover);
  }
  // What was opened last closes first: the player's menu, then its fullscreen. The list is copied
  // because reverse would turn round the shared table itself.
  for (const [, cover] of [...covers].reverse()) {
    await phone.goBack();
    await phone.waitForSelector(cover, { state: 'hidden' });
    // A step that closes something must not change the address; only the step after the loop
    // leaves the page.
    expect(phone.url()).toBe(address);
  }
  await phone.goBack();
  await viewOf(phone).toBe('about');
});

test('a menu is closed by its choice, and back leaves the page at once', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'about');
  await visit(phone, 'learning');
  await phone.click('.v3-playlist-mode > summary');
  // The open menu has to have its own history entry before the choice is made, otherwise the test
  // would not cover taking that entry back.
  await phone.waitForFunction(() => history.state?.quillonCovers === 1);
  await phone.click('[data-mode="shuffle"]');
  await phone.waitForSelector('[aria-label="播放模式，当前随机播放"]');
  // Once the entry is taken back, a single step must be enough to reach the page before.
  await pageIsOnTop(phone);
  await phone.goBack();
  await viewOf(phone).toBe('about');
});

const openSpeakingStep = (phone: Device) => visit(phone, 'watch/story-last-keeper/read');
const openUmbrella = (phone: Device) => openLearnPage(phone, { id: 'daily-share-an-umbrella' });

/** Where it begins, and what "back" shows once it is paused. */
const readAlongs: [page: string, open: (phone: Device) => Promise<void>, start: string, shown: string[]][] = [
  ['the player', openSpeakingStep, '[data-v3-cr-start="auto"]', []],
  ['the learn page, through its report,', openUmbrella, '[data-cr-start]', ['report']],
];

test.for(readAlongs)(
  'back pauses the read-along, and then leads to %s',
  async ([, open, start, shown], { openDevice }) => {
    const phone = await openDevice({ signedIn: true });
    await visit(phone, 'about');
    await open(phone);
    const address = phone.url();
    await phone.click(start);
    await pressDuring(phone, 'original', 'skip');
    // The player has one stage here, paused, and the learn page two, paused and report. Each stage
    // uses up one step back, so leaving takes three steps from the player and four from the learn
    // page, counting the one that closes the dialog.
    for (const stage of ['paused', ...shown]) {
      await phone.goBack();
      await reach(phone, stage);
      // The dialog stays, and gets its entry back.
      await phone.waitForFunction(() => history.state?.quillonCovers === 1);
    }
    // With no stage left, this step closes the dialog itself and still stays on the page.
    await phone.goBack();
    await countOf(phone, '.cr-dialog').toBe(0);
    expect(phone.url()).toBe(address);
    await phone.goBack();
    await viewOf(phone).toBe('about');
  },
);

test('a button that closes its dialog and leads on leaves one page behind it', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'manual');
  await press(phone, '联系客服');
  await press(phone, '前往消息反馈');
  // The dialog's entry must not remain between the two pages: one step back shows the manual, and
  // one step forward the inbox.
  await viewOf(phone).toBe('inbox');
  await phone.waitForSelector('#supportBody');
  await phone.goBack();
  await viewOf(phone).toBe('manual');
  await phone.goForward();
  await viewOf(phone).toBe('inbox');
});

test('every page is found where it was left, by "back" and by its tab', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const scrolled = () => phone.evaluate(() => window.scrollY);
  await visit(phone, 'about');
  for (const route of ['home', 'profile', 'learning', 'transcripts', 'levels']) {
    await goTo(phone, route);
    await viewOf(phone).toBe(route);
    // Instant overrides smooth scrolling from a style sheet; otherwise the position read next
    // could still be on its way to 200.
    await phone.evaluate(() => scrollTo({ top: 200, behavior: 'instant' }));
    expect(await scrolled(), route).toBe(200);
    await goTo(phone, 'about');
    // Waiting for the top of the other page proves that the 200 found after the step back was
    // restored and not simply left over.
    await expect.poll(scrolled).toBe(0);
    await phone.goBack();
    await expect.poll(scrolled, { message: route }).toBe(200);
  }
  // The profile was left at 200 early in the loop, with other pages visited since, so its tab has
  // to remember the position on its own.
  await press(phone, '我的');
  await expect.poll(scrolled).toBe(200);
  // Opened anew, a page that is no tab begins at its top.
  await goTo(phone, 'transcripts');
  await expect.poll(scrolled).toBe(0);
});

test('messages, manual and assistant belong to the personal centre when they were opened there', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  const currentTab = () => phone.innerText('.v3-nav [aria-current]');
  await visit(phone, 'profile');
  // The three pages are opened one from another, so belonging to the personal centre has to be
  // handed on. One press of the return button then leads to the profile, not to the page before.
  for (const route of ['inbox', 'manual', 'ai']) {
    await goTo(phone, route);
    await expect.poll(currentTab).toBe('我的');
  }
  await press(phone, '返回个人中心');
  await viewOf(phone).toBe('profile');
});

const waitForStart = (phone: Device) => phone.waitForFunction(() => !document.querySelector('.v3-launch'));

const signInHere = async (phone: Device) => {
  await fillSignIn(phone, sampleAccount);
  // Waiting for the load begins before Enter is pressed, since the sign-in loads the page anew and
  // the event could otherwise be missed.
  await Promise.all([phone.waitForEvent('load'), phone.press('[name=password]', 'Enter')]);
  await waitForStart(phone);
};

/** Where a visitor is, what is tapped on the way to the sign-in, and what is shown after it and after each step back. */
const signIns: [way: string, pages: string[], taps: string[], shown: string[]][] = [
  ['a button of a page', ['about', 'magazine/issue-4'], ['登录后收听'], ['#magazine/issue-4', '#about']],
  ['a tab and a look at the terms', ['about', 'home'], ['我的', '用户协议', '返回'], ['#profile', '#home', '#about']],
  ['the greeting', [''], ['开始探索 →', '创建账号，开始学习', '返回登录'], ['#home']],
  [
    'a second form after one that was left',
    ['about', 'magazine/issue-4'],
    ['登录后收听', '先逛逛', '我的'],
    ['#profile', '#home', '#magazine/issue-4', '#about'],
  ],
];

/** The page on top of the history. While an entry is being taken back, the page lies behind itself. */
const pageOnTop = (phone: Device) => () =>
  phone.evaluate(() => !history.state?.quillonBehind?.includes(location.hash) && location.hash);

test.for(signIns)(
  'after a sign-in by way of %s each step back shows another page, and never the form',
  async ([, pages, taps, shown], { openDevice }) => {
    const phone = await openDevice();
    for (const page of pages) await visit(phone, page);
    // The same text may also stand in hidden elements, so the first visible match is taken.
    for (const name of taps) await phone.getByText(name, { exact: true }).locator('visible=true').first().click();
    await signInHere(phone);
    for (const page of shown) {
      // Polled, because superfluous entries may still be in the course of being taken back. For a
      // visitor who read about and then the magazine, the walk gives the magazine, then about, and
      // the form nowhere between them.
      await expect.poll(pageOnTop(phone)).toBe(page);
      await countOf(phone, '.auth-shell').toBe(0);
      await phone.goBack();
    }
    // The blank page lies before the first visit. Reaching it right after the listed pages proves
    // that no further entry was left.
    expect(phone.url()).toBe('about:blank');
  },
);

test("a session that ended in a child's space: after the sign-in the account's own is open, and behind it the child's", async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  // Builds a new polling assertion at each call, so that it can be used with and without not.
  const nameOnProfile = () => expect.poll(() => phone.innerText('[data-personal-appearance] strong'));
  const { learner } = await addLearner(server, { name: '小舟' });
  await visitAs(phone, learner, 'home');
  // The app is left before the session ends, so no running page can react to it; the step back
  // then has to start with a session that is already over.
  await phone.goto('about:blank');
  await phone.request.post('/api/auth/logout', { data: {} });
  await phone.goBack();
  await waitForStart(phone);
  await press(phone, '我的');
  await signInHere(phone);
  // The sign-in must not fall back into the child's space, though the app was last open there.
  await nameOnProfile().not.toBe('小舟');
  // The entry behind still belongs to the child, so home and the profile opened from it have to
  // show the child's name again.
  await phone.goBack();
  await viewOf(phone).toBe('home');
  await press(phone, '我的');
  await nameOnProfile().toBe('小舟');
});

test.for([
  ['is open', ['登录后收听'], 'login'],
  ['has led on to the terms', ['登录后收听', '用户协议'], 'terms'],
] as const)('a form that %s while another tab signs in is not shown again', async ([, taps, view], { openDevice }) => {
  const phone = await openDevice();
  for (const page of ['about', 'magazine/issue-4']) await visit(phone, page);
  for (const name of taps) await phone.getByText(name, { exact: true }).first().click();
  await viewOf(phone).toBe(view);
  const tab = await phone.context().newPage();
  await visit(tab, 'profile');
  // The first tab notices, and starts anew.
  await Promise.all([phone.waitForEvent('load'), signInHere(tab)]);
  await waitForStart(phone);
  // The terms are a page of their own on top of the form, so one step back leads to where the form
  // was; the magazine must be there instead.
  if (view === 'terms') await phone.goBack();
  await expect.poll(pageOnTop(phone)).toBe('#magazine/issue-4');
  await countOf(phone, '.auth-shell').toBe(0);
  await phone.goBack();
  await hashOf(phone).toBe('#about');
});

test('a sign-in never leads out of the app, whatever the history has lost of the way to it', async ({ openDevice }) => {
  const phone = await openDevice();
  // Pressed twice below: first to see that back from the form still finds the introduction, then
  // to sign in from it.
  const toForm = () => press(phone, '已有账号，登录继续');
  for (const page of ['about', 'introduction']) await visit(phone, page);
  // An earlier version of the app has left nothing in its entries.
  await phone.evaluate(() => history.replaceState(null, ''));
  await toForm();
  await phone.goBack();
  await viewOf(phone).toBe('introduction');
  await toForm();
  await signInHere(phone);
  // With its entry emptied, the introduction is not returned to. Home is shown instead, and the
  // next step back leads to about, which is still inside the app.
  await hashOf(phone).toBe('#home');
  await phone.goBack();
  await hashOf(phone).toBe('#about');
});
