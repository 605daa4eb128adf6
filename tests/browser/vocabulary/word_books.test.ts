// Word books and notes against the real server: a lost answer, a real voice, and two devices that disagree.

import { expect } from 'vitest';
import { press } from '../support/accounts';
import { browserNames, test, visit, type Device } from '../support/harness';
import { holdAnswers } from '../support/library';
import { textOf } from '../support/screen';
import { savedCards, synchronised, workshop } from '../support/word_practice';

// The account may hold cards already, so the book's words are counted from the number before it
// was added. Ten more after both tries means that no word is missing and none is stored twice.
test.for(browserNames)(
  'a theme book whose saving broke off holds each word once, and reads itself aloud, in %s',
  async (browser, { openDevice, server }) => {
    const phone = await openDevice({ browser, signedIn: true });
    const before = (await savedCards(phone)).length;
    await visit(phone, 'words');
    await synchronised(phone);
    // Thrown only once the page has synchronised, so that the failure meets the adding of the book
    // and not the loading of the page.
    server.switches.drop('/api/word-cards/add');
    await workshop(phone, 'more', 'theme-books', 'add-pack');
    const notice = phone.locator('.vw-page .v3-notice');
    await expect.poll(() => notice.innerText()).toContain('其余词未改动');
    // The notice must end above the navigation bar: at y 600 with a height of 40, the bar would
    // have to start below 640.
    const { y, height } = (await notice.boundingBox())!;
    expect(y + height).toBeLessThan((await phone.locator('.v3-nav').boundingBox())!.y);

    // The same step again is the learner's second try. Words that the first one stored must be
    // passed over, not added anew.
    await workshop(phone, 'add-pack');
    await expect.poll(() => notice.innerText()).toContain('词本已准备好');
    expect(await savedCards(phone)).toHaveLength(before + 10);

    await workshop(phone, 'more', 'listen-list');
    await phone.uncheck('[data-ws-examples]');
    // Nothing below presses for the next word, so the list has to reach 10/10 from here by playing
    // on.
    await phone.selectOption('[data-ws-jump]', '8');
    await workshop(phone, 'listen-play');
    await expect.poll(() => phone.innerText('.ws-listen')).toMatch(/随身听 · 10\/10\s+ball[^]*播放\s+下一词/);
    expect(await notice.count()).toBe(0);
  },
);

// The answer is held before the visit, or the catalogue could arrive first. Nothing is pressed
// between release and the last check, so the open view has to redraw itself.
test('films to pick words from appear as soon as a slow catalogue has come', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  const catalogue = holdAnswers(server, 'v3/catalog');
  await visit(phone, 'words');
  await synchronised(phone);
  await workshop(phone, 'more', 'video-packs');
  await textOf(phone, '.ws-videos').toContain('正在载入节目…');
  catalogue.release();
  await textOf(phone, '.ws-videos').toContain('个适合你的词');
});

/**
 * Leaves the device on the details of the first saved word, where writeHint expects its field.
 * Both devices use one account and so open the same word.
 */
const openFirstWord = async (device: Device) => {
  await visit(device, 'words');
  await synchronised(device);
  await press(device, '我的收藏');
  await device.locator('[data-vw="detail"]').first().click();
};

/**
 * Does not wait for the hint to reach the server; callers that need this await synchronised
 * themselves.
 */
const writeHint = async (device: Device, hint: string) => {
  await device.fill('[name="note"]', hint);
  await press(device, '保存提示');
};

test.for([
  { choice: '保留本机', kept: '平板写的' },
  { choice: '使用另一端', kept: '手机写的' },
])('two devices that wrote different hints agree after $choice', async ({ choice, kept }, { openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const tablet = await openDevice({ signedIn: true, size: 'tablet' });
  // Both open the word before either writes, so the tablet starts without the phone's hint.
  for (const device of [phone, tablet]) await openFirstWord(device);
  await writeHint(phone, '手机写的');
  // The phone's hint must be stored first. Only then does the tablet's save meet a different one.
  await synchronised(phone);
  await writeHint(tablet, '平板写的');

  expect(await tablet.innerText('.v3-journal-conflict')).toMatch(/本机：平板写的\s+另一端：手机写的/);
  await press(tablet, choice);
  await synchronised(tablet);
  // The phone learns of the choice only by asking, after the tablet has sent it.
  await phone.click('text=学习记录如何保存？');
  await press(phone, '检查同步');
  // The tablet is checked too, since taking the other side's hint must replace the text in its own
  // field.
  for (const device of [phone, tablet]) await expect.poll(() => device.inputValue('[name="note"]')).toBe(kept);
});

test('at a desk a set is answered by keyboard alone, and the header leads to the dictionary', async ({
  openDevice,
}) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(desktop, 'words');
  await workshop(desktop, 'more', 'skills');
  await desktop.press('[data-mode="recall"]:enabled', 'Enter');
  for (const _card of await savedCards(desktop)) {
    // A selector with :focus matches only what already holds the focus, so each press also proves
    // that the step before moved the focus there.
    for (const next of ['reveal', 'self-yes', 'next']) await desktop.press(`[data-ws="${next}"]:focus`, 'Enter');
  }
  await workshop(desktop, 'finish', 'more', 'skills');
  await desktop.press('[data-mode="spelling"]:enabled', 'Enter');
  // The first line break submits the wrong answer and the second goes on. "again" then lands in
  // the field of card 2 only if the focus has followed, as the keys are sent to no particular
  // element.
  await desktop.keyboard.type('wrong\n');
  await desktop.keyboard.type('\nagain');
  expect([await desktop.innerText('.ws-head > span'), await desktop.inputValue('#ws-answer')]).toEqual([
    '2/7',
    'again',
  ]);

  await workshop(desktop, 'pause');
  await press(desktop, '查词');
  // Every plain object inherits a property of this name, so a careless lookup by key would find a
  // function instead of an entry.
  await desktop.fill('[name="lookup-term"]', 'constructor');
  await desktop.keyboard.press('Enter');
  await expect.poll(() => desktop.innerText('.vw-found')).toMatch(/constructor[^]*造/);
  await desktop.press('[data-vw="save-lookup"]', 'Enter');
  await desktop.waitForSelector('.vw-message');
  // The focus must move on to the details button, or a keyboard user would lose the place after
  // saving.
  await desktop.waitForSelector('.vw-found [data-vw="detail"]:focus');
});

test('on a phone a screen reader goes on to the next step, which brings the verdict along', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'words');
  await workshop(phone, 'more', 'skills');
  await phone.click('[data-mode="spelling"]:enabled');
  await workshop(phone, 'forgot');
  // The focused button names the verdict as its description, so a screen reader speaks both
  // together.
  const verdict = await phone.getAttribute('[data-ws="next"]:focus', 'aria-describedby');
  expect(await phone.innerText(`#${verdict}`)).toBe('找到薄弱点，就是进步');
  await workshop(phone, 'next');
  // A focused field would bring up the on-screen keyboard on a phone.
  expect(await phone.locator('#ws-answer:focus').count()).toBe(0);
});
