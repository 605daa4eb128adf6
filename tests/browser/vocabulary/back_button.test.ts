// The phone's "back" on the word page, whose screens have no address of their own.

import { expect } from 'vitest';
import { browserNames, test, visit, type Device } from '../support/harness';
import { viewOf } from '../support/screen';
import { synchronised, workshop } from '../support/word_practice';

/**
 * Waits for the text anywhere on the word page; part of a longer text will do.
 */
const titleIs = (phone: Device, text: string) => phone.locator('.vw-page').getByText(text).first().waitFor();

test.for(browserNames)(
  'back leads from screen to screen, and then off the page, in %s',
  async (browser, { openDevice }) => {
    const phone = await openDevice({ browser, signedIn: true });
    await visit(phone, 'learning');
    // Goes on by the page's own link, so that 'learning' lies directly beneath the word page in
    // the history.
    await phone.click('[data-route=words]');
    await synchronised(phone);

    await phone.click('[data-vw=word-list]');
    await phone.locator('[data-vw=detail]').first().click();
    await phone.waitForSelector('.vw-detail');
    await phone.goBack();
    await phone.waitForSelector('.vw-list');
    await phone.goBack();
    await titleIs(phone, '单词记忆');

    // A set is put aside, as by its own way back.
    await workshop(phone, 'today');
    // The set must be on the screen before "back" is pressed, or the step would leave the wrong
    // screen.
    await phone.waitForSelector('[data-ws=pause]');
    await phone.goBack();
    await titleIs(phone, '继续练习');
    // The set that was put aside has left no entry behind: the next step back already leaves the
    // word page.
    await phone.goBack();
    await viewOf(phone).toBe('learning');
  },
);

test('back on the screen that another page has asked for leads to that page', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'learning');
  // This link opens the word list directly, so the word page's front screen was never shown and
  // must not turn up on the way back.
  await phone.getByText('我的词本').click();
  await phone.locator('[data-vw=detail]').first().click();
  await phone.waitForSelector('.vw-detail');
  await phone.goBack();
  await phone.waitForSelector('.vw-list');
  await phone.goBack();
  await viewOf(phone).toBe('learning');
  // The address alone would not prove that the word page's content is gone as well.
  expect(await phone.locator('.vw-page').count()).toBe(0);
});
