/*
 * Takes a learner from the transcript list into a text, and from a sentence into the film and
 * back. The text, the list and the film's lease each come from requests of their own, which the
 * tests change, drop or hold to see what the learner is told and what a retry brings. Long texts
 * are drawn only in part, so the position of a line is judged by what is really on screen. Server
 * switches are set before the view that sends the request.
 */
import { expect } from 'vitest';
import { press } from '../support/accounts';
import { browserNames, test, visit, type Device } from '../support/harness';
import { goTo, lighthouse, noteTimesAt, playsOn, source, watch } from '../support/player';
import { textOf } from '../support/screen';

const TEXT_ADDRESS = `/api/upgrade/transcripts/${lighthouse.id}`;

/**
 * The property goes in as an argument because the function runs in the page, where the variables
 * of the test do not exist.
 */
const styleOf = (device: Device, selector: string, property: string) =>
  device.$eval(selector, (element, name) => getComputedStyle(element).getPropertyValue(name), property);

const isOnScreen = (device: Device, selector: string) =>
  device.$eval(selector, (element) => {
    // The line must be filled and entirely in view. Lines far from the view are empty elements
    // that still have a place, so position alone would prove nothing. In a window 800 high, a
    // filled line from 300 to 380 counts, and one starting at -10 does not.
    const { top, bottom } = element.getBoundingClientRect();
    return element.childElementCount > 0 && top >= 0 && bottom <= innerHeight;
  });

test.for(browserNames)(
  'a transcript is found, and read in the type and paper that the learner likes, in %s',
  async (browser, { openDevice }) => {
    const phone = await openDevice({ browser, signedIn: true, theme: 'D' });
    await visit(phone, 'transcripts');
    await phone.locator('.transcript-card').first().waitFor();
    // Typed key by key, so the field has to keep its focus and text while the results change. The
    // capitals show that case does not matter.
    await phone.getByRole('searchbox').pressSequentially('LIGHTHOUSE with');
    await expect.poll(() => phone.locator('.transcript-card h2').allInnerTexts()).toEqual(['没有守塔人的灯塔']);
    await phone.click('.transcript-card h2');
    await textOf(phone, '#transcript-segment-1').toMatch(/01\s+For thirty years.*托马斯在这座灯塔/s);

    await phone.click('.transcript-reading-settings summary');
    await press(phone, '24');
    await press(phone, '纸色');
    // Size and paper must outlast a reload, so they cannot live in the page's memory alone.
    await phone.reload();
    await phone.locator('#transcript-segment-1 p').first().waitFor();
    // The Chinese line does not take the chosen 24 itself but comes out at 22px.
    expect(await styleOf(phone, '#transcript-segment-1 [lang="zh-CN"]', 'font-size')).toBe('22px');
    expect(await styleOf(phone, '#transcript-segment-1 [lang="en"]', 'color')).toBe('rgb(51, 45, 34)');
    expect(await phone.getAttribute('meta[name="theme-color"]', 'content')).toBe('#f5efdf');

    await press(phone, '只看英文');
    expect(await phone.isVisible('#transcript-segment-1 [lang="zh-CN"]')).toBe(false);
    await press(phone, '返回文稿列表');
    // The paper colours the browser's bar only while the text is open; leaving it must bring back
    // the colour of the theme.
    await expect.poll(() => phone.getAttribute('meta[name="theme-color"]', 'content')).toBe('#d71971');
  },
);

test('a sentence deep in a long transcript plays in the film, and the way back ends at the same line', async ({
  openDevice,
  server,
}) => {
  const segments = Array.from({ length: 1700 }, (_, index) => ({
    index,
    en: `Sentence ${index}. ${'And on it goes. '.repeat(index % 5)}`,
    zh: '句子。',
    ...(index === 1200 && lighthouse.second),
  }));
  server.switches.change(TEXT_ADDRESS, () => ({ segments }));
  const phone = await openDevice({ signedIn: true });
  await visit(phone, `transcript/${lighthouse.id}`);
  await textOf(phone, '#transcript-segment-0').toContain('Sentence 0.');
  // The lines at the top are not sentences of the film, so they offer nothing to play.
  expect(await phone.locator('.transcript-segment button').count()).toBe(0);

  // Listens before the click, to catch the first start. The film must begin at the sentence,
  // within half a second, and not play from elsewhere and then jump.
  const starts = await noteTimesAt(phone, 'playing');
  await phone.locator('#transcript-segment-1699').waitFor();
  await phone.$eval('#transcript-segment-1200', (line) => line.scrollIntoView({ block: 'center' }));
  await phone.click('#transcript-segment-1200 button');
  await playsOn(phone);
  expect((await starts())[0]).toBeCloseTo(lighthouse.second.start, 0);

  await press(phone, '返回文稿精读');
  await phone.locator('.immersive-reader').waitFor();
  await expect.poll(() => isOnScreen(phone, '#transcript-segment-1200')).toBe(true);
  // Of 1700 lines fewer than 100 may be filled at once, and the trip to the film and back must not
  // fetch the text again.
  expect(await phone.locator('.transcript-segment:not(:empty)').count()).toBeLessThan(100);
  expect(server.switches.requests(TEXT_ADDRESS)).toHaveLength(1);

  await phone.keyboard.press('Home');
  await expect.poll(() => isOnScreen(phone, '#transcript-segment-0')).toBe(true);
  await phone.keyboard.press('End');
  await expect.poll(() => isOnScreen(phone, '#transcript-segment-1699')).toBe(true);
});

test('the whole episode takes the place of its passage in the small player', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // A locator looks the button up anew at each use, so it can be made before there is a player and
  // still finds the button after a redraw.
  const backButton = phone.locator('.v3-player-heading button').first();
  await visit(phone, `transcript/${lighthouse.id}`);
  await phone.click('#transcript-segment-2 button');
  await playsOn(phone);
  expect(await backButton.getAttribute('aria-label')).toBe('返回文稿精读');
  await goTo(phone, `content/${lighthouse.id}`);
  await phone.waitForSelector('.is-floating', { state: 'attached' });
  await phone.click('[data-study-entry=watch]');
  await expect.poll(() => backButton.getAttribute('aria-label')).toBe('返回本期学习');
  await playsOn(phone);
});

test('a sentence whose film has to wait for the one before does not open after the learner has left', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  // Holds back the answer that ends the first film. The chosen sentence waits for it, which leaves
  // time to go away before it could open.
  const stop = server.switches.hold(source('stop'));
  await goTo(phone, `transcript/${lighthouse.id}`);
  await phone.click('#transcript-segment-2 button');
  await stop.arrived;
  await press(phone, '返回文稿列表');
  await phone.locator('.transcript-card').first().waitFor();
  stop.release();
  // Gives a late opening its chance to happen; an address read straight after the release could
  // pass too early.
  await phone.waitForLoadState('networkidle');
  expect(phone.url()).toMatch(/#transcripts$/);
});

test('a text that fails, or is of the wrong shape, can be asked for again', async ({ openDevice, server }) => {
  server.switches.drop(TEXT_ADDRESS);
  const phone = await openDevice({ signedIn: true });
  await visit(phone, `transcript/${lighthouse.id}`);
  await textOf(phone, '.v3-empty p').toBe('这篇文稿暂时无法加载');
  await press(phone, '返回文稿列表');
  await phone.locator('.transcript-card').first().waitFor();
  expect(await phone.isVisible('.v3-notice')).toBe(false);
  await phone.goBack();
  // Valid JSON without segments: the request succeeds, so the shape of the answer has to be
  // checked apart from its arrival.
  server.switches.change(TEXT_ADDRESS, () => ({}));
  await press(phone, '重新加载文本');
  await textOf(phone, '.v3-empty p').toBe('文稿数据格式不完整');
  await press(phone, '重新加载文本');
  await textOf(phone, '#transcript-segment-1').toContain('Thomas');

  // Plain objects inherit a property of this name, so a lookup by bare key would find something
  // that is no transcript.
  await goTo(phone, 'transcript/constructor');
  await textOf(phone, '.v3-empty h1').toBe('没有找到这篇文稿');
});

test('an index that fails is told, and comes with the next try', async ({ openDevice, server }) => {
  // Fails every try until the reset below, so both views meet the error however often they ask.
  server.switches.fail('/api/upgrade/transcripts', { error: '文稿服务正在维护。', times: Infinity });
  const phone = await openDevice({ signedIn: true });
  await visit(phone, `transcript/${lighthouse.id}`);
  await textOf(phone, '.v3-empty p').toBe('文稿暂时未能加载，已有记录仍保留。');
  await goTo(phone, 'transcripts');
  await textOf(phone, '.v3-notice').toBe('文稿服务正在维护。');
  server.switches.reset();
  await press(phone, '重新加载');
  await textOf(phone, '.transcript-card h2').toBe('每层楼都有一片森林');
});
